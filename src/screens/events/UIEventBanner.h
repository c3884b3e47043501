#pragma once
#include "ui/UIView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;

// The picture of an event, what it is called and how long it goes on. Of one that is over: when it was.
class UIEventBanner : public UIView {
  VIEW(UIEventBanner)

 public:
  void BindEventInfo(const std::string& imageUrl, std::string title, Clock::Utc startsAt, Clock::Utc endsAt);

 private:
  void ShowTime(Clock::Utc startsAt, Clock::Utc endsAt);

  BIND(UIImage, _image);
  BIND(UILabel, _title);
  BIND(UILabel, _timer);
  BIND(UILabel, _eventTimespan);
  Countdown _countdown;
};

}  // namespace Vaziza::UI
