sum, step = 0, 3
function advance() sum = sum + step end
for i = 0, 9999999 do advance() end
