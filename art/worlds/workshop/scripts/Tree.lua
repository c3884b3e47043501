-- Leaves on a branch: each is a copy of a template, and what happens to one goes from the branch to the leaf and back.
local branch, leaf, shell = ...  -- an element of the view; a template and a picture

local corners = require("Corners")
local say, button = corners.Open("Tree")
corners.Find("Tree").sheet = branch  -- only those who are here see it
branch:SetDisplay(false)

local count, stops = 0, false

local function fields(event)
  local words = {}
  for _, name in ipairs {"localPosition", "deltaPosition", "pointerId", "relatedTarget", "newValue"} do
    local worked, value = pcall(function() return event[name] end)
    if worked and value ~= nil then words[#words + 1] = tostring(value) end
  end
  return table.concat(words, " ")
end

local function hear(...)
  corners.Find("Tree").isUsed = true
  say(...)
end

local function listen(element, name)
  for label, type in pairs {down = PointerDownEvent, up = PointerUpEvent, tap = TapEvent} do
    element:RegisterCallback(type, function(event) hear(label, "v", name, fields(event)) end, TrickleDown.TrickleDown)
    element:RegisterCallback(type, function(event)
      hear(label, "^", name)
      if stops and element ~= branch then event:StopPropagation() end
    end)
  end
end
listen(branch, "branch")
branch:RegisterCallback(GeometryChangedEvent, function(event)  -- nothing while nobody is here
  if event.newRect.width > 0 then say("branch", "size", ("%d x %d"):format(event.newRect.width, event.newRect.height)) end
end)

local function add()
  count = count + 1
  local name = corners.Text("leaf") .. " " .. count
  local holder = VisualElement.new()
  leaf:CloneTree(holder)
  holder.name = name
  holder:Q("name").text = name
  holder:Q("grown").value = count * 37 % 100
  holder:Q("picture").image = shell
  holder:Q("picture").tintColor = Color.HSVToRGB(count * 0.13 % 1, 0.5, 1)
  holder:RegisterPressCallback(function() say("pressed", name) end)
  holder:RegisterLongPressCallback(function() say("held", name) end)
  listen(holder, name)
  branch:Add(holder)
end

local function last(deed)
  local element = branch:ElementAt(branch.childCount - 1)
  if element then deed(element) end
end

button("add", function() if branch.childCount < 4 then add() end end)
button("move", function() last(function(element) element:SendToBack() end) end)
button("sort", function()
  branch:Sort(function(a, b) return a:Q("grown").value - b:Q("grown").value end)
end)
button("remove", function() last(function(element) element:RemoveFromHierarchy() end) end)
button("slide", function() last(function(element) element:TweenTranslate(Vector2.new(60, 0), Vector2.zero):Play() end) end)
button("turn", function() last(function(element) element:TweenRotate(0, 360):Play() end) end)
button("fade", function() last(function(element) element:TweenOpacity(0, 1):Play() end) end)
button("stop_on_way", function()
  stops = not stops
  say(stops and "branch_hears_nothing" or "all_hear")
end)

add()
add()
