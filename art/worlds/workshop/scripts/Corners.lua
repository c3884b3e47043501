-- What all corners share. Each has a board that prints what happened, and buttons, which stand at the thumb of whoever is
-- there. A corner's script begins with `local say, button = require("Corners").Open("Wall")`; an element that it keeps as
-- `Find("Wall").sheet` is only seen there, and its function `leave` ends what else would stay. Whatever has a line in
-- texts/ is said in the language of who reads it; names from scripts have none, and stay as they are.
all = {}  -- in the order in which they have opened
local byName = {}

function Text(value)
  if type(value) == "number" then return ("%.4g"):format(value) end
  return tostring(Strings and Strings[value] or value)
end

-- What an event says of these fields
function Fields(event, names)
  local words = {}
  for i, name in ipairs(names) do
    local value = event[name]
    if type(value) == "number" then value = math.floor(value * 100 + 0.5) / 100 end
    words[i] = name .. " " .. tostring(value)
  end
  return table.concat(words, ", ")
end

-- The corner of that name, whether its script has run already or not
function Find(name)
  local corner = byName[name]
  if not corner then
    corner = {name = name, lines = {}, buttons = {}, listeners = {}}
    byName[name] = corner
  end
  return corner
end

local function tell(corner)
  for _, listener in ipairs(corner.listeners) do listener() end
end

-- Gives two functions: one prints a line, the other adds a button, or changes what one of that name does.
function Open(name)
  local corner = Find(name)
  all[#all + 1] = corner
  local function say(...)
    local words = {...}
    for i = 1, select("#", ...) do words[i] = Text(words[i]) end
    local line = table.concat(words, "  ")
    print(name, line)
    table.insert(corner.lines, line)
    if #corner.lines > 7 then table.remove(corner.lines, 1) end
    tell(corner)
  end
  local function button(label, press)
    corner.buttons[#corner.buttons + 1] = {label = label, press = function()
      corner.isUsed = true
      press()
      tell(corner)
    end}
    tell(corner)
  end
  return say, button
end
