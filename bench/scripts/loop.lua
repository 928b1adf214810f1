local sum = 0
for i = 0, 49999999 do
  if i % 3 == 0 then sum = sum + i else sum = sum - 1 end
end
