#pragma once
#include "base/Task.h"
#include "events/missions/Campaign.h"
#include "ui/UIView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

// A level of a mission's outfit: its picture, or that of its first item. A tap tells what is in it.
class UIMissionsLevel : public UIView {
  VIEW(UIMissionsLevel)

 public:
  static Ref<UIMissionsLevel> Instantiate(const IntervalRewards& level, bool isCollected);

 private:
  BIND(UIImage, _image);
  BIND(VisualElement, _collectedMark);
};

// The way to the outfit: a bar with a notch for each level.
class UIMissionsProgress : public UIView {
  VIEW(UIMissionsProgress)

 public:
  void Show(const CampaignV2& campaign);

 private:
  BIND(VisualElement, _progress);
  BIND(VisualElement, _notches);
};

// The user in the outfit: the last level, with what the others add to it. None if there is nothing to wear.
Task<Ref<User>> UserInOutfit(Ref<const CampaignRewards> outfit);

// How far somebody has come, in percent: levels have the same room, however much XP each takes.
float MissionProgress(int32_t collected, std::span<const CampaignRewardInterval> levels);

}  // namespace Vaziza::UI
