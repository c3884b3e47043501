local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

local maps = InputActionMap.FromJson([[{"maps": [{"name": "walking", "actions": [
  {"name": "go", "id": "1", "keys": ["w", "s", "a", "d"]}, {"name": "jump", "keys": ["space"]}]}, {"name": "empty"}]}]])
Same(#maps, 2)
local map = maps[1]
local go = map:FindAction("go")
Same(go == map:FindAction("1"), true)
Same(go.actionMap == map, true)
Same(map:Contains(go), true)
Same(map:FindAction("fly"), nil)
Same(map:FindAction("fly", true), nil)  -- and a line in the log
Fails("'actionNameOrId'", map.FindAction, map)
Same(InputActionMap.FromJson(map:ToJson())[1]:FindAction("jump").name, "jump")
Same(InputActionMap.FromJson("walk!"), nil)
Fails(".ctor(String)", InputActionMap.new, 5)
map:Enable()
Same(go.enabled, true)
Same(go:ReadVector2(), Vector2.zero)
Same(InputAction.new().triggered, false)
Same(InputActionReference.Create(go).action == go, true)
