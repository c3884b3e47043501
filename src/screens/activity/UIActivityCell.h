#pragma once
#include "screens/activity/ActivityLine.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;
class UITinyItemCard;
class UIUserFollowButton;
class UIUserThumbnail;

// Who did what to which of the user's things: a face at the start, the thing at the end, one sentence between them.
class UIActivityCell : public UIRecyclableCell {
  VIEW(UIActivityCell)

 public:
  void SetHeading(LocalizedString heading);  // above the first of its group; none for the others
  void BindLine(const ActivityLine& line);
  void BindActivity(const Activity& activity);
  std::function<void(bool accepted)> OnFollowRequestAnswered;

  void PrepareForReuse() override;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void ShowTime();
  void ShowPost(const Ref<Post>& post);
  void Respond(bool accept);

  BIND(UILabel, _heading);
  BIND(VisualElement, _line);
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UIImage, _image);
  BIND(UITinyItemCard, _itemCard);
  BIND(UILabel, _titleLabel);
  BIND(VisualElement, _commentContainer);
  BIND(UILabel, _commentLabel);
  BIND(UILabel, _time);
  BIND(UILabel, _expiryLabel);
  BIND(UIImage, _postThumbnailImage);
  BIND(VisualElement, _postText);
  BIND(UILabel, _postTextLabel);
  BIND(UIUserFollowButton, _followButton);
  BIND(UIButton, _acceptButton);
  BIND(VisualElement, _cancelButton);
  BIND(VisualElement, _isNewContainer);
  Ref<User> _user;
  std::optional<Clock::Utc> _when;
  Countdown _countdown;
};

// Those who want to follow the user wait at the door.
class UIFollowRequestCountActivityCell : public UIRecyclableCell {
  VIEW(UIFollowRequestCountActivityCell)

 public:
  void BindRequests(const PinnedActivityFollowRequestsCount& requests);
  std::function<void()> OnOpened;

  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(VisualElement, _people);
  BIND(UILabel, _subtitle);
  BIND(VisualElement, _isNewContainer);
};

}  // namespace Vaziza::UI
