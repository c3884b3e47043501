/*
 * Chooses the reveal sound by the rarity of the card, and plays it or the flip sound through the
 * AVManager unless the card is muted.
 */
#include "device/audio/ItemRevealSFX.h"

#include "device/audio/AVManager.h"

namespace Vaziza {

void ItemRevealSoundSet::ReadFields(Engine::DataReader& fields) {
  FIELDS(revealSoundCommon, revealSoundUnCommon, revealSoundRare, revealSoundEpic, revealSoundLegendary, cardFlipSound);
}

const Ref<AudioShader>& ItemRevealSFX::GetRevealSound() const {
  using enum fbs::item::ItemRarity;
  switch (Rarity) {
    case Uncommon: return _sounds->revealSoundUnCommon;
    case Rare: return _sounds->revealSoundRare;
    case Epic: return _sounds->revealSoundEpic;
    case Legendary: return _sounds->revealSoundLegendary;
    default: return _sounds->revealSoundCommon;
  }
}

void ItemRevealSFX::Play(const Ref<AudioShader>& sound) const {
  // Muting is only looked at here, so a sound that has begun plays on.
  if (auto* manager = AVManager::Instance(); manager && !IsMuted) manager->PlaySound(sound);
}

}  // namespace Vaziza
