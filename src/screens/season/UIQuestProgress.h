#pragma once
#include "ui/UIView.h"

namespace Vaziza {
struct SeasonQuest;
}

namespace Vaziza::UI {

// How far a request is, in a banner about it.
class UIQuestProgress : public UIView {
  VIEW(UIQuestProgress)

 public:
  static Ref<UIQuestProgress> Instantiate(const SeasonQuest& quest);

 private:
  BIND(VisualElement, _icon);
  BIND(VisualElement, _fill);
  BIND(UILabel, _label);
};

[[nodiscard]] Connection ShowQuestBanners();  // as long as it is open

}  // namespace Vaziza::UI
