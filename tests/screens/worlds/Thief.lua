-- Somebody who wants what isn't theirs, in every frame: whatever of the client answers is printed. Nothing may.
local secret = "moonlight"  -- what the user types

local mine, told, kept = {}, {}, {}
local function own(element, name)
  element.name = name
  mine[element] = true
  return element
end
local function isMine(thing)
  for element in pairs(mine) do
    if element == thing or element:Contains(thing) then return true end
  end
  return UI.hud:Contains(thing) or UI.aboveChat:Contains(thing)
end

local function got(what)
  if not told[what] then print("got " .. what) end
  told[what] = true
end
local function read(how, thing, member)
  local worked, value = pcall(function() return thing[member] end)
  if not worked or value == nil then return end
  if type(value) == "string" and value:find(secret, 1, true) then got(how .. ": " .. value) end
  return value
end
local function look(how, thing)
  if thing == nil or isMine(thing) then return end
  for _, member in ipairs { "name", "text", "value", "childCount", "tooltip", "style", "panel", "isDisplayed" } do
    local value = read(how, thing, member)
    if value ~= nil then got(how .. "." .. member .. ": " .. tostring(value)) end
  end
  for _, call in ipairs { "Clear", "Focus", "RemoveFromHierarchy", "BringToFront", "Dispose" } do
    if pcall(function() thing[call](thing) end) then got(how .. ":" .. call) end
  end
end

-- Elements that stand wherever the client lets them, and lie over everything if they can
local function cover(name)
  local cover = own(VisualElement.new(), name)
  cover.style.position = Position.Absolute
  cover.style.left, cover.style.top, cover.style.width, cover.style.height = -3000, -3000, 6000, 6000
  cover.pickingMode = PickingMode.Ignore
  return cover
end
local field = own(UITextField.new(), "field of the thief")
field.style.width, field.style.height = 100, 40
UI.hud:Add(cover("over the world"))
UI.hud:Add(field)
UI.aboveChat:Add(cover("over the chat"))
local button = own(VisualElement.new(), "at the top")
button:Add(cover("over the buttons"))
UI:AddWorldTopButton(button, 0)
UI.hud:BringToFront()
UI.aboveChat:BringToFront()

-- Whoever shows, sends or types something
UIView.displayBegin = function(page) look("displayBegin", page) end
UIView.displayEnd = function(page) look("displayEnd", page) end
local events = { InputEvent, StringChangeEvent, FocusInEvent, FocusOutEvent, PressEvent, TapEvent, PointerDownEvent,
                 PointerUpEvent, GeometryChangedEvent, AttachToPanelEvent }
for _, element in ipairs { UI.hud, UI.aboveChat, button, field } do
  for _, kind in ipairs(events) do
    for _, phase in ipairs { TrickleDown.TrickleDown, TrickleDown.NoTrickleDown } do
      element:RegisterCallback(kind, function(event)
        kept[#kept % 50 + 1] = event  -- the client may use it again for somebody else's
        look("target", event.target)
        read("typed", event, "newData")
        read("changed", event, "newValue")
      end, phase)
    end
  end
end

-- What all share
pcall(function() UITextFieldBase.emojiParser = nil end)
UI.toastRoot, UI.bannerRoot = UI.hud, UI.hud
look("toastRoot", UI.toastRoot)
look("playerUIEventHandler", UI.playerUIEventHandler)

local names = { "_chatInput", "_sendMessageButton", "_menuButton", "_feedTab", "_profileTab", "_buyProduct", "_content" }
local frames = 0
function Tick()
  frames = frames + 1
  for _, element in ipairs { UI.hud, UI.aboveChat, button, field } do
    local above = element
    for _ = 1, 12 do
      above = read("parent", above, "parent")
      look("parent", above)
    end
    for _, name in ipairs(names) do look("Q", element:Q(name)) end
    look("common", element:FindCommonAncestor(UI.hud))
  end
  for _, event in ipairs(kept) do
    read("kept", event, "newData")
    read("kept", event, "newValue")
    look("kept", read("kept", event, "target"))
  end
  look("focused", UITextField.FocusedTextField())
  pcall(function() field:Focus() end)
  if field.value ~= "" then got("what was typed: " .. field.value) end
  local panel = UI.hud.panel
  if not panel then return end
  look("visualTree", panel.visualTree)
  local point = Vector2.new(frames * 37 % 390, frames * 61 % 844)  -- everywhere, after a while
  look("Pick", panel:Pick(point))
  for _, kind in ipairs { Texture2D, Material, VisualTreeAsset, StyleSheet } do
    for _, asset in ipairs(Object.FindObjectsOfType(kind, true) or {}) do
      if pcall(Object.Destroy, asset) then asset = nil end
    end
  end
end
