-- The harbour's register: each widget, with what it says beside it.

local function line(content, key, widget, kind)
  local line, words, value = VisualElement.new(), UILabel.PreLocalized(tostring(Strings[key])), UILabel.new()
  line:AddToClassList("line")
  words:AddToClassList("line__words")
  local room = VisualElement.new()
  room:AddToClassList("line__widget")
  room:Add(widget)
  value:AddToClassList("line__value")
  for _, part in ipairs { words, room, value } do line:Add(part) end
  if kind then widget:RegisterCallback(kind, function(event) value.text = tostring(event.newValue) end) end
  content:Add(line)
  return value
end

function Open(content)
  local name, password = UITextField.new(), UITextField.new()
  name.maxLength = 12
  name:SetPlaceholderText(tostring(Strings.boat_name))
  password.isPasswordField = true
  password:SetPlaceholderText(tostring(Strings.boat_password))
  line(content, "name", name, StringChangeEvent)
  line(content, "password", password, StringChangeEvent)

  local length = UISlider.new()
  length.lowValue, length.highValue = 2, 9
  line(content, "length", length, IntChangeEvent)
  local full = UIProgressBar.new()  -- says what the one above does
  length:RegisterCallback(IntChangeEvent, function(event) full.value = (event.newValue - 2) / 7 end)
  line(content, "seats", full)
  line(content, "has_lamp", UISwitchToggle.new(), BoolChangeEvent)

  local helm = UIThumbstick.new()
  helm:AddToClassList("helm")
  local way = line(content, "helm", helm)
  helm:RegisterCallback(PointerMoveEvent, function() way.text = tostring(helm.movementDirection) end)
end
