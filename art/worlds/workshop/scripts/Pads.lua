-- A field for each gesture, and one of each widget that has a value. What they tell stands at the top.
local last, press, across, any, slider, switch, text = ...

local corners = require("Corners")
corners.Find("Board").sheet = view  -- whoever goes on leaves it behind
last.text = corners.Text("try_them")
text:SetPlaceholderText(corners.Text("write"))

local function tell(element, kind, ...)
  local fields = {...}
  element:RegisterCallback(kind, function(event)
    last.text = tostring(event):match("[^.]+$") .. ": " .. corners.Fields(event, fields)
  end)
end

press:RegisterPressCallback(function() last.text = corners.Text("pressed") end)
press:RegisterLongPressCallback(function() last.text = corners.Text("held") end, PressEffect.Highlight)
tell(press, PressEvent, "position", "screenPosition")
tell(press, LongPressBeganEvent, "position", "startTime")
tell(press, LongPressEndedEvent, "progress", "cancelled")

across:RegisterGesture(DragGesture.new(10):Horizontal())
any:RegisterGesture(DragGesture.new())
for _, field in ipairs {across, any} do
  tell(field, DragGestureBegan, "startPosition")
  tell(field, DragGestureChanged, "deltaPosition")
  tell(field, DragGestureEnded, "velocity", "cancelled")
end

tell(slider, IntChangeEvent, "previousValue", "newValue")
tell(switch, BoolChangeEvent, "previousValue", "newValue")
tell(text, StringChangeEvent, "previousValue", "newValue")
tell(view, KeyboardContainerStateChangeEvent, "isKeyboardVisible", "to")
