local Point = {}
Point.__index = Point
function Point.new(a, b) return setmetatable({x = a, y = b}, Point) end
local sum = 0
for i = 0, 999999 do
  local point = Point.new(i, 1)
  sum = sum + point.x + point.y
end
