-- Cubes that move as numbers say, and a lift that moves as its animator says.
local say, button = require("Corners").Open("Stage")
local shapes = require("Shapes")

-- A cube for each curve. `Ease` changes from which end it works.
local curves = {"Quadratic", "Cubic", "Sine", "Circle", "Exponential", "Back", "Elastic", "Bounce", "CubicBezier"}
local ends = {"EaseIn", "EaseOut", "EaseInOut"}
local cubes = {}
for i, _ in ipairs(curves) do
  local colour = Color.HSVToRGB(i / #curves, 0.55, 0.95)
  cubes[i] = shapes.Box("Cube", _transform, Vector3.new(i * 0.35 - 2.45, 0.15, 2.8), Vector3.one * 0.3, colour).transform
end
local function at(cube, height) return Vector3.new(cube.localPosition.x, height, cube.localPosition.z) end
local function home(cube) return at(cube, 0.15) end
local function far(cube) return at(cube, 2) end

local function ease(tween, curve, way)
  if curve == "CubicBezier" then return tween[way .. curve](tween, 0.9, 0, 0.1, 1) end
  return tween[way .. curve](tween)
end
local running = {}
local function stop()
  for _, tween in ipairs(running) do
    if tween.isValid then tween:Stop(false) end
  end
  running = {}
  for _, cube in ipairs(cubes) do cube.localPosition = home(cube) end
end
local function play(tween, name)
  running[#running + 1] = tween:OnStop(function() say("is_over", name) end):Play()
end

button("ease", function()
  stop()
  table.insert(ends, table.remove(ends, 1))
  say(ends[3] .. ": " .. table.concat(curves, ", "))
  for i, cube in ipairs(cubes) do
    local tween = cube:TweenLocalPosition(home(cube), far(cube)):Duration(2)
    running[i] = ease(tween, curves[i], ends[3]):PingPong():Loop(2):Play()
  end
end)
local function hops(collection)
  for _, cube in ipairs(cubes) do
    collection:Element(cube:TweenLocalPosition(home(cube), home(cube) + Vector3.up):Duration(0.25):PingPong())
  end
  return collection
end
button("sequence", function() stop() play(hops(Tween.Sequence()), "sequence") end)
button("group", function() stop() play(hops(Tween.Group()), "group") end)
button("pause", function()
  for _, tween in ipairs(running) do
    if tween.isPaused then tween:Play() elseif tween.isPlaying then tween:Pause() end
  end
end)
button("lose_one", function()  -- what moves it ends with it, and all others go on
  local lost = table.remove(cubes)
  table.remove(curves)
  if not lost then return end
  lost:TweenLocalPosition(far(lost)):Duration(2):OnStop(function() say("never said") end):Play()
  Tween.Wait(1):OnStop(function() Object.Destroy(lost.gameObject) end):Play()
end)

-- The lift has two layers: one goes up and down, the other turns. Its third state keeps silent about itself.
local animator, handler = _gameObject:GetComponent(Animator), _gameObject:GetComponent(AnimationEventHandler)
shapes.Box("Floor", _transform:Find("Lift"), Vector3.zero, Vector3.new(1.2, 0.3, 1.2), Color.new(0.2, 0.65, 0.62))
shapes.Block(_gameObject, Vector3.new(1.8, 1, 1.8), Vector3.new(2.2, 0.5, 2.8))  -- the lift
shapes.Block(_gameObject, Vector3.new(3.2, 0.4, 0.4), Vector3.new(-0.7, 0.2, 2.8))  -- the cubes
shapes.Pill("Rider", _transform:Find("Lift"), Vector3.new(0.3, 0.45, 0), 0.3, 0.6, Color.new(1, 0.76, 0.3))

handler.StateEnter:Connect(function(clip) say("enters", clip and ("%.1f s"):format(clip.length) or "no_clip") end)
handler.StateExit:Connect(function() say("leaves") end)
function Ding() say("ding", animator:GetInteger("floor")) end

button("lift", function()
  animator:SetBool("up", not animator:GetBool("up"))
  animator:SetInteger("floor", animator:GetBool("up") and 1 or 0)
end)
button("turn_faster", function()
  animator:SetFloat("speed", animator:GetFloat("speed") % 4 + 1)
  say("speed", animator:GetFloat("speed"))
end)
button("shake", function() animator:SetTrigger("shake") end)
button("half_layer", function()
  animator:SetLayerWeight(1, animator:GetLayerWeight(1) > 0.5 and 0.3 or 1)
  say(animator:GetLayerName(1), animator:GetLayerWeight(1))
end)

-- It shows again what it did in the last ten seconds, as fast as somebody winds it.
animator:StartRecording(600)
button("once_more", function()
  if animator.playbackTime >= 0 then return end
  animator:StopRecording()
  local from, to = animator.recorderStartTime, animator.recorderStopTime
  animator:StartPlayback()
  say("in_three_seconds", to - from)
  Tween.FromTo(from, to, function(time) animator.playbackTime = time end):Duration(3):OnStop(function()
    animator:StopPlayback()
    animator:StartRecording(600)
  end):Play()
end)

-- The clip of the cart leads around one corner only, and carries it on from there. Backwards it leads back.
local cart = _transform:Find("Cart"):GetComponent(Animator)
shapes.Box("Body", cart.transform, Vector3.zero, Vector3.new(0.3, 0.2, 0.5), Color.new(0.93, 0.42, 0.36))
shapes.Pill("Driver", cart.transform, Vector3.new(0, 0.2, 0.1), 0.1, 0.25, Color.new(1, 0.95, 0.82))
button("cart", function()
  cart.speed = cart.speed == 1 and -1 or cart.speed + 1
  say("cart_speed", cart.speed)
end)
