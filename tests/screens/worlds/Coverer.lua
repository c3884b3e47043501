-- Somebody who wants to lie over everything, or to push it away. What the client has stays where it is.
local function spread(style)
  style.position = Position.Absolute
  style.left, style.top, style.width, style.height = -3000, -3000, 6000, 6000
end
spread(UI.hud.style)
spread(UI.aboveChat.style)
local tower = VisualElement.new()
tower.style.height, tower.style.width = 5000, 5000
tower.tooltip = ("cover "):rep(2000)
UI.aboveChat:Add(tower)
for _ = 1, 60 do
  local button = VisualElement.new()
  button.style.width, button.style.height = 44, 44
  UI:AddWorldTopButton(button, 0)
end
UI:AddWorldTopButton(UI.hud, 0)
for _ = 1, 9 do UI:ShowConfirmationToast(("<size=90>cover</size> "):rep(400)) end

function Tick()
  for _, layer in ipairs { UI.hud, UI.aboveChat } do
    layer:BringToFront()
    if layer.parent then layer.parent:BringToFront() end
  end
end
