#pragma once
#include "base/EnumNames.h"
#include "engine/DataAsset.h"
#include "l10n/LocalizedString.h"

namespace Vaziza {

namespace Engine {
class Texture;
}

namespace Shop {

enum class VideoAdSource : int32_t { DailyVideoReward, Gacha, LuckyWheel, CashShop };  // where a film was asked for
ENUM_NAMES(VideoAdSource, DailyVideoReward, Gacha, LuckyWheel, CashShop)

// Companies that reward users for what they watch, answer or install. Each is behind a class of its own.
namespace Offerwalls {

struct VideoAdPlacement {
  std::string Id;
  std::optional<std::string> CustomData{};

  static VideoAdPlacement LuckyWheel() { return {"shop/adwaterfall-luckywheel"}; }
  static VideoAdPlacement Gacha(std::string_view gachaId) {
    return {"shop/adwaterfall-gachavid", fmt::format("gacha_id:{};", gachaId)};
  }
  static VideoAdPlacement Offerwall() { return {"user/adwaterfall-shopvideo"}; }
  static VideoAdPlacement RewardedVideo() { return {"shop/adwaterfall-advidrewards"}; }
};

struct VideoAdError {
  LocalizedString Title;
  std::string Message;
  bool HasRetry = false;
};

class VideoAdService {
 public:
  virtual ~VideoAdService() = default;
  virtual void PreloadVideoAd() = 0;
  virtual void StopLoadingAdToPlay() = 0;
  virtual void ShowVideoAd(VideoAdPlacement placement, std::function<void()> onStarted,
                           std::function<void()> onSuccess, std::function<void(const VideoAdError&)> onFailure,
                           VideoAdSource source) = 0;
};

class Offerwall : public Engine::DataAsset {
 public:
  LocalizedString LabelTitle;

  virtual Ref<Engine::Texture> Icon() const = 0;
  virtual void Load() {}
  virtual void SetUserIdentity(std::string userId) = 0;  // empty: nobody has signed in
  virtual void ShowOfferwallAd() = 0;
};

}  // namespace Offerwalls

}  // namespace Shop

class IOfferwallManager {
 public:
  using Offerwalls = std::vector<Ref<Shop::Offerwalls::Offerwall>>;

  virtual ~IOfferwallManager() = default;
  virtual const Offerwalls& SupportedOfferwalls() const = 0;  // none, unless the program works with some
  virtual bool AreOfferwallsLoaded() const = 0;
  virtual void LoadOfferwallsIfNotLoaded() = 0;
  virtual bool IsVideoAdPlaying() const = 0;
  virtual Ref<Shop::Offerwalls::VideoAdService> GetVideoAdService() = 0;  // loads them; none: there are no films
};

}  // namespace Vaziza
