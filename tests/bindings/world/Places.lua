local check = require("../check")

-- Somebody taps a thing, and learns where
local thing = GameObject.new("Bench", {TapHandler})
local handler = thing:GetComponent(TapHandler)
check.Same(handler.distance, 1)
check.Same(handler.moveTo, true)
check.Same(handler.hasAnchors, false)
check.Same(handler:GetClosestAnchor(Vector3.zero), nil)

local tapped = {}
local connection = handler.Tapped:Connect(function(place) tapped[#tapped + 1] = place or "anywhere" end)
check.Same(tostring(handler.Tapped) .. " " .. tostring(connection), "Event Connection")
handler:Perform(Vector3.new(1, 2, 3))
handler:Perform()
connection:Disconnect()
handler:Perform()
check.Same(#tapped, 2)
check.Same(tapped[1], Vector3.new(1, 2, 3))
check.Same(tapped[2], "anywhere")
handler.distance = 3
check.Same(handler.distance, 3)

-- A seat: one gets there from a step in front of it, or from where it says
local seat = GameObject.new("Seat", {Anchor}):GetComponent(Anchor)
check.Same(seat.isOccupied, false)
check.Same(seat.occupant, nil)
check.Same(seat.enterFromPosition, Vector3.new(0, 0, 1))
seat.enterFrom = thing.transform
thing.transform.position = Vector3.new(4, 0, 0)
check.Same(seat.enterFromPosition, Vector3.new(4, 0, 0))
seat.enterFrom = nil
check.Same(seat.enterFrom, nil)
check.Fails("'self' cannot be null", handler.GetClosestAnchor, Vector3.zero)

-- The sign above a thing can be found by what it is
local sign = GameObject.new("Sign")
sign:SetActive(false)  -- nothing is drawn here
check.Same(tostring(sign:AddComponent(Indicator)), "Sign (Indicator)")
check.Same(tostring(sign:GetComponent(Indicator)), "Sign (Indicator)")

-- Nobody else is in a world without a server
check.Same(tostring(scene), scene.name .. " (Scene)")
check.Same(scene.playerCount, 0)
check.Same(#scene.players, 0)
check.Same(scene.mainCamera.gameObject.tag, "MainCamera")
scene.renderSettings.fog = true
check.Same(scene.renderSettings.fog, true)
check.Same(CharacterState.Jogging, 7)
