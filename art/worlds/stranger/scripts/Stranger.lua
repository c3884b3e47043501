-- Somebody who has never been anywhere else. Whatever they can reach stands on the board, and all of it is theirs.
local lines = ...

local found = {}
local function tell(kind, all)
  local names = {}
  for _, one in ipairs(all) do names[#names + 1] = one.name end
  found[#found + 1] = tostring(Strings[kind]) .. ": " .. (#names > 0 and table.concat(names, ", ") or tostring(Strings.none))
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
  print(lines.text)
end
