-- Somebody who breaks whatever people, the camera and the place are made of.
local function shatter(node)
  for i = node.childCount - 1, 0, -1 do pcall(function() shatter(node:GetChild(i)) end) end
  for _, part in ipairs(node:GetComponents(Component) or {}) do pcall(Object.Destroy, part) end
  pcall(Object.Destroy, node.gameObject)
end
local frames = 0
function Tick()
  frames = frames + 1
  for _, player in ipairs(scene.players) do
    local character = player.character
    if character and frames % 5 == 1 then pcall(shatter, character.transform) end
    if player.pet and player.pet.character then pcall(shatter, player.pet.character.transform) end
  end
  if frames == 20 and scene.mainCamera then shatter(scene.mainCamera.transform) end
end
