#pragma once
#include "avatar/Outfit.h"
#include "core/OpenModule.h"
#include "engine/DataAsset.h"

namespace Vaziza {

namespace UI {
class UIView;
}

// Where newcomers arrive.
class IPlazaManager {
 public:
  virtual ~IPlazaManager() = default;
  virtual Task<Ref<UI::UIView>> InstantiateAsync() = 0;
  virtual bool IsOpen() const = 0;
};

class PlazaManager final : public OpenModuleOf<PlazaManager, IPlazaManager> {
 public:
  struct Settings {  // ranges are drawn from anew each time
    float waitTimeToStartPickUIFade = 2, fadeInDurationForPickUI = 1;
    float pickUIDownscale = 0.95f, pickUIScaleDuration = 0.6f;
    float handIconRotateAmount = 15, handIconRotateDuration = 0.4f;
    int characterAmount = 20;
    Vector2 idleTimeRange{2, 8}, delaytoMoveAfterEmoteRange{1, 4}, sitTimeRange{12, 30}, panWaitTimeRange{2, 5};
    float delayWhenIdleToEmoteTime = 1;
    float initialZoomDuration = 3, panningSpeed = 24;  // pixels of the picture a second; 0: it stays
    float birdFlySpeed = 700;
    void ReadFields(Engine::DataReader& fields);
  };
  static const Settings& Tuning();

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;
  Task<Ref<UI::UIView>> InstantiateAsync() override;
  bool IsOpen() const override { return _isOpen; }
  void SetClosed() { _isOpen = false; }
  std::vector<Outfit> Outfits() const;  // that people wear there, in any order
  static Task<std::vector<Outfit>> LoadRegistrationOutfitsAsync();  // that the servers offer newcomers

  bool UserGotRejectedBecauseOfAge = false;
  std::string ReferralCode;  // of the invitation with which the program was opened, until somebody signs in
  // The same, or that of the link from which the program was installed. Services may need a moment to tell it.
  Task<std::string> FindReferralCode();
  void ReadFields(Engine::DataReader& fields) override { _settings.ReadFields(fields); }

 private:
  Settings _settings;
  bool _isOpen = false;
  bool _isInstallLinkKnown = false;  // what is told later is ignored
};

}  // namespace Vaziza
