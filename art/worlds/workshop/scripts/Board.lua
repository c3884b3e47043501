-- What fingers and keys do. Fields for fingers stand on a sheet (Pads.lua); everything that happens in the place itself is
-- told while one stands here.
local sheet, go = ...  -- the node of the sheet; an action with four keys, up, down, left and right
local corners = require("Corners")
local say, button = corners.Open("Board")
local shapes = require("Shapes")

button("open_sheet", function() sheet:SetActive(not sheet.activeSelf) end)

-- Four keys steer the dot, but not while one types.
local dot = shapes.Pill("Dot", _transform, Vector3.new(-1.2, 0.25, 2), 0.25, 0.5, Color.new(0.93, 0.42, 0.36)).transform
go.action:Enable()
function Tick()
  local way = go.action:ReadVector2()
  if go.action:WasPressedThisFrame() then say("keys", go.action.name, tostring(way)) end
  local place = dot.localPosition + Vector3.new(way.x, 0, way.y) * 0.05
  dot.localPosition = Vector3.new(math.max(-3, math.min(3, place.x)), 0.25, math.max(0.8, math.min(4.5, place.z)))
end

-- The place's own gestures. `here` is who may see them: taps are told in every corner.
local me
scene.PlayerJoined:Connect(function(_, player)
  if player.isLocal then me = player end
end)
local function tell(name, event, ...)
  local character = me and me.character
  if not character or Vector3.Distance(character.transform.position, _transform.position) > 4.5 then return end
  say(name, corners.Fields(event, {...}))
end
Input.Tapped:Connect(function(event) tell("tap", event, "screenPosition", "startFrame") end)
Input.LongPressBegan:Connect(function(event) tell("long_press", event, "position", "successDuration") end)
Input.LongPressEnded:Connect(function(event) tell("long_press_ends", event, "progress", "cancelled") end)
Input.PinchOrDragBegan:Connect(function(event) tell("fingers", event, "startPosition", "isPinching") end)
Input.PinchOrDragEnded:Connect(function(event) tell("fingers_leave", event, "deltaPosition", "scale", "velocity") end)
Input.MouseWheel:Connect(function(event) tell("wheel", event, "delta") end)
