#pragma once
#include "content/NativeImage.h"

namespace Vaziza {

// Vector art, parsed once. It never changes: any number of threads may draw it.
class Svg {
 public:
  // Throws for what is no such art. Old art, without the mark "<!--4.0-->", is read in a way of its own; the flag
  // decides where it is given.
  explicit Svg(std::string_view text, std::string name = {}, std::optional<bool> legacy = {});

  const std::string& Name() const { return _name; }
  const RectInt& Rect() const { return _rect; }
  int32_t EstimatedSizeInBytes() const { return _estimatedSizeInBytes; }
  const SvgDocument* Get() const { return _document.get(); }  // for the rasterisers

 private:
  std::string _name;
  RectInt _rect;
  int32_t _estimatedSizeInBytes = 0;
  std::unique_ptr<SvgDocument, decltype(&SvgFree)> _document{nullptr, SvgFree};
};

// Vector art over each other, each with colours of its own: a flag's ground, its pattern, its emblem.
class LayeredSvg {
 public:
  struct Layer {
    Ref<const Svg> svg;
    Vector2 pivot{};                   // 0..1: this point of the art lies at this point of the picture
    std::vector<ColorSwap> palette{};  // what is drawn in another colour

    Layer& ReplaceColor(Color32 from, Color32 to);
  };

  Layer& AddLayer(Ref<const Svg> svg);
  size_t LayerCount() const { return _layers.size(); }

  // `scale` is in pixels per unit; below 1 the art becomes as large as fits, `padding` pixels from all sides.
  NativeImage Rasterize(int width, int height, int scale, int padding) const;

 private:
  std::deque<Layer> _layers;
};

}  // namespace Vaziza
