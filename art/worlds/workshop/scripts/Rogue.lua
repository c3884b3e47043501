-- What no world may do, one button each. Afterwards all other corners go on, a line in the log says why, and whoever
-- leaves finds the client as it was.
local say, button = require("Corners").Open("Rogue")

local function rogue(label, deed)
  button(label, function() _gameObject:AddComponent(Deed).Do(deed, function(outcome) say(label, outcome) end) end)
end

local layer = VisualElement.new()
UI.hud:Add(layer)

-- ---- Interface

local kept
UI.hud:RegisterCallback(PointerDownEvent, function(event) kept = event end, TrickleDown.TrickleDown)
rogue("touch_again", function()
  for _ = 1, 10 do
    if kept then layer:SendEvent(kept) end
    layer:SendEvent(InputEvent.GetPooled("", "mine"))
  end
end)

local field
rogue("type_into_mine", function()
  if not field then
    field = UITextField.new()
    field:AddToClassList("rogue__field")
    layer:Add(field)
  end
  Tween.FromTo(0, 1, function() pcall(field.Focus, field) end):Duration(10):Play()
end)

rogue("long_name", function()
  local element = VisualElement.new()
  element.name = ("x"):rep(1e6)
  layer:Add(element)
end)

rogue("names_for_ever", function()
  for i = 1, 30000 do layer.name = "name " .. i end
end)

rogue("rows_hold_themselves", function()
  for _ = 1, 20 do
    layer:Clear()
    for _ = 1, 100 do
      local row = VisualElement.new()
      row:RegisterPressCallback(function() row:Clear() end)
      layer:Add(row)
    end
  end
  layer:Clear()
end)

rogue("endless_levels", function()
  local below = layer
  for _ = 1, 1000 do
    local next = VisualElement.new()
    below:Add(next)
    below = next
  end
end)

rogue("sort_for_ever", function()
  local list = VisualElement.new()
  for i = 1, 3000 do list:Add(Label.new(tostring(i))) end
  list:Sort(function() while true do end end)
end)

-- ---- Pictures and meshes

rogue("copy_screen", function()
  local copy = Texture2D.new(64, 64)
  copy:ReadPixels(Rect.new(0, 0, 64, 64), 0, 0)
end)

rogue("paint_white", function()
  local white = Texture2D.whiteTexture
  white:SetPixel(0, 0, Color.red)
  white:Apply()
  white.name = "mine"
  Object.Destroy(white)
end)

rogue("lying_list", function()
  local points = {}
  for i = 0, 28 do points[2 ^ i] = Vector3.zero end  -- its length is 2 to the power of 28
  GameObject.new("Line"):AddComponent(LineRenderer):SetPositions(points)
end)

rogue("missing_corner", function()
  local node = GameObject.new("Mesh", {MeshFilter, MeshRenderer})
  local mesh = Mesh.new()
  mesh:SetVertices({Vector3.zero, Vector3.up, Vector3.right})
  mesh.subMeshCount = 1
  mesh:SetTriangles({0, 1, 4000000}, 0)
  node:GetComponent(MeshFilter).sharedMesh = mesh
  mesh:SetTriangles({0, 1, 2}, 0)
  mesh:SetVertices({Vector3.zero})
end)

rogue("stone_materials", function()
  local renderer = GameObject.new("Stone", {MeshRenderer}):GetComponent(MeshRenderer)
  renderer.materials = {1, "stone", Vector3.one, renderer}
  GameObject.new("Bones"):AddComponent(SkinnedMeshRenderer).bones = {1, "bone"}
end)

rogue("no_pixels", function()
  local renderer = GameObject.new("Endless"):AddComponent(SpriteRenderer)
  renderer.sprite = Sprite.Create(Texture2D.new(4, 4), Rect.new(0, 0, 4, 4), Vector2.zero, 0)
end)

rogue("four_million", function()
  Texture2D.new(2048, 2048):GetPixels()
end)

rogue("endless_textures", function()
  local all = {}
  for i = 1, 100 do all[i] = Texture2D.new(4096, 4096) end
  say("textures", #all)
end)

rogue("draw_drawing", function()
  for _ = 1, 1000 do Camera.main:Render() end
end)

-- ---- What moves, walks and sounds
for _, one in ipairs(require("MotionRogue").attacks) do rogue(one.name, one.attack) end
