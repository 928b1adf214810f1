local Counter = {}
Counter.__index = Counter
function Counter:add(more) self.count = self.count + more end
local counter = setmetatable({count = 0}, Counter)
for i = 0, 9999999 do counter:add(i) end
