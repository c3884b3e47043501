-- Bodies that fall, roll and push. A tap pushes what it hits, and each question to the physics colours whom it finds.
local corners = require("Corners")
local say, button = corners.Open("Yard")
local shapes = require("Shapes")

local Coral, Teal, Sun, Plum, Cream = Color.new(0.93, 0.42, 0.36), Color.new(0.2, 0.65, 0.62), Color.new(1, 0.76, 0.3),
                                      Color.new(0.5, 0.32, 0.6), Color.new(1, 0.95, 0.82)
local Ghost, Shelf = 20, 21  -- two layers that don't meet
Physics.IgnoreLayerCollision(Ghost, Shelf)

-- What stands still: a ramp to roll down, and a shelf that lets one of two through
local ramp = shapes.Ramp("Ramp", _transform, Vector3.new(2.3, 0, 3.7), Vector3.new(1.1, 1, 1.8), Cream)
shapes.Block(ramp, Vector3.new(1.1, 1, 1.8), Vector3.up * 0.5)
ramp:AddComponent(MeshCollider).sharedMesh = ramp:GetComponent(MeshFilter).sharedMesh
local size = Vector3.new(1.4, 0.1, 0.8)
local shelf = shapes.Box("Shelf", _transform, Vector3.new(-2.2, 0.8, 3.7), size, Cream)
shelf:AddComponent(BoxCollider).size = size
shelf.layer = Shelf
shapes.Block(shelf, Vector3.new(size.x, 1.6, size.z))

-- What moves, and where it begins
local bodies = {}
local function loose(thing, colour, layer)
  thing.layer = layer or 0
  thing:AddComponent(TapHandler).moveTo = false  -- a tap pushes it, and nobody walks there
  local body = thing:AddComponent(Rigidbody)
  body.linearDamping, body.angularDamping = 0.8, 2  -- or the marble rolls on into the next corner
  bodies[#bodies + 1] = {thing = thing, body = body, colour = colour, home = thing.transform.position}
end
local function box(name, place, size, colour, layer)
  local thing = shapes.Box(name, _transform, place, Vector3.one * size, colour)
  thing:AddComponent(BoxCollider).size = Vector3.one * size
  loose(thing, colour, layer)
end
local function ball(name, place, radius, colour)
  local thing = shapes.Pill(name, _transform, place, radius, radius * 2, colour)
  thing:AddComponent(SphereCollider).radius = radius
  loose(thing, colour)
end
box("Box", Vector3.new(-1.4, 0.31, 2), 0.6, Coral)
ball("Ball", Vector3.new(0, 0.31, 2), 0.3, Teal)
local pill = shapes.Pill("Pill", _transform, Vector3.new(1.4, 0.51, 2), 0.25, 1, Sun)
local capsule = pill:AddComponent(CapsuleCollider)
capsule.radius, capsule.height = 0.25, 1
loose(pill, Sun)
ball("Marble", Vector3.new(2.3, 1.4, 4.3), 0.2, Plum)
box("Solid", Vector3.new(-2.5, 1.5, 3.7), 0.3, Plum)
box("Ghost", Vector3.new(-1.9, 1.5, 3.7), 0.3, Color.white, Ghost)

-- The gate is a trigger on this node. It notices who goes through, and how many are in it.
local gate = _gameObject:AddComponent(BoxCollider)
gate.isTrigger, gate.center, gate.size = true, Vector3.new(0, 0.6, 3.4), Vector3.new(1.5, 1.2, 0.2)
for _, x in ipairs {-0.8, 0.8} do shapes.Box("Post", _transform, Vector3.new(x, 0.6, 3.4), Vector3.new(0.1, 1.2, 0.1), Teal) end
local inside = 0
function TriggerBegin(other)
  inside = inside + 1
  say("into_gate", other.name, inside)
end
function TriggerEnd(other)  -- nobody, if it was destroyed there
  inside = inside - 1
  say("out_of_gate", other and other.name or "somebody", inside)
end

-- A tap pushes by the chosen mode, as hard as it takes to see it.
local modes = {{"Impulse", 4}, {"Force", 250}, {"VelocityChange", 4}, {"Acceleration", 250}}
local mode = 1
Input.Tapped:Connect(function(tap)
  local ray = scene.mainCamera:ScreenPointToRay(tap.position)
  local found, hit = Physics.Raycast(ray)
  if not (found and hit.transform:IsChildOf(_transform)) then return end
  say(hit.transform.name, ("%.1f m"):format(hit.distance), tostring(hit.normal))
  if hit.rigidbody then
    hit.rigidbody:AddForceAtPosition(ray.direction * modes[mode][2], hit.point, ForceMode[modes[mode][1]])
  end
end)

-- Fifteen questions, all about the row in front
local function at(x, y, z) return _transform:TransformPoint(Vector3.new(x, y, z)) end
local left, right, up, all = at(-2.6, 0.35, 2), Vector3.right, Vector3.up, Physics.defaultRaycastLayers
local way, half = 5.2, Vector3.one * 0.2
local questions = {
  {"Raycast", left, right, way}, {"RaycastAll", left, right, way}, {"Linecast", left, left + right * way},
  {"SphereCast", left, 0.2, right, way}, {"SphereCastAll", left, 0.2, right, way},
  {"CapsuleCast", left, left + up, 0.2, right, way}, {"CapsuleCastAll", left, left + up, 0.2, right, way},
  {"BoxCast", left, half, right, Quaternion.identity, way}, {"BoxCastAll", left, half, right, Quaternion.identity, way},
  {"OverlapSphere", at(0, 0.35, 2), 1.5, all}, {"OverlapCapsule", left, left + right * way, 0.2, all},
  {"OverlapBox", at(0, 0.35, 2), half, Quaternion.identity, all},
  {"CheckSphere", at(0, 0.35, 2), 0.2}, {"CheckCapsule", left, left + right * way, 0.2}, {"CheckBox", left, half},
}
local question = 0
local function colour(found)
  for _, one in ipairs(bodies) do
    shapes.Paint(one.thing, one.colour)
    for _, thing in ipairs(found) do
      if thing == one.thing then shapes.Paint(one.thing, Color.white) end
    end
  end
end
button("ask", function()
  question = question % #questions + 1
  local name = questions[question][1]
  local answer, hit = Physics[name](unpack(questions[question], 2))
  local found, names = {}, {}
  for _, one in ipairs(type(answer) == "table" and answer or answer and hit and {hit} or {}) do
    found[#found + 1] = (one.collider or one).gameObject
    names[#names + 1] = corners.Text(found[#found].name)
  end
  if type(answer) == "boolean" then table.insert(names, 1, tostring(answer)) end
  say(name .. ":", table.concat(names, ", "))
  colour(found)
end)

button("bubble", function()  -- bursts at the first touch
  local bubble = Object.Instantiate(_transform:Find("Bubble").gameObject)
  bubble.transform.position = at(math.random() * 3 - 1.5, 3, 2)
  bubble:SetActive(true)
end)
function Burst(collision)
  say("bubble_touches", collision.gameObject.name, ("%.1f m/s"):format(collision.relativeVelocity.magnitude))
end

button("push", function()
  mode = mode % #modes + 1
  say("next_tap", modes[mode][1])
end)

button("back", function()
  for _, one in ipairs(bodies) do
    one.body.position, one.body.rotation = one.home, Quaternion.identity
    one.body.velocity, one.body.angularVelocity = Vector3.zero, Vector3.zero
  end
  colour {}
end)
