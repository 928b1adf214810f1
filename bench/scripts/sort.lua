local function sort(list, low, high)
  local i, k = low, high
  local middle = list[(low + high) // 2]
  while i <= k do
    while list[i] < middle do i = i + 1 end
    while list[k] > middle do k = k - 1 end
    if i <= k then
      local kept = list[i]
      list[i] = list[k]
      list[k] = kept
      i = i + 1
      k = k - 1
    end
  end
  if low < k then sort(list, low, k) end
  if i < high then sort(list, i, high) end
end
local list = {}
local seed = 42
for i = 1, 1000000 do
  seed = (seed * 1103515245 + 12345) & 0xffffffff
  list[i] = (seed << 32 >> 32) // 256
end
sort(list, 1, #list)
