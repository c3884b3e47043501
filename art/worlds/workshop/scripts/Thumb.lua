-- The line above the chat: where one is, and what one can do there. A tap on the name opens the way to the other corners;
-- whoever has just come finds it in the line itself.
local tools, ways, place, opener = ...

local corners = require("Corners")
local me, here
place.text = corners.Text("Workshop")
scene.PlayerJoined:Connect(function(_, player)
  if player.isLocal then me = player end
end)

local function chip(label, press)
  local made = UIButton.new(corners.Text(label))
  made:RegisterPressCallback(press)
  return made
end

local function showTools()
  tools:Clear()
  for _, button in ipairs(here.buttons) do
    tools:Add(chip(button.label, function()
      ways:SetDisplay(false)
      button.press()
    end))
  end
  tools:SetDisplay(#here.buttons > 0)
  tools:ScrollToBeginning()
end

local function enter(corner)
  if here and here.sheet then here.sheet:SetDisplay(false) end
  if here and here.leave then here.leave() end
  if corner.sheet then corner.sheet:SetDisplay(true) end
  here = corner
  place.text = corners.Text(corner.name)
  showTools()
end

local function showWays(isShown)
  local screen = UI.hud.layout
  local isSmall = screen.height < 700 and screen.width < screen.height  -- the client's round buttons reach down to them
  ways.style.maxWidth = isSmall and screen.width - 80 or Length.Percent(100)
  ways:SetDisplay(isShown)
end

opener:RegisterPressCallback(function() showWays(not ways:IsDisplayed()) end)

GameObject.Find("Sign"):GetComponent(TapHandler).Tapped:Connect(function() showWays(true) end)

local function wayTo(corner)
  return chip(corner.name, function()
    local aside = Vector3.new(math.random() * 1.4 - 0.7, 0, -math.random())  -- somebody may be there already
    if me and me.character then me.character:Teleport(corner.place + aside) end
    ways:SetDisplay(false)
  end)
end

function Begin()
  for _, corner in ipairs(corners.all) do
    corner.place = GameObject.Find(corner.name).transform.position
    ways:Add(wayTo(corner))
    tools:Add(wayTo(corner))
    local count = #corner.buttons
    table.insert(corner.listeners, function()
      if here ~= corner then return end
      if #corner.buttons ~= count then showTools() end
      count = #corner.buttons
    end)
  end
  tools:SetDisplay(true)
end

function Tick()
  local character = me and me.character
  if not character then return end
  local where, nearest, distance = character.transform.position, nil, 4.5
  for _, corner in ipairs(corners.all) do
    local away = Vector3.Distance(where, corner.place)
    if away < distance then nearest, distance = corner, away end
  end
  if nearest and nearest ~= here then enter(nearest) end
end
