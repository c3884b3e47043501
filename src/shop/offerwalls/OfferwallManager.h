#pragma once
#include "shop/Offerwalls.h"

namespace Vaziza {

// Tells the companies who the user is, once somebody wants to see what they have.
class OfferwallManager final : public ModuleOf<OfferwallManager, IOfferwallManager> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void ReadFields(Engine::DataReader& fields) override;

  const Offerwalls& SupportedOfferwalls() const override { return _offerwalls; }
  bool AreOfferwallsLoaded() const override { return _areLoaded; }
  void LoadOfferwallsIfNotLoaded() override;
  bool IsVideoAdPlaying() const override { return _isVideoAdPlaying; }
  Ref<Shop::Offerwalls::VideoAdService> GetVideoAdService() override;

 private:
  void Identify();

  Offerwalls _offerwalls;
  bool _areLoaded = false, _isVideoAdPlaying = false;
  std::optional<std::string> _userId, _toldUserId;
};

}  // namespace Vaziza
