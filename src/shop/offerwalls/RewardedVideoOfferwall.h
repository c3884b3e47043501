#pragma once
#include "base/Connection.h"
#include "core/Newest.h"
#include "shop/Offerwalls.h"

namespace Vaziza::Shop::Offerwalls {

// Films that reward whoever watches them to the end, one after the other.
class RewardedVideoOfferwall final : public Offerwall, public VideoAdService {
 public:
  enum class State { Uninitialized, Idle, Preloading, LoadingToShow, Showing, Rewarded };

  RewardedVideoOfferwall();
  Ref<Engine::Texture> Icon() const override;
  void Load() override;
  void SetUserIdentity(std::string userId) override;
  void ShowOfferwallAd() override;

  void PreloadVideoAd() override;
  void StopLoadingAdToPlay() override;
  void ShowVideoAd(VideoAdPlacement placement, std::function<void()> onStarted, std::function<void()> onSuccess,
                   std::function<void(const VideoAdError&)> onFailure, VideoAdSource source) override;

  State CurrentState() const { return _state; }
  bool IsShowingAd() const { return _state == State::Showing || _state == State::Rewarded; }

 private:
  struct Request {  // of whoever wants to see a film
    VideoAdPlacement Placement;
    std::function<void()> OnStarted{}, OnSuccess{};
    std::function<void(const VideoAdError&)> OnFailure{};
    std::optional<VideoAdSource> Source{};
  };

  void ReadFields(Engine::DataReader& fields) override;
  void SetState(State state);
  void Open(Request request);
  void Show();
  void OnLoaded();
  void OnHidden();
  void OnFailed(int code);
  void End(std::function<void(const Request&)> tell);  // once there is a connection again
  void PreloadLater();

  std::string _icon;
  State _state = State::Uninitialized;
  std::optional<Request> _request;
  int _pause = 0;  // before the next attempt to load one, in milliseconds
  Newest _opening, _ending, _preloading;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::Shop::Offerwalls
