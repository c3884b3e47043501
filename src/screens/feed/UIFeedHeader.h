#pragma once
#include "ui/UIView.h"

namespace Vaziza {
struct Timeline;
}

namespace Vaziza::UI {

class UILabel;

// The latest announcement, above the posts. It leads to the others.
class UIFeedHeader : public UIView {
  VIEW(UIFeedHeader)

 public:
  void BindTimeline(const Timeline& timeline);

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _typeLabel);
  BIND(UILabel, _titleLabel);
  BIND(UILabel, _unreadLabel);
};

std::string NameOf(fbs::feed::announcements::AnnouncementType type);  // empty for none

}  // namespace Vaziza::UI
