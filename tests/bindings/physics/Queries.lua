local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

-- Five colliders in a row along x, two metres apart, each one metre high.
local function Place(name, kind, x, layer)
  local node = GameObject.new(name, {kind})
  node.transform.position = Vector3.new(x, 0, 0)
  node.layer = layer or 0
  return node:GetComponent(kind)
end
local box, ball, pill = Place("box", BoxCollider, 0), Place("ball", SphereCollider, 2), Place("pill", CapsuleCollider, 4)
local ignored, trigger = Place("ignored", BoxCollider, 6, 2), Place("trigger", BoxCollider, 8)
pill.height = 1
trigger.isTrigger = true

local left = Vector3.new(-5, 0, 0)
local function Names(found)
  local names = {}
  for i, one in ipairs(found) do names[i] = (one.collider or one).name end
  return table.concat(names, " ")
end
local function Sorted(found)  -- those in a place come in any order
  table.sort(found, function(a, b) return a.name < b.name end)
  return Names(found)
end

local isHit, hit = Physics.Raycast(left, Vector3.right)
Same(isHit, true)
Same(hit.collider == box, true)
Same(hit.point, Vector3.new(-0.5, 0, 0))
Same(hit.normal, Vector3.left)
Near(hit.distance, 4.5)
Same(hit.transform == box.transform, true)
Same(hit.rigidbody, nil)
hit.distance = 5
Same(hit.distance, 5)
hit.barycentricCoordinate = Vector3.new(0.2, 0.3, 0.9)
Same(hit.barycentricCoordinate, Vector3.new(0.5, 0.2, 0.3))

-- All but layer 2, nearest first; with layers as they are given.
Same(Names(Physics.RaycastAll(left, Vector3.right)), "box ball pill trigger")
Same(Names(Physics.RaycastAll(left, Vector3.right, 100, Physics.allLayers)), "box ball pill ignored trigger")
Same(Names(Physics.RaycastAll(Ray.new(left, Vector3.right), 7)), "box ball")
Same(Names(Physics.SphereCastAll(left, 0.25, Vector3.right, 5)), "box")
Same(Names(Physics.BoxCastAll(left, Vector3.one * 0.1, Vector3.right)), "box ball pill trigger")
Same(Names(Physics.CapsuleCastAll(left, left + Vector3.up, 0.1, Vector3.right)), "box ball pill trigger")
Physics.queriesHitTriggers = false
Same(Names(Physics.RaycastAll(left, Vector3.right)), "box ball pill")
Physics.queriesHitTriggers = true
Same(Physics.Linecast(left, Vector3.new(-1, 0, 0)), false)
Same(Physics.Linecast(left, Vector3.zero), true)
Same(Physics.Linecast(left, Vector3.zero, 2), false)

-- Who hands over a hit to be filled gets the same two results.
local given = hit
Same(select(2, Physics.Raycast(left + Vector3.up * 50, Vector3.right, given)).collider, nil)
Same(given.collider == box, true)
Same(Physics.Raycast(Ray.new(left, Vector3.right), given), true)
Same(Physics.SphereCast(left, 0.1, Vector3.right, given), true)
Same(Physics.BoxCast(left, Vector3.one * 0.1, Vector3.right, given), true)
Same(Physics.Linecast(left, Vector3.zero, given), true)
Fails("__Static_Raycast(Vector3, Vector3, RaycastHit)", Physics.Raycast, left, Vector3.right, nil)

-- Nothing is a record of zeros, and an empty table.
isHit, hit = Physics.SphereCast(left, 0.1, Vector3.up)
Same(isHit, false)
Same(hit.point, Vector3.zero)
Same(hit.collider, nil)
Same(#Physics.OverlapSphere(Vector3.new(0, 50, 0), 1), 0)

Same(Names(Physics.OverlapSphere(Vector3.new(6, 0, 0), 0.1)), "ignored")
Same(Physics.CheckSphere(Vector3.new(6, 0, 0), 0.1), false)
Same(Physics.CheckSphere(Vector3.new(6, 0, 0), 0.1, 4), true)
Same(Physics.CheckBox(Vector3.zero, Vector3.one), true)
Same(Physics.CheckCapsule(Vector3.new(0, 2, 0), Vector3.new(0, 3, 0), 0.5), false)
Same(Names(Physics.OverlapBox(Vector3.zero, Vector3.one, Quaternion.identity, 1)), "box")
Same(Sorted(Physics.OverlapCapsule(Vector3.zero, Vector3.new(2, 0, 0), 0.1)), "ball box")

Fails("__Static_Raycast(String)", Physics.Raycast, "there")
Fails("IgnoreCollision(Collider, Collider, Boolean)", Physics.IgnoreCollision, box)

-- Rules and settings
Physics.IgnoreLayerCollision(8, 9)
Same(Physics.GetIgnoreLayerCollision(9, 8), true)
Physics.IgnoreLayerCollision(8, 9, false)
Same(Physics.GetIgnoreLayerCollision(8, 9), false)
Physics.IgnoreCollision(box, ball)
Same(Physics.GetIgnoreCollision(ball, box), true)
Physics.gravity = 5
Same(Physics.gravity, Vector3.new(0, -9.81, 0))

-- As if they stood somewhere else
Same(Physics.ClosestPoint(Vector3.new(0, 9, 0), box, Vector3.zero, Quaternion.identity), Vector3.new(0, 0.5, 0))
local overlaps, way, distance = Physics.ComputePenetration(box, Vector3.zero, Quaternion.identity,
                                                           ball, Vector3.new(0.9, 0, 0), Quaternion.identity)
Same(overlaps, true)
Near(math.abs(way.x), 1)
check.Near(math.floor(distance * 10 + 0.5), 1)

Same(box:Raycast(Ray.new(left, Vector3.right), 10), true)
Same(box:ClosestPoint(Vector3.new(9, 0, 0)), Vector3.new(0.5, 0, 0))
Same(box.bounds.size, Vector3.one)

box.center = Vector3.up
box.size = Vector3.one * 2
Same(box.bounds.max, Vector3.new(1, 2, 1))

-- Of a mesh it also tells where in it: in the second of its triangles.
local sheet = Mesh.new()
sheet:SetVertices({Vector3.zero, Vector3.up, Vector3.new(1, 1, 0), Vector3.right})
sheet:SetTriangles({0, 1, 2, 0, 2, 3}, 0)
local wall = Place("wall", MeshCollider, 20)
wall.sharedMesh = sheet
isHit, hit = wall:Raycast(Ray.new(Vector3.new(20.5, 0.25, -5), Vector3.forward), 10)
Same(isHit, true)
Same(hit.triangleIndex, 1)
Same(hit.barycentricCoordinate, Vector3.new(0.5, 0.25, 0.25))

pill.direction = 0
Same(pill.direction, 0)
Object.DestroyImmediate(box.gameObject)
Same(select(2, Physics.Raycast(left, Vector3.right)).collider == ball, true)
