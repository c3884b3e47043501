#pragma once
#include "core/Newest.h"
#include "core/tween/Tween.h"
#include "events/missions/Campaign.h"
#include "ui/pages/UINavigationView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;
class UIMissionsProgress;
class UIUserThumbnail;

// One of a mission's quests: a tap claims what it brings, or leads to where it is done.
class UIMissionsQuestCell : public UIView {
  VIEW(UIMissionsQuestCell)

 public:
  static Ref<UIMissionsQuestCell> Instantiate(const QuestV2& quest, std::function<void()> onPress);

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _text);
  BIND(VisualElement, _progressBar);
  BIND(UILabel, _progress);
  BIND(UILabel, _exp);
  BIND(VisualElement, _rewardContainer);
  BIND(UIButton, _claimButton);
};

// The number of a chapter, on the tile if it is the chosen one.
class UIMissionsChapterCell : public UIView {
  VIEW(UIMissionsChapterCell)

 public:
  static Ref<UIMissionsChapterCell> Instantiate(const Chapter& chapter, bool isSelected);

 private:
  BIND(UILabel, _day);
  BIND(VisualElement, _lockedIndicator);
  BIND(UILabel, _uncollectedQuestsIndicator);
};

// A mission on which the user is: the way to the outfit lies above the day's work.
class UIMissionsQuesting : public UINavigationView, public IPanelConfigurator {
  VIEW(UIMissionsQuesting)

 public:
  static Ref<UIMissionsQuesting> Instantiate(Ref<const CampaignV2> campaign);
  std::string_view PanelClass() const override { return "panel-controller-missions"; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void Show(Ref<const CampaignV2> campaign);
  void SelectChapter(int32_t index);
  const Chapter* Selected() const;  // none: there are no chapters
  void ShowQuests(bool isNew);
  void ShowNote();
  void Press(const QuestV2& quest);

  BIND(VisualElement, _closeButton);
  BIND(VisualElement, _outfitsButton);
  BIND(UIImage, _background);
  BIND(UILabel, _caption);
  BIND(UILabel, _exp);
  BIND(UILabel, _timerLabel);
  BIND(UIUserThumbnail, _me);
  BIND(UIMissionsProgress, _progressComponent);
  BIND(VisualElement, _chapters);
  BIND(VisualElement, _questsContainer);
  BIND(UILabel, _noMoreQuestsLabel);
  BIND(UIButton, _remindMeButton);
  Ref<const CampaignV2> _campaign;
  int32_t _chapter = -1;
  Countdown _timeLeft;
  Newest _asking, _dressing;
  Tween _coming;
};

}  // namespace Vaziza::UI
