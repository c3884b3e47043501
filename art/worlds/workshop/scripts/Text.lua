-- The board of a corner: the last lines that its script has printed.
local lines = ...

local corners = require("Corners")
local corner = corners.Find(_transform.parent.parent.name)

local function show()
  lines.text = #corner.lines > 0 and table.concat(corner.lines, "\n") or corners.Text(corner.name)
end

table.insert(corner.listeners, show)
show()
