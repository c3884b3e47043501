local check = require("../check")
local Same = check.Same

local parent = GameObject.new("Fire")
local system = parent:AddComponent(ParticleSystem)
local below = GameObject.new("Smoke")
below.transform.parent = parent.transform
local smoke = below:AddComponent(ParticleSystem)
system:Stop()
system:Clear()
Same(system.particleCount, 0)
Same(system.isStopped, true)
system:Emit(5)
Same(system.particleCount, 5)
Same(system:IsAlive(false), true)
system:Play()
Same(smoke.isPlaying, true)
system:Pause(false)
Same(system.isPaused, true)
Same(smoke.isPaused, false)
system:Simulate(0.5, true, true)
Same(system.isPaused, true)
system:Stop()
Same(system.isPaused, false)  -- what is left falls on
Same(system:Emit(1e8), nil)
Same(system:Simulate(1e8), nil)

local field = GameObject.new("Wind"):AddComponent(ParticleSystemForceField)
field.endRange = 5
Same(field.endRange, 5)
