for round = 1, 10 do
  local parts = {}
  for i = 1, 1000000 do parts[#parts + 1] = "x" end
  local text = table.concat(parts)
end
