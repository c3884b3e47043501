local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

local floor = GameObject.new("Floor", {BoxCollider})
floor:GetComponent(BoxCollider).size = Vector3.new(20, 1, 20)
floor.transform.position = Vector3.new(0, -0.5, 0)

-- It is made of what is seen, and nothing is seen yet.
local surface = GameObject.new("Ground", {NavMeshSurface}):GetComponent(NavMeshSurface)
surface.center = Vector3.new(10, 0, 10)
Same(surface.center, Vector3.new(10, 0, 10))
surface.center = 5
Same(surface.center, Vector3.new(10, 0, 10))
surface:BuildNavMesh()
Same(#NavMeshSurface.activeSurfaces, 1)

Same(NavMesh.allAreas, -1)
Same(NavMesh.GetAreaFromName("Jump"), 2)
NavMesh.SetAreaCost(2, 3)
Same(NavMesh.GetAreaCost(2), 3)
Same(NavMesh.GetAreaNames()[1], "Walkable")
Same(NavMesh.GetSettingsCount(), 1)
local found, hit = NavMesh.SamplePosition(Vector3.zero, 5, NavMesh.allAreas)
Same(found, false)
hit.hit = true
hit.position = Vector3.up
Same(hit.hit, true)
Same(hit.position, Vector3.up)

local path = NavMeshPath.new()
Same(NavMesh.CalculatePath(Vector3.zero, Vector3.one, -1, path), false)
Same(path.status, NavMeshPathStatus.PathInvalid)
Same(#path.corners, 0)
Fails("CalculatePath", NavMesh.CalculatePath, Vector3.zero, Vector3.one, -1, nil)

local agent = GameObject.new("Walker", {NavMeshAgent}):GetComponent(NavMeshAgent)
agent.speed = 2
Same(agent.speed, 2)
Same(agent.isOnNavMesh, false)
Same(agent:SetDestination(Vector3.one), false)
Same(select("#", agent:FindClosestEdge()), 2)
Fails("'self' cannot be null", agent.ResetPath)

local carpet = GameObject.new("Carpet", {MeshFilter, MeshRenderer})
local mesh = Mesh.new()
mesh:SetVertices({Vector3.zero, Vector3.forward * 9, Vector3.new(9, 0, 9), Vector3.right * 9})
mesh:SetTriangles({0, 1, 2, 0, 2, 3}, 0)
carpet:GetComponent(MeshFilter).sharedMesh = mesh
surface:BuildNavMesh()
Same(NavMesh.SamplePosition(Vector3.new(4, 0, 4), 0.5, NavMesh.allAreas), true)
Same(NavMesh.SamplePosition(Vector3.new(-4, 0, 4), 0.5, NavMesh.allAreas), false)

local link = GameObject.new("Bridge", {OffMeshLink}):GetComponent(OffMeshLink)
link.startTransform = floor.transform
Same(link.startTransform == floor.transform, true)
link.startTransform = 5
Same(link.startTransform, nil)

-- Whoever closes a bridge does so at once.
local island = Object.Instantiate(carpet)
island.transform.position = Vector3.new(12, 0, 0)
surface:BuildNavMesh()
local shore, beach = GameObject.new("Shore").transform, GameObject.new("Beach").transform
shore.position, beach.position = Vector3.new(8, 0, 4), Vector3.new(13, 0, 4)
link.startTransform, link.endTransform = shore, beach
link:UpdatePositions()
for _, isOpen in ipairs {true, false, true} do
  link.activated = isOpen
  NavMesh.CalculatePath(Vector3.new(4, 0, 4), Vector3.new(16, 0, 4), NavMesh.allAreas, path)
  Same(path.status, isOpen and NavMeshPathStatus.PathComplete or NavMeshPathStatus.PathPartial)
end

local obstacle = GameObject.new("Rock", {NavMeshObstacle}):GetComponent(NavMeshObstacle)
obstacle.carving = true
Same(obstacle.carving, true)
Same(GameObject.new("Jump", {OffMeshLinkHandler}):GetComponent(OffMeshLinkHandler).speedMultiplier, 1)

print("waits")
NavMesh.onPreUpdate = function()
  NavMesh.onPreUpdate = nil
  print("done")
end
