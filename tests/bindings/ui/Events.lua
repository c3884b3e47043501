local check = require("../check")
local Same, Fails = check.Same, check.Fails

local element, inner = VisualElement.new(), VisualElement.new()
element:Add(inner)
local heard = {}
local function Listen(to, type, name, ...)
  return to:RegisterCallback(type, function(event)
    heard[#heard + 1] = name
    Same(event.target == inner, true)
    Same(event.currentTarget == to, true)
    Same(event.dispatch, true)
    Same(event.newData, "new")
  end, ...)
end
local callback = Listen(element, InputEvent, "up")
Listen(element, InputEvent, "down", TrickleDown.TrickleDown)
Listen(inner, InputEvent, "here")
Same(element:RegisterCallback(VisualElement, function() end), nil)
Same(element:HasBubbleUpHandlers(), true)
local event = InputEvent.GetPooled("old", "new")
Same(event.previousData, "old")
inner:SendEvent(event)
Same(table.concat(heard, " "), "down here up")
element:UnregisterCallback(callback)
inner:SendEvent(event)
Same(#heard, 5)
Fails("NullReferenceException", element.UnregisterCallback, element, nil)
Fails("NullReferenceException", element.RegisterGesture, element, nil)

-- Each handler sees what was stopped, and the same object
local seen
inner:RegisterCallback(GeometryChangedEvent, function(event)
  seen = event
  event:StopImmediatePropagation()
end)
inner:RegisterCallback(GeometryChangedEvent, function() error("it was stopped") end)
local geometry = GeometryChangedEvent.GetPooled(Rect.new(1, 2, 3, 4), Rect.new(5, 6, 7, 8))
Same(geometry.target, nil)
inner:SendEvent(geometry)
Same(seen.newRect, Rect.new(5, 6, 7, 8))
Same(seen.currentTarget, nil)
Same(geometry.isImmediatePropagationStopped, true)
Same(seen.eventTypeId, geometry.eventTypeId)
Same(tostring(seen):match("%.GeometryChangedEvent$") ~= nil, true)
Same(WheelEvent.scrollDeltaPerTick, 3)

-- What comes from the toolkit itself
print("waits")
local bar = ProgressBar.new()
bar:RegisterCallback(AttachToPanelEvent, function(event)
  Same(event.destinationPanel == bar.panel, true)
  print("done")
end)
UI.hud:Add(bar)
