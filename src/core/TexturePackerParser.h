#pragma once

namespace Vaziza {

// One picture of a sprite sheet.
struct TexturePackerSprite {
  std::string Name;
  Rect Frame;            // in the sheet
  Rect SourceColorRect;  // what is left of the picture without its transparent border
  Vector2 SourceSize;    // with that border
  float SourceScale = 1;
  Vector2 Offset;
};

class TexturePackerParser {
 public:
  // From the property list beside the sheet. Nothing if it can't be read; why stands in the log.
  static std::vector<TexturePackerSprite> Parse(std::string_view propertyList);
};

}  // namespace Vaziza
