local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

Same(TapGesture.cancelThreshold, 5)
Near(TapGesture.durationThreshold, 0.2)
TapGesture.cancelThreshold = 9
Same(TapGesture.cancelThreshold, 9)
Same(LongPressGesture.defaultCancelThreshold, 5)
Near(LongPressGesture.defaultDurationThreshold, 0.3)
Same(PressEffect.Highlight, 2)

local drag = DragGesture.new()
Same(drag:Horizontal() == drag, true)
Same(drag:HasReachedMinDistance(Vector2.new(5, 0)), true)
Same(drag:HasReachedMinDistance(Vector2.new(0, 50)), false)
Same(DragGesture.new(12):HasReachedMinDistance(Vector2.new(5, 0)), false)
Same(tostring(drag), "Vaziza.UI.DragGesture")
Same(drag.target, nil)
Fails(".ctor", DragGesture.new, "far")

local shown = KeyboardContainerStateChangeEvent.GetPooled(true, 0, 300, 0.25)
Same(shown.to, 300)
shown:Init(false, 300, 0, 0)
Same(shown.isKeyboardVisible, false)
Same(tostring(shown), "Vaziza.UI.KeyboardContainerStateChangeEvent")
