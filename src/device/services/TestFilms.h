#pragma once
#include "core/Async.h"
#include "engine/device/RewardedVideoPlugin.h"

namespace Vaziza {

// The films of a device that nobody advertises on.
class TestFilms final : public Engine::RewardedVideoPlugin {
 public:
  using Play = std::function<Task<bool>(std::string placement)>;  // whether it was watched to the end
  explicit TestFilms(Play play) : _play(std::move(play)) {}
  ~TestFilms() override { AsyncContext::Cancel(_playing); }

  void Start(const std::string& userId) override;
  bool IsReady() const override { return _isReady; }
  void Load() override;
  void Show(const std::string& placement, const std::string& customData) override;

 private:
  const Play _play;
  bool _isReady = false;
  Ref<AsyncContext> _playing;
};

}  // namespace Vaziza
