local check = require("../check")
local Same, Near = check.Same, check.Near

local camera = Camera.main
Same(camera.gameObject.name, "Main Camera")
Same(Camera.allCamerasCount, #Camera.allCameras)
Same(Camera.current, nil)
Same(Camera.kMaxBladeCount, 11)
Near(Camera.kMinAperture, 0.7)
Near(Camera.FocalLengthToFieldOfView(50, 24), 26.9915)
Near(Camera.FieldOfViewToFocalLength(Camera.FocalLengthToFieldOfView(35, 24), 24), 35)
Near(Camera.VerticalToHorizontalFieldOfView(90, 1), 90)

camera:Reset()
camera.transform.position = Vector3.zero
camera.transform.rotation = Quaternion.identity
camera.fieldOfView = 90
camera.nearClipPlane = 0.5
camera.farClipPlane = 100
Same(camera.clearFlags, CameraClearFlags.Skybox)
camera.clearFlags = CameraClearFlags.SolidColor
Same(camera.clearFlags, CameraClearFlags.Color)
camera.backgroundColor = Color.green
Same(camera.backgroundColor, Color.green)

local width, height = camera.pixelWidth, camera.pixelHeight
Same(Screen.width, width)
Near(camera.aspect, width / height)
local middle = camera:WorldToScreenPoint(Vector3.new(0, 0, 10))
Near(middle.x, width / 2)
Near(middle.y, height / 2)
Near(middle.z, 10)
local top = camera:WorldToViewportPoint(Vector3.new(0, 10, 10))
Near(top.y, 1)
Near(camera:ViewportToWorldPoint(Vector3.new(0.5, 1, 10)).y, 10)
Near(camera:ScreenToWorldPoint(Vector3.new(width / 2, height, 10)).y, 10)
local ray = camera:ScreenPointToRay(Vector2.new(width / 2, height / 2))
Near(ray.direction.z, 1)

camera.rect = Rect.new(0.5, 0, 0.5, 1)
Near(camera.pixelWidth, width / 2)
Near(camera:ViewportToScreenPoint(Vector3.zero).x, width / 2)
Near(camera:WorldToScreenPoint(Vector3.new(0, 0, 10)).x, width * 0.75)
camera.rect = Rect.new(0, 0, 1, 1)

camera.aspect = 2
Near(camera.aspect, 2)
camera.fieldOfView = 60
Near(camera:WorldToViewportPoint(Vector3.new(0, 10 * math.tan(math.rad(30)), 10)).y, 1)  -- it still counts
camera.fieldOfView = 90
camera:ResetAspect()
Near(camera.aspect, width / height)
camera.aspect = 0  -- refused
camera.cullingMask = -1
Same(camera.cullingMask, -1)
camera.orthographic = true
camera.orthographicSize = 5
Near(camera:ViewportToWorldPoint(Vector3.new(0.5, 1, 10)).y, 5)

-- Matrices are those that Matrix4x4 makes.
camera.orthographic = false
local made = Matrix4x4.Perspective(90, camera.aspect, 0.5, 100)
Same(camera.projectionMatrix == made, true)
camera.projectionMatrix = made
Near(camera:WorldToViewportPoint(Vector3.new(0, 10, 10)).y, 1)
camera:ResetProjectionMatrix()
camera.worldToCameraMatrix = Matrix4x4.Scale(Vector3.new(1, 1, -1)) * Matrix4x4.Translate(Vector3.new(0, -3, 0))
Near(camera:WorldToViewportPoint(Vector3.new(0, 3, 10)).y, 0.5)
Near(camera.cameraToWorldMatrix:GetPosition().y, 3)
camera:ResetWorldToCameraMatrix()

-- A lens counts once it is used.
camera.focalLength = 12
Near(camera.fieldOfView, 90)
camera.usePhysicalProperties = true
Near(camera.fieldOfView, 90)
camera.focalLength = 35
Near(camera.fieldOfView, Camera.FocalLengthToFieldOfView(35, 24))
camera.fieldOfView = 90
Near(camera.focalLength, 12)

-- Its sensor is as wide as the picture, and may stand aside.
local halfWidth = 10 * 18 / 12
Near(camera:WorldToViewportPoint(Vector3.new(halfWidth, 0, 10)).x, 1)
Near(camera:GetGateFittedFieldOfView(), Camera.FocalLengthToFieldOfView(12, 36 / camera.aspect))
camera.lensShift = Vector2.new(0.5, 0.5)
Near(camera:GetGateFittedLensShift().y, 0.5 * 24 / (36 / camera.aspect))
local seen = camera:WorldToViewportPoint(Vector3.new(halfWidth, 10, 10))
Near(seen.x, 0.5)
Near(seen.y, 0.5)
Near(camera:ViewportToWorldPoint(Vector3.new(0.5, 0.5, 10)).x, halfWidth)
camera.usePhysicalProperties = false
Near(camera:WorldToViewportPoint(Vector3.new(0, 0, 10)).x, 0.5)
camera.allowMSAA = false
Same(camera.allowMSAA, false)

-- What changes nothing is read as it was written.
camera.iso = 400
Same(camera.iso, 400)
Same(camera.aperture, 16)

-- Grids
local grid = GameObject.new("Grid"):AddComponent(Grid)
grid.cellSize = Vector3.new(2, 2, 0)
Same(grid:LocalToCellInterpolated(Vector3.new(3, 1, 0)), Vector3.new(1.5, 0.5, 0))
Same(Grid.Swizzle(CellSwizzle.XZY, Vector3.new(1, 2, 3)), Vector3.new(1, 3, 2))
