-- The board of a corner: the last lines that its script has printed.
local lines = ...

local corner = require("Corners").Find(_transform.parent.parent.name)

local function show()
  lines.text = #corner.lines > 0 and table.concat(corner.lines, "\n") or corner.name
end

table.insert(corner.listeners, show)
show()
