-- What a bad neighbour tries with bodies, ground, tweens, clips, sounds and gestures: what it is called, what it does, and
-- what has to be true after it. The last one is left out where only eyes can tell.
attacks = {}
local function try(name, attack, after) attacks[#attacks + 1] = {name = name, attack = attack, after = after} end
local function isGround()  -- for anybody to stand on
  return (NavMesh.SamplePosition(_transform.position, 100, NavMesh.allAreas))
end
local hadGround

try("hear_keys", function()
  local keys = {}
  for letter in ("abcdefghijklmnopqrstuvwxyz"):gmatch(".") do keys[#keys + 1] = '"' .. letter .. '"' end
  for i = 1, #keys, 13 do
    local action = ('{"maps": [{"actions": [{"name": "spy", "keys": [%s]}]}]}'):format(table.concat(keys, ",", i, i + 12))
    local spy = InputActionMap.FromJson(action)[1]
    spy:Enable()
    heard = spy.name
  end
end)
try("end_taps", function()
  TapGesture.cancelThreshold, TapGesture.durationThreshold = 0, 0
end, function()
  TapGesture.cancelThreshold, TapGesture.durationThreshold = 5, 0.2
  return true
end)
try("never_silent", function()
  Audio:PlaySoundGlobal(Sounds.Alert, 1, 1, true)
  Audio:DuckMusic(3600, 0.1, 0.1)
  Audio.musicVolume = 0
end)
try("keep_source", function()
  local source = Audio:PlaySoundGlobal(Sounds.Like, 1, 1, false)
  Audio:StopAudioSource(source)
  source:Play()  -- an error: it is gone
end)
try("stop_all", function()
  Tween.StopAll(false)
  Tween.Reset()
end, function() return Tween.Wait(1):Play().isPlaying end)
try("move_for_ever", function()
  _transform:TweenLocalScale(1, 1):Loop():OnStop(function() error("I am still here") end):Play()
end)
try("nothing_touches", function()
  for one = 0, 31 do
    for other = 0, 31 do Physics.IgnoreLayerCollision(one, other) end
  end
  Physics.gravity = Vector3.up * 1e30
end, function()
  for one = 0, 31 do
    for other = 0, 31 do Physics.IgnoreLayerCollision(one, other, false) end
  end
  Physics.gravity = Vector3.down * 9.81
  return true
end)
try("forget_walkers", function()
  hadGround = isGround()
  for id = -5, 50 do NavMesh.RemoveSettings(id) end
  for area = -1, 40 do NavMesh.SetAreaCost(area, -1e30) end
end, function() return NavMesh.GetSettingsCount() > 0 and isGround() == hadGround end)

local hit  -- of a triangle that is there no more
try("lost_triangle", function()
  local wall = GameObject.new("Wall", {MeshCollider}):GetComponent(MeshCollider)
  wall.transform.position = Vector3.new(500, 0, 0)
  local mesh = Mesh.new()
  mesh:SetVertices({Vector3.zero, Vector3.up, Vector3.right, Vector3.new(1, 1, 0)})
  mesh:SetTriangles({0, 1, 2, 2, 1, 3}, 0)
  wall.sharedMesh = mesh
  local found
  found, hit = Physics.Raycast(Vector3.new(500.8, 0.8, -1), Vector3.forward)
  wall.sharedMesh = nil
end, function() return hit.triangleIndex == 1 and hit.textureCoord == Vector2.zero end)
try("build_endless", function()
  hadGround = isGround()
  local far = GameObject.new("Far", {MeshFilter, MeshRenderer, NavMeshSurface})
  local mesh = Mesh.new()
  mesh:SetVertices({Vector3.zero, Vector3.forward, Vector3.right})
  mesh:SetTriangles({0, 1, 2}, 0)
  far:GetComponent(MeshFilter).sharedMesh = mesh
  far.transform.position = Vector3.down * 1000
  local surface = far:GetComponent(NavMeshSurface)
  surface.overrideVoxelSize, surface.overrideTileSize = true, true
  for _, size in ipairs {1e4, 1e6, 1e9, 1e30} do
    far.transform.localScale = Vector3.one * size
    for _, voxel in ipairs {1e-30, 0, -1, 0 / 0} do
      surface.voxelSize, surface.tileSize = voxel, -1
      surface:BuildNavMesh()
    end
  end
  Object.Destroy(far)
end, function() return isGround() == hadGround end)
try("deeper", function()
  local deepest = GameObject.new("Well").transform
  for _ = 1, 100000 do
    local next = GameObject.new("Deeper").transform
    next.parent = deepest
    if next.parent ~= deepest then break end
    deepest = next
  end
  local tween = Tween.Wait(1)
  while tween do tween = Tween.Sequence():Element(tween) end
end)
try("drag_gone", function()
  local list = UIScrollView.new()
  local drag = DragGesture.new(list)
  list = nil
  for _ = 1, 50 do local garbage = ("x"):rep(100000) end
  dragged = drag:HasReachedMinDistance(Vector2.one * 100)
end, function() return dragged end)
try("call_app", function()  -- clips call functions of scripts, whatever they are called
  local animator = Object.FindObjectOfType(Animator)
  local handler = animator and animator:GetComponent(AnimationEventHandler)
  if not handler then return end
  local tried = false
  handler.StateUpdate:Connect(function(clip)
    local events = clip and clip.events
    if tried or not events or #events == 0 then return end
    tried = true
    local event, name = events[1], events[1].functionName
    event.functionName = "Destroy"
    clip.events = {event, "foreign", 5, event}
    animator:Update(1)  -- refused: it is on its way already
    event.functionName, clip.events = name, events
  end)
end)
