-- Three islands to walk on. One jumps onto the first. A bridge, a jump and a leap through nothing lead to the second, and
-- nothing to the third. The ball goes where one taps, by the same ways as people do.
local surface, wall, rock, ball = ...  -- the ground of the islands; things on it
local say, button = require("Corners").Open("Maze")
local shapes = require("Shapes")

local Grass, Stone, Plank = Color.new(0.45, 0.72, 0.42), Color.new(0.62, 0.6, 0.66), Color.new(0.85, 0.66, 0.42)
local function dress(thing, colour)
  local box = thing:GetComponent(BoxCollider)
  shapes.Box("Look", thing.transform, Vector3.zero, box and box.size or thing:GetComponent(NavMeshObstacle).size, colour)
end
for i = 0, surface.transform.childCount - 1 do
  local thing = surface.transform:GetChild(i).gameObject
  dress(thing, thing == wall and Stone or Grass)
end
dress(rock, Stone)
shapes.Pill("Skin", ball.transform, Vector3.up * 0.25, 0.25, 0.5, Color.new(0.93, 0.42, 0.36))
shapes.Box("Bridge", _transform, Vector3.new(0, 0.37, 3.4), Vector3.new(1.6, 0.06, 0.5), Plank)

local agent = ball:GetComponent(NavMeshAgent)
local statuses = {[NavMeshPathStatus.PathComplete] = "whole_way", [NavMeshPathStatus.PathPartial] = "part_of_way",
                  [NavMeshPathStatus.PathInvalid] = "no_way"}

local function build()
  surface:BuildNavMesh()
  local found, ground = NavMesh.SamplePosition(surface.transform:GetChild(2).position + Vector3.up * 0.25, 0.3, NavMesh.allAreas)
  say("built", found and "is_ground" or "no_ground", found and ground.distance or "")
end
build()

local target
local function go(place)
  target = place
  local path = NavMeshPath.new()
  agent:CalculatePath(place, path)
  say(statuses[path.status], "corners", #path.corners)
  agent:SetDestination(place)
end
Input.Tapped:Connect(function(tap)
  local found, hit = Physics.Raycast(scene.mainCamera:ScreenPointToRay(tap.position))
  local place = found and _transform:InverseTransformPoint(hit.point)
  if place and math.abs(place.x) < 3.6 and place.z > -2 and place.z < 5.5 then go(hit.point) end
end)

button("Wall", function()
  wall:SetActive(not wall.activeSelf)
  build()
  if target then go(target) end
end)

-- A surface that sleeps builds, too; its ground counts when it wakes up.
button("build_asleep", function()
  surface.enabled = false
  build()
  surface.enabled = true
  local found = NavMesh.SamplePosition(surface.transform:GetChild(2).position, 1, -1)
  say("awake", found and "is_ground" or "no_ground")
end)

-- The rock cuts a hole into the ground wherever it lies.
local there = rock.transform.localPosition
local places = {there, Vector3.new(1.7, there.y, 2.2)}
button("rock", function()
  places[1], places[2] = places[2], places[1]
  rock.transform:TweenLocalPosition(places[1]):Duration(1):EaseInOutSine():Play()
end)

button("dear_jumps", function()
  local area = NavMesh.GetAreaFromName("Jump")
  NavMesh.SetAreaCost(area, NavMesh.GetAreaCost(area) > 1 and 1 or 20)
  say("jump_feels_like", NavMesh.GetAreaCost(area))
  if target then go(target) end
end)

local crosses = false
function Tick()
  if agent.isOnOffMeshLink and not crosses then say("ball_crosses") end
  crosses = agent.isOnOffMeshLink
end
