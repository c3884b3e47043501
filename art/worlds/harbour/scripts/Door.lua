-- A door that leads to another one: whoever taps it goes there and comes out over there. Those who only pass use it, too,
-- where it makes their way shorter: that is the link between both.
local way = ...  -- where one comes out

local me
scene.PlayerJoined:Connect(function(_, player)
  if player.isLocal then me = player end
end)

local handler = _gameObject:AddComponent(TapHandler)
handler.distance = 1.5
handler.Tapped:Connect(function()
  if me and me.character then me.character:Teleport(way.position) end
end)
