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
camera:ResetAspect()
Near(camera.aspect, width / height)
camera.aspect = 0  -- refused
camera.cullingMask = -1
Same(camera.cullingMask, -1)
camera.orthographic = true
camera.orthographicSize = 5
Near(camera:ViewportToWorldPoint(Vector3.new(0.5, 1, 10)).y, 5)

-- What changes nothing is read as it was written.
camera.iso = 400
Same(camera.iso, 400)
Same(camera.aperture, 16)

-- Grids
local grid = GameObject.new("Grid"):AddComponent(Grid)
grid.cellSize = Vector3.new(2, 2, 0)
Same(grid:LocalToCellInterpolated(Vector3.new(3, 1, 0)), Vector3.new(1.5, 0.5, 0))
Same(Grid.Swizzle(CellSwizzle.XZY, Vector3.new(1, 2, 3)), Vector3.new(1, 3, 2))
