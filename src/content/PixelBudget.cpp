#include "content/PixelBudget.h"

#include "core/Async.h"

namespace Vaziza {

PixelBudget& PixelBudget::OfDecoding() {
  static auto* budget = new PixelBudget(1 << 26);  // work may end after static variables are gone
  return *budget;
}

PixelBudget& PixelBudget::OfPlaying() {
  static auto* budget = new PixelBudget(1 << 24);
  return *budget;
}

std::optional<Connection> PixelBudget::TryTake(int64_t pixels) {
  std::lock_guard guard(_lock);
  if (!_waiting.empty() || pixels > _left) return std::nullopt;
  _left -= pixels;
  return Connection([this, pixels] { GiveBack(pixels); });
}

Task<Connection> PixelBudget::Take(int64_t pixels) {
  pixels = std::min(pixels, _all);
  if (auto taken = TryTake(pixels)) co_return std::move(*taken);
  TaskSource<> turn;
  {
    std::lock_guard guard(_lock);
    _waiting.push_back({pixels, turn});
  }
  GiveBack(0);  // what was missing may have come back a moment ago
  auto context = AsyncContext::CurrentOrNone();
  CancelsSource cancels(context ? context->CancellationToken() : std::stop_token(), turn);
  co_await turn.GetTask();
  co_return Connection([this, pixels] { GiveBack(pixels); });
}

void PixelBudget::GiveBack(int64_t pixels) {
  std::lock_guard guard(_lock);
  _left += pixels;
  while (!_waiting.empty() && (_waiting.front().pixels <= _left || _waiting.front().turn.IsSettled())) {
    auto next = std::move(_waiting.front());
    _waiting.pop_front();
    if (next.turn.IsSettled()) continue;  // its context was cancelled
    _left -= next.pixels;
    // Posted: whoever gives back is in the middle of something else.
    Async::Workers().Post([this, next = std::move(next)]() mutable {
      if (!next.turn.Finish()) GiveBack(next.pixels);
    });
  }
}

}  // namespace Vaziza
