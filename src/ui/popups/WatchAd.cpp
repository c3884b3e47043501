/*
 * Runs one video ad from the loading popup to its result. The callbacks of the ad service and the
 * cancel action of the popup all finish the same task source, and the coroutine waits for that
 * before it reports an error and returns.
 */
#include "ui/popups/WatchAd.h"

#include "core/Async.h"
#include "l10n/strings/ui/popups.h"
#include "ui/popups/Ask.h"
#include "ui/popups/LoadingAdPopup.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Shop::Offerwalls::VideoAdError;

Task<bool> WatchAd(Shop::Offerwalls::VideoAdPlacement placement, Shop::VideoAdSource source) {
  auto* offerwalls = Module::TryGet<IOfferwallManager>();
  const auto films = offerwalls ? offerwalls->GetVideoAdService() : nullptr;
  // Without the service the answer is false, and no message is shown.
  if (!films) co_return false;

  TaskSource<bool> end;
  auto watched = end.GetTask();
  // Shared between the callback that writes it and the coroutine that reads it after the wait.
  const auto error = std::make_shared<std::optional<VideoAdError>>();
  auto cancel = [films, end]() mutable {
    films->StopLoadingAdToPlay();
    end.Finish(false);
  };
  const auto loading = std::make_shared<std::optional<OpenQuestion>>();
  const Connection closeLoading([loading] { loading->reset(); });
  // Filled before the ad is requested, so that the callback that resets it finds the popup even if
  // it comes at once.
  loading->emplace(LoadingAdPopup::Open(cancel), [] {});
  films->ShowVideoAd(
      std::move(placement), [loading] { loading->reset(); }, [end]() mutable { end.Finish(true); },
      [end, error](const VideoAdError& reason) mutable {
        *error = reason;
        // The reason is stored first, because finishing lets the waiting coroutine go on and read
        // it.
        end.Finish(false);
      },
      source);
  const bool isWatched = co_await Async::Wait(std::move(watched));
  // Cancelling sets no error, so the user gets no menu after it.
  if (*error) {
    UIGenericMenu::Open({.Title = (*error)->Title,
                         .Icon = UIGenericMenu::IconType::Alert,
                         .Content = UILabel::PreLocalized((*error)->Message),
                         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::got_it}}});
  }
  co_return isWatched;
}

}  // namespace Vaziza::UI
