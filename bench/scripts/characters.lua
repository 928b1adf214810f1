local parts = {}
for i = 0, 999999 do parts[#parts + 1] = i % 7 == 0 and " " or "a" end
local text = table.concat(parts)
local blanks = 0
for round = 1, 10 do
  for k = 1, #text do
    if text:byte(k) == 32 then blanks = blanks + 1 end
  end
end
