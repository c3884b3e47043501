local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

Same(HapticFeedbackType.ImpactHeavy, 5)
local sound = AudioShader.new(nil)
Same(sound:GetRandomClip(), nil)
Same(#sound.clips, 0)
sound.volume = 0.5
sound.hapticFeedback = HapticFeedbackType.Vibrate
Same(sound.hapticFeedback, 9)
sound.isMuted = true
Same(sound.isMuted, true)
sound:Play()

local source = GameObject.new("Radio", {AudioSource}):GetComponent(AudioSource)
source.volume = 0.5
source.panStereo = -1
source.minDistance, source.maxDistance, source.spatialBlend = 2, 30, 1
Same(source.maxDistance, 30)
source.spread, source.priority, source.dopplerLevel = 90, 10, 9
Same(source.spread, 90)
Same(source.priority, 10)
Same(source.dopplerLevel, 5)
Same(source.clip, nil)
source:Play()
source:Play(0)
source:PlayOneShot(nil)
Same(source.isPlaying, false)
Same(source.time, 0)
Fails("PlayOneShot(this AudioSource, AudioClip, Double)", source.PlayOneShot, source, sound)
Fails("NullReferenceException", AudioSource.PlayClipAtPoint, nil, Vector3.zero)

-- Without the app's sound there is none, and scripts are told so.
Same(tostring(Audio), "Vaziza.Client.AudioService")
Same(Audio.radioEnabled, false)
Fails("NullReferenceException", function() return Audio.isPlaying end)
Fails("NullReferenceException", function() return Sounds.Alert end)
