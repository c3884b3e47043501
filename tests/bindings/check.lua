-- For the scripts that try what is bound: local check = require("../check")

local function text(value)
  return type(value) == "string" and ("%q"):format(value) or tostring(value)
end

-- Values of the client count as the same if they read the same.
function Same(value, expected)
  if value == expected or (type(value) == "userdata" and tostring(value) == tostring(expected)) then return end
  error(text(value) .. " instead of " .. text(expected), 2)
end

function Near(value, expected)
  if math.abs(value - expected) > 1e-4 then error(value .. " instead of about " .. expected, 2) end
end

-- The call raises an error that says this.
function Fails(part, call, ...)
  local worked, message = pcall(call, ...)
  if worked then error("it works", 2) end
  if not message:find(part, 1, true) then error(text(message) .. " instead of " .. text(part), 2) end
end
