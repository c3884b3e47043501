local check = require("../check")
local Same, Near = check.Same, check.Near

-- Views
local begun, ended = 0, 0
UIView.displayBegin = function(view) begun = begun + 1 end
UIView.displayEnd = function(view) ended = ended + 1 end
Same(UIView.displayBegin, nil)
local view = UIView.new()
Same(view.isDisplayed, false)
Same(view:ClosePopupOrNavigateBack(), false)
view:RegisterBackCallback(function() return true end)
view:UnregisterBackCallback()

-- Views below go, the other elements stay: some let go of what they have
local plain, list, title, field = Button.new(function() end), UIScrollView.new(), UIOutlinedLabel.new(), UITextField.new()
local heard = 0
field:RegisterCallback(StringChangeEvent, function() heard = heard + 1 end)
title.text = "Title"
for _, element in ipairs({ plain, list, title, field }) do view:Add(element) end
plain:Add(UIView.new())
list:Add(UILabel.new())
UI.hud:Add(view)
UIView.DisposeChildren(view)
Same(view.childCount, 4)
Same(plain.childCount, 0)
Same(list.childCount, 0)
Same(title.text, "")
field.value = "typed"
Same(heard, 1)
UIView.ClearAndDisposeChildren(view)
Same(view.childCount, 0)

-- Numbers
local slider = UISlider.new()
slider.lowValue, slider.highValue = 2, 12
slider.value = 40
Same(slider.value, 12)
slider.highValue = 1000000000
slider.value = 20000
Same(slider.value, 20000)
local toggle, changes = UISwitchToggle.new(), {}
toggle:RegisterCallback(BoolChangeEvent, function(event) changes[#changes + 1] = event end)
toggle.value = true
toggle.value = false
toggle:SetValueWithoutNotify(true)
Same(toggle.value, true)
Same(#changes, 2)
Same(changes[1].newValue, true)  -- each is an object of its own
Same(changes[2].previousValue, true)
local bar = UIProgressBar.new()
bar.value = 0.5
Near(bar.value, 0.5)
local scrollBar = UIScrollBar.new()
scrollBar.min, scrollBar.max = 0, 10
scrollBar:SetValueWithoutNotify(4)
Near(scrollBar.value, 4)

-- Sticks, pictures, buttons
local stick = UIThumbstick.new()
stick.isAnchored = true
Same(stick.isAnchored, true)
Same(stick.movementDirection, Vector2.zero)
Same(UIButton.new("Go").contentContainer.childCount, 1)
local image = UIImage.new()
image:Dispose()
UIUserThumbnail.new():Unload()
Same(UIGenericMenuButton.new("Primary", "Text", nil, "", false), nil)
Same(UIGenericMenuButton.new("Primary", "Text", function() end, "", false) ~= nil, true)

-- Texts
Same(UILabel.new().minFontSize, 0)
local label = UILabel.PreLocalized("<b>bold</b>")
Same(label.text, "<b>bold</b>")
Same(UILabel.PreLocalized("<link=x>here</link>").text, "here")
Same(UILabel.PreLocalized("<link=x>here</link>", true).text, "<link=x>here</link>")
label:SetPrelocalizedText("other")
Same(label.text, "other")
label.onLinkPress = function() end
label.onLinkPress = nil
label.uppercase = true
Same(label.uppercase, true)
label:SetValue("as it is")
Same(label.text, "as it is")
local outlined = UIOutlinedLabel.new()
outlined.text = "shadow"
Same(outlined.text, "shadow")

-- What is shown is told to the world's function
print("waits")
UIView.BindHierarchy(view)
UI.hud:Add(view)
UI.hud:Add(slider)
local frames = 0
function Tick()
  frames = frames + 1
  if frames == 3 then
    Same(view.isDisplayed, true)
    Same(begun > 0, true)
    UI.hud:Remove(view)
  elseif frames == 6 then
    Same(ended > 0, true)
    UIView.displayBegin, UIView.displayEnd = nil, nil
    print("done")
  end
end
