#pragma once
#include "core/tween/Tween.h"
#include "events/season/SeasonTrack.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

class RadialProgress;
class UIButton;
class UIImage;
class UILabel;

// What a tier gives on one of its sides. On the tile stands what can be taken now.
class UISeasonTierReward : public UIView {
  VIEW(UISeasonTierReward)

 public:
  using ClaimingState = SeasonTierDisplayItem::TierClaimingState;

  void BindReward(const Ref<const GameItem>& reward, ClaimingState state, bool isLocked);  // may be none
  void PrepareForReuse();

 protected:
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  void Bounce(bool isClaimable);

  BIND(VisualElement, _content);
  BIND(UIImage, _mainItem);
  BIND(UILabel, _amountLabel);
  BIND(VisualElement, _collectedMark);
  BIND(VisualElement, _lock);
  BIND(UILabel, _claimIndicator);
  bool _isClaimable = false;
  Tween _bouncing;
};

using OnTierPress = std::function<void(const SeasonTierDisplayItem& item, bool isPremium)>;

// A tier of the way: what everybody gets on one side, what the pass gives on the other, and, if they have come so far,
// the user between them.
class UISeasonPassTierCell : public UIRecyclableCell {
  VIEW(UISeasonPassTierCell)

 public:
  void BindTier(const SeasonTierDisplayItem& item, OnTierPress onPress);
  void SetDetached(bool isDetached);  // it stands apart from the way
  void PrepareForReuse() override;

 private:
  BIND(VisualElement, _separatorTop);
  BIND(VisualElement, _separatorBottom);
  BIND(VisualElement, _separatorFade);
  BIND(VisualElement, _separatorMiddle);
  BIND(UILabel, _tierIndexLabel);
  BIND(UIUserThumbnail, _me);
  BIND(UISeasonTierReward, _basicReward);
  BIND(UISeasonTierReward, _premiumReward);
  bool _isDetached = false;
};

// Beyond the last tier there is one more reward, again and again.
class UISeasonTierLastCell : public UIView {
  VIEW(UISeasonTierLastCell)

 public:
  void BindTier(const SeasonTierDisplayItem& item, OnTierPress onPress);

 protected:
  void OnDisplayEnd() override;

 private:
  BIND(RadialProgress, _progress);
  BIND(UIImage, _itemImage);
  BIND(UILabel, _itemQuantity);
  BIND(UILabel, _descriptionLabel);
  BIND(UIButton, _claimButton);
  BIND(UILabel, _claimLabel);
  Tween _bouncing;
};

// A reward that can't be taken yet: how far it is, and what leads there faster.
class UISeasonTierRewardInfo : public UIView {
  VIEW(UISeasonTierRewardInfo)

 public:
  static Ref<UISeasonTierRewardInfo> Instantiate(const SeasonTierDisplayItem& item, Ref<const GameItem> reward,
                                                 bool isPremium);

 protected:
  void OnDisplayBegin() override;

 private:
  void ShowProgress(const Season& season);
  void Advance(int32_t tier, bool needsPass);

  BIND(UISeasonTierReward, _tierReward);
  BIND(UILabel, _titleLabel);
  BIND(UILabel, _descriptionLabel);
  BIND(VisualElement, _progress);
  BIND(VisualElement, _progressFill);
  BIND(UILabel, _progressLabel);
  BIND(UIImage, _xpIcon);
  BIND(UIButton, _advanceButton);
  BIND(UILabel, _advanceButtonLabel);
  BIND(UIButton, _cancelButton);
  BIND(UILabel, _cancelLabel);
  std::string _seasonId;  // whose tier it is
  uint32_t _neededXp = 0;
  bool _isAwaited = false;  // once there, one can take it
  bool _isCollected = false;
};

}  // namespace Vaziza::UI
