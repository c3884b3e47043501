local check = require("../check")
local Same, Fails = check.Same, check.Fails

-- Without a client around it a world opens nothing, and hears of that: what can't open counts as closed
Same(UI:OpenPopup(UIView.new()), 0)
UI:CloseDialog()
UI:CloseCloset()
UI:OpenCloset(nil)
UI:OpenMiniProfile(nil)
UI:OpenPetModal(nil)
UI:HideWorldControls()
UI:ShowWorldControls()
Same(UI.chatInputFocused, false)
Same(UI.toastRoot, nil)
Same(UI.playerUIEventHandler, nil)
UI.playerUIEventHandler = VisualElement.new()
UI.popupRoot = UI.hud
Same(UI.popupRoot == UI.hud, true)
UI.popupRoot = nil
Same(UI.popupRoot, nil)
for _, name in ipairs { "ChatInputFocusIn", "ChatInputFocusOut", "EmoteSelected", "EmotesClosed", "EmotesOpened",
                        "SeasonPassUIClosed", "SeasonPassUIOpened", "SidebarPlayerTapped" } do
  Same(UI[name] == UI[name], true)
  UI[name]:Connect(function() end):Disconnect()
end

-- Cards are there at once, and are the world's own
local card = UI:GetItemCard("hat-crown", false, 3, true, false, ItemCardSize.Large)
Same(card.isDisplayed, false)
Same(UIItemCard.new, nil)
UI.hud:Add(card)

local names
UI:GetNamesFromIds({}, function(found) names = found end)
Same(next(names), nil)
Fails("NullReferenceException", UI.GetNamesFromIds, UI, {})
Fails("OpenRewardsUI(", UI.OpenRewardsUI, UI, 3)
