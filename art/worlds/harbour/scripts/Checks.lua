-- What worlds compute with, and what they are told when they ask wrongly: each line has an expression and the text that
-- it gives. Only what differs is printed. It runs by itself, too: `run-script Checks.lua`.

local held, wrong = 0, {}

local function text(...)
  local words = {...}
  for i = 1, select("#", ...) do
    words[i] = type(words[i]) == "number" and ("%.5g"):format(words[i]) or tostring(words[i])
  end
  return table.concat(words, " ")
end
local function compare(is, given, expected)
  if is then
    held = held + 1
    return
  end
  local _, place = pcall(error, "", 4)
  wrong[#wrong + 1] = place .. given .. " instead of " .. expected
  print(wrong[#wrong])
end
local function Is(expected, ...)  -- all results of the expression
  local given = text(...)
  compare(given == expected, given, expected)
end
local function Fails(part, call, ...)  -- with an error that says this
  local works, message = pcall(call, ...)
  message = works and "no error" or message
  compare(message:find(part, 1, true) ~= nil, message, part)
end
local function About(name, check)  -- an error ends what is checked of one type only
  local works, message = pcall(check)
  if not works then compare(false, message, "no error in " .. name) end
end

local V2, V3, V4, Q = Vector2.new, Vector3.new, Vector4.new, Quaternion.new
local nan, endless = 0 / 0, math.huge

local function Signatures(name, call, ...)  -- what an overloaded member says when nothing fits
  local text = ("Method invoked with invalid signature: %s(%s)\nExpected one of the following:\n"):format(name, call)
  for _, one in ipairs {...} do text = text .. ("\t%s(%s)\n"):format(name, one) end
  return text
end

About("Vector3", function()
  local v, w = V3(1, 2, 2), V3(4, 6, 8)
  Is("(1.00, 2.00, 0.00)", V3(1, 2))
  Fails(Signatures(".ctor", "", "Double, Double", "Double, Double, Double"), V3)
  Is('[string "Checks.lua"]', select(2, pcall(V3)):sub(1, 21))  -- errors say where
  Fails(Signatures(".ctor", "Double, Double, Double, Double", "Double, Double", "Double, Double, Double"), V3, 1, 2,
        3, 4)
  Is("(0.00, 0.00, 0.00) (1.00, 1.00, 1.00)", Vector3.zero, Vector3.one)
  Is("(0.00, 1.00, 0.00) (0.00, -1.00, 0.00)", Vector3.up, Vector3.down)
  Is("(-1.00, 0.00, 0.00) (1.00, 0.00, 0.00)", Vector3.left, Vector3.right)
  Is("(0.00, 0.00, 1.00) (0.00, 0.00, -1.00)", Vector3.forward, Vector3.back)
  Is("true true", Vector3.positiveInfinity.y == endless, Vector3.negativeInfinity.z == -endless)

  Is("1 2 2 3 9", v.x, v.y, v.z, v.magnitude, v.sqrMagnitude)
  Is("(0.33, 0.67, 0.67)", v.normalized)
  Is("(0.00, 0.00, 0.00) (1.00, 0.00, 0.00)", V3(0.000001, 0, 0).normalized, V3(0.00002, 0, 0).normalized)
  Is("3 9", Vector3.Magnitude(v), Vector3.SqrMagnitude(v))
  Is("90 0 90", Vector3.Angle(Vector3.right, Vector3.up), Vector3.Angle(Vector3.zero, v),
     Vector3.SignedAngle(Vector3.forward, Vector3.right, Vector3.up))
  Is("-90 90", Vector3.SignedAngle(Vector3.right, Vector3.forward, Vector3.up),
     Vector3.SignedAngle(Vector3.right, Vector3.forward, Vector3.zero))
  Is("(0.00, 1.20, 1.60) (0.00, 3.00, 4.00)", Vector3.ClampMagnitude(V3(0, 3, 4), 2),
     Vector3.ClampMagnitude(V3(0, 3, 4), 10))
  Is("true", Vector3.ClampMagnitude(V3(0, 3, 4), -2) == V3(0, -1.2, -1.6))
  Is("(0.00, 0.00, 1.00) 32 7.8102", Vector3.Cross(Vector3.right, Vector3.up), Vector3.Dot(v, w),
     Vector3.Distance(v, w))
  Is("true", Vector3.Cross(V3(12.3, 45.6, 7.89), V3(12.3, 45.6, 7.89)) == Vector3.zero)
  Is("(4.00, 6.00, 8.00) (1.00, 2.00, 2.00)", Vector3.Lerp(v, w, 2), Vector3.Lerp(v, w, -1))
  Is("(7.00, 10.00, 14.00)", Vector3.LerpUnclamped(v, w, 2))
  Is("(4.00, 2.00, 9.00) (1.00, 1.00, 8.00)", Vector3.Max(V3(1, 2, 9), V3(4, 1, 8)),
     Vector3.Min(V3(1, 2, 9), V3(4, 1, 8)))
  Is("(1.00, 0.00, 0.00) (-1.00, 0.00, 0.00)", Vector3.MoveTowards(Vector3.zero, Vector3.right, 2),
     Vector3.MoveTowards(Vector3.zero, Vector3.right, -1))
  Is("(0.00, 1.00, 0.00) (0.71, 0.00, 0.71)", Vector3.OrthoNormalize(V3(0, 3, 0), Vector3.one))
  Is("(0.00, 1.00, 0.00) (0.71, 0.00, 0.71) (0.71, 0.00, -0.71)",
     Vector3.OrthoNormalize(V3(0, 3, 0), Vector3.one, Vector3.right))
  Fails(Signatures("OrthoNormalize", "Vector3", "Vector3, Vector3", "Vector3, Vector3, Vector3"),
        Vector3.OrthoNormalize, v)
  Is("(0.00, 2.00, 0.00) (0.00, 0.00, 0.00)", Vector3.Project(V3(1, 2, 3), V3(0, 2, 0)),
     Vector3.Project(v, Vector3.zero))
  Is("(1.00, 0.00, 3.00) (1.00, 2.00, 2.00)", Vector3.ProjectOnPlane(V3(1, 2, 3), V3(0, 2, 0)),
     Vector3.ProjectOnPlane(v, Vector3.zero))
  Is("(1.00, 1.00, 0.00) (1.00, 7.00, 0.00)", Vector3.Reflect(V3(1, -1, 0), Vector3.up),
     Vector3.Reflect(V3(1, -1, 0), V3(0, 2, 0)))
  Is("(0.71, 0.71, 0.00)", Vector3.RotateTowards(Vector3.right, Vector3.up, math.pi / 4, 0))
  Is("(0.00, 2.00, 0.00)", Vector3.RotateTowards(Vector3.up, V3(0, 5, 0), 1, 1))
  Is("(4.00, 12.00, 16.00)", Vector3.Scale(v, w))
  Is("(1.41, 1.41, 0.00) true", Vector3.Slerp(Vector3.right, V3(0, 3, 0), 0.5),
     Vector3.Slerp(Vector3.right, Vector3.up, 2) == Vector3.up)
  Is("true", Vector3.SlerpUnclamped(Vector3.right, Vector3.up, 2) == Vector3.left)

  -- A spring: place and velocity. It stops at its aim, and goes no faster than it may.
  local aim = V3(10, 0, 0)
  Is("(2.63, 0.00, 0.00) (7.37, 0.00, 0.00)", Vector3.SmoothDamp(Vector3.zero, aim, Vector3.zero, 1, endless, 0.5))
  Is("(0.53, 0.00, 0.00) (1.47, 0.00, 0.00)", Vector3.SmoothDamp(Vector3.zero, aim, Vector3.zero, 1, 2, 0.5))
  Is("(1.00, 0.00, 0.00) (0.00, 0.00, 0.00)", Vector3.SmoothDamp(Vector3.zero, Vector3.right, aim, 1, endless, 0.5))
  Is("(10.00, 0.00, 0.00)", aim)
  Is("2 true", select("#", Vector3.SmoothDamp(v, w, v, 0.3)), (Vector3.SmoothDamp(v, w, Vector3.zero, 0.3, 0)) == v)
  Fails("SmoothDamp(Vector3, Vector3, Vector3)", Vector3.SmoothDamp, v, w, v)

  Is("(5.00, 8.00, 10.00) (3.00, 4.00, 6.00)", v + w, w - v)
  Is("(2.00, 4.00, 4.00) (2.00, 4.00, 4.00) (0.50, 1.00, 1.00)", v * 2, 2 * v, v / 2)
  Is("true", -v == V3(-1, -2, -2))
  Is("nil nil nil", v + 1, 1 + v, Vector3.Dot(v, nil))
  Fails(Signatures("op_Multiply", "Vector3, Vector3", "Vector3, Double", "Double, Vector3"),
        function() return v * w end)

  -- Nearly the same is equal, but not exactly
  local near = V3(0.000005, 0, 0)
  Is("true false false", Vector3.zero == near, Vector3.zero:Equals(near), Vector3.zero == V3(0.00001, 0, 0))
  Is("(1.00, 2.50, -3.00) (123456800.00, 0.00, 0.00)", V3(1, 2.5, -3), V3(123456789, 0, 0))

  -- Values are changed in place, constants are not
  local same = v
  same.x = 5
  Vector3.zero.x = 1
  Is("5 0", v.x, Vector3.zero.x)
  Is("(0.87, 0.35, 0.35) (5.00, 2.00, 2.00)", Vector3.Normalize(v), v)
  Is("0 0 0", select("#", v:Scale(V3(2, 2, 2))), select("#", v:Normalize()), select("#", w:Set(3, 2, 1)))
  Is("(0.87, 0.35, 0.35) (3.00, 2.00, 1.00)", v, w)
  Is("nil nil", v.length, v:Equals(3))
  Fails("'length' of Vector3 cannot be set", function() v.length = 1 end)
  Fails("NullReferenceException in ", v.Equals, 3, v)
  Fails(" At Normalize.", v.Normalize, 3)
end)

About("Vector2", function()
  local v, w = V2(3, 4), V2(1, 2)
  Is("(0.00, 0.00) (1.00, 1.00) (0.00, 1.00) (0.00, -1.00) (-1.00, 0.00) (1.00, 0.00)", Vector2.zero, Vector2.one,
     Vector2.up, Vector2.down, Vector2.left, Vector2.right)
  Is("true true", Vector2.positiveInfinity.x == endless, Vector2.negativeInfinity.y == -endless)
  Is("3 4 5 25 25 25", v.x, v.y, v.magnitude, v.sqrMagnitude, Vector2.SqrMagnitude(v), v:SqrMagnitude())
  Is("(0.60, 0.80) (0.00, 0.00) (1.00, 0.00)", v.normalized, V2(0.000001, 0).normalized, V2(0.00002, 0).normalized)
  Is("90 0 90 -90", Vector2.Angle(Vector2.up, Vector2.left), Vector2.Angle(Vector2.zero, v),
     Vector2.SignedAngle(Vector2.right, Vector2.up), Vector2.SignedAngle(Vector2.up, Vector2.right))
  Is("(1.20, 1.60) (3.00, 4.00)", Vector2.ClampMagnitude(v, 2), Vector2.ClampMagnitude(v, 10))
  Is("2.8284 11", Vector2.Distance(v, w), Vector2.Dot(v, w))
  Is("(1.00, 2.00) (3.00, 4.00) (-1.00, 0.00)", Vector2.Lerp(v, w, 2), Vector2.Lerp(v, w, -1),
     Vector2.LerpUnclamped(v, w, 2))
  Is("(3.00, 2.00) (1.00, 1.00)", Vector2.Max(V2(3, 1), w), Vector2.Min(V2(3, 1), w))
  Is("(1.00, 0.00) (-1.00, 0.00)", Vector2.MoveTowards(Vector2.zero, Vector2.right, 2),
     Vector2.MoveTowards(Vector2.zero, Vector2.right, -1))
  Is("1 -inf", Vector2.Perpendicular(Vector2.right).y, 1 / Vector2.Perpendicular(Vector2.right).x)
  Is("(1.00, 7.00) (3.00, 8.00)", Vector2.Reflect(V2(1, -1), V2(0, 2)), Vector2.Scale(v, w))
  Is("(2.63, 0.00) (7.37, 0.00)", Vector2.SmoothDamp(Vector2.zero, V2(10, 0), Vector2.zero, 1, endless, 0.5))
  Is("2 2", select("#", Vector2.SmoothDamp(v, w, v, 0.3)), select("#", Vector2.SmoothDamp(v, w, v, 0.3, 1)))
  Is("(4.00, 6.00) (2.00, 2.00) (3.00, 8.00) (3.00, 2.00)", v + w, v - w, v * w, v / w)
  Is("(6.00, 8.00) (6.00, 8.00) (1.50, 2.00)", v * 2, 2 * v, v / 2)
  Is("nil true true false", v + 1, -v == V2(-3, -4), Vector2.zero == V2(0.000005, 0),
     Vector2.zero:Equals(V2(0.000005, 0)))
  Fails(Signatures("op_Division", "Double, Vector2", "Vector2, Vector2", "Vector2, Double"),
        function() return 2 / v end)
  v:Scale(w)
  Is("(3.00, 8.00)", v)
  v:Set(0, 2)
  v:Normalize()
  Is("(0.00, 1.00)", v)
end)

About("Vector4", function()
  local v, w = V4(1, 2, 3, 4), V4(2, 0, 0, 0)
  Is("(1.00, 2.00, 0.00, 0.00) (1.00, 2.00, 3.00, 0.00)", V4(1, 2), V4(1, 2, 3))
  Fails(Signatures(".ctor", "Double", "Double, Double", "Double, Double, Double", "Double, Double, Double, Double"),
        V4, 1)
  Is("true", Vector4.kEpsilon == 9.999999747378752e-06)
  Is("(0.00, 0.00, 0.00, 0.00) (1.00, 1.00, 1.00, 1.00)", Vector4.zero, Vector4.one)
  Is("true true", Vector4.positiveInfinity.w == endless, Vector4.negativeInfinity.w == -endless)
  Is("3 4 5 25 5", v.z, v.w, V4(0, 0, 3, 4).magnitude, V4(0, 0, 3, 4).sqrMagnitude, Vector4.Magnitude(V4(0, 0, 3, 4)))
  Is("30 30", Vector4.SqrMagnitude(v), v:SqrMagnitude())
  Is("2 5.4772", Vector4.Dot(v, w), Vector4.Distance(v, Vector4.zero))
  Is("(2.00, 0.00, 0.00, 0.00) true", Vector4.Lerp(v, w, 1.5),
     Vector4.LerpUnclamped(v, w, 1.5) == V4(2.5, -1, -1.5, -2))
  Is("(2.00, 2.00, 3.00, 4.00) (1.00, 0.00, 0.00, 0.00)", Vector4.Max(v, w), Vector4.Min(v, w))
  Is("(2.00, 0.00, 0.00, 0.00)", Vector4.MoveTowards(v, w, 9))
  Is("(1.00, 0.00, 0.00, 0.00) true", Vector4.Project(v, w),
     Vector4.Project(v, Vector4.zero).x ~= Vector4.Project(v, Vector4.zero).x)
  Is("(2.00, 0.00, 0.00, 0.00) (0.00, 0.00, 0.60, 0.80)", Vector4.Scale(v, w), Vector4.Normalize(V4(0, 0, 3, 4)))
  Is("(0.00, 0.00, 0.00, 0.00)", V4(0.000001, 0, 0, 0).normalized)
  Is("(3.00, 2.00, 3.00, 4.00) (2.00, 4.00, 6.00, 8.00)", v + w, v * 2)
  Is("(0.50, 1.00, 1.50, 2.00) true true", v / 2, -w == V4(-2, 0), v - w == V4(-1, 2, 3, 4))
  Is("true false nil", Vector4.zero == V4(0.000005, 0, 0, 0), Vector4.zero:Equals(V4(0.000005, 0, 0, 0)), v + 1)
  Fails("op_Multiply(Vector4, Vector4)", function() return v * w end)
  v:Set(0, 0, 3, 4)
  v:Normalize()
  v:Scale(V4(1, 1, 10, 10))
  Is("(0.00, 0.00, 6.00, 8.00)", v)
end)

About("Quaternion", function()
  local half, turn = Quaternion.Euler(0, 45, 0), Quaternion.Euler(V3(0, 90, 0))
  Is("(1.00000, 2.00000, 3.00000, 4.00000) (0.00000, 0.00000, 0.00000, 1.00000)", Q(1, 2, 3, 4), Quaternion.identity)
  Is("90 0 0", Quaternion.Angle(Quaternion.identity, turn), Quaternion.Angle(turn, turn),
     Quaternion.Angle(Quaternion.identity, Q(0, 0, 0, -1)))
  Is("false true", Quaternion.identity == Q(0, 0, 0, -1), turn == Quaternion.AngleAxis(90, Vector3.up))
  Is("70", Quaternion.Dot(Q(1, 2, 3, 4), Q(5, 6, 7, 8)))
  Is("true", turn * Vector3.forward == Vector3.right)
  Fails(Signatures("Euler", "null", "Vector3", "Double, Double, Double"), Quaternion.Euler, nil)
  Is("true", Quaternion.FromToRotation(Vector3.up, Vector3.down) * Vector3.up == Vector3.down)
  Is("true", Quaternion.Inverse(turn) * turn == Quaternion.identity)
  Is("true true", Quaternion.Lerp(Quaternion.identity, turn, 2) == turn,
     Quaternion.Lerp(Quaternion.identity, turn, 0.5) == half)
  Is("true true", Quaternion.Slerp(Quaternion.identity, turn, 2) == turn,
     Quaternion.SlerpUnclamped(Quaternion.identity, half, 2) == turn)
  Is("false", Quaternion.LerpUnclamped(Quaternion.identity, half, 2) == half)
  Is("true true", Quaternion.LookRotation(Vector3.right) == turn,
     Quaternion.LookRotation(Vector3.forward, Vector3.right) * Vector3.up == Vector3.right)
  Is("(24.00000, 48.00000, 48.00000, -6.00000)", Quaternion.Multiply(Q(1, 2, 3, 4), Q(5, 6, 7, 8)))
  Is("(24.00000, 48.00000, 48.00000, -6.00000)", Q(1, 2, 3, 4) * Q(5, 6, 7, 8))
  Is("(0.00000, 0.00000, 0.00000, 1.00000) (0.00000, 0.60000, 0.00000, 0.80000)",
     Quaternion.Normalize(Q(0, 0, 0, 0)), Q(0, 3, 0, 4).normalized)
  Is("true true", Quaternion.RotateTowards(Quaternion.identity, turn, 45) == half,
     Quaternion.RotateTowards(half, turn, 0) == half)
  Is("true true", Quaternion.RotateTowards(half, turn, 500) == turn,
     Quaternion.RotateTowards(Quaternion.identity, Q(0, 0, 0, -1), 9) == Q(0, 0, 0, -1))
  Is("40 (0.00, 1.00, 0.00)", Quaternion.AngleAxis(40, Vector3.up):ToAngleAxis())
  Is("10 350 30", Quaternion.Euler(V3(10, -10, 30)).eulerAngles.x, Quaternion.Euler(V3(10, -10, 30)).eulerAngles.y,
     Quaternion.Euler(V3(10, -10, 30)).eulerAngles.z)
  Is("true", math.abs(Quaternion.Euler(0, -0.001, 0).eulerAngles.y) < 0.01)  -- and no whole turn
  Is("(0.00, 0.00, 0.00) (0.00, 90.00, 0.00)", Quaternion.identity.eulerAngles, Quaternion.Euler(0, 90, 0).eulerAngles)
  Is("true false", Q(nan, 0, 0, 1):Equals(Q(nan, 0, 0, 1)), Q(0, 0, 0, 1):Equals(Q(0, 0, 0.000001, 1)))
  Fails("op_Multiply(Quaternion, Double)", function() return turn * 2 end)

  local q = Q(0, 0, 0, 9)
  q:Normalize()
  Is("(0.00000, 0.00000, 0.00000, 1.00000)", q)
  q.eulerAngles = V3(0, 90, 0)
  Is("true", q == turn)
  q:SetFromToRotation(Vector3.forward, Vector3.back)
  Is("true", q * Vector3.forward == Vector3.back)
  q:SetLookRotation(Vector3.right)
  Is("true", q == turn)
  q:SetLookRotation(Vector3.forward, Vector3.right)
  Is("true", q * Vector3.up == Vector3.right)
  Fails(Signatures("SetLookRotation", "this Quaternion, Double", "this Quaternion, Vector3",
                   "this Quaternion, Vector3, Vector3"),
        q.SetLookRotation, q, 3)
  q:Set(1, 2, 3, 4)
  q.w = 5
  Is("1 2 3 5 1", q.x, q.y, q.z, q.w, Quaternion.identity.w)
end)

About("Matrix4x4", function()
  local m = Matrix4x4.Translate(V3(1, 2, 3)) * Matrix4x4.Scale(V3(2, 2, 2))  -- first larger, then away
  Is("(3.00, 4.00, 5.00) (2.00, 2.00, 2.00) (1.00, 2.00, 3.00)", m:MultiplyPoint3x4(Vector3.one),
     m:MultiplyVector(Vector3.one), m:GetPosition())
  Is("2 3 8 8", m.m00, m.m23, m.determinant, Matrix4x4.Determinant(m))
  Is("true true", m.inverse * m == Matrix4x4.identity, Matrix4x4.Inverse(m) == m.inverse)
  Is("(3.00, 4.00, 5.00, 1.00)", m * V4(1, 1, 1, 1))
  local columns = Matrix4x4.new(V4(1, 2, 3, 4), V4(5, 6, 7, 8), V4(9, 10, 11, 12), V4(13, 14, 15, 16))
  Is("5 2 (9.00, 10.00, 11.00, 12.00) (1.00, 5.00, 9.00, 13.00)", columns.m01, columns.m10, columns:GetColumn(2),
     columns:GetRow(0))
  Is("2 true", columns.transpose.m01, Matrix4x4.Transpose(columns) == columns.transpose)
  Is("nil nil", m:GetColumn(4), m:GetRow(-1))
  Is("nil nil", m:MultiplyPoint(5), Matrix4x4.Scale(2))
  Fails(Signatures("op_Multiply", "Matrix4x4, Vector3", "Matrix4x4, Matrix4x4", "Matrix4x4, Vector4"),
        function() return m * Vector3.one end)
  Fails("op_Multiply(Matrix4x4, Double)", function() return m * 2 end)

  local changed = Matrix4x4.identity
  changed:SetRow(3, V4(0, 0, 0, 2))
  Is("(1.00, 2.00, 3.00) (2.00, 4.00, 6.00)", changed:MultiplyPoint(V3(2, 4, 6)),
     changed:MultiplyPoint3x4(V3(2, 4, 6)))
  changed:SetRow(4, V4(9, 9, 9, 9))
  changed:SetColumn(-1, V4(9, 9, 9, 9))
  changed:SetColumn(3, V4(0, 0, 0, 1))
  Is("true true", changed == Matrix4x4.identity, changed.isIdentity)
  changed.m12 = 0.000001
  Is("true false", changed == Matrix4x4.identity, changed:Equals(Matrix4x4.identity))
  changed.m12 = nan
  Is("false false false", changed == changed.transpose.transpose, changed:Equals(changed), Matrix4x4.zero.isIdentity)
  changed:SetTRS(V3(1, 2, 3), Quaternion.Euler(0, 40, 0), V3(1, 2, 3))
  Is("true 6 (1.00, 2.00, 3.00) 40", changed == Matrix4x4.TRS(V3(1, 2, 3), Quaternion.Euler(0, 40, 0), V3(1, 2, 3)),
     changed.determinant, changed.lossyScale, changed.rotation.eulerAngles.y)
  Is("true false", changed:ValidTRS(), columns:ValidTRS())
  Is("1 -7 -7", Matrix4x4.Rotate(Q(2, 0, 0, 0)).m00, Matrix4x4.Rotate(Q(2, 0, 0, 0)).m11,
     Matrix4x4.Rotate(Q(2, 0, 0, 0)).m22)
  Is("(0.00, 0.00, 3.00)", Matrix4x4.LookAt(Vector3.zero, V3(0, 0, 9), Vector3.up):MultiplyPoint3x4(V3(0, 0, 3)))
  Is("1 1 0.5", Matrix4x4.Perspective(90, 1, 1, 9).m00, Matrix4x4.Frustum(-1, 1, -1, 1, 1, 9).m11,
     Matrix4x4.Ortho(-2, 2, -1, 1, 1, 9).m00)
  local moved = m:TransformPlane(Plane.new(Vector3.up, 0))  -- the distance is that of the length before
  Is("true -1", moved.normal == Vector3.up, moved.distance)
  local could, inverse = Matrix4x4.Inverse3DAffine(m, Matrix4x4.zero)
  Is("true true false", could, inverse == m.inverse, (Matrix4x4.Inverse3DAffine(Matrix4x4.zero, m)))
  Is(("0.00000\t0.00000\t0.00000\t0.00000\n"):rep(4), Matrix4x4.zero)
  Is("1 0", Matrix4x4.identity.m33, Matrix4x4.identity.m32)
end)

About("Rect", function()
  local r = Rect.new(0, 0, 10, 10)
  Is("(x:1.00, y:2.00, width:3.00, height:4.00)", Rect.new(V2(1, 2), V2(3, 4)))
  Is("(x:0.00, y:0.00, width:10.00, height:10.00) (x:0.00, y:0.00, width:0.00, height:0.00)", Rect.new(r), Rect.zero)
  Fails(Signatures(".ctor", "Double, Double", "Rect", "Vector2, Vector2", "Double, Double, Double, Double"),
        Rect.new, 1, 2)
  Is("(x:0.00, y:0.00, width:-1.00, height:-1.00)", Rect.MinMaxRect(0, 0, -1, -1))
  Is("(10.00, 0.00) (0.00, 0.50) nil", Rect.NormalizedToPoint(Rect.new(0, 0, 10, 20), V2(2, -1)),
     Rect.PointToNormalized(Rect.new(0, 0, 0, 20), V2(5, 10)), Rect.NormalizedToPoint(r, nil))
  Is("true false false", r:Contains(V2(0, 0)), r:Contains(V2(10, 5)), r:Contains(V2(5, 10)))
  local inverse = Rect.new(10, 0, -10, 10)
  Is("false true", inverse:Contains(V3(5, 5, 0)), inverse:Contains(V3(5, 5, 0), true))
  Is("true false", inverse:Contains(V3(10, 5, 0), true), inverse:Contains(V3(0, 5, 0), true))
  Is("false", Rect.new(0, 0, 1, 1):Overlaps(Rect.new(1, 0, 1, 1)))
  Is("false true", Rect.new(0, 0, 2, 2):Overlaps(Rect.new(2, 2, -1, -1)),
     Rect.new(0, 0, 2, 2):Overlaps(Rect.new(2, 2, -1, -1), true))
  Fails("Contains(this Rect, Double)", r.Contains, r, 5)
  Is("false true", Rect.new(nan, 0, 1, 1) == Rect.new(nan, 0, 1, 1),
     Rect.new(nan, 0, 1, 1):Equals(Rect.new(nan, 0, 1, 1)))

  -- What each side does to the others
  local function After(name, value)
    local one = Rect.new(0, 0, 10, 10)
    one[name] = value
    return one
  end
  Is("(x:5.00, y:0.00, width:10.00, height:10.00) (x:5.00, y:0.00, width:5.00, height:10.00)", After("x", 5),
     After("xMin", 5))
  Is("(x:0.00, y:5.00, width:10.00, height:10.00) (x:0.00, y:5.00, width:10.00, height:5.00)", After("y", 5),
     After("yMin", 5))
  Is("(x:0.00, y:0.00, width:5.00, height:10.00) (x:0.00, y:0.00, width:5.00, height:10.00)", After("width", 5),
     After("xMax", 5))
  Is("(x:0.00, y:0.00, width:10.00, height:5.00) (x:0.00, y:0.00, width:10.00, height:5.00)", After("height", 5),
     After("yMax", 5))
  Is("(x:4.00, y:3.00, width:10.00, height:10.00) (x:4.00, y:3.00, width:6.00, height:7.00)",
     After("position", V2(4, 3)), After("min", V2(4, 3)))
  Is("(x:0.00, y:0.00, width:4.00, height:3.00) (x:0.00, y:0.00, width:4.00, height:3.00)", After("max", V2(4, 3)),
     After("size", V2(4, 3)))
  Is("(x:-5.00, y:-5.00, width:10.00, height:10.00) (x:0.00, y:0.00, width:10.00, height:10.00)",
     After("center", V2(0, 0)), After("position", 5))
  r:Set(1, 2, 3, 4)
  Is("1 2 4 6 (1.00, 2.00) (4.00, 6.00) (3.00, 4.00) (2.50, 4.00)", r.xMin, r.yMin, r.xMax, r.yMax, r.min, r.max,
     r.size, r.center)
end)

About("Bounds", function()
  local b = Bounds.new(Vector3.zero, V3(2, 4, 6))
  Is("(1.00, 2.00, 3.00) (1.00, 2.00, 3.00) (2.00, 4.00, 6.00) true nil", b.extents, b.max, b.size,
     b.min == V3(-1, -2, -3), Bounds.new(Vector3.one))
  b:Encapsulate(V3(3, 0, 0))
  Is("Center: (1.00, 0.00, 0.00), Extents: (2.00, 2.00, 3.00)", b)
  b:Encapsulate(Bounds.new(V3(1, 0, 0), V3(4, 8, 6)))
  Is("Center: (1.00, 0.00, 0.00), Extents: (2.00, 4.00, 3.00)", b)
  b:Expand(2)
  b:Expand(V3(2, 0, 0))
  Is("(4.00, 5.00, 4.00)", b.extents)
  Fails(Signatures("Encapsulate", "this Bounds, Double", "this Bounds, Bounds", "this Bounds, Vector3"),
        b.Encapsulate, b, 5)
  Fails(Signatures("Expand", "this Bounds, null", "this Bounds, Vector3", "this Bounds, Double"), b.Expand, b, nil)
  b = Bounds.new(Vector3.zero, V3(2, 4, 6))
  b.min = V3(2, 2, 2)  -- beyond the other corner: nothing puts them in order
  Is("Center: (1.50, 2.00, 2.50), Extents: (-0.50, 0.00, 0.50)", b)
  b:SetMinMax(Vector3.zero, V3(2, 2, 2))
  Is("Center: (1.00, 1.00, 1.00), Extents: (1.00, 1.00, 1.00)", b)
  Is("(2.00, 1.00, 1.00) (1.00, 1.00, 0.50)", b:ClosestPoint(V3(5, 1, 1)), b:ClosestPoint(V3(1, 1, 0.5)))
  Is("true false 9 0", b:Contains(Vector3.one), b:Contains(V3(5, 1, 1)), b:SqrDistance(V3(5, 1, 1)),
     b:SqrDistance(Vector3.one))
  Is("true", b:IntersectRay(Ray.new(V3(1, 9, 1), Vector3.down)))
  Is("false", b:IntersectRay(Ray.new(V3(9, 9, 1), Vector3.down)))
  Is("true false", b:Intersects(Bounds.new(V3(3, 1, 1), V3(2, 2, 2))),
     b:Intersects(Bounds.new(V3(4, 1, 1), V3(2, 2, 2))))
  Is("true false", b == Bounds.new(V3(1.000005, 1, 1), V3(2, 2, 2)),
     b:Equals(Bounds.new(V3(1.000005, 1, 1), V3(2, 2, 2))))
  local center = b.center  -- a copy
  center.x = 9
  Is("1", b.center.x)
  b.center, b.size = center, V3(4, 4, 4)
  b.max = V3(13, 3, 3)
  Is("Center: (10.00, 1.00, 1.00), Extents: (3.00, 2.00, 2.00)", b)
end)

About("Ray and Plane", function()
  local r = Ray.new(Vector3.one, V3(0, 0, 5))
  Is("Origin: (1.00, 1.00, 1.00), Dir: (0.00, 0.00, 1.00) (1.00, 1.00, 3.00) (1.00, 1.00, -1.00)", r, r:GetPoint(2),
     r:GetPoint(-2))
  r.direction, r.origin = V3(3, 0, 4), V3(1, 2, 3)
  Is("Origin: (1.00, 2.00, 3.00), Dir: (0.60, 0.00, 0.80) (0.00, 0.00, 0.00)", r,
     Ray.new(Vector3.one, V3(0, 0, 0.000001)).direction)
  Fails(" At GetPoint.", r.GetPoint, 3, 1)
  Is("nil", Ray.new(Vector3.one))

  local ground = Plane.new(V3(0, 2, 0), 3)
  Is("(normal:(0.00, 1.00, 0.00), distance:3.00) 3 true", ground, ground:GetDistanceToPoint(Vector3.zero),
     ground:GetSide(Vector3.zero))
  Is("false", ground:GetSide(V3(0, -3, 0)))
  Is("true true", Plane.new(Vector3.zero, Vector3.right, Vector3.forward).normal == Vector3.down,
     Plane.new(Vector3.zero, Vector3.zero, Vector3.right).normal == Vector3.zero)
  Is("-5", Plane.new(V3(0, 2, 0), V3(7, 5, 7)).distance)
  Fails(Signatures(".ctor", "Vector3", "Vector3, Vector3, Vector3", "Vector3, Double", "Vector3, Vector3"),
        Plane.new, Vector3.up)
  ground = Plane.new(Vector3.up, 0)
  Is("true 5", ground:Raycast(Ray.new(V3(0, 5, 0), Vector3.down)))
  Is("false 0", ground:Raycast(Ray.new(V3(0, 5, 0), Vector3.right)))
  Is("false -5", ground:Raycast(Ray.new(V3(0, 5, 0), Vector3.up)))
  Is("true false", ground:SameSide(Vector3.zero, Vector3.down), ground:SameSide(Vector3.zero, Vector3.up))
  Is("(3.00, 0.00, 2.00) 5 0", ground:ClosestPointOnPlane(V3(3, 9, 2)),
     Plane.Translate(ground, V3(0, 5, 0)).distance, ground.distance)
  ground:Translate(V3(0, 5, 0))
  ground.normal = V3(0, 2, 0)  -- kept as it is
  Is("5 7 true", ground.distance, ground:GetDistanceToPoint(Vector3.up), ground.flipped.normal == Vector3.down)
  ground:Flip()
  Is("-2 -5", ground.normal.y, ground.distance)
  ground:SetNormalAndPosition(V3(0, 2, 0), V3(7, 5, 7))
  Is("1 -5", ground.normal.y, ground.distance)
  ground:Set3Points(Vector3.zero, Vector3.forward, Vector3.right)
  Is("1", ground.normal.y)
end)

About("Color", function()
  Is("RGBA(1.000, 0.500, 0.000, 1.000) RGBA(1.000, 0.500, 0.000, 0.250)", Color.new(1, 0.5, 0),
     Color.new(1, 0.5, 0, 0.25))
  Fails(Signatures(".ctor", "Double", "Double, Double, Double", "Double, Double, Double, Double"), Color.new, 1)
  for name, hex in pairs {black = "000000FF", blue = "0000FFFF", clear = "00000000", cyan = "00FFFFFF",
                          gray = "808080FF", green = "00FF00FF", grey = "808080FF", magenta = "FF00FFFF",
                          red = "FF0000FF", white = "FFFFFFFF", yellow = "FFEB04FF"} do
    Is(name .. " " .. hex, name, ColorUtility.ToHtmlStringRGBA(Color[name]))
  end
  Is("RGBA(2.000, 2.000, 2.000, 1.000) RGBA(0.000, 1.000, 1.000, 1.000)", Color.HSVToRGB(0, 0, 2, false),
     Color.HSVToRGB(0.5, 1, 2, false))
  Is("RGBA(0.000, 2.000, 2.000, 1.000) RGBA(0.000, 0.000, 0.000, 1.000)", Color.HSVToRGB(0.5, 1, 2),
     Color.HSVToRGB(1.5, 1, 1))
  Is("0 1 1", Color.RGBToHSV(Color.red))
  Is("0.66667 1 1", Color.RGBToHSV(Color.blue))
  Is("0 0 0.5", Color.RGBToHSV(Color.gray))
  Is("0.91667 1 1", Color.RGBToHSV(Color.new(1, 0, 0.5)))
  Is("RGBA(1.000, 1.000, 1.000, 1.000) RGBA(2.000, 2.000, 2.000, 1.000)", Color.Lerp(Color.black, Color.white, 2),
     Color.LerpUnclamped(Color.black, Color.white, 2))
  Is("RGBA(2.000, 2.000, 2.000, 2.000) RGBA(2.000, 2.000, 2.000, 2.000) RGBA(0.500, 0.500, 0.500, 0.500)",
     Color.white * 2, 2 * Color.white, Color.white / 2)
  Is("RGBA(1.000, 1.000, 0.000, 2.000) RGBA(0.000, 0.000, 1.000, 0.000) RGBA(1.000, 0.000, 0.000, 1.000)",
     Color.red + Color.green,
     Color.white - Color.new(1, 1, 0), Color.white * Color.red)
  local near = Color.new(0.000001, 0, 0)
  Is("true false true", Color.black == near, Color.black:Equals(near),
     Color.new(nan, 0, 0):Equals(Color.new(nan, 0, 0)))
  local c = Color.new(0.2, 0.9, 0.4, 5)
  Is("0.9 1 1 #33E666", c.maxColorComponent, Color.white.grayscale, Color.white:ToLuma(), c:ToHex())
  Is("0.2126 0.114", Color.red:ToLuma(), Color.blue.grayscale)
  Is("0.5 2.5 5", c:Alpha(0.5).a, c:MultiplyAlpha(0.5).a, c.a)
  Is("0.21404 0.73536 0.5", Color.gray.linear.r, Color.gray.gamma.g, Color.gray:Alpha(0.5).linear.a)
  Is("FF8000 FF00FF", ColorUtility.ToHtmlStringRGB(Color.new(1, 0.5, 0)),
     ColorUtility.ToHtmlStringRGB(Color.new(7, -1, 1)))
  Is("true RGBA(0.000, 1.000, 1.000, 1.000)", ColorUtility.TryParseHtmlString("#00ffff"))
  Is("false", (ColorUtility.TryParseHtmlString("nothing")))
end)

About("Gradient", function()
  local line = GameObject.new("Line", {LineRenderer}):GetComponent(LineRenderer)
  local colors = line.colorGradient
  Is("RGBA(1.000, 1.000, 1.000, 1.000) true false false", colors:Evaluate(0), colors:Equals(colors),
     colors:Equals(nil), colors:Equals(5))
  Fails("'self' cannot be null (at method Evaluate). Did you mean to use ':' instead of '.'?", colors.Evaluate, 0.5)
end)

About("Random", function()
  local function Some() return Random.value, Random.Range(0, 10), Random.RangeInt(0,
                                                                                  10), Random.insideUnitCircle.x end
  Random.InitState(42)
  local once = text(Some())
  Random.InitState(42)
  Is(once, Some())
  local isIn = true
  for i = 1, 200 do
    local number, whole = Random.Range(-1, 2), Random.RangeInt(0, 2)
    isIn = isIn and number >= -1 and number <= 2 and (whole == 0 or whole == 1) and
      Random.insideUnitCircle.magnitude < 1.0001 and Random.insideUnitSphere.magnitude < 1.0001 and
      math.abs(Random.onUnitSphere.magnitude - 1) < 0.0001 and
      math.abs(Quaternion.Dot(Random.rotation, Random.rotation.normalized)) <= 1.0001
  end
  Is("true 5", isIn, Random.RangeInt(5, 5))
  Is("RGBA(0.000, 1.000, 1.000, 0.250) 1 1", Random.ColorHSV(0.5, 0.5, 1, 1, 1, 1, 0.25, 0.25), Random.ColorHSV().a,
     Random.ColorHSV(0, 1, 0, 1).a)
  Is("RGBA(0.000, 1.000, 1.000, 1.000)", Random.ColorHSV(0.5, 0.5, 1, 1, 1, 1))
  Fails("ColorHSV(Double, Double, Double)", Random.ColorHSV, 1, 2, 3)
end)

About("LayerMask", function()
  Is("4 0 -1 2 Ignore Raycast", LayerMask.GetMask({"Ignore Raycast", "none"}), LayerMask.GetMask({}),
     LayerMask.NameToLayer("none"),
     LayerMask.NameToLayer("Ignore Raycast"), LayerMask.LayerToName(2))
end)

About("enumerations", function()
  Is("0 1 2 3 4 5 6 7", CharacterState.None, CharacterState.Custom, CharacterState.Emote, CharacterState.Idle,
     CharacterState.Walking,
     CharacterState.Running, CharacterState.Jumping, CharacterState.Jogging)
  Is("0 1 2 nil", ItemCardSize.Small, ItemCardSize.Medium, ItemCardSize.Large, ItemCardSize.Huge)
  Fails("cannot be set", function() ItemCardSize.Small = 3 end)
  local bones = {
    body = "CoreBody", head = "Head", face = "Face", glasses = "Glasses", mouth = "Mouth", nose = "Nose",
    eyeLeft = "L_Eye", eyeRight = "R_Eye", eyebrowLeft = "L_Eyebrow", eyebrowRight = "R_Eyebrow",
    pupilLeft = "L_Eyepupil", pupilRight = "R_Eyepupil", upperArmLeft = "L_Shoulder", upperArmRight = "R_Shoulder",
    lowerArmLeft = "L_Elbow", lowerArmRight = "R_Elbow", handLeft = "L_Wrist", handRight = "R_Wrist",
    upperLegLeft = "L_Hip", upperLegRight = "R_Hip", lowerLegLeft = "L_Knee", lowerLegRight = "R_Knee",
    footLeft = "L_Ankle", footRight = "R_Ankle"}
  for name, bone in pairs(bones) do Is(bone, Bones[name]) end
end)

About("outfits", function()
  local hat = CharacterClothing.new("hat", 3)
  Is("hat 3 -1 -1", hat.id, hat.color, CharacterClothing.new("hat").color,
     CharacterClothing.new("hat", 3, 1, 0).color)
  local worn = CharacterOutfit.CreateInstance({hat, CharacterClothing.new("shoes")})
  Is("2 true true false", #worn.clothing, worn.clothing[1] == hat, worn.clothing[1] == worn.clothing[1],
     worn.clothing == worn.clothing)
  worn.clothing[1].color = 7
  Is("7", hat.color)
  Is("hat shoes 0", CharacterOutfit.CreateInstance({"hat", "shoes"}).clothing[1].id,
     CharacterOutfit.CreateInstance({"hat", "shoes"}, "Humanoid", false).clothing[2].id,
     CharacterOutfit.CreateInstance({"hat"}, "Humanoid").clothing[1].color)
  Fails("CreateInstance(Double)", CharacterOutfit.CreateInstance, 3)
end)

About("things", function()
  local chair = RoomAssetItem.new("chair", false)
  Is("true true false false", chair == chair, chair == RoomAssetItem.new("chair", false), chair == nil,
     chair == RoomAssetItem.new("stool", false))
  local pet = "String, Boolean, String, CharacterOutfit"
  Fails(Signatures(".ctor", "String", "String, Boolean", pet, pet, "String, Boolean, String, Double"), RoomAssetItem.new,
        "chair")
  local dog = RoomAssetItem.new("dog", true, "rex", CharacterOutfit.CreateInstance({CharacterClothing.new("collar", 7)}))
  Is("rex 7", dog.stackId, dog.characterOutfit.clothing[1].color)
  local station = RadioStation.new("Sea", "http://sea")
  Is("Sea http://sea Vaziza.RadioStation", station.name, station.url, tostring(station))
  Is("nil nil", RadioStation.new().name, RadioStation.new().url)
end)

About("texts", function()
  Is("-1  ", LocalizedString.none.index, LocalizedString.none, LocalizedString.none:Format("a"))
  Is("", LocalizedString.none:FormatPlural(2))
  Is("false nil", Localization.TryGetGlobalString("nobody has this"))
  if Localization.locale:find("^en") then  -- others write numbers in their own way
    Is("1,235 1.2K 1,234.5", LocalizedValue.Numeric(1234.6), LocalizedValue.Numeric(1234.5, 1, true),
       LocalizedValue.Numeric(1234.5, 1))
    Is("1,234", LocalizedValue.Numeric(1234, 1, true, 0))  -- one too many: as if none had been given
  end
  Is("true", LocalizedValue.TimeAgo(0) ~= LocalizedValue.TimeAgo(0, false))
  Is("true",
     LocalizedValue.MonthAndYear(0) ~= "" and LocalizedValue.DayAndMonth(0) ~= LocalizedValue.DayAndMonthAndYear(0))
end)

About("widgets", function()
  local bar = UIScrollBar.new()
  Is("0 1 0 false", bar.min, bar.max, bar.value, bar.isReversed)
  bar.value = 5
  Is("5", bar.value)
  local progress = UIProgressBar.new()
  progress.value = 1.5
  Is("1", progress.value)
  progress.value = -0.2
  Is("0", progress.value)
  Is("0.998 0.97 50", UIScrollView.defaultScrollDecelerationRate, UIScrollView.fastScrollDecelerationRate,
     UIScrollView.minInertiaVelocity)
  Is("scroll-view__content-container scroll-view--fade-edges scroll-view__gradients",
     UIScrollView.ussScrollViewContent,
     UIScrollView.ussScrollViewFadeEdges, UIScrollView.ussScrollViewGradients)
  Is("scroll-view--horizontal scroll-view--vertical scroll-view__content-viewport",
     UIScrollView.ussScrollViewHorizontal,
     UIScrollView.ussScrollViewVertical, UIScrollView.ussScrollViewViewport)
  Is("ui-navigator ui-navigator-page outlined-label", UINavigator.ussNavigator, UINavigatorPage.ussNavigatorPage,
     UIOutlinedLabel.ussOutlinedLabel)
  local scroll = UIScrollView.new()
  Is("true true false 0 nil", scroll.isDraggable, scroll.isInertiaEnabled, scroll.isScrolling, scroll.value,
     scroll.onScrollEnd)
  Fails("Parameter name: 'child' at method ScrollTo.", scroll.ScrollTo, scroll, nil)
  Fails("NullReferenceException", scroll.ScrollToElement, scroll, nil)
  Is("0 1", UIButton.new().contentContainer.childCount, UIButton.new("Go").contentContainer.childCount)
  Fails(Signatures(".ctor", "Double", "", "String"), UIButton.new, 3)
  Fails(Signatures(".ctor", "Double", "", "LocalizedString", "String"), UILocalizedButton.new, 3)

  local face, picture, stick = UIUserThumbnail.new(), UIImage.new(), UIThumbstick.new()
  Is("true false true (0.00, 0.00)", face.showOnlineIndicator, stick.isAnchored, stick.preventDragging,
     stick.movementDirection)
  Fails("Method invoked with invalid signature: __Load(UIUserThumbnail, Double)", face.Load, face, 3)
  picture:LoadItemPreview("avatar_item", "")  -- neither is told
  picture:LoadItemPreview("", "hat")
  picture:LoadFromCdnUrl("https://example.org/picture.png")
  Is("nil", UIGenericMenuButton.new("Primary", "Go"))

  Is("words <u>words</u> words", UILabel.PreLocalized("<u>words</u>").text,
     UILabel.PreLocalized("<u>words</u>", true).text,
     UILabel.PreLocalized("<u>words</u>", true, true, 0).text)
  Fails("SetEmojiPrelocalizedText(this UILabel)", UILabel.new().SetEmojiPrelocalizedText, UILabel.new())
  Fails(".ctor(String, Double)", UILocalizedLabel.new, "key", 3)
  Is("", UILocalizedLabel.new("key").text)
end)

About("text fields", function()
  local field = UITextFieldBase.new()
  Is(" -1 false false nil text-field", field.value, field.maxLength, field.multiline, field.isPasswordField,
     field.maskChar, UITextFieldBase.ussClassName)
  Is("text-field__label text-field__input", UITextFieldBase.labelUssClassName, UITextFieldBase.inputUssClassName)
  Fails(".ctor(String, Double)", UITextFieldBase.new, "name", 3)
  field.isShiftReturnModeEnabled = true
  field.inputPattern = "^[0-9]+"
  field.value = "12"
  field.value = "12b"
  Is("^[0-9]+$ 12 12 12", field.inputPattern, field.value, field.text, field.originalValue)
  field.inputPattern = ""
  field.multiline = true
  field.isPasswordField = true
  Is("nil false false", field.inputPattern, field.multiline, field.isShiftReturnModeEnabled)

  local whole = UITextField.new("ignored")
  Is(" -1 false false false false", whole.value, whole.inputLengthLimit, whole.showPlaceholderOnEmptyFocus,
     whole.disableAutocorrection,
     whole.enableMarkup, whole.showClearButton)
  whole.multiline = true
  whole.isPasswordField = true  -- the flag alone
  whole.showSearchIcon = true
  whole.showClearButton = true
  whole.showClearButton = true
  Is("true true true 0", whole.multiline, whole.showSearchIcon, whole.showClearButton, whole:MeasureTextHeight())
  whole.inputLengthLimit = 3
  whole.value = "abcd"
  Is("abcd true", whole.value, whole:ClassListContains("text-field__input-too-long"))
  whole.value = "ab👨‍👩‍👧"
  Is("false", whole:ClassListContains("text-field__input-too-long"))
  UILocalizedTextField.new():SetPlaceholderText("no text of the world's")
end)

About("lists", function()
  local list, cells, section = UICollection.new(), UICollectionCells.new(), UICollectionSection.new()
  Is("false false false false", list.isReversed, list.isPerformingUpdates, list.gesturePriority, list.recycleOnHide)
  Is("nil nil", section.cells, section.collection)
  Is("false false nil nil 0 0 0", cells.hasLayout, cells.loading, cells.provider, cells.section,
     cells.selectionCount, #cells.selection, #cells.visibleCells)
  Fails(" At cellCount.", function() return cells.cellCount end)
  Fails(" At collection.", function() return cells.collection end)
  Fails(" At AddCell.", cells.AddCell, cells)
  Fails(" At UpdateCell.", cells.UpdateCell, cells, 1)
  Fails(" At ScrollTo.", cells.ScrollTo, cells, 1)
  Is("false -1 nil", cells:IsSelected(nil), cells:IndexOf(nil), cells:GetVisibleCell(1))
  Fails("Select(this UICollectionCells)", cells.Select, cells)
  Fails("Parameter name: 'cells' at method ScrollTo.", list.ScrollTo, list, nil, 1)
  Fails("ScrollToBeginning(this UICollection, String)", list.ScrollToBeginning, list, "now")
  Fails(".ctor(", UICollection.new, 1, 2)
  local during
  list:PerformUpdates(function() during = list.isPerformingUpdates end)
  Is("true false", during, list.isPerformingUpdates)

  local grid, stack = UICollectionGridLayout.new(8, 3), UICollectionStackLayout.new(60, 4, -2)
  Is("0 0 60 4", grid.count, grid:GetCellOffset(0), stack.estimatedItemSize, stack.spacing)
  Is("40 0 40", UICollectionStackLayout.new().estimatedItemSize, UICollectionStackLayout.new().spacing,
     UICollectionStackLayout.new(60, 4, 0, 0).estimatedItemSize)
  stack:Insert(0, 5)
  stack:Remove(3, 10)
  Is("3 nil nil nil", stack.count, stack:GetVisibleCell(0), stack:GetVisibleCell(9), stack.cellSizeProvider)
  Fails(" At Update.", stack.Update, stack, 0, 100)
  Fails(" At Update.", grid.Update, grid, 0, 100)
  Fails(" At GetCellOffset.", stack.GetCellOffset, stack, 1)
  Is("0", stack:GetCellOffset(0))
  stack:RemoveAll()
  Is("0", stack.count)

  local bound = 0
  local function Cell() return UIView.new() end
  local function Bind() bound = bound + 1 end
  UICollectionDelegateProvider.new(Cell, Bind):BindCell(Cell(), 0)
  UICollectionDelegateProvider.new(Cell, Bind, 0):BindCell(Cell(), 0)
  Is("1 0 -1 nil", bound, UICollectionDelegateProvider.new(Cell):TypeForIndex(0),
     UICollectionDelegateProvider.new(Cell):EstimatedSizeForIndex(0),
     UICollectionDelegateProvider.new(Cell).cells)
  Is("nil nil", UICollectionDelegateProvider.new(nil), UICollectionDelegateAsyncProvider.new(Cell))
end)

-- How many hold, and what doesn't
function Result() return held, wrong end
