#pragma once
#include "events/LuckyTokenBoost.h"
#include "events/TimedEvent.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;
class UIProgressBar;

enum class EventBoostPage { Individual, Model, Judge };

// How far a boost has come, and how far it can.
class UIEventBoostProgress : public UIView {
  VIEW(UIEventBoostProgress)

 public:
  void SetProgress(LocalizedString title, float current, float max, bool showBar = true);

 private:
  BIND(UILabel, _title);
  BIND(UILabel, _progressLabel);
  BIND(UIProgressBar, _progressBar);
};

// One thing of the user's that brings more tickets, and how much.
class UIEventBoostItemCell : public UIView {
  VIEW(UIEventBoostItemCell)

 public:
  static Ref<UIEventBoostItemCell> Instantiate(const BackpackManager::BoostItem& item);

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _boostLabel);
  BIND(VisualElement, _effectsIcon);
};

// What lifts the tickets of one way to take part: lucky tokens, step by step, and things that one owns.
class UIEventBoostPage : public UIView {
  VIEW(UIEventBoostPage)

 public:
  static Ref<UIEventBoostPage> Instantiate(EventBoostPage page, Ref<const Events::EventTheme> theme);

 protected:
  void OnDisplayBegin() override;

 private:
  void Refresh();
  void ShowSteps(const Events::LuckyTokenBoost& boost);
  void ShowItems();
  void Upgrade(int steps);

  BIND(UIEventBoostProgress, _totalProgress);
  BIND(VisualElement, _luckyTokens);
  BIND(UIEventBoostProgress, _luckyTokenProgress);
  BIND(VisualElement, _upgradeButtons);
  BIND(VisualElement, _boostItems);
  BIND(UIEventBoostProgress, _itemProgress);
  BIND(VisualElement, _emptyState);
  BIND(VisualElement, _activeBoostItemsGrid);
  BIND(VisualElement, _luckyGachaBoostItemsEmptyState);
  BIND(VisualElement, _activeLuckyGachaBoostItemsGrid);
  BIND(VisualElement, _grabs);
  EventBoostPage _page{};
  Ref<const Events::EventTheme> _theme;
};

// In style events one is lifted as a judge and as a model, each for itself.
class UIEventBoost : public UIView {
  VIEW(UIEventBoost)

 protected:
  void OnDisplayBegin() override;

 private:
  void Show();
  BIND(VisualElement, _pagesContainer);
};

// What can be bought next: one step, and as many as the user can pay, ten at most.
struct BoostStep {
  int Count = 1;
  float Amount = 0;
  int64_t Cost = 0;
  bool CanBuy = false;
};
std::array<BoostStep, 2> FindBoostSteps(const Events::LuckyTokenBoost& boost, int64_t tokens);

}  // namespace Vaziza::UI
