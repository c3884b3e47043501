local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

-- Until the end of its frame a tween can be changed; then it plays, or is dropped.
local last, steps, stops = 0, 0, 0
local counting = Tween.FromTo(0, 10, function(value) last, steps = value, steps + 1 end):Duration(0.2)
Same(counting.isValid, true)
Same(counting.isPlaying, false)
counting:OnStop(function() stops = stops + 1 end):Play()
Same(counting.isPlaying, true)
Same(counting:Delay(1), nil)  -- too late
Near(counting.duration, 0.2)

Same(Tween.Wait(0), nil)
Same(Tween.Sequence():Duration(1), nil)
Fails("PingPong(this Tween, Boolean)", function() Tween.Wait(1):PingPong("yes") end)
Same(tostring(counting), "Qiv.Tweening.Tween")

local dropped, wasDropped = Tween.Wait(1), 0
dropped:OnStop(function() wasDropped = wasDropped + 1 end)

local order = {}
local function Step(name, seconds)
  return Tween.Wait(seconds):OnStop(function() order[#order + 1] = name end)
end
-- What scripts have named they can stop; others go on.
local named, other = Tween.Wait(5):Id(7):Play(), Tween.Wait(5):Id(8):Play()
Tween.Stop(0)
Tween.Stop(7)
Same(named.isValid, false)
Same(other.isPlaying, true)
other:Pause()
Same(other.isPaused, true)
Same(other.time, 0)
Tween.StopAll(false)
Same(other.isValid, false)
counting = Tween.FromTo(0, 10, function(value) last, steps = value, steps + 1 end):Duration(0.2)
counting:OnStop(function() stops = stops + 1 end):EaseIn(function(t) return t * t end):Play()
Tween.Sequence():Element(Step("a", 0.1)):Element(Tween.Group():Element(Step("c", 0.2)):Element(Step("b", 0.1))):Play()

-- A place without a parent is one in the world.
local house = GameObject.new("House").transform
house.position = Vector3.new(10, 0, 0)
local door = GameObject.new("Door").transform
door.parent = house
door:TweenLocalPosition(Vector3.up):Duration(0.1):Play()
house:TweenLocalScale(0.5, 2):Duration(0.1):Play()
house:TweenRotation(Vector3.new(0, 90, 0)):Duration(0.1):Play()
door:TweenLookAt(Vector3.forward)
Fails("__TweenPosition", door.TweenPosition, door, "there")
local gone = GameObject.new("Gone")
gone.transform:TweenPositionTo(Vector3.up):Duration(0.1):OnStop(function() error("it is destroyed") end):Play()
Object.Destroy(gone)

-- Collections go no deeper than the program can follow.
local deep = Tween.Wait(1)
for _ = 1, 400 do
  local outer = Tween.Sequence():Element(deep)
  if not outer then break end
  deep = outer
end

Near(Easing.Quadratic(0.5), 0.25)
Near(Easing.Elastic(0.3, 2.7, 3), Easing.Elastic(0.3, 2, 3))

print("waits")
local frames = 0
function Tick()
  frames = frames + 1
  if frames < 40 then return end
  if frames > 40 then return end
  Same(last, 10)
  Same(stops, 1)
  Same(wasDropped, 1)
  Same(table.concat(order), "abc")
  Same(house.localScale, Vector3.one * 2)
  Near(house.eulerAngles.y, 90)
  Same(door.localPosition, Vector3.up)
  print("done")
end
