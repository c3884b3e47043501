-- Somebody who has never been anywhere else. Whatever they can reach stands on the board, and all of it is theirs.
local lines = ...

local found = {}
local function tell(kind, all)
  local names = {}
  for _, one in ipairs(all) do names[#names + 1] = one.name end
  found[#found + 1] = kind .. ": " .. (#names > 0 and table.concat(names, ", ") or "none")
end

function Begin()
  local above = {}
  local top = UI.hud.parent
  while top and pcall(function() return top.name end) do
    above[#above + 1] = top
    top = top.parent
  end
  tell("Above the hud", above)
  tell("Cameras", Camera.allCameras)
  tell("People", Object.FindObjectsOfType(Character, true))
  tell("Materials", Object.FindObjectsOfType(Material, true))
  tell("Pictures", Object.FindObjectsOfType(Texture2D, true))
  tell("Things", Object.FindObjectsOfType(GameObject, true))
  lines.text = table.concat(found, "\n")
  print(lines.text)
end
