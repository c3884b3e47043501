-- Plain bodies for corners that build what they need. Each is a node below another one, in a colour of its own.
local lit = ...  -- the material that has colours

-- A mesh of flat sides. Seen from outside, the corners of a side go round with the clock.
local function solid(sides)
  local corners, triangles = {}, {}
  for _, side in ipairs(sides) do
    local first = #corners
    for i, corner in ipairs(side) do
      corners[first + i] = corner
      if i > 2 then
        for _, index in ipairs {first, first + i - 2, first + i - 1} do triangles[#triangles + 1] = index end
      end
    end
  end
  local mesh = Mesh.new()
  mesh:SetVertices(corners)
  mesh:SetTriangles(triangles, 0)
  mesh:RecalculateNormals()
  return mesh
end

local function show(name, parent, place, mesh, colour)
  local node = GameObject.new(name, {MeshFilter, MeshRenderer})
  node.transform:SetParent(parent, false)
  node.transform.localPosition = place
  node:GetComponent(MeshFilter).sharedMesh = mesh
  node:GetComponent(MeshRenderer).sharedMaterial = lit
  Paint(node, colour)
  return node
end

function Paint(node, colour)
  if lit then node:GetComponent(MeshRenderer).material.color = colour end
end

-- People go round it from now on.
function Block(node, size, centre)
  local obstacle = node:AddComponent(NavMeshObstacle)
  obstacle.size, obstacle.center, obstacle.carving = size, centre or Vector3.zero, true
end

function Box(name, parent, place, size, colour)
  local function at(x, y, z) return Vector3.new(x * size.x, y * size.y, z * size.z) * 0.5 end
  return show(name, parent, place, solid {
    {at(-1, -1, -1), at(-1, 1, -1), at(1, 1, -1), at(1, -1, -1)}, {at(1, -1, 1), at(1, 1, 1), at(-1, 1, 1), at(-1, -1, 1)},
    {at(-1, 1, -1), at(-1, 1, 1), at(1, 1, 1), at(1, 1, -1)}, {at(-1, -1, 1), at(-1, -1, -1), at(1, -1, -1), at(1, -1, 1)},
    {at(-1, -1, 1), at(-1, 1, 1), at(-1, 1, -1), at(-1, -1, -1)}, {at(1, -1, -1), at(1, 1, -1), at(1, 1, 1), at(1, -1, 1)},
  }, colour)
end

-- Goes up from the front edge of its foot to the back
function Ramp(name, parent, place, size, colour)
  local function at(x, y, z) return Vector3.new(x * size.x / 2, y * size.y, z * size.z / 2) end
  return show(name, parent, place, solid {
    {at(-1, 0, -1), at(-1, 1, 1), at(1, 1, 1), at(1, 0, -1)}, {at(1, 0, 1), at(1, 1, 1), at(-1, 1, 1), at(-1, 0, 1)},
    {at(-1, 0, 1), at(-1, 0, -1), at(1, 0, -1), at(1, 0, 1)}, {at(-1, 0, 1), at(-1, 1, 1), at(-1, 0, -1)},
    {at(1, 0, -1), at(1, 1, 1), at(1, 0, 1)},
  }, colour)
end

-- As high as it is wide it is a ball.
function Pill(name, parent, place, radius, height, colour)
  local straight, rounds = height / 2 - radius, 12
  local function at(ring, round)  -- five below the straight part and five above
    local up, about = math.pi / 8 * (ring < 5 and ring - 4 or ring - 5), 2 * math.pi * round / rounds
    local y = radius * math.sin(up) + (ring < 5 and -straight or straight)
    return Vector3.new(radius * math.cos(up) * math.sin(about), y, radius * math.cos(up) * math.cos(about))
  end
  local sides = {}
  for ring = 0, 8 do
    for round = 0, rounds - 1 do
      sides[#sides + 1] = {at(ring, round), at(ring, round + 1), at(ring + 1, round + 1), at(ring + 1, round)}
    end
  end
  return show(name, parent, place, solid(sides), colour)
end
