-- An emote from the chat: the client only says which one, the world plays it. The others see it by themselves.
local me
scene.PlayerJoined:Connect(function(_, player)
  if player.isLocal then me = player end
end)

UI.EmoteSelected:Connect(function(emote, loops)
  local character = me and me.character
  if character and emote then
    character:PlayEmote(emote, loops)
  elseif character and character.state == CharacterState.Emote then  -- whoever walks has stopped it already
    character:StopEmote()
  end
end)
