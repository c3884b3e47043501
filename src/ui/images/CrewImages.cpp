/*
 * Draws crew flags from SVG layers and shares each result among the images that show the same
 * flag. A provider passes its flag to DrawAsync, which looks for a living asset by the flag's id,
 * draws on a worker thread if there is none, and makes the texture back on the main thread.
 * DrawAsync has to be called on the main thread, since it reads the map of drawn flags before it
 * switches.
 */
#include "ui/images/CrewImages.h"

#include "base/ColorExtensions.h"
#include "base/Resources.h"
#include "base/Text.h"
#include "content/ImageAsset.h"
#include "content/LayeredSvg.h"
#include "core/Async.h"
#include "social/Crew.h"
#include "ui/images/ImageProvider.h"

namespace Vaziza {

MODULE_CLASS(CrewImages)

namespace {

// What the art has in their places
constexpr Color32 BaseMark{255, 0, 0, 255}, PatternMark{0, 255, 0, 255}, EmblemMark{0, 0, 255, 255};

// The servers' emblems, each with a symbol of ours. Symbols also go by their own names.
constexpr std::pair<std::string_view, std::string_view> Symbols[] = {
    {"arrow", "bolt"},      {"arrowhead", "rocket"}, {"circlestripe", "record"},
    {"deadchicken", "cat"}, {"doubleaxe", "crown"},  {"eagle", "paw"},
    {"monogram", "flower"}, {"navajo", "moon"},      {"stars", "star"}};

Ref<const Svg> Read(std::string_view name) {
  const auto path = fmt::format("assets/crews/{}.svg", name);
  // Null stands for a file that does not exist, by which Draw leaves out an unknown emblem.
  return HasResource(path) ? std::make_shared<const Svg>(ReadResource(path), std::string(name), false) : nullptr;
}

NativeImage Draw(const CrewFlag& flag) {
  constexpr int size = 128, padding = 2;
  constexpr Vector2 center{0.5f, 0.5f};
  LayeredSvg picture;
  // Keeps the index within the ten shapes: 12 becomes 9, the tile, and -3 becomes 0, the arch.
  const auto shape = size_t(std::clamp<int64_t>(flag.PatternIndex, 0, std::size(CrewImages::Shapes) - 1));
  auto& ground = picture.AddLayer(Read(fmt::format("shape-{}", CrewImages::Shapes[shape])));
  ground.pivot = center;
  // At index 0 or below, the pattern takes the base colour and so cannot be told from the ground.
  const auto patternColor = flag.PatternIndex > 0 ? flag.PatternColor : flag.BaseColor;
  ground.ReplaceColor(BaseMark, ToColor32(flag.BaseColor)).ReplaceColor(PatternMark, ToColor32(patternColor));
  auto name = ToLower(flag.Emblem.value_or(""));
  const auto symbol = std::ranges::find(Symbols, name, [](auto& entry) { return entry.first; });
  if (symbol != std::end(Symbols)) name = symbol->second;
  // The name becomes part of a path, so just the letters a to z may pass; one with a dot, slash or
  // digit draws no emblem. "Eagle" is lowered, becomes "paw" and is read as symbol-paw.
  const bool isName = std::ranges::all_of(name, [](char letter) { return letter >= 'a' && letter <= 'z'; });
  if (const auto emblem = isName ? Read("symbol-" + name) : nullptr) {
    auto& top = picture.AddLayer(emblem);
    top.pivot = center;
    top.ReplaceColor(EmblemMark, ToColor32(flag.EmblemColor));
  }
  return picture.Rasterize(size, size, -1, padding);
}

class CrewFlagProvider final : public UI::ImageProvider {
 public:
  explicit CrewFlagProvider(std::optional<CrewFlag> flag) : _flag(std::move(flag)) {}

 private:
  std::string_view ClassName() const override { return "crewflag"; }
  Task<Ref<ImageAsset>> LoadAssetAsync() override {
    co_return _flag ? co_await Module::Get<CrewImages>().DrawAsync(*_flag) : nullptr;
  }
  const std::optional<CrewFlag> _flag;
};

}  // namespace

Ref<UI::ImageProvider> CrewImages::MakeCrewFlag(const Ref<const Crew>& crew) {
  return std::make_shared<CrewFlagProvider>(crew ? crew->Flag : std::nullopt);
}

Task<Ref<ImageAsset>> CrewImages::DrawAsync(CrewFlag flag) {
  const auto id = flag.Id();
  // The map holds weak references, so a flag that nobody shows any more is freed and drawn anew
  // the next time.
  if (auto drawn = _drawn[id].lock()) co_return drawn;
  co_await Async::SwitchToWorkerThread();
  const auto picture = Draw(flag);
  co_await Async::SwitchToMainThread();
  // Another call for the same flag may have finished during the drawing. Its asset is then used
  // and this picture dropped, so that both callers share one texture.
  auto drawn = _drawn[id].lock();  // meanwhile
  if (!drawn) _drawn[id] = drawn = ImageAsset::CreateInstance(picture.ToTexture());
  co_return drawn;
}

}  // namespace Vaziza
