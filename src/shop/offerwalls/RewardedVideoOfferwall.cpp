/*
 * Plays rewarded films for one request at a time. Open stores the request and shows a film that is
 * ready or has one loaded; from then on the plugin's events move the state, and End answers the
 * request and returns to Idle. Load must come before SetUserIdentity, which starts the plugin, or
 * its first events would find no listener. Between requests PreloadLater fetches the next film.
 */
#include "shop/offerwalls/RewardedVideoOfferwall.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ShopEvents.h"
#include "content/ShippedPictures.h"
#include "core/Log.h"
#include "engine/device/Plugins.h"
#include "l10n/strings/shop/offerwalls.h"
#include "net/Session.h"
#include "shop/IShopCatalogue.h"
#include "shop/ShopSignals.h"

namespace Vaziza::Shop::Offerwalls {

DATA_CLASS(RewardedVideoOfferwall)

using Engine::RewardedVideoPlugin;

namespace {

constexpr int FirstPause = 5'000, LongestPause = 600'000;

RewardedVideoPlugin& Films() { return *Engine::Plugins::Current().rewardedVideo; }

VideoAdError ErrorOf(int code) {
  switch (code) {
    case RewardedVideoPlugin::NoFilm:
      return {Strings::video_error_ads_unavailable_title, Strings::video_error_ads_unavailable_message};
    case RewardedVideoPlugin::NotReady:
    case RewardedVideoPlugin::AlreadyShowing:
    case RewardedVideoPlugin::LoadFailed:
    case RewardedVideoPlugin::DisplayFailed:
      return {Strings::video_error_ads_generic_title, Strings::video_error_ads_generic_message.Format(code), true};
    default: return {Strings::video_error_ads_generic_title, Strings::video_error_ads_generic_message};
  }
}

}  // namespace

RewardedVideoOfferwall::RewardedVideoOfferwall() : _pause(FirstPause) { LabelTitle = Strings::watch_video; }

void RewardedVideoOfferwall::ReadFields(Engine::DataReader& fields) {
  auto& icon = _icon;
  FIELDS(icon);
}

Ref<Engine::Texture> RewardedVideoOfferwall::Icon() const { return ShippedPictures::Find(_icon); }

void RewardedVideoOfferwall::Load() {
  auto& films = Films();
  _listening.push_back(films.Initialized.Add([this] {
    // Only the first Initialized has an effect; a later one cannot disturb a film that is loading
    // or showing.
    if (_state == State::Uninitialized) SetState(State::Idle);
  }));
  _listening.push_back(films.Loaded.Add([this] { OnLoaded(); }));
  _listening.push_back(films.Rewarded.Add([this](double dollars) {
    // The reward counts only while a film is showing, but the revenue is logged in any state.
    if (_state == State::Showing) SetState(State::Rewarded);
    auto* analytics = Module::TryGet<IAnalyticsManager>();
    if (analytics) analytics->LogAdRevenue({.Provider = "rewarded_video", .Currency = "USD", .Amount = dollars});
  }));
  _listening.push_back(films.Hidden.Add([this] { OnHidden(); }));
  _listening.push_back(films.Failed.Add([this](int code) { OnFailed(code); }));
}

void RewardedVideoOfferwall::SetUserIdentity(std::string userId) { Films().Start(userId); }

void RewardedVideoOfferwall::SetState(State state) {
  // Listeners hear of real changes only. The new state is in place before the announcement, so
  // IsShowingAd already answers for it. The object must be owned by a shared_ptr for
  // shared_from_this to work.
  if (std::exchange(_state, state) == state) return;
  const auto self = std::static_pointer_cast<RewardedVideoOfferwall>(shared_from_this());
  Signal::Announce(Signals::VideoAdStateChanged{self, IsShowingAd()});
}

// --- Watching

void RewardedVideoOfferwall::ShowOfferwallAd() { Open({.Placement = VideoAdPlacement::Offerwall()}); }

void RewardedVideoOfferwall::ShowVideoAd(VideoAdPlacement placement, std::function<void()> onStarted,
                                         std::function<void()> onSuccess,
                                         std::function<void(const VideoAdError&)> onFailure, VideoAdSource source) {
  Open({std::move(placement), std::move(onStarted), std::move(onSuccess), std::move(onFailure), source});
}

void RewardedVideoOfferwall::Open(Request request) {
  // A second request is turned down at once, and the one under way is left untouched.
  if (_request) {
    if (request.OnFailure) request.OnFailure(ErrorOf(RewardedVideoPlugin::AlreadyShowing));
    return;
  }
  _request = std::move(request);
  // The wait is at most 10 times 200, so 2'000 in all, and ends as soon as the plugin is
  // initialized.
  _opening.Run([this]() -> Task<> {
    // Whoever asks first has to wait a moment until there are any.
    for (int i = 0; i < 10 && _state == State::Uninitialized; ++i) co_await Async::Delay(200);
    std::optional<VideoAdError> error;
    if (_state == State::Uninitialized) {
      error = {Strings::video_error_not_ready_yet_title, Strings::video_error_not_ready_yet_message};
    } else {
      try {
        const auto features = co_await Async::Wait(Module::Get<IShopCatalogue>().GetShopFeaturesAsync());
        if (!features->OfferwallsEnabled) {
          error = {Strings::video_error_ads_not_supported_title, Strings::video_error_ads_not_supported_message};
        }
      } catch (const AsyncCancelException&) {
        // Cancelling is no failure to report: StopLoadingAdToPlay drops the request itself.
        throw;
      } catch (const Error&) {
        error = ErrorOf(0);
      }
    }
    if (error) {
      // The request is taken out first, so the callback may ask for another film without being
      // turned down.
      const auto asked = std::exchange(_request, std::nullopt);
      if (asked && asked->OnFailure) asked->OnFailure(*error);
      co_return;
    }
    if (Films().IsReady()) co_return Show();
    // Has to be read before the state changes. A preload under way is taken over, and OnLoaded
    // shows its film without a second Load.
    const bool isLoading = _state == State::Preloading;
    SetState(State::LoadingToShow);
    if (!isLoading) Films().Load();
  });
}

void RewardedVideoOfferwall::StopLoadingAdToPlay() {
  if (IsShowingAd()) return;
  _opening.Cancel();
  _request.reset();
  // The plugin keeps loading, so the film counts as a preload again, and OnLoaded will go to Idle
  // instead of showing it.
  if (_state == State::LoadingToShow) SetState(State::Preloading);
}

void RewardedVideoOfferwall::Show() {
  if (_request->OnStarted) _request->OnStarted();
  const auto source = std::string(_request->Source ? NameOf(*_request->Source) : "");
  Log::Info("Video Ad: Started");
  Analytics::Log(Analytics::StartedVideoAd{source});
  // Set before the plugin is called, since Rewarded events count only in this state. Show needs a
  // request, which both callers have.
  SetState(State::Showing);
  Films().Show(_request->Placement.Id, _request->Placement.CustomData.value_or(""));
}

void RewardedVideoOfferwall::OnLoaded() {
  _pause = FirstPause;
  if (_state == State::LoadingToShow) return Show();
  if (_state == State::Preloading) SetState(State::Idle);
}

void RewardedVideoOfferwall::OnHidden() {
  // A film that is closed before its reward counts as failed, so Rewarded has to arrive ahead of
  // Hidden.
  if (_state != State::Rewarded) return OnFailed(0);
  Log::Info("Video Ad: Completed");
  const auto source = std::string(_request && _request->Source ? NameOf(*_request->Source) : "");
  Analytics::Log(Analytics::CompletedVideoAd{source});
  End([](auto& request) {
    if (request.OnSuccess) request.OnSuccess();
  });
}

void RewardedVideoOfferwall::OnFailed(int code) {
  Log::Info("Video Ad: Failed (error code: {})", code);
  // Nobody waits for a preload, so its failure only leads to another try. In other states the
  // request is told.
  if (_state == State::Preloading) {
    SetState(State::Idle);
    return PreloadLater();
  }
  End([code](auto& request) {
    if (request.OnFailure) request.OnFailure(ErrorOf(code));
  });
}

// The servers give the reward: whoever asked will ask them for it.
void RewardedVideoOfferwall::End(std::function<void(const Request&)> tell) {
  _ending.Run([this, tell = std::move(tell)]() -> Task<> {
    if (auto* session = Session::Instance()) co_await Async::Wait(session->WaitForConnection());
    // The request stays in place during the wait for the connection, which keeps Open from
    // starting another film until then.
    const auto asked = std::exchange(_request, std::nullopt);
    // Idle comes first, as PreloadVideoAd does nothing in any other state.
    SetState(State::Idle);
    if (asked) Guarded([&] { tell(*asked); });
    PreloadLater();
  });
}

// --- Loading the next one

void RewardedVideoOfferwall::PreloadVideoAd() {
  if (_state != State::Idle || _request || Films().IsReady()) return;
  SetState(State::Preloading);
  Films().Load();
}

void RewardedVideoOfferwall::PreloadLater() {
  // exchange hands out the current pause and stores the doubled one: 5'000, 10'000 and so on to
  // 320'000, then 600'000 from there on. A loaded film sets it back to the start.
  _preloading.Run([this, pause = std::exchange(_pause, std::min(_pause * 2, LongestPause))]() -> Task<> {
    co_await Async::Delay(pause);
    // Conditions are checked after the pause, so a request that came meanwhile stops the preload.
    PreloadVideoAd();
  });
}

}  // namespace Vaziza::Shop::Offerwalls
