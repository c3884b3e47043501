/*
 * Plays films through the function given to the constructor: Start and Load answer in the next
 * frame, and Show uses up readiness and sends Rewarded, if earned, before Hidden.
 */
#include "device/services/TestFilms.h"

namespace Vaziza {

void TestFilms::Start(const std::string&) {
  Async::RunNextFrameOnMainThread([this] { Initialized.SendToAll(); });
}

void TestFilms::Load() {
  Async::RunNextFrameOnMainThread([this] {
    _isReady = true;
    Loaded.SendToAll();
  });
}

void TestFilms::Show(const std::string& placement, const std::string&) {
  _isReady = false;
  _playing = Async::Run([this, placement]() -> Task<> {
    if (co_await _play(placement)) Rewarded.SendToAll(0.01);
    Hidden.SendToAll();
  });
}

}  // namespace Vaziza
