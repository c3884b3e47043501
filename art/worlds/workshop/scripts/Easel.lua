-- Two cubes. Their lids have a material that both share; the sides of the first are its own.
local lit, first, second, eye = ...  -- a material, two nodes, a second camera

local corners = require("Corners")
local say, button = corners.Open("Easel")
corners.Find("Easel").leave = function() eye.gameObject:SetActive(false) end

local function cube()
  local places, sides, lids = {}, {}, {}
  for _, face in ipairs {
    {Vector3.back, Vector3.up}, {Vector3.right, Vector3.up}, {Vector3.forward, Vector3.up}, {Vector3.left, Vector3.up},
    {Vector3.up, Vector3.forward}, {Vector3.down, Vector3.back},
  } do
    local out, up = face[1], face[2]
    local aside, first = Vector3.Cross(up, out), #places
    for _, corner in ipairs {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}} do
      places[#places + 1] = (out - aside * corner[1] + up * corner[2]) * 0.5
    end
    local part = math.abs(out.y) > 0 and lids or sides
    for _, index in ipairs {0, 1, 2, 0, 2, 3} do part[#part + 1] = first + index end
  end
  local mesh = Mesh.new()
  mesh:SetVertices(places)
  mesh.subMeshCount = 2
  mesh:SetTriangles(sides, 0)
  mesh:SetTriangles(lids, 1)
  mesh:RecalculateNormals()
  return mesh
end

local function paint(color)
  local made = Material.new(lit)
  made.color = color
  return made
end

local mesh, shared = cube(), paint(Color.new(1, 0.97, 0.82))
local renderers = {first:GetComponent(MeshRenderer), second:GetComponent(MeshRenderer)}
for i, renderer in ipairs(renderers) do
  renderer.gameObject:GetComponent(MeshFilter).sharedMesh = mesh
  renderer.materials = {paint(i == 1 and Color.new(1, 0.45, 0.42) or Color.new(0.3, 0.72, 0.75)), shared}
end

local hue = 0
local function another()
  hue = (hue + 0.21) % 1
  return Color.HSVToRGB(hue, 0.55, 1)
end

button("by_name", function()
  local own = renderers[1].sharedMaterials[1]
  own:SetColor("_BaseColor", another())
  say("sides", tostring(own:GetColor("_BaseColor")))
end)
button("by_number", function()
  local number = Shader.PropertyToID("_BaseColor")
  renderers[1].sharedMaterials[1]:SetColor(number, another())
  say("sides", "property", number)
end)
button("shared", function()
  renderers[1].sharedMaterials[2].color = another()
  say("both_lids")
end)
button("own", function()
  renderers[1].materials[2].color = another()
  say("one_lid", renderers[1].sharedMaterials[2] == renderers[2].sharedMaterials[2] and "still_shared" or "own_now")
end)
button("share_again", function()
  for _, renderer in ipairs(renderers) do renderer.sharedMaterials = {renderer.sharedMaterials[1], shared} end
  say("one_material")
end)
local block = MaterialPropertyBlock.new()
button("block_on_one", function()
  block:SetColor("_BaseColor", another())
  if renderers[2]:HasPropertyBlock() then renderers[2]:SetPropertyBlock(nil, 1) else renderers[2]:SetPropertyBlock(block, 1) end
  say("block_on_lid", tostring(renderers[2]:HasPropertyBlock()))
end)
button("second_camera", function()
  eye.gameObject:SetActive(not eye.gameObject.activeSelf)
  eye.rect, eye.depth = Rect.new(0.27, 0.8, 0.52, 0.115), 1
  say("cameras", Camera.allCamerasCount)
end)
button("its_lens", function()
  local angle = eye.fieldOfView
  eye.usePhysicalProperties, eye.fieldOfView = true, angle
  eye.lensShift = eye.lensShift.x == 0 and Vector2.new(0.3, 0) or Vector2.zero
  say("lens_aside", eye.lensShift.x)
end)

Input.Tapped:Connect(function(tap)
  local found, hit = Physics.Raycast(scene.mainCamera:ScreenPointToRay(tap.position))
  local renderer = found and hit.collider:GetComponent(MeshRenderer)
  if renderer ~= renderers[1] and renderer ~= renderers[2] then return end
  renderer.sharedMaterials[1].color = another()
  say("ray_hits", renderer.gameObject.name, tostring(hit.point))
end)
