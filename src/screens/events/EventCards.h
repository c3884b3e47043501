#pragma once
#include "events/EventRanks.h"
#include "screens/events/EventLook.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UIProgressBar;
class UIUserThumbnail;

// How far the next reward for taking part is. A tap shows all of them.
class UIEventProgressReward : public UIView {
  VIEW(UIEventProgressReward)

 public:
  static Ref<UIEventProgressReward> Instantiate(Ref<const Events::TierRank> rank, EventProgressType type);

 private:
  BIND(UIImage, _rewardImage);
  BIND(UILabel, _amountLabel);
  BIND(VisualElement, _ticketsIcon);
  BIND(UIProgressBar, _progressBar);
  BIND(VisualElement, _effectsIcon);
  BIND(UILabel, _progressLabel);
};

// The place of the user, their crew or their look among others. A tap leads to these.
class UIEventRank : public UIView {
  VIEW(UIEventRank)

 public:
  enum class EventRankType { Individual, Judge, Crew, Model };
  static Ref<UIEventRank> Instantiate(EventRankType kind, const std::optional<Events::EventRank>& rank,
                                      EventProgressType type);

 private:
  BIND(UILabel, _rankTitle);
  BIND(UIImage, _rankIcon);
  BIND(UILabel, _rankAmount);
  BIND(VisualElement, _ticketsIcon);
  BIND(UILabel, _ticketsAmount);
  BIND(VisualElement, _ticketsContainer);
  BIND(VisualElement, _rankContainer);
  BIND(UIButton, _joinCrewButton);
};

// What the user has submitted to a style event, or that it is still missing.
class UIModelOutfitSubmissionStatus : public UIView {
  VIEW(UIModelOutfitSubmissionStatus)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Refresh();

  BIND(UIUserThumbnail, _outfit);
  BIND(UILabel, _title);
  BIND(UILabel, _description);
  BIND(VisualElement, _alertBadge);
};

}  // namespace Vaziza::UI
