-- Whatever a script writes, the interface is laid out and drawn.
local numbers = "width height minWidth minHeight maxWidth maxHeight flexBasis left top right bottom marginLeft marginTop " ..
  "marginRight marginBottom paddingLeft paddingTop paddingRight paddingBottom borderTopLeftRadius borderTopRightRadius " ..
  "borderBottomLeftRadius borderBottomRightRadius fontSize letterSpacing wordSpacing unityParagraphSpacing " ..
  "borderBottomWidth borderLeftWidth borderRightWidth borderTopWidth flexGrow flexShrink opacity unitySliceScale " ..
  "unityTextOutlineWidth unitySliceBottom unitySliceLeft unitySliceRight unitySliceTop alignContent alignItems alignSelf " ..
  "display flexDirection flexWrap justifyContent overflow position textOverflow unityFontStyleAndWeight " ..
  "unityOverflowClipBox unityTextAlign unityTextOverflowPosition visibility whiteSpace"
local names = {}
for name in numbers:gmatch("%S+") do names[#names + 1] = name end
local values = {math.huge, -math.huge, 0 / 0, 1e30, -1e30, 1e-30, 2147483647, -2147483648, 0, 1, 2, 17, 100}

local seed = 1
local function Random(count)
  seed = (seed * 16807) % 2147483647
  return seed % count + 1
end

local function Make(depth)
  local element = Random(3) == 1 and Label.new("Some words that need several lines, and <b>more</b>") or VisualElement.new()
  for _ = 1, 6 do element.style[names[Random(#names)]] = values[Random(#values)] end
  if Random(3) == 1 then element.style.rotate = Rotate.new(Angle.new(values[Random(#values)])) end
  if Random(3) == 1 then element.style.scale = Vector2.new(values[Random(#values)], values[Random(#values)]) end
  if Random(3) == 1 then element.style.translate = Translate.new(Length.Percent(values[Random(#values)]), Length.new(5)) end
  if depth > 0 then
    for _ = 1, Random(4) do element:Add(Make(depth - 1)) end
  end
  return element
end

function Tick()
  UI.hud:Clear()
  for _ = 1, 5 do UI.hud:Add(Make(3)) end
end
