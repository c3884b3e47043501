/*
 * Shows who a user is and offers what can be done about them. The owner calls Show with the user,
 * at first perhaps without a profile, and again once there is one; the private steps read the two
 * stored fields and set the bound elements. Editing is left to the owner through two callbacks,
 * while lists, links and crews are opened from here.
 */
#pragma once
#include "ui/UIView.h"
#include "ui/lists/SkeletonLoadingAnimator.h"

namespace Vaziza {

class User;
struct SocialLink;
struct UserProfile;

namespace UI {

class UIExpandableText;
class UIHint;
class UIImage;
class UILabel;
class UISecureYourAccount;
class UIUserFollowButton;

// What somebody tells of themselves, and what one can do about it: the upper part of a profile.
class UIProfileDetails : public UIView {
  VIEW(UIProfileDetails)

 public:
  // The profile is none before it has come.
  void Show(const Ref<User>& user, Ref<const UserProfile> profile);
  // Only switches a style class, so it does not depend on Show and may come before it.
  void SetExpanded(bool isExpanded);  // nothing of the avatar is seen any more

  // Either may be empty, and then its button does nothing. ForgetCallbacks empties both.
  std::function<void()> OnEditAvatar, OnEditProfile;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void ShowCounts();
  // Called by changes of the layout, not by Show. It sets font sizes and the class for a list.
  void FitCounts();
  void ShowStatus();
  void ShowFacts();
  // Needs _user, and also shows or hides the local user's buttons.
  void ShowEmailBanner();
  // Asks in the background, so the hint may appear some time after the view.
  void ShowAgeHint();
  // Calls make only when the list may really be opened.
  void OpenList(const std::function<Ref<UIView>()>& make);
  void OpenLink(const SocialLink& link);
  // Also true as long as there is no profile.
  bool HidesNewsfeed() const;

  BIND(Engine::VisualElement, _statusContainer);
  BIND(Engine::VisualElement, _roomContainer);
  BIND(Engine::VisualElement, _activeNow);
  BIND(UILabel, _lastActive);
  BIND(UILabel, _roomName);
  BIND(Engine::VisualElement, _content);
  BIND(UILabel, _displayNameLabel);
  BIND(UILabel, _nameLabel);
  BIND(Engine::VisualElement, _streamerBadge);
  BIND(Engine::VisualElement, _ageVerifiedBadge);
  BIND(Engine::VisualElement, _friendsStat);
  BIND(Engine::VisualElement, _followersStat);
  BIND(Engine::VisualElement, _followingStat);
  BIND(Engine::VisualElement, _counts);
  BIND(UILabel, _friendsLabel);
  BIND(UILabel, _followersLabel);
  BIND(UILabel, _followingLabel);
  BIND(UILabel, _friendCountLabel);
  BIND(UILabel, _followerCountLabel);
  BIND(UILabel, _followingCountLabel);
  BIND(Engine::VisualElement, _skeleton);
  BIND(UIExpandableText, _bio);
  BIND(Engine::VisualElement, _facts);
  BIND(Engine::VisualElement, _crewButton);
  BIND(UIImage, _crewFlag);
  BIND(UILabel, _crewNameLabel);
  BIND(Engine::VisualElement, _crewJoin);
  BIND(Engine::VisualElement, _crewInvite);
  BIND(Engine::VisualElement, _countryContainer);
  BIND(UIImage, _countryFlag);
  BIND(UILabel, _countryName);
  BIND(UILabel, _joined);
  BIND(Engine::VisualElement, _socialLinksContainer);
  BIND(Engine::VisualElement, _localUserButtons);
  BIND(Engine::VisualElement, _editAvatar);
  BIND(Engine::VisualElement, _editProfile);
  BIND(Engine::VisualElement, _remoteUserButtons);
  BIND(UIUserFollowButton, _follow);
  BIND(Engine::VisualElement, _message);
  BIND(Engine::VisualElement, _userNotFound);
  BIND(Engine::VisualElement, _verifyEmailBanner);
  BIND(UISecureYourAccount, _secureYourAccount);
  BIND(UIImage, _verifiedEmailRewardImage);
  BIND(UILabel, _verifiedEmailRewardLabel);
  BIND(UIHint, _verifyAgeHint);
  // None until the first Show.
  Ref<User> _user;
  // Can become none again, as each Show replaces it with what it is given.
  Ref<const UserProfile> _profile;
  SkeletonLoadingAnimator _animator;
};

}  // namespace UI

}  // namespace Vaziza
