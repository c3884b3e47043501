#include "engine/text/Typesetter.h"

namespace Vaziza::Engine {

namespace {

constexpr size_t LargestCost = 400'000;  // in bytes of text; shaped, they take some forty times the room

size_t CostOf(const std::string& key) { return key.size() + 50; }

}  // namespace

Typesetter::Typesetter(FontLibrary& fonts, decltype(RichTextAssets::sprite) sprite) : _fonts(fonts) {
  _assets.gradient = [&fonts](std::string_view name) { return fonts.FindGradient(name); };
  _assets.sprite = std::move(sprite);
}

Vector2 Typesetter::MeasureText(std::string_view text, const TextFormat& format, float maxWidth) {
  return Measure(*Shape(text, format), format, maxWidth);
}

TextLayout Typesetter::LayOut(std::string_view text, const TextFormat& format, Vector2 box) {
  return TextLayout(Shape(text, format), format, box);
}

void Typesetter::ForgetShapes() {
  _index.clear();
  _entries.clear();
  _cost = 0;
}

std::shared_ptr<const ShapedText> Typesetter::Shape(std::string_view text, const TextFormat& format) {
  // Only what shaping depends on. One member is the key of all look-ups, so they allocate nothing.
  _key.clear();
  for (int part : {int(format.fontStyle), int(format.direction), int(format.order), int(format.richText),
                   int(format.escapeSequences), int(format.letterSpacing != 0)}) {
    _key += char('0' + std::clamp(part, 0, 9));  // scripts write styles that there are not
  }
  _key.append(format.font).append(1, '\0').append(text);

  if (auto found = _index.find(_key); found != _index.end()) {
    _entries.splice(_entries.begin(), _entries, found->second);
    return _entries.front().text;
  }
  auto shaped = ShapeText(ReadRichText(text, format.richText, format.escapeSequences, _assets), format, _fonts);
  _entries.push_front({_key, shaped});
  _index[_entries.front().key] = _entries.begin();
  _cost += CostOf(_key);
  while (_cost > LargestCost) {  // a text larger than all of this is not kept at all
    _cost -= CostOf(_entries.back().key);
    _index.erase(_entries.back().key);
    _entries.pop_back();
  }
  return shaped;
}

}  // namespace Vaziza::Engine
