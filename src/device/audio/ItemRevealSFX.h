#pragma once
#include "device/audio/AudioShader.h"
#include "engine/scene/Node.h"

namespace Vaziza {

// Sounds of the cards that show what the user has won.
struct ItemRevealSoundSet final : Engine::DataAsset {
  Ref<AudioShader> revealSoundCommon, revealSoundUnCommon, revealSoundRare, revealSoundEpic, revealSoundLegendary;
  Ref<AudioShader> cardFlipSound;

 protected:
  void ReadFields(Engine::DataReader& fields) override;
};

// Plays them for the card's animations, which call these functions by name.
class ItemRevealSFX final : public Engine::Component {
 public:
  explicit ItemRevealSFX(Ref<const ItemRevealSoundSet> sounds) : _sounds(std::move(sounds)) {}

  fbs::item::ItemRarity Rarity = fbs::item::ItemRarity::Common;
  bool IsMuted = false;

  const Ref<AudioShader>& GetRevealSound() const;
  void RevealSound() { Play(GetRevealSound()); }
  void FlipSound() { Play(_sounds->cardFlipSound); }

 private:
  void Play(const Ref<AudioShader>& sound) const;

  const Ref<const ItemRevealSoundSet> _sounds;
};

}  // namespace Vaziza
