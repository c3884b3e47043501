local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

local v = Vector3.new(1, 2, 2)
Same(v.magnitude, 3)
Same(Vector3.new(1, 2), Vector3.new(1, 2, 0))
Same(tostring(Vector3.new(1, 2.5, -3)), "(1.00, 2.50, -3.00)")
Same(tostring(Vector3.new(123456789, 0, 0)), "(123456800.00, 0.00, 0.00)")
Fails("Method invoked with invalid signature: .ctor(Double, Double, Double, Double)", Vector3.new, 1, 2, 3, 4)
Fails("\t.ctor(Double, Double)\n\t.ctor(Double, Double, Double)\n", Vector3.new)

-- Values are changed in place, constants are not.
local w = v
w.x = 5
Same(v.x, 5)
Vector3.zero.x = 1
Same(Vector3.zero.x, 0)
Same(Vector3.Normalize(v) ~= v, true)
Same(v:Normalize(), nil)
Near(v.magnitude, 1)

-- Nearly the same is equal, but not exactly.
local near = Vector3.new(0.000005, 0, 0)
Same(Vector3.zero == near, true)
Same(Vector3.zero:Equals(near), false)
Same(Vector3.zero == Vector3.new(0.00001, 0, 0), false)
Same(Vector3.new(0.000001, 0, 0).normalized, Vector3.zero)
Same(Vector3.new(0.00002, 0, 0).normalized, Vector3.right)

Same(v + 1, nil)
Same(Vector3.Dot(v, nil), nil)
Same(2 * Vector3.one, Vector3.one * 2)
Fails("op_Multiply(Vector3, Vector3)", function() return v * v end)
Fails("NullReferenceException in C#: ", function() v.Equals(3, v) end)
Fails("'length' of Vector3 cannot be set", function() v.length = 1 end)
Same(v.length, nil)

Same(Vector3.Cross(Vector3.right, Vector3.up), Vector3.forward)
Same(Vector3.SignedAngle(Vector3.forward, Vector3.right, Vector3.up), 90)
Same(Vector3.SignedAngle(Vector3.right, Vector3.forward, Vector3.up), -90)
Same(Vector3.MoveTowards(Vector3.zero, Vector3.right, 2), Vector3.right)
Same(Vector3.MoveTowards(Vector3.zero, Vector3.right, -1), Vector3.left)
Same(Vector3.Reflect(Vector3.new(1, -1, 0), Vector3.new(0, 2, 0)), Vector3.new(1, 7, 0))
Same(Vector3.ClampMagnitude(Vector3.new(0, 3, 4), 2), Vector3.new(0, 1.2, 1.6))
Same(Vector3.Project(Vector3.one, Vector3.zero), Vector3.zero)
Near(Vector3.Slerp(Vector3.right, Vector3.up * 3, 0.5).magnitude, 2)
Same(select("#", Vector3.OrthoNormalize(Vector3.up, Vector3.one)), 2)
Same(select("#", Vector3.OrthoNormalize(Vector3.up, Vector3.one, Vector3.right)), 3)
Same(select("#", Vector3.SmoothDamp(Vector3.zero, Vector3.one, Vector3.zero, 0.3)), 2)
Same((Vector3.SmoothDamp(Vector3.zero, Vector3.one, Vector3.zero, 0.3, 0)), Vector3.zero)
Same(select(2, pcall(Vector3.new)):sub(1, 20), [=[[string "Vector3.lua]=])
