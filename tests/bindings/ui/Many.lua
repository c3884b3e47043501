-- A list that is made anew again and again: what nobody holds any more doesn't count.
print("waits")
local made = 0
local list = VisualElement.new()
UI.hud:Add(list)
function Tick()
  if made == 22000 then return end
  list:Clear()
  for _ = 1, 2000 do
    local row = VisualElement.new()
    list:Add(row)
  end
  made = made + 2000
  if made == 22000 then print("done") end
end
