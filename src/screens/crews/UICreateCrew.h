#pragma once
#include "screens/feed/posts/PostWords.h"
#include "social/CrewRecords.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

struct CrewGuests;
class UIButton;
class UIImage;
class UILabel;
class UITextField;
class UITextFieldCounter;

// What a crew is called, what it says of itself, its flag, and who may join: of a new one, or of one's own.
class UICreateCrew : public UINavigationView {
  VIEW(UICreateCrew)

 public:
  static Ref<UICreateCrew> Instantiate(Ref<const CrewProfile> profile = nullptr);  // none: a new one

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void ShowFlag();
  void ShowAccess();
  void Update();
  void Changed();
  void Finish();
  CrewConfiguration Configuration() const;

  BIND(VisualElement, _stage);
  BIND(UIImage, _flagImage);
  BIND(VisualElement, _editLogoButton);
  BIND(UITextField, _nameField);
  BIND(UITextFieldCounter, _nameTextFieldCounter);
  BIND(UITextField, _bioField);
  BIND(UITextFieldCounter, _bioTextFieldCounter);
  BIND(VisualElement, _accessButton);
  BIND(UILabel, _accessLabel);
  BIND(VisualElement, _back);
  BIND(UIButton, _nextButton);
  BIND(UIButton, _saveButton);
  PostWords _bio;
  CrewFlag _flag;
  bool _isPublic = true;
  Ref<const CrewProfile> _profile;
  Ref<CrewGuests> _guests;
};

}  // namespace Vaziza::UI
