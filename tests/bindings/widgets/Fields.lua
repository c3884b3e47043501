local check = require("../check")
local Same = check.Same

local field = UITextField.new()
field.value = "abc"
Same(field.value, "abc")
Same(field.text, "abc")
field:SetValueWithoutNotify("de")
Same(field.value, "de")
field.maxLength = 3
Same(field.maxLength, 3)
field.multiline = true
Same(field.multiline, true)
field.isPasswordField = true
Same(field.isPasswordField, true)
field.inputLengthLimit = 7
Same(field.inputLengthLimit, 7)
field:SetPlaceholderText("Your name")
Same(field.autoCorrection, false)
field.autoCorrection = true
Same(field.autoCorrection, true)
Same(field.inputPattern, nil)
field.inputPattern = "[a-z]"
Same(field.inputPattern, "^[a-z]$")
Same(UITextField.IsTextFieldFocused(), false)
Same(UITextField.FocusedTextField(), nil)
Same(field.cursorIndex, 0)
field.tripleClickSelectsLine, field.selectAllOnMouseUp = false, true
Same(field.tripleClickSelectsLine, false)
Same(field.doubleClickSelectsWord, true)
Same(field.selectAllOnMouseUp, true)
field.showMixedValue = true
Same(field.showMixedValue, true)
Same(field.value, "de")
field.showMixedValue = false
Same(field.showMixedValue, false)
field:SelectRange(1, 2)
field:ReplaceSelection("x")
field.value = ("x"):rep(2000000)
Same(#field.value < 2000000, true)
UITextFieldBase.emojiParser = nil
field.maskChar = "*"
Same(field.maskChar, nil)
Same(UITextFieldBase.new("Label").label, "Label")
