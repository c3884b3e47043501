/*
 * Fills an event's banner and keeps its time line current. A running event gets a countdown, which
 * at its end calls ShowTime again with the same dates; that call then switches to the ended label
 * and the span of dates.
 */
#include "screens/events/UIEventBanner.h"

#include "l10n/strings/screens/events.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventBanner, UIView)

void UIEventBanner::BindEventInfo(const std::string& imageUrl, std::string title, Clock::Utc startsAt,
                                  Clock::Utc endsAt) {
  _image->Load(imageUrl, {.resizeMode = ImageResizeMode::ScaleToFill, .cropArea = ImageCropArea::TopRight});
  _title->SetEmojiPrelocalizedText(std::move(title));
  ShowTime(startsAt, endsAt);
}

void UIEventBanner::ShowTime(Clock::Utc startsAt, Clock::Utc endsAt) {
  // The last second already counts as ended, so a countdown finishing slightly early isn't started
  // again for a fraction of a second.
  const bool hasEnded = endsAt - Clock::Current().UtcNow() < std::chrono::seconds(1);
  _eventTimespan->SetDisplay(hasEnded);
  // A banner may be bound again, and the earlier countdown must not go on writing to the label.
  _countdown.Stop();
  if (!hasEnded) {
    return _countdown.Start(*_timer, {.End = endsAt, .Text = [](int seconds) {
      return Strings::amount_of_time_remaining.Format(LocalizedValue::TimeLeft(seconds));
    }, .OnEnd = [=, this] { ShowTime(startsAt, endsAt); }});
  }
  _timer->SetText(Strings::ended);
  _eventTimespan->SetPrelocalizedText(
      fmt::format("{} - {}", LocalizedValue::MonthAndDay(startsAt).Value, LocalizedValue::MonthAndDay(endsAt).Value));
}

}  // namespace Vaziza::UI
