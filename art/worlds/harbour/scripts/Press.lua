-- A thing that does what a button of the list does: `deed` is a function of its script.
local place, deed = ...

_gameObject:GetComponent(TapHandler).Tapped:Connect(function() place:GetComponent("Hud")[deed]() end)
