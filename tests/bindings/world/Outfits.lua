local check = require("../check")

local hat = CharacterClothing.new("hat-crown", 3)
check.Same(hat.id, "hat-crown")
check.Same(hat.color, 3)
check.Same(CharacterClothing.new("hat-crown").color, -1)

-- An outfit has the very pieces that it was made of
local outfit = CharacterOutfit.CreateInstance({hat, CharacterClothing.new("shoes-boots", 2)})
check.Same(#outfit.clothing, 2)
outfit.clothing[1].color = 5
check.Same(hat.color, 5)

local plain = CharacterOutfit.CreateInstance({"hat-crown", "shoes-boots"}, "Humanoid")
check.Same(plain.clothing[2].id, "shoes-boots")

-- Texts and numbers as the client writes them
check.Same(tostring(LocalizedString.none), "")
check.Same(LocalizedValue.Numeric(1234), "1,234")
check.Same(LocalizedValue.HoursMinutes(3725), "1h 2m")
