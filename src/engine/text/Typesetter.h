#pragma once
#include <list>
#include <unordered_map>

#include "engine/text/TextLayout.h"

namespace Vaziza::Engine {

// Measures texts and lays them out. Shaped texts are kept until newer ones need the room, so measuring one again, at
// another width or size, and drawing it then costs little.
class Typesetter {
 public:
  // `sprite` gives the size that a sprite has in a text of size 1, none if there is no such sprite.
  explicit Typesetter(FontLibrary& fonts, decltype(RichTextAssets::sprite) sprite = {});

  Vector2 MeasureText(std::string_view text, const TextFormat& format, float maxWidth = Unbounded);
  TextLayout LayOut(std::string_view text, const TextFormat& format, Vector2 box = {Unbounded, Unbounded});

  void ForgetShapes();  // when other sprites are there than before

 private:
  struct Entry {
    std::string key;
    std::shared_ptr<const ShapedText> text;
  };

  std::shared_ptr<const ShapedText> Shape(std::string_view text, const TextFormat& format);

  FontLibrary& _fonts;
  RichTextAssets _assets;
  std::list<Entry> _entries;  // the latest used first
  std::unordered_map<std::string_view, std::list<Entry>::iterator> _index;
  size_t _cost = 0;
  std::string _key;
};

}  // namespace Vaziza::Engine
