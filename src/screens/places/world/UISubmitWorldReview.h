#pragma once
#include "rooms/directory/WorldProfile.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UISettingToggle;
class UITextField;

// How the user liked a world, and in their own words if they have any.
class UISubmitWorldReview : public UIView {
  VIEW(UISubmitWorldReview)

 public:
  // With the review that there is already, if any
  static Ref<UISubmitWorldReview> Instantiate(Ref<const WorldInfo> world, LikeStatus status,
                                              std::optional<std::string> reviewId);
  static void Open(Ref<const WorldInfo> world, LikeStatus status, std::optional<std::string> reviewId = {});

 protected:
  void Bind() override;

 private:
  bool IsEdit() const { return !_reviewId.empty(); }
  std::string DraftPlace() const;
  Task<> LoadReview();
  Task<> Submit();
  void Choose(LikeStatus status);
  void UpdateTexts();
  void UpdateButton();

  BIND(UIImage, _worldThumbnail);
  BIND(UILabel, _title);
  BIND(UILabel, _worldName);
  BIND(Engine::VisualElement, _like);
  BIND(Engine::VisualElement, _dislike);
  BIND(UITextField, _input);
  BIND(Engine::VisualElement, _postToFeedContainer);
  BIND(UISettingToggle, _postToFeed);
  BIND(UIButton, _submit);
  BIND(UILabel, _submitLabel);
  Ref<const WorldInfo> _world;
  LikeStatus _likeStatus = LikeStatus::None;
  std::string _reviewId;
};

// The two thumbs of the banner that asks for it.
class UIWorldReviewBannerControls : public UIView {
  VIEW(UIWorldReviewBannerControls)

 public:
  static Ref<UIWorldReviewBannerControls> Instantiate(std::function<void(LikeStatus)> onRated);

 private:
  BIND(Engine::VisualElement, _like);
  BIND(Engine::VisualElement, _dislike);
};

}  // namespace Vaziza::UI
