local check = require("../check")
local Same, Fails = check.Same, check.Fails

-- The tree
local parent, a, b = VisualElement.new(), VisualElement.new(), Label.new("b")
Same(parent.parent, nil)
Same(parent.panel, nil)
Same(parent.childCount, 0)
a.name = "a"
parent:Add(a)
parent:Add(b)
Same(a.parent == parent, true)
Same(parent:ElementAt(1) == b, true)
Same(parent:ElementAt(5), nil)
Same(parent:IndexOf(b), 1)
Same(parent:IndexOf(parent), -1)
b:PlaceBehind(a)
Same(parent:IndexOf(b), 0)
b:BringToFront()
Same(parent:Q("a") == a, true)
Same(parent:Q() == a, true)
Same(parent:Q(nil, TextElement.ussClassName) == b, true)
Same(parent:Contains(b), true)
Same(a:FindCommonAncestor(b) == parent, true)
local children = parent:Children()
parent:Clear()
Same(#children, 2)
Same(parent.childCount, 0)
Fails("(at method Add)", parent.Add, 5)
Fails("Value cannot be null. Parameter name: 'child' at method Add.", parent.Add, parent, nil)
Same(parent:Remove(b), nil)
parent:Add(parent)
Same(parent.childCount, 0)

-- No more levels than 256
local top = VisualElement.new()
local last = top
for _ = 1, 300 do
  local next = VisualElement.new()
  last:Add(next)
  last = next
end
local levels = 0
while top do
  levels = levels + 1
  top = top:Children()[1]
end
Same(levels, 256)

-- Classes, names, state
a:AddToClassList("x")
a:ToggleInClassList("y")
a:EnableInClassList("x", false)
Same(a:GetClasses()[1], "y")
Same(a:ClassListContains("x"), false)
a.enabledSelf = false
Same(a.enabledInHierarchy, false)
a.pickingMode = PickingMode.Ignore
Same(a.pickingMode, 1)
a.viewDataKey = "key"
Same(a.viewDataKey, "key")
a.dataSourceType = Vector3
Same(a.schedule, nil)
Same(tostring(b), "Label")
a:SetDisplay(false)
Same(a:IsDisplayed(), false)
Same(a.style.display, DisplayStyle.None)

-- Sorting: whatever the function answers
local list = VisualElement.new()
for i = 1, 20 do list:Add(Label.new(tostring(i * 7 % 20))) end
local function texts()
  local found = {}
  for _, label in ipairs(list:Children()) do found[#found + 1] = label.text end
  return table.concat(found, " ")
end
list:Sort(function(x, y) return tonumber(x.text) - tonumber(y.text) end)
Same(texts(), "0 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19")
list:Sort(function(x, y)  -- no answer: it doesn't matter
  if x.text:sub(1, 1) ~= y.text:sub(1, 1) then return x.text < y.text and -1 or 1 end
end)
Same(texts(), "0 1 10 11 12 13 14 15 16 17 18 19 2 3 4 5 6 7 8 9")
list:Sort(function(x, y) return tonumber(x.text) - tonumber(y.text) end)
list:Sort(function() return true end)
Same(texts(), "0 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19")
list:Sort(function() return -1 end)
Same(list.childCount, 20)

-- Labels, buttons, bars
Same(Label.new().text, "")
Same(Label.new(nil).text, "")
Fails(".ctor()\n\t.ctor(String)", Label.new, 5)
Fails(".ctor()\n\t.ctor(Action)", Button.new, 5)
Same(Button.ussClassName, "button-element")
local bound = BindableElement.new()
Same(bound.bindingPath, nil)
bound.bindingPath = "a.b"
Same(bound.bindingPath, "a.b")
local bar = ProgressBar.new()
bar.value = 150
Same(bar.value, 150)
Same(bar.highValue, 100)
bar.title = "مريم"
Same(bar.title, "مريم")
Same(AbstractProgressBar.new, nil)
Same(ProgressBar.title, nil)
local image = Image.new(1, 2)
Same(image.uv, Rect.new(0, 0, 1, 1))
image.tintColor = Color.red
image.tintColor = 5
Same(image.tintColor, Color.red)
Fails("Method invoked with invalid signature: __TweenAlpha(Image)\nExpected one of the following:\n\t__TweenAlpha(Image, Double)\n",
      image.TweenAlpha, image)
Fails("__TweenOpacity(VisualElement, String)\nExpected one of the following:\n\t__TweenOpacity(VisualElement, Double)\n" ..
      "\t__TweenOpacity(VisualElement, Double, Double)\n", a.TweenOpacity, a, "x")

-- On the panel
Same(UI.hud ~= nil, true)
local row = Button.new(function() end)
row.style.width, row.style.height = 200, 50
row.style.position = Position.Absolute
UI.hud:Add(row)
local panel = row.panel
Same(panel.visualTree == UI.hud, true)
Same(UI.hud.parent ~= nil, true)
Fails("(at method name)", function() return UI.hud.parent.name end)  -- the client's
print("waits")
local frames = 0
function Tick()
  frames = frames + 1
  if frames ~= 3 then return end
  Same(row:GetResolvedStyleSize(), Vector2.new(200, 50))
  Same(row:ContainsPoint(Vector2.new(10, 10)), true)
  Same(row:ContainsPoint(5), nil)
  Same(panel:Pick(Vector2.new(10, 10)) == row, true)
  Same(panel:PickAll(Vector2.new(10, 10), {}) == row, true)
  Same(row:LocalToWorld(Rect.new(0, 0, 1, 1)), Rect.new(0, 0, 1, 1))
  Fails("__LocalToWorldRect(VisualElement, Rect)\n\t__LocalToWorldRect(VisualElement, Vector2)", row.LocalToWorld, row, 1)
  local point = Vector2.new(3, 4)
  Same(panel:WorldToLocal(panel:LocalToWorld(point)), point)
  print("done")
end
