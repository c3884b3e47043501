-- It is gone with the first thing that it touches, from within the call that tells it.
local shapes = require("Shapes")
shapes.Pill("Skin", _transform, Vector3.zero, 0.3, 0.6, Color.new(0.75, 0.9, 1))

function CollisionBegin(collision)
  GameObject.Find("Yard"):GetComponent("Yard").Burst(collision)
  Object.Destroy(_gameObject)
end
