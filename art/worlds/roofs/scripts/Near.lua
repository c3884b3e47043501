-- Is heard by whoever comes near, once each time.
local sound, distance = ...  -- metres

local me
scene.PlayerJoined:Connect(function(_, player)
  if player.isLocal then me = player end
end)

local wasNear = false
function Tick()
  local who = me and me.character
  local isNear = who ~= nil and Vector3.Distance(who.transform.position, _transform.position) < distance
  if isNear and not wasNear then sound:Play() end
  wasNear = isNear
end
