#pragma once
#include "social/CrewRecords.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;
class UIUserThumbnail;

// Somebody of a crew, who stands before its flag. A tap opens their profile.
class UICrewMemberThumbnailCell : public UIRecyclableCell {
  VIEW(UICrewMemberThumbnailCell)

 public:
  void BindUser(const CrewMember& member);

 private:
  BIND(VisualElement, _tile);
  BIND(UIUserThumbnail, _thumbnail);
  BIND(VisualElement, _seniorIcon);
  BIND(UILabel, _nameLabel);
};

// A room of a crew, or the place where the next one will be.
class UICrewRoomCell : public UIRecyclableCell {
  VIEW(UICrewRoomCell)

 public:
  void Show(const Ref<ILocationInfo>& place);
  void ShowNew(const Ref<const Crew>& crew);

 private:
  BIND(UIImage, _image);
  BIND(VisualElement, _new);
  BIND(UILabel, _name);
};

// Somebody in the list of a crew's members.
class UICrewMemberListCell : public UIRecyclableCell {
  VIEW(UICrewMemberListCell)

 public:
  void BindUser(const CrewMember& member, bool hasActions);
  std::function<void()> OnMorePress;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _nameLabel);
  BIND(VisualElement, _seniorIcon);
  BIND(UILabel, _descriptionLabel);
  BIND(VisualElement, _moreButton);
};

// Somebody who would like to be in a crew, or whom it has asked.
class UICrewPendingCell : public UIRecyclableCell {
  VIEW(UICrewPendingCell)

 public:
  void BindUser(const Ref<User>& user, std::function<void()> cancel, std::function<void()> accept = nullptr);

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _nameLabel);
  BIND(VisualElement, _cancelButton);
  BIND(UIButton, _acceptButton);
};

// A crew that one may join. A tap opens its page.
class UICrewListCell : public UIRecyclableCell {
  VIEW(UICrewListCell)

 public:
  void BindCrew(const CrewProfile& profile, const std::function<void()>& open);

 private:
  BIND(UIImage, _logo);
  BIND(VisualElement, _logoOverlay);
  BIND(UILabel, _crewNameLabel);
  BIND(UILabel, _populationLabel);
  BIND(UIButton, _joinButton);
  BIND(UILabel, _buttonLabel);
  BIND(VisualElement, _requestedLabel);
};

}  // namespace Vaziza::UI
