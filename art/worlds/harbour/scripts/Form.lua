-- The harbour's register: what is asked, and the widget that answers. It remembers the boat, but not its password.

local function line(content, key, widget)
  local line, words = VisualElement.new(), UILabel.PreLocalized(tostring(Strings[key]))
  local room, value = VisualElement.new(), UILabel.new()
  line:AddToClassList("line")
  words:AddToClassList("line__words")
  room:AddToClassList("line__widget")
  room:Add(widget)
  value:AddToClassList("line__value")
  for _, part in ipairs { words, room, value } do line:Add(part) end
  content:Add(line)
  return value
end

-- `done` is the button below it. What this returns puts the boat into the book, and says how it is called.
function Open(content, done)
  local name, password = UITextField.new(), UITextField.new()
  name.maxLength = 12
  name.value = PlayerPrefs.GetString("boat")
  name:SetPlaceholderText(tostring(Strings.boat_name))
  password.isPasswordField = true
  password:SetPlaceholderText(tostring(Strings.boat_password))
  line(content, "name", name)
  line(content, "password", password)

  local length, full = UISlider.new(), UIProgressBar.new()  -- the second says what the first does
  length.lowValue, length.highValue = 2, 9
  local metres = line(content, "length", length)
  line(content, "seats", full)
  local function measure()
    metres.text = tostring(length.value)
    full.value = (length.value - 2) / 7
  end
  length:RegisterCallback(IntChangeEvent, measure)
  length.value = PlayerPrefs.GetInt("boat length", 4)
  measure()

  local lamp = UISwitchToggle.new()
  lamp.value = PlayerPrefs.GetInt("boat lamp") == 1
  line(content, "has_lamp", lamp)

  local helm = UIThumbstick.new()
  helm:AddToClassList("helm")
  local way = line(content, "helm", helm)
  helm:RegisterCallback(PointerMoveEvent, function()
    local to = helm.movementDirection
    way.text = to == Vector2.zero and "" or math.floor(math.deg(math.atan2(to.x, to.y)) % 360 + 0.5) % 360 .. "°"
  end)

  local function called() return name.value:match("^%s*(.-)%s*$") end
  local function allow() done:SetEnabled(called() ~= "") end
  name:RegisterCallback(StringChangeEvent, allow)
  allow()
  return function()
    PlayerPrefs.SetString("boat", called())
    PlayerPrefs.SetInt("boat length", length.value)
    PlayerPrefs.SetInt("boat lamp", lamp.value and 1 or 0)
    return called()
  end
end
