-- The board of a corner: its name, what it is about until somebody presses a button, and the last lines that its script
-- has printed. The newest stands at the top; those that don't fit any more are out of sight (Text.css).
local title, about, lines = ...

local corners = require("Corners")
local corner = corners.Find(_transform.parent.parent.name)
title.text = corners.Text(corner.name)
about.text = corners.Text("about_" .. corner.name:lower())

local function show()
  about:SetDisplay(not corner.isUsed)
  lines:Clear()
  for i = #corner.lines, 1, -1 do lines:Add(UILabel.PreLocalized(corner.lines[i])) end
end

table.insert(corner.listeners, show)
show()
