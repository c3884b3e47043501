/*
 * Finds a bundled picture by name, draws or decodes it, and shares the texture among those who
 * ask. Find does it all at once, while FindAsync reads on a worker and returns to the main thread
 * to make the texture. Both look in the same map first, which has no lock, so only main-thread
 * code may touch it.
 */
#include "content/ShippedPictures.h"

#include "base/Resources.h"
#include "content/LayeredSvg.h"
#include "core/Async.h"
#include "engine/graphics/Texture.h"

namespace Vaziza {

namespace {

// Weak entries let a texture go with its last user; the name is then read again.
auto& Shown() {
  static auto* shown = new std::map<std::string, Weak<Engine::Texture>>;
  return *shown;
}

NativeImage Draw(std::string_view text) {
  auto svg = std::make_shared<Svg>(text, "", false);
  LayeredSvg picture;
  picture.AddLayer(svg);
  return picture.Rasterize(svg->Rect().width, svg->Rect().height, 1, 0);
}

NativeImage Read(std::string_view name) {
  if (name.find("..") != std::string_view::npos) return {};  // names may come from a server
  // The first ending that exists wins, so an svg hides a png of the same name.
  for (auto ending : {"svg", "png", "webp"}) {
    auto path = fmt::format("assets/pictures/{}.{}", name, ending);
    if (!HasResource(path)) continue;
    auto file = ReadResource(path);
    if (path.ends_with("svg")) return Draw(file);
    return NativeImage::Load({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
  }
  return {};
}

Ref<Engine::Texture> Show(const std::string& name, const NativeImage& picture) {
  auto texture = picture.ToTexture();
  if (texture) texture->SetName(name);
  Shown()[name] = texture;
  return texture;
}

}  // namespace

Ref<Engine::Texture> ShippedPictures::Find(const std::string& name) {
  auto shown = Shown()[name].lock();
  return shown ? shown : Show(name, Read(name));
}

Task<Ref<Engine::Texture>> ShippedPictures::FindAsync(std::string name) {
  if (auto shown = Shown()[name].lock()) co_return shown;
  co_await Async::SwitchToWorkerThread();
  auto picture = Read(name);
  co_await Async::SwitchToMainThread();
  // Another call may have made this texture during the decoding; taking it keeps one texture per
  // name.
  auto shown = Shown()[name].lock();  // meanwhile
  co_return shown ? shown : Show(name, picture);
}

}  // namespace Vaziza
