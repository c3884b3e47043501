/*
 * Parses vector art into native documents and draws a stack of them into one image, each layer
 * with its own pivot and colours.
 */
#include "content/LayeredSvg.h"

#include "content/IFileManager.h"

namespace Vaziza {

Svg::Svg(std::string_view text, std::string name, std::optional<bool> legacy) : _name(std::move(name)) {
  // A flag from the caller wins; only without one does the missing mark make the art old.
  bool isLegacy = legacy.value_or(text.find("<!--4.0-->") == std::string_view::npos);
  _document.reset(SvgLoad(std::string(text).c_str(), &_rect, &_estimatedSizeInBytes, isLegacy));
  if (!_document || _estimatedSizeInBytes == 0) throw InvalidDataException("Invalid vector image");
}

LayeredSvg::Layer& LayeredSvg::Layer::ReplaceColor(Color32 from, Color32 to) {
  auto known = std::ranges::find(palette, from, &ColorSwap::from);
  // One entry for each source colour: red to blue, then red to green, leaves only red to green.
  if (known == palette.end()) known = palette.insert(known, {from, to});
  known->to = to;
  return *this;
}

LayeredSvg::Layer& LayeredSvg::AddLayer(Ref<const Svg> svg) {
  if (!svg) throw Error("A layer needs a vector image");
  // The deque keeps this reference valid when more layers are added at the end.
  return _layers.emplace_back(Layer{std::move(svg)});
}

NativeImage LayeredSvg::Rasterize(int width, int height, int scale, int padding) const {
  std::vector<SvgLayer> layers;
  for (auto& layer : _layers) {
    // Borrows the documents and palettes without copying them, so the layers must not change until
    // the drawing is done.
    layers.push_back({layer.pivot.x, layer.pivot.y, layer.svg->Get(), static_cast<int32_t>(layer.palette.size()),
                      layer.palette.data()});
  }
  return NativeImage(RasterizeSVG(layers.data(), static_cast<int32_t>(layers.size()), width, height, padding, scale));
}

}  // namespace Vaziza
