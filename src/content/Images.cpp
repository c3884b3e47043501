/*
 * Hands out shipped pictures and materials by name. Pictures stay in a map of the module, so a
 * name is looked up once and then shared until `Unload`; materials are constructed anew for each
 * call, so that callers can set their own values.
 */
#include "content/Images.h"

#include "content/ShippedPictures.h"
#include "engine/graphics/Material.h"

namespace Vaziza {

MODULE_CLASS(Images)

void Images::Unload() { _pictures.clear(); }

Engine::Material Images::AnimatedImageMaterial() { return Engine::Material("AnimatedImage"); }
Engine::Material Images::GradientMaskMaterial() { return Engine::Material("GradientMask"); }

Ref<Engine::Texture> Images::CurrencyThumbnail(fbs::item::CurrencyType type) {
  using enum fbs::item::CurrencyType;
  // The picture's name is not always that of the currency: `Grab` becomes "GrabToken".
  switch (type) {
    case Bubbles: return Picture("Bubbles");
    case Gold: return Picture("Gold");
    case Grab: return Picture("GrabToken");
    case LuckyTokens: return Picture("LuckyToken");
    case Energy: return Picture("Energy");
    case PromoTokens: return Picture("PromoToken");
    case RoomBoostTokens: return Picture("RoomBoostToken");
    case RoomVoiceTokens: return Picture("RoomVoiceToken");
    case QuillCoins: return Picture("QuillCoins");
    case Cash: return Picture("Cash");
    case CustomCurrency: break;
  }
  return nullptr;
}

Ref<Engine::Texture> Images::Picture(const std::string& name) {
  // The lookup creates an empty entry for a new name. If nothing is found it stays empty, and the
  // next call tries again.
  auto& picture = Module::Get<Images>()._pictures[name];
  if (!picture) picture = ShippedPictures::Find(name);
  return picture;
}

}  // namespace Vaziza
