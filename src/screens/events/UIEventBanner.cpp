#include "screens/events/UIEventBanner.h"

#include "l10n/Strings.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventBanner, UIView)

void UIEventBanner::BindEventInfo(const std::string& imageUrl, std::string title, Clock::Utc startsAt,
                                  Clock::Utc endsAt) {
  _image->Load(imageUrl, {.resizeMode = ImageResizeMode::ScaleToFill, .cropArea = ImageCropArea::TopRight});
  _title->SetEmojiPrelocalizedText(std::move(title));
  const auto left = std::chrono::floor<std::chrono::seconds>(endsAt - Clock::Current().UtcNow()).count();
  _eventTimespan->SetDisplay(left < 1);
  if (left >= 1) {
    return _timer->SetText(Strings::amount_of_time_remaining, LocalizedValue::TimeLeft(Saturate<int32_t>(left)));
  }
  _timer->SetText(Strings::ended);
  _eventTimespan->SetPrelocalizedText(
      fmt::format("{} - {}", LocalizedValue::MonthAndDay(startsAt).Value, LocalizedValue::MonthAndDay(endsAt).Value));
}

}  // namespace Vaziza::UI
