#pragma once
#include "events/season/Cutscene.h"

namespace Vaziza::UI {

class UISeasonHudContainer;

// Somebody of the season's story shows the user how the telephone works: where the requests are, that one is done
// already, and what comes of it. Whatever the user sees of it goes with the work, however that ends.
class PhoneIntroduction {
 public:
  static bool IsRunning() { return s_isRunning; }
  static Task<> Run(Ref<UISeasonHudContainer> hud, CutsceneSpeaker speaker);

 private:
  static inline bool s_isRunning = false;
};

}  // namespace Vaziza::UI
