#pragma once
#include "core/Newest.h"
#include "events/season/SeasonTrack.h"
#include "screens/season/ISeasonPhone.h"
#include "ui/lists/SkeletonLoadingAnimator.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class RadialProgress;
class UIButton;
class UIImage;
class UILabel;
class UIScrollView;

// What a group of requests is called, and when there are new ones; or the way to the next that is open.
class UISeasonQuestsSectionHeader : public UIView {
  VIEW(UISeasonQuestsSectionHeader)

 public:
  void SetUp(Ref<const SeasonQuestGroup> group, SeasonQuestType type, bool canLead, std::function<void()> onReset);

 protected:
  void Bind() override;

 private:
  Ref<const SeasonQuest> NextQuest() const;  // none: there is none, or the user is there

  BIND(VisualElement, _icon);
  BIND(UILabel, _title);
  BIND(VisualElement, _timeleftContainer);
  BIND(UILabel, _timeleftLabel);
  BIND(UIButton, _nextQuestButton);
  Ref<const SeasonQuestGroup> _group;
  SeasonQuestType _type{};
  bool _canLead = false;
  Countdown _timeLeft;
};

// A request: a tap claims what it brings, or leads to where it is done.
class UISeasonQuestCell : public UIView {
  VIEW(UISeasonQuestCell)

 public:
  static Ref<UISeasonQuestCell> Instantiate(const SeasonQuestDisplayItem& item, const Season& season);

 private:
  BIND(UILabel, _titleLabel);
  BIND(VisualElement, _progressFill);
  BIND(UILabel, _progressLabel);
  BIND(VisualElement, _rewardContainer);
  BIND(UIImage, _storyPointIcon);
  BIND(UILabel, _xpLabel);
  BIND(VisualElement, _rewardItemContainer);
  BIND(UIImage, _rewardImage);
  BIND(UILabel, _rewardAmountLabel);
  BIND(UIButton, _claimButton);
};

// The one that can be done again and again; before it has been reached, the place where it will be.
class UISeasonRepeatableQuest : public UIView {
  VIEW(UISeasonRepeatableQuest)

 public:
  static Ref<UISeasonRepeatableQuest> Instantiate(Ref<const SeasonQuest> quest, const Season& season);

 protected:
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  BIND(VisualElement, _notReachedContainer);
  BIND(VisualElement, _reachedContainer);
  BIND(RadialProgress, _progress);
  BIND(UILabel, _progressLabel);
  BIND(UILabel, _questNameLabel);
  BIND(UIImage, _xpGainIcon);
  BIND(UILabel, _xpGainLabel);
  BIND(UIButton, _claimContainer);
  BIND(UILabel, _claimLabel);
  Ref<const SeasonQuest> _quest;
  Tween _bouncing;
};

class UISeasonQuestsSkeletons : public UIView {
  VIEW(UISeasonQuestsSkeletons)

 protected:
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  SkeletonLoadingAnimator _animator;
};

// What somebody in the season's story asks of the user, and what there is to do each day.
class UISeasonRequests : public UIView, public ISeasonPhonePage {
  VIEW(UISeasonRequests)

 public:
  std::string_view SeasonPhoneClass() const override { return "season-phone-quests"; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void Load();
  void Take(Ref<const SeasonRequests> requests);
  void Reveal();
  void Show();
  void ShowGroup(VisualElement& section, UISeasonQuestsSectionHeader& header, VisualElement& cells,
                 const Ref<const SeasonQuestGroup>& group, SeasonQuestType type, const Season& season);

  BIND(UISeasonQuestsSkeletons, _skeletons);
  BIND(VisualElement, _failed);
  BIND(UIScrollView, _scrollView);
  BIND(VisualElement, _content);
  BIND(VisualElement, _storyContainer);
  BIND(UISeasonQuestsSectionHeader, _storyHeader);
  BIND(VisualElement, _storyContentContainer);
  BIND(VisualElement, _dailyContainer);
  BIND(UISeasonQuestsSectionHeader, _dailyHeader);
  BIND(VisualElement, _dailyContentContainer);
  Ref<const SeasonRequests> _requests;  // none before the first have come
  std::string _seasonId;                // whose they are
  Newest _loading;
  Tween _revealing;
};

}  // namespace Vaziza::UI
