/*
 * Finds the pictures that texts name, by a table from a data asset, and loads them at a size that
 * suits the screen.
 */
#include "ui/texts/TextSprites.h"

#include "device/Screen.h"
#include "engine/graphics/GraphicsDevice.h"

namespace Vaziza::UI {

void TextSprites::Install() {
  // The static reference keeps the asset alive, as only a bare pointer is handed on.
  static const auto sprites = Load<TextSprites>("TextSprites");
  Engine::InterfaceAssets::SetSpriteSource(sprites.get());
}

void TextSprites::ReadFields(Engine::DataReader& fields) { FIELDS(_pictures); }

Ref<const Engine::Sprite> TextSprites::FindSprite(std::string_view asset, std::string_view name) {
  const auto found = _pictures.find(std::string(asset));
  if (found == _pictures.end() || name != "badge") return nullptr;
  // Without a graphics device there is still a sprite, but it has no texture.
  if (!Engine::GraphicsDevice::Exists()) return std::make_shared<Engine::Sprite>(Engine::Sprite{.region = {0, 0, 1, 1}});
  constexpr int units = 20;  // as texts are mostly
  // At a display scale of 3 the picture is 60 pixels wide; scales below 1 count as 1.
  const int side = SaturateRounded<int>(units * std::max(Screen::DisplayScale(), 1.0f));
  auto& picture = Engine::InterfaceAssets::Get()->FindPicture("assets/" + found->second, {side, side});
  return picture.texture ? std::make_shared<Engine::Sprite>(Engine::Sprite::Whole(picture.texture)) : nullptr;
}

}  // namespace Vaziza::UI
