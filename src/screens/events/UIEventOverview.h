#pragma once
#include "core/Newest.h"
#include "l10n/LocalizedString.h"
#include "ui/UIView.h"

namespace Vaziza::Events {
struct LocalEventRanks;
struct TierRank;
}

namespace Vaziza::UI {

class UIScrollView;

// How the user stands in the event, and what may still come of it.
class UIEventOverview : public UIView {
  VIEW(UIEventOverview)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void Load();
  void Show(const Events::LocalEventRanks& ranks, Ref<const Events::TierRank> rewards);
  void AddHint();
  void AddTitle(LocalizedString title);
  VisualElement& AddCard();

  BIND(UIScrollView, _scrollView);
  BIND(VisualElement, _content);
  BIND(VisualElement, _skeleton);
  BIND(VisualElement, _failed);
  Newest _loading;
  int _theme = -1;  // whose ranks are shown
};

}  // namespace Vaziza::UI
