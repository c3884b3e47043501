local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails
local V2, V3, V4 = Vector2.new, Vector3.new, Vector4.new

-- Vector2, Vector4
Same(V2(3, 4).magnitude, 5)
Same(Vector2.SignedAngle(Vector2.up, Vector2.right), -90)
Fails("op_Division", function() return 2 / V2(1, 1) end)
Same(V2(4, 6) / V2(2, 3), V2(2, 2))
Same(V4(1, 2), V4(1, 2, 0, 0))
Same(Vector4.kEpsilon, 9.999999747378752e-06)
Same(Vector4.Project(V4(1, 2, 3, 4), V4(2, 0, 0, 0)), V4(1, 0, 0, 0))

-- Quaternion
Same(tostring(Quaternion.identity), "(0.00000, 0.00000, 0.00000, 1.00000)")
Same(Quaternion.new(0, 0, 0, 0).normalized, Quaternion.identity)
Same(Quaternion.Euler(0, 90, 0) * Vector3.forward, Vector3.right)
Near(Quaternion.Euler(V3(10, 350, 30)).eulerAngles.y, 350)
Same(Quaternion.LookRotation(Vector3.right) == Quaternion.Euler(0, 90, 0), true)
Near((Quaternion.AngleAxis(40, Vector3.up):ToAngleAxis()), 40)
Same(Quaternion.FromToRotation(Vector3.up, Vector3.down) * Vector3.up, Vector3.down)
Near(Quaternion.Angle(Quaternion.identity, Quaternion.RotateTowards(Quaternion.identity, Quaternion.Euler(0, 90, 0), 30)), 30)
Fails("this Quaternion, Double", function() Quaternion.identity:SetLookRotation(3) end)

-- Matrix4x4
local m = Matrix4x4.Translate(V3(1, 2, 3)) * Matrix4x4.Scale(V3(2, 2, 2))
Same(m:MultiplyPoint3x4(Vector3.one), V3(3, 4, 5))
Same(m:MultiplyVector(Vector3.one), V3(2, 2, 2))
Same(m.m23, 3)
Same(m.inverse * m == Matrix4x4.identity, true)
Same(m:GetColumn(4), nil)
Same(Matrix4x4.Rotate(Quaternion.new(2, 0, 0, 0)).m11, -7)
Same(Matrix4x4.new(V4(1, 2, 3, 4), V4(5, 6, 7, 8), V4(0, 0, 0, 0), V4(0, 0, 0, 0)).m01, 5)
Same(tostring(Matrix4x4.zero), ("0.00000\t0.00000\t0.00000\t0.00000\n"):rep(4))
Near(Matrix4x4.TRS(V3(1, 2, 3), Quaternion.Euler(0, 40, 0), V3(1, 2, 3)).rotation.eulerAngles.y, 40)
Near(Matrix4x4.TRS(V3(1, 2, 3), Quaternion.Euler(0, 40, 0), V3(1, 2, 3)).determinant, 6)
Same(m:TransformPlane(Plane.new(Vector3.up, 0)).normal, Vector3.up)
Same(select("#", Matrix4x4.Inverse3DAffine(m, Matrix4x4.zero)), 2)

-- Rect
local r = Rect.new(0, 0, 10, 10)
r.xMin = 5
Same(r, Rect.new(5, 0, 5, 10))
r.center = V2(0, 0)
Same(r, Rect.new(-2.5, -5, 5, 10))
r = Rect.new(10, 0, -10, 10)
Same(r:Contains(V3(5, 5, 0)), false)
Same(r:Contains(V3(5, 5, 0), true), true)
Same(Rect.new(0, 0, 2, 2):Overlaps(Rect.new(2, 2, -1, -1), true), true)
Same(Rect.NormalizedToPoint(Rect.new(0, 0, 10, 20), V2(2, -1)), V2(10, 0))
Same(tostring(Rect.new(1, 2, 3, 4)), "(x:1.00, y:2.00, width:3.00, height:4.00)")

-- Bounds, Ray, Plane
local b = Bounds.new(Vector3.zero, V3(2, 4, 6))
b:Encapsulate(V3(3, 0, 0))
Same(tostring(b), "Center: (1.00, 0.00, 0.00), Extents: (2.00, 2.00, 3.00)")
b:Expand(2)
Same(b.extents, V3(3, 3, 4))
Fails("Encapsulate(this Bounds, Double)", function() b:Encapsulate(5) end)
Same(b:IntersectRay(Ray.new(V3(0, 9, 0), Vector3.down)), true)
Same(Ray.new(Vector3.one, V3(0, 0, 5)):GetPoint(2), V3(1, 1, 3))
local ground = Plane.new(Vector3.up, 0)
local hits, far = ground:Raycast(Ray.new(V3(0, 5, 0), Vector3.down))
Same(hits, true)
Same(far, 5)
Same(Plane.Translate(ground, V3(0, 5, 0)).distance, 5)
Same(Plane.new(V3(0, 0, 0), V3(1, 0, 0), V3(0, 0, 1)).normal, Vector3.down)
Same(tostring(ground), "(normal:(0.00, 1.00, 0.00), distance:0.00)")

-- Colours
Same(tostring(Color.new(1, 0.5, 0)), "RGBA(1.000, 0.500, 0.000, 1.000)")
Same(Color.new(1, 0.5, 0):ToHex(), "#FF8000")
Same(Color.white * 2, Color.new(2, 2, 2, 2))
Same(Color.HSVToRGB(0.5, 1, 2, false), Color.cyan)
Near((Color.RGBToHSV(Color.blue)), 2 / 3)
Same(ColorUtility.ToHtmlStringRGBA(Color.new(1, 0.5, 0)), "FF8000FF")
Same(select(2, ColorUtility.TryParseHtmlString("#00ffff")), Color.cyan)
Same((ColorUtility.TryParseHtmlString("nothing")), false)

-- Chance is the world's own, and can be repeated.
Random.InitState(42)
local a = {Random.value, Random.Range(0, 10), Random.RangeInt(0, 10)}
Random.InitState(42)
Same(Random.value, a[1])
Same(Random.Range(0, 10), a[2])
Same(Random.RangeInt(0, 10), a[3])
Same(Random.RangeInt(5, 5), 5)
Same(Random.ColorHSV(0.5, 0.5, 1, 1, 1, 1, 0.25, 0.25), Color.new(0, 1, 1, 0.25))
Fails("ColorHSV(Double, Double, Double)", Random.ColorHSV, 1, 2, 3)

-- Layers
Same(LayerMask.GetMask({"Ignore Raycast", "none"}), 4)
Same(LayerMask.NameToLayer("none"), -1)
Same(LayerMask.LayerToName(2), "Ignore Raycast")
