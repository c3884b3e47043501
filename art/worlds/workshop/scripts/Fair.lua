-- A ribbon, a ball with a trail, a fountain in the wind, and a honeycomb that knows where one taps.
local lit, line, ball, fountain, wind, comb, marker = ...

local say, button = require("Corners").Open("Fair")

local points = {
  Vector3.new(-2.6, 5.4, 5), Vector3.new(-1.3, 6, 5), Vector3.new(0, 5.6, 5), Vector3.new(1.3, 6, 5), Vector3.new(2.6, 5.4, 5),
}
local ribbon = line:GetComponent(LineRenderer)
ribbon.useWorldSpace = false
ribbon.positionCount = #points
ribbon:SetPositions(points)

local looks = {
  {"thin_end", function()
    ribbon.startWidth, ribbon.endWidth = 0.3, 0.05
  end},
  {"two_colours", function() ribbon.startColor, ribbon.endColor = Color.new(1, 0.45, 0.42), Color.new(0.3, 0.72, 0.75) end},
  {"round_ends", function() ribbon.numCapVertices, ribbon.numCornerVertices = 8, 4 end},
  {"ring", function() ribbon.loop = true end},
  {"flat", function() ribbon.alignment = LineAlignment.TransformZ end},
  {"plain", function()
    ribbon.loop, ribbon.alignment = false, LineAlignment.View
    ribbon.startWidth, ribbon.endWidth = 0.16, 0.16
    ribbon.startColor, ribbon.endColor = Color.new(1, 0.85, 0.4), Color.new(1, 0.85, 0.4)
    ribbon.numCapVertices, ribbon.numCornerVertices = 0, 0
  end},
}
local look = #looks
looks[look][2]()

-- The ball goes round; its trail says where it has been.
local trail = ball:GetComponent(TrailRenderer)
trail.time, trail.startWidth, trail.endWidth = 1.2, 0.3, 0
trail.startColor, trail.endColor = Color.new(1, 0.45, 0.42), Color.new(1, 0.45, 0.42, 0)
local middle, angle = ball.localPosition, 0

function Tick()
  angle = angle + 0.05
  ball.localPosition = middle + Vector3.new(math.cos(angle), math.sin(angle * 2) * 0.3, math.sin(angle)) * 0.8
end

comb.cellLayout, comb.cellSwizzle = CellLayout.Hexagon, CellSwizzle.XZY  -- flat on the ground
comb.cellSize = Vector3.new(0.87, 1, 0)

local function hexagon(radius)  -- corners round a middle
  local corners = {}
  for i = 0, 5 do
    local turned = math.rad(60 * i)
    corners[#corners + 1] = Vector3.new(math.sin(turned), 0, math.cos(turned)) * radius
  end
  return corners
end

local function show(node, cells, radius, colour)
  local places, indices = {}, {}
  for _, cell in ipairs(cells) do
    local first = #places
    for _, corner in ipairs(hexagon(radius)) do places[#places + 1] = comb:CellToLocalInterpolated(cell) + corner end
    for i = 1, 4 do
      for _, index in ipairs {0, i, i + 1} do indices[#indices + 1] = first + index end
    end
  end
  local mesh = Mesh.new()
  mesh:SetVertices(places)
  mesh.subMeshCount = 1
  mesh:SetTriangles(indices, 0)
  mesh:RecalculateNormals()
  node:GetComponent(MeshFilter).sharedMesh = mesh
  local material = Material.new(lit)
  material.color = colour
  node:GetComponent(MeshRenderer).material = material
end

local cells = {}
for x = -2, 1 do
  for y = -1, 1 do cells[#cells + 1] = Vector3.new(x, y, 0) end
end
show(comb, cells, 0.46, Color.new(1, 0.85, 0.4))
show(marker, {Vector3.zero}, 0.46, Color.new(0.32, 1, 0.65))

button("ribbon", function()
  look = look % #looks + 1
  looks[look][2]()
  say(looks[look][1], "how_wide", ribbon.startWidth)
end)
button("bake", function()
  local mesh = Mesh.new()
  ribbon:BakeMesh(mesh, scene.mainCamera)
  say("ribbon", "corners", mesh.vertexCount, tostring(mesh.bounds.size))
  trail:BakeMesh(mesh, scene.mainCamera)
  say("trail", "corners", mesh.vertexCount)
end)
button("clear_trail", function() trail:Clear() end)

local function command(label, deed)
  button(label, function()
    deed()
    say(label, "drops", fountain.particleCount, fountain.isEmitting and "more_come" or "no_more_come")
  end)
end
command("play", function() fountain:Play() end)
command("stop", function() fountain:Stop() end)
command("pause", function() fountain:Pause() end)
command("clear", function() fountain:Clear() end)
command("forty_at_once", function() fountain:Emit(40) end)
command("two_seconds_later", function() fountain:Simulate(2) end)
button("wind", function()
  wind.gameObject:SetActive(not wind.gameObject.activeSelf)
  if wind.gameObject.activeSelf then say("wind_reaches", wind.endRange) else say("calm") end
end)

Input.Tapped:Connect(function(tap)
  local found, hit = Physics.Raycast(scene.mainCamera:ScreenPointToRay(tap.position))
  if not found or Vector3.Distance(hit.point, _transform.position) > 4 then return end
  local cell = comb:LocalToCellInterpolated(comb:WorldToLocal(hit.point))
  cell = Vector3.new(math.floor(cell.x + 0.5), math.floor(cell.y + 0.5), 0)
  marker.position = comb:LocalToWorld(comb:CellToLocalInterpolated(cell))
  marker.position = marker.position + Vector3.up * 0.02
  say("cell", cell.x, cell.y)
end)
