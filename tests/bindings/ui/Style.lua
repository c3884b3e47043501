local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

-- Plain values
Same(tostring(Angle.new(90)), "90deg")
Same(tostring(Angle.new(0)), "0")
Same(Angle.new(1, AngleUnit.Turn):ToDegrees(), 360)
Near(Angle.Radians(math.pi):ToTurns(), 0.5)
Same(Angle.Degrees(90) == Angle.new(90), true)
Same(Angle.Degrees(90) == Angle.Gradians(100), false)
Fails("Method invoked with invalid signature: .ctor()\nExpected one of the following:\n\t.ctor(Double)\n\t.ctor(Double, AngleUnit)\n", Angle.new)
Same(Length.new(1e9).value, 8388608)
Same(Length.Percent(50).value, 50)
Same(tostring(Length.new(12)), "12px")
Same(tostring(Length.Percent(50)), "50%")
Same(Length.Auto():IsAuto(), true)
Same(Length.new(0) == Length.Percent(0), false)
Same(Length.new(5):Equals(5), nil)
Same(Length.new(5).Equals(5), nil)
local one = Length.new(1)
local other = one
other.value = 7
Same(one.value, 7)

Same(Align.Center, 2)
Same(Justify.Center, 1)
Same(tostring(Align.Center), "2")
Same(Repeat.Repeat, 3)
Same(PickingMode.Position, 0)

Same(Scale.None() == Scale.new(Vector3.one), true)
Same(tostring(Scale.None()), "(1.00, 1.00, 1.00)")
Same(Rotate.None() == Rotate.new(Angle.new(0)), false)
Same(tostring(Rotate.None()), "0 (0.00, 0.00, 1.00)")
Same(tostring(Translate.None()), "0 0 0")
Same(Translate.None() == Translate.new(Length.new(0), Length.new(0)), false)
Same(tostring(TransformOrigin.Initial()), "50% 50% 0")
Fails(".ctor", Translate.new, 1, 2)
local size = BackgroundSize.new(BackgroundSizeType.Cover)
size.x = Length.new(3)
Same(size.sizeType, BackgroundSizeType.Length)
size.sizeType = BackgroundSizeType.Contain
Same(size.x.value, 0)
Same(tostring(BackgroundPosition.new(BackgroundPositionKeyword.Top)), "(type:Top x:0)")
Same(TextShadow.new, nil)

-- Values with a keyword
Same(StyleFloat.new(1).keyword, 0)
Same(StyleFloat.new(StyleKeyword.Auto).value, 2)
Same(StyleLength.new(StyleKeyword.None).value.value, 3)
Same(StyleColor.new(StyleKeyword.None).keyword, StyleKeyword.None)
Same(tostring(StyleColor.new(StyleKeyword.None)), "None")
Same(tostring(StyleInt.new(7)), "7")
Same(StyleFloat.new(0.1).value, 0.10000000149011612)
local float = StyleFloat.new(1.5)
float.keyword = StyleKeyword.Initial
Same(float.value, 0)
float.keyword = StyleKeyword.Undefined
Same(float.value, 1.5)
local length = StyleLength.new(10)
length.keyword = StyleKeyword.Auto
length.keyword = StyleKeyword.Undefined
Same(length.value:IsAuto(), true)
Same(StyleScale.new(Vector2.new(2, 3)).value.value, Vector3.new(2, 3, 1))
Same(StyleRotate.new(StyleKeyword.Auto).value, nil)
Same(StyleRotate.new(StyleKeyword.Auto).keyword, 2)
Same(StyleTransformOrigin.new(StyleKeyword.Undefined).value.x.value, 0)
Same(StyleTransformOrigin.new(StyleKeyword.Null).value, TransformOrigin.Initial())
Same(StyleFloat.new(1):Equals(StyleInt.new(1)), nil)
Same(StyleColor.new(Color.red) == StyleColor.new(Color.red), true)
Fails(".ctor(StyleKeyword)\n\t.ctor(TextShadow)", StyleTextShadow.new)
Fails("NullReferenceException in C#", StyleColor.new(Color.red).Equals, 5)
local shadow = StyleTextShadow.new(StyleKeyword.Undefined).value
shadow.blurRadius = 3
shadow.offset = Vector2.new(1, 2)
Same(StyleTextShadow.new(shadow).value.blurRadius, 3)

-- An element's own style
local element = VisualElement.new()
local style = element.style
Same(element.style == style, true)
Same(style.width.keyword, StyleKeyword.Null)
style.width = 100
Same(style.width.value, Length.new(100))
style.width = Length.Percent(50)
Same(tostring(style.width), "50%")
style.width = Length.Auto()
Same(style.width.keyword, StyleKeyword.Auto)
style.width = StyleKeyword.Auto  -- is a number
Same(style.width.value.value, 2)
local null = StyleLength.new(0)
null.keyword = StyleKeyword.Null
style.width = null
Same(style.width.keyword, StyleKeyword.Null)
Fails("Method invoked with invalid signature: __set_width(IStyle, String)\nExpected one of the following:\n" ..
      "\t__set_width(IStyle, Length)\n\t__set_width(IStyle, Double)\n\t__set_width(this IStyle, StyleLength)\n",
      function() style.width = "wide" end)
Fails("__set_width", function() style.width = nil end)
Fails("__set_opacity(IStyle, Double)\n\t__set_opacity(this IStyle, StyleFloat)\n", function() style.opacity = "x" end)

-- All 74, in each form
local lengths = "width height minWidth minHeight maxWidth maxHeight flexBasis left top right bottom marginLeft marginTop " ..
  "marginRight marginBottom paddingLeft paddingTop paddingRight paddingBottom borderTopLeftRadius " ..
  "borderTopRightRadius borderBottomLeftRadius borderBottomRightRadius fontSize letterSpacing wordSpacing " ..
  "unityParagraphSpacing"
local numbers = "borderBottomWidth borderLeftWidth borderRightWidth borderTopWidth flexGrow flexShrink opacity " ..
  "unitySliceScale unityTextOutlineWidth"
local whole = "unitySliceBottom unitySliceLeft unitySliceRight unitySliceTop"
local colors = "backgroundColor borderBottomColor borderLeftColor borderRightColor borderTopColor color " ..
  "unityBackgroundImageTintColor unityTextOutlineColor"
local named = "alignContent alignItems alignSelf display flexDirection flexWrap justifyContent overflow position " ..
  "textOverflow unityFontStyleAndWeight unityOverflowClipBox unityTextAlign unityTextOverflowPosition visibility whiteSpace"
local others = {
  backgroundPositionX = {BackgroundPosition.new(BackgroundPositionKeyword.Right), StyleBackgroundPosition},
  backgroundPositionY = {BackgroundPosition.new(BackgroundPositionKeyword.Top), StyleBackgroundPosition},
  backgroundRepeat = {BackgroundRepeat.new(Repeat.Space, Repeat.Round), StyleBackgroundRepeat},
  backgroundSize = {BackgroundSize.new(BackgroundSizeType.Cover), StyleBackgroundSize},
  rotate = {Rotate.new(Angle.new(45)), StyleRotate},
  scale = {Scale.new(Vector2.new(2, 2)), StyleScale},
  textShadow = {shadow, StyleTextShadow},
  transformOrigin = {TransformOrigin.Initial(), StyleTransformOrigin},
  translate = {Translate.new(Length.new(1), Length.new(2)), StyleTranslate},
}
local count = 0
local function Try(name, plain, type, expected)
  count = count + 1
  local before = style[name]
  Same(before.keyword, StyleKeyword.Null)
  style[name] = plain
  Same(style[name].keyword, 0)
  Same(style[name].value, expected or plain)
  style[name] = type.new(plain)
  Same(style[name].value, expected or plain)
  style[name] = before
  Same(style[name].keyword, StyleKeyword.Null)
end
for name in lengths:gmatch("%S+") do Try(name, 3, StyleLength, Length.new(3)) end
for name in numbers:gmatch("%S+") do Try(name, 0.5, StyleFloat) end
for name in whole:gmatch("%S+") do Try(name, 12, StyleInt) end
for name in colors:gmatch("%S+") do Try(name, Color.red, StyleColor) end
for name, value in pairs(others) do Try(name, value[1], value[2]) end
for name in named:gmatch("%S+") do
  count = count + 1
  Same(style[name], 0)
  style[name] = 1.9
  Same(style[name], 1)
  style[name] = 17
  Same(style[name], 17)
end
Same(count, 73)
style.scale = Vector2.new(2, 3)
Same(style.scale.value.value, Vector3.new(2, 3, 1))
Same(style.backgroundImage, nil)
