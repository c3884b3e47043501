local check = require("../check")
local Same, Fails = check.Same, check.Fails

local camera = GameObject.FindWithTag("MainCamera")
Same(camera.name, "Main Camera")
Same(GameObject.Find("Main Camera"), camera)
Same(GameObject.Find(""), nil)
Same(camera.gameObject == camera, true)
Same(camera.transform == camera.transform, true)
Same(tostring(camera), "Main Camera (GameObject)")

-- Names, tags, layers, activity
local ball = GameObject.new("Ball")
ball.tag, ball.layer, ball.isStatic = "Toy", 3, true
Same(ball:CompareTag("Toy"), true)
Same(GameObject.FindGameObjectsWithTag("Toy")[1], ball)
Same(ball.layer, 3)
Same(ball.isStatic, true)
ball.layer = 99
Same(ball.layer, 3)
ball:SetActive(false)
Same(ball.activeSelf, false)
Same(GameObject.Find("Ball"), nil)
ball:SetActive(true)
Fails("ArgumentNullException: 'self' cannot be null (at method SetActive). Did you mean to use ':' instead of '.'?", ball.SetActive, true)
Fails(".ctor(Double, Double, Double)", GameObject.new, 1, 2, 3)

-- Components: the place is the first of them.
Same(ball:GetComponentCount(), 1)
Same(ball:GetComponent(Transform) == ball.transform, true)
Same(ball:GetComponentAtIndex(0) == ball.transform, true)
Same(ball:GetComponentAtIndex(7), nil)
Same(ball.GetComponent(Transform), nil)
Same(ball:GetComponent(nil), nil)
Same(#ball:GetComponents(LuaBehaviour), 0)
Same(ball:GetComponents(5), nil)
Same(#ball:GetComponentsInChildren(Component), 1)
Same(ball.transform.gameObject == ball, true)

-- Scripts are components by their type and by their name, with all that they don't keep to themselves.
Shared = 5
local me = _gameObject:GetComponent("Objects")
Same(me == self, true)
Same(me.Shared, 5)
me.Shared = 6
Same(Shared, 6)
Same(_gameObject:GetComponent("Nobody"), nil)
Same(self.enabled, true)
Same(self.name, "Objects")
local called = 0
function Call() called = called + 1 end
self:SendMessage("Call")
self:SendMessageUpwards("Call")
self:SendMessage("Nothing")
Same(called, 2)

-- Finds
Same(Object.FindObjectOfType(GameObject) ~= nil, true)
Same(#Object.FindObjectsOfType(GameObject), 4)  -- camera, ball, this script and the one it requires
Same(Object.FindObjectsOfType(5), nil)
Same(#Object.FindObjectsOfType(LuaBehaviour), 0)
Fails("__Static_FindObjectOfType(String)", Object.FindObjectOfType, "Camera")
Same(LayerMask.GetMask({"Tappable", "nothing"}), 2 ^ 6)

-- Assets can be renamed. Whoever else uses them doesn't hear of it.
local sprite = Sprite.Create(Texture2D.new(2, 2), Rect.new(0, 0, 2, 2), Vector2.zero)
for _, asset in ipairs {sprite, CharacterOutfit.CreateInstance({})} do
  asset.name = "Mine"
  Same(asset.name, "Mine")
  Same(tostring(asset):sub(1, 6), "Mine (")
end

Same(table.concat(Enum.GetNames(ForceMode), " "), "Force Impulse VelocityChange Acceleration")  -- by their values

-- Copies, and the end
local copy = Object.Instantiate(ball, Vector3.new(1, 2, 3))
Same(copy.name, ball.name)
Same(copy == ball, false)
Same(copy.tag, "Toy")
Object.DestroyImmediate(copy)
Fails("(at method name)", function() return copy.name end)
Fails("(at method name)", function() copy.name = "x" end)
Same(#GameObject.FindGameObjectsWithTag("Toy"), 1)
Object.Destroy(nil)
Fails("Destroy(String)\nExpected one of the following:\n\tDestroy(Object)\n\tDestroy(Object, Double)\n", Object.Destroy, "ball")

-- Later: once all scripts have had their frame, or after as many seconds
print("waits")
local soon, light = GameObject.new("Soon"), GameObject.new("Lamp", {BoxCollider})
local collider, mesh = light:GetComponent(BoxCollider), Mesh.new()
Object.Destroy(soon)
Object.Destroy(collider, 0.2)
Object.Destroy(mesh, 0.2)
Object.Destroy(ball, 0.2)
Same(soon.name, "Soon")
Same(ball.name, "Ball")
local frames = 0
function Tick()
  frames = frames + 1
  if frames == 2 then Fails("(at method name)", function() return soon.name end) end
  if frames == 5 then
    Same(ball.name, "Ball")
    Same(light:GetComponent(BoxCollider) == collider, true)
    Same(mesh.vertexCount, 0)
  end
  if frames == 20 then
    Same(light:GetComponent(BoxCollider), nil)
    Fails("(at method vertexCount)", function() return mesh.vertexCount end)
  end
  if frames == 20 then
    Fails("(at method name)", function() return ball.name end)
    print("done")
  end
end
