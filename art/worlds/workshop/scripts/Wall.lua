-- One box, and the 74 properties of its style: pick one, write it in any form, read it back, clear it.
local box, words = ...

local corners = require("Corners")
local say, button = corners.Open("Wall")

local names = {}
for name in ([[
  alignContent alignItems alignSelf backgroundColor backgroundImage backgroundPositionX backgroundPositionY
  backgroundRepeat backgroundSize borderBottomColor borderBottomLeftRadius borderBottomRightRadius borderBottomWidth
  borderLeftColor borderLeftWidth borderRightColor borderRightWidth borderTopColor borderTopLeftRadius
  borderTopRightRadius borderTopWidth bottom color display flexBasis flexDirection flexGrow flexShrink flexWrap fontSize
  height justifyContent left letterSpacing marginBottom marginLeft marginRight marginTop maxHeight maxWidth minHeight
  minWidth opacity overflow paddingBottom paddingLeft paddingRight paddingTop position right rotate scale textOverflow
  textShadow top transformOrigin translate unityBackgroundImageTintColor unityFontStyleAndWeight unityOverflowClipBox
  unityParagraphSpacing unitySliceBottom unitySliceLeft unitySliceRight unitySliceScale unitySliceTop unityTextAlign
  unityTextOutlineColor unityTextOutlineWidth unityTextOverflowPosition visibility whiteSpace width wordSpacing]]):gmatch("%a+") do
  names[#names + 1] = name
end
local at = 1

local function read()
  local value = box.style[names[at]]
  return value == nil and "nil" or tostring(value)
end

local function pick(step)
  at = (at - 1 + step) % #names + 1
  words.text = names[at]
  say(at .. "/" .. #names, names[at], read())
end

local function write(form, value)
  local works, message = pcall(function() box.style[names[at]] = value end)
  say(form, works and "-> " .. read() or message:match("[^\n]*"):gsub("^.-: ", ""))
end

-- What a style value holds besides a value: 1 is none at all, 2 auto, 3 none, 4 initial.
local function writeKeyword(keyword)
  local value = box.style[names[at]]
  if type(value) ~= "userdata" or names[at] == "backgroundImage" then return write("no_keywords", value) end
  value.keyword = keyword
  write(corners.Text("keyword") .. " " .. keyword, value)
end

local keyword = 0
local others = {  -- one of each kind that is neither a number nor a length
  Color.red, Vector2.new(1.2, 0.8), Rotate.new(Angle.new(12)), Texture2D.whiteTexture,
  Translate.new(Length.new(30), Length.new(0)), BackgroundSize.new(BackgroundSizeType.Cover),
  BackgroundPosition.new(BackgroundPositionKeyword.Right), BackgroundRepeat.new(Repeat.Space, Repeat.Round),
  TransformOrigin.Initial(), StyleTextShadow.new(StyleKeyword.Undefined).value,
}

button("‹", function() pick(-1) end)
button("›", function() pick(1) end)
button("› 10", function() pick(10) end)
button("1", function() write("1", 1) end)
button("60", function() write("60", 60) end)
button("50%", function() write("50%", Length.Percent(50)) end)
button("keyword", function()
  keyword = keyword % 4 + 1
  writeKeyword(keyword)
end)
button("another_value", function()
  for _, value in ipairs(others) do
    if pcall(function() box.style[names[at]] = value end) and box.style[names[at]] ~= nil then
      return say(tostring(value), "-> " .. read())
    end
  end
  say("only_numbers")
end)
button("nil", function() write("nil", nil) end)
button("clear", function() writeKeyword(StyleKeyword.Null) end)
pick(0)
