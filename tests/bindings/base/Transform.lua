local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

local house, door = GameObject.new("House").transform, GameObject.new("Door").transform
Same(door.parent, nil)
Same(door.root == door, true)
house.position = Vector3.new(10, 0, 0)
house.eulerAngles = Vector3.new(0, 90, 0)
house.localScale = Vector3.one * 2
door.parent = house
Same(door.parent == house, true)
Same(door.position, Vector3.zero)  -- where it was, and as large
Same(door.lossyScale, Vector3.one)
door.localPosition = Vector3.forward
Same(door.position, Vector3.new(12, 0, 0))
Same(house:Find("Door") == door, true)
Same(house:InverseTransformPoint(door.position), Vector3.forward)
Same(house:TransformVector(Vector3.forward), Vector3.new(2, 0, 0))
Same(house:InverseTransformVector(Vector3.new(2, 0, 0)), Vector3.forward)

-- A house can't stand in its door, and what is no number moves nothing.
house.parent = door
Same(house.parent, nil)
house.position = Vector3.new(0 / 0, 0, 0)
Same(house.position, Vector3.new(10, 0, 0))
Same(house:TweenLocalScale(0 / 0), nil)
Same(house:TweenPosition(Vector3.one):EaseInBack(0 / 0), nil)
Same(Object.Instantiate(house.gameObject, Vector3.new(0 / 0, 0, 0)), nil)

Same(door.hasChanged, true)
door.hasChanged = false
Same(door.hasChanged, false)
house.position = Vector3.zero
Same(door.hasChanged, true)
house.position = Vector3.new(10, 0, 0)

door.localRotation = Quaternion.identity
door:SetParent(nil, false)
Same(door.localPosition, Vector3.forward)
door:Translate(1, 0, 0)
door:Translate(Vector3.up, Space.World)
Same(door.position, Vector3.new(1, 1, 1))
door:LookAt(Vector3.new(5, 1, 1))
Same(door.forward, Vector3.right)
door:Rotate(Vector3.up, 90)
Same(door.forward, Vector3.back)
door:LookAt(nil)
Fails("LookAt(this Transform, Double)", door.LookAt, door, 5)
Same(select("#", door:GetPositionAndRotation()), 2)

-- The order of children
local names = {}
for _, name in ipairs {"a", "b", "c"} do GameObject.new(name).transform.parent = house end
house:Find("c"):SetAsFirstSibling()
for i = 0, house.childCount - 1 do names[i + 1] = house:GetChild(i).name end
Same(table.concat(names), "cab")
Same(house:GetChild(9), nil)
house:DetachChildren()
Same(house.childCount, 0)

-- What is gone can be asked for its local position, and moved, without an error
local gone = GameObject.new("Gone").transform
Object.DestroyImmediate(gone.gameObject)
gone.localPosition = Vector3.one
Same(gone.localPosition, nil)
Same(gone:TweenLocalPositionTo(Vector3.one), nil)
Fails("(at method position)", function() return gone.position end)
