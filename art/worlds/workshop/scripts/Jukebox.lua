-- What one hears: something far away, a sound that is never the same, music with its bars, and the radio.
local say, button = require("Corners").Open("Jukebox")
local shapes = require("Shapes")

-- A bell on a post, which one hears from near only
local bell = shapes.Pill("Bell", _transform, Vector3.new(2.2, 0.6, 3.2), 0.3, 0.7, Color.new(1, 0.76, 0.3))
shapes.Block(bell, Vector3.one * 0.6)
local source = bell:AddComponent(AudioSource)
source.clip = Sounds.Like.clips[1]
source.loop, source.spatialBlend, source.minDistance, source.maxDistance = true, 1, 1, 8
button("bell", function()
  if source.isPlaying then source:Stop() else source:Play() end
  say(source.isPlaying and "bell_rings" or "bell_is_silent")
end)
button("fly_bell", function()  -- one hears whether it comes or goes
  local home = Vector3.new(2.2, 0.6, 3.2)
  bell.transform:TweenLocalPosition(home, home + Vector3.left * 12):Duration(1):PingPong():Play()
end)

-- One sound of three clips, higher and lower each time
local clips = {}
for _, sound in ipairs {Sounds.Like, Sounds.ToggleOn, Sounds.CardFlip} do clips[#clips + 1] = sound.clips[1] end
local mixed = AudioShader.new(clips[1])
mixed.clips, mixed.randomPitch, mixed.hapticFeedback = clips, 0.3, HapticFeedbackType.ImpactLight
button("one_of_three", function()
  local played = Audio:PlaySound(mixed, bell, 1, 1, false, false)
  say("pitch", played and played.pitch)
end)

-- Music as a sound, and from an address: here that of the test server. One of the stations has gone.
local function station(name) return RadioStation.new(name, "http://127.0.0.1:8700/radio/" .. name:gsub(" ", "%%20")) end
local stations = {station("Sea (live)"), station("Pages"), station("Nowhere")}
local function tune(station)  -- none: the radio is turned off
  if not station then return Audio:StopMusic(true) end
  say("tuned_to", station.name)
  Audio:PlayMusicURL(station.url, 0.8, true)
end
button("next_station", function()
  table.insert(stations, table.remove(stations, 1))
  tune(stations[1])
end)
button("drum_roll", function() Audio:PlayMusic(Sounds.DrumRoll, 0.8) end)
button("duck", function() Audio:DuckMusic(3, 0.5, 1) end)
button("softer", function()
  Audio.musicVolume = Audio.musicVolume > 0.3 and 0.2 or 0.8
  say("volume", Audio.musicVolume)
end)
button("stop", function() Audio:StopMusic(true) end)

-- The room's page lets choose a station as long as this says yes.
local mayChoose = false
local function offer()
  Audio:EnableRadioSupport(true, stations[1], tune, function() return mayChoose end)
end
offer()
button("lend_radio", function()
  mayChoose = not mayChoose
  say(mayChoose and "you_may_choose" or "radio_is_mine")
end)

-- A bar for each octave of what plays
local bars = {}
for i = 1, 8 do
  bars[i] = shapes.Box("Bar", _transform, Vector3.new(i * 0.5 - 2.3, 0, 3.8), Vector3.one * 0.4, Color.HSVToRGB(i / 9, 0.55, 0.95)).transform
end
shapes.Block(_gameObject, Vector3.new(4, 0.4, 0.5), Vector3.new(0, 0.2, 3.8))
function Tick()
  if not Audio.isPlaying then return end
  for i, bar in ipairs(bars) do
    local low = 40 * 2 ^ (i - 1)
    local height = 0.1 + 4 * Audio:GetMusicIntensity(low, low * 2, true)
    bar.localScale = Vector3.new(1, height / 0.4, 1)
    bar.localPosition = Vector3.new(bar.localPosition.x, height / 2, bar.localPosition.z)
  end
end
