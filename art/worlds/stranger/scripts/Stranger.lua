-- Somebody who has never been anywhere else. How much they can reach stands on the board, what it is in the log; and all
-- of it is theirs.
local lines = ...

local found = {tostring(Strings.board)}
local function tell(kind, all)
  local names = {}
  for _, one in ipairs(all) do names[#names + 1] = one.name end
  print(kind, table.concat(names, ", "))
  if #names > 0 then found[#found + 1] = tostring(Strings[kind]) .. ": " .. #names end
end

function Begin()
  local above = {}
  local top = UI.hud.parent
  while top and pcall(function() return top.name end) do
    above[#above + 1] = top
    top = top.parent
  end
  tell("above_hud", above)
  tell("cameras", Camera.allCameras)
  tell("people", Object.FindObjectsOfType(Character, true))
  tell("materials", Object.FindObjectsOfType(Material, true))
  tell("pictures", Object.FindObjectsOfType(Texture2D, true))
  tell("things", Object.FindObjectsOfType(GameObject, true))
  lines.text = table.concat(found, "\n")
end
