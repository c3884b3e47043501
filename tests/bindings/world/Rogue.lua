-- Whatever a bad neighbour tries, what it names has to be true afterwards, and this script goes on. One attack a frame.
local rogue = require("../../../art/worlds/workshop/scripts/MotionRogue")
local body = GameObject.new("Neighbour", {SphereCollider, Rigidbody}).transform

local next, height = 0, 0
print("waits")
function Tick()
  next = next + 1
  local one = rogue.attacks[next]
  if one then
    pcall(one.attack)
    if one.after and not one.after() then error(one.name) end
    height = body.position.y
  elseif next == #rogue.attacks + 5 then
    if not (body.position.y < height) then error("nothing falls any more") end
    print("done")
  end
end
