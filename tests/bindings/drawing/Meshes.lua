local check = require("../check")
local Same, Near = check.Same, check.Near

local mesh = Mesh.new()
mesh.name = "Square"
mesh:SetVertices({Vector3.zero, Vector3.right, Vector3.new(1, 1, 0), Vector3.up})
Same(mesh.vertexCount, 4)
Same(mesh.bounds.size, Vector3.new(1, 1, 0))
mesh:SetVertices(nil)
Same(mesh.vertexCount, 4)  -- a list that is missing changes nothing
mesh.subMeshCount = 1
mesh:SetTriangles({0, 2, 1, 0, 3, 2}, 0)
Same(#mesh.triangles, 6)
mesh:SetTriangles({9, 9, 9, 0, 2, 1, 0, 3, 2}, 3, 6)  -- of the first part, if none is named
Same(#mesh.triangles, 6)
Same(mesh.triangles[2], 2)
Same(mesh:GetIndexCount(0), 6)
mesh:RecalculateNormals()
Same(mesh.normals[1], Vector3.new(0, 0, -1))
mesh:SetUVs(0, {Vector2.zero, Vector2.right, Vector2.one, Vector2.up})
Same(mesh.uv[3], Vector2.one)
Same(#mesh.uv2, 0)
Same(mesh:SetUVs(8, {Vector2.zero}), nil)
mesh:SetColors({Color.red, Color.red, Color.red, Color.red})
Same(#mesh.colors, 4)
Same(mesh.vertexAttributeCount, 4)
Same(mesh:SetTriangles({0, 1}, 0), nil)
Same(mesh:SetTriangles({0, 1, 2}, 1), nil)

-- More parts, of some of a list, with a base
mesh.subMeshCount = 2
mesh:SetTriangles({0, 1, 2}, 1, true, 1)
Same(mesh:GetTriangles(1)[1], 1)
Same(mesh:GetTriangles(1, false)[1], 0)
Same(mesh:GetBaseVertex(1), 1)
Same(mesh:GetIndexStart(1), 6)
mesh:SetTriangles({9, 9, 9, 0, 1, 2}, 3, 3, 1, true, 0)
Same(#mesh:GetTriangles(1), 3)
Same(mesh:GetTriangles(1)[1], 0)

local node = GameObject.new("Square")
local filter = node:AddComponent(MeshFilter)
local renderer = node:AddComponent(MeshRenderer)
filter.mesh = mesh
Same(filter.sharedMesh == mesh, true)
Same(filter.mesh == mesh, true)
Near(renderer.bounds.size.x, 1)
local other = GameObject.new("Other"):AddComponent(MeshFilter)
other.sharedMesh = mesh
Same(other.mesh == mesh, false)  -- its own now
Same(other.mesh == other.sharedMesh, true)
Same(other.mesh.vertexCount, 4)

-- One can bump into it, as it was when the collider got it.
local collider = GameObject.new("Wall"):AddComponent(MeshCollider)
collider.transform.position = Vector3.new(50, 0, 0)
collider.sharedMesh = mesh
Same(collider.sharedMesh == mesh, true)
local isHit, hit = Physics.Raycast(Vector3.new(50.25, 0.5, -3), Vector3.forward)
Same(isHit, true)
Same(hit.collider == collider, true)
Near(hit.textureCoord.x, 0.25)
local copy = Object.Instantiate(collider)
Same(copy.sharedMesh.vertexCount, 4)

mesh:UploadMeshData(true)
Same(mesh.isReadable, false)
Same(mesh.vertices, nil)
mesh:Clear()
Same(mesh.vertexCount, 0)

-- Lines
local line = GameObject.new("Line"):AddComponent(LineRenderer)
line.positionCount = 3
line:SetPositions({Vector3.zero, Vector3.right, Vector3.new(2, 0, 0)})
Same(line:GetPosition(1), Vector3.right)
line:SetPosition(2, Vector3.new(3, 0, 0))
Same(line:GetPosition(2).x, 3)
line.startWidth = 0.5
line.endWidth = 0.25
Near(line.startWidth, 0.5)
Near(line.endWidth, 0.25)
line.startColor = Color.red
Same(line.startColor, Color.red)
local shape = Mesh.new()
line:BakeMesh(shape)
Same(shape.vertexCount > 5, true)
line:Simplify(0.1)
Same(line.positionCount, 2)
line.positionCount = 1e8  -- refused
Same(line:GetPosition(5), nil)

local lines = {}
for i = 1, 60 do
  lines[i] = GameObject.new("Line"):AddComponent(LineRenderer)
  lines[i].positionCount = 10000
end
Same(lines[1].positionCount, 10000)
Same(lines[60].positionCount, 0)  -- all together have too many
Same(Object.Instantiate(lines[1]), nil)
for _, other in ipairs(lines) do Object.DestroyImmediate(other.gameObject) end
line.positionCount = 10000
Same(line.positionCount, 10000)
line.positionCount = 2

local trail = GameObject.new("Trail"):AddComponent(TrailRenderer)
trail:AddPosition(Vector3.one)
trail:AddPositions({Vector3.zero, Vector3.up})
Same(trail.positionCount, 3)
trail:Clear()
Same(trail.positionCount, 0)
