#pragma once
#include "device/audio/AudioShader.h"
#include "engine/scene/Node.h"

namespace Vaziza {

// Sounds of the boxes that are grabbed from.
struct GrabSoundSet final : Engine::DataAsset {
  Ref<AudioShader> ballBounce;
  Ref<AudioShader> commonSpawn, commonSelect, commonOpen, commonSpin;
  Ref<AudioShader> epicSpawn, epicLoop, epicSelect, epicOpen, epicShake, epicSpin;
  Ref<AudioShader> legendarySpawn, legendaryLoop, legendarySelect, legendaryCrackedLoop, legendaryOpen, legendaryCrack,
      legendarySpin;

 protected:
  void ReadFields(Engine::DataReader& fields) override;
};

// Plays them for the box's animations, which call these functions by name. One loop at a time can be stopped: they stop
// it before they start the next.
class GrabSounds final : public Engine::Component {
 public:
  explicit GrabSounds(Ref<const GrabSoundSet> sounds) : _sounds(std::move(sounds)) {}

  void Common_Spawn() { Play(_sounds->commonSpawn); }
  void Common_Select() { Play(_sounds->commonSelect); }
  void Common_Open();
  void Common_Ball_Bounce() { Play(_sounds->ballBounce); }
  void Epic_Spawn() { Play(_sounds->epicSpawn); }
  void Epic_Loop() { Loop(_sounds->epicLoop); }
  void Epic_Select() { Play(_sounds->epicSelect); }
  void Epic_Shake() { Play(_sounds->epicShake); }
  void Epic_Open();
  void Legendary_Spawn() { Play(_sounds->legendarySpawn); }
  void Legendary_Loop() { Loop(_sounds->legendaryLoop); }
  void Legendary_Crack();
  void Legendary_Select() { Play(_sounds->legendarySelect); }
  void Legendary_Open();
  void StopLoop();

 protected:
  void OnDisabled() override { StopLoop(); }

 private:
  static void Play(const Ref<AudioShader>& sound);
  void Loop(const Ref<AudioShader>& sound);

  const Ref<const GrabSoundSet> _sounds;
  Engine::Handle<Engine::AudioSource> _loopSource;
};

}  // namespace Vaziza
