local x = 0.0
for i = 0, 19999999 do x = x * 0.5 + 1.25 end
