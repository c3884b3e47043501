-- What one hears here while nobody says anything. With a reach it comes from this thing, and is loud that near.
local sound, reach = ...  -- a loop; metres

Tween.Wait(1):OnStop(function()
  local source = Audio:PlaySound(sound, _gameObject, 0, 1, reach > 0, true)
  if not source then return end
  source.minDistance = reach
  Tween.FromTo(0, sound.volume, function(volume) source.volume = volume end):Duration(3):Play()
end):Play()
