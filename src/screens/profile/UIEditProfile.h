/*
 * Declares the page for editing one's profile, which holds the settings twice: as they were loaded
 * and as the fields have them now. The difference between the two decides whether there is
 * anything to save. Pages are to be made through Instantiate, as it fills both copies and adds the
 * link lines.
 */
#pragma once
#include "screens/feed/posts/PostWords.h"
#include "screens/start/NameVerdict.h"
#include "social/ProfileManager.h"
#include "ui/fields/TypedRequest.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;
class UISettingElement;
class UITextField;
class UITextFieldCounter;

// What the user tells others of themselves, and who may see it. All is saved at once.
class UIEditProfile : public UINavigationView {
  VIEW(UIEditProfile)

 public:
  static constexpr int LongestBio = 400;

  static Ref<UIEditProfile> Instantiate(const UserProfile& profile);

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  // Text is asked again on each Update, and its result goes into Value.
  struct Row {
    Ref<UILabel> Value;
    std::function<std::string()> Text;
  };
  struct Toggle;

  void AddRow(LocalizedString title, std::function<std::string()> value, std::function<void()> onPress);
  void AddPrivacy(LocalizedString title, LocalizedString description,
                  fbs::user::PrivacySetting ProfileSettings::*setting);
  void AddToggle(const Toggle& toggle);
  void AddLink(SocialLinkType type);
  void ShowAgeVerification();
  void Update();
  Task<NameVerdict> CheckDisplayName(std::string name);
  void ShowNameError(const std::string& error);
  void Save();
  void GoBack();

  BIND(UIImage, _portrait);
  BIND(UITextField, _displayNameField);
  BIND(UILabel, _displayNameError);
  BIND(UITextField, _bioTextField);
  BIND(UITextFieldCounter, _bioTextFieldCounter);
  BIND(VisualElement, _settings);
  BIND(VisualElement, _links);
  BIND(UISettingElement, _verifyAge);
  BIND(UIButton, _saveButton);

  // _original stays as loaded. It is also the measure for names, links and bios that are accepted
  // because they were there before.
  ProfileSettings _original, _current;
  std::vector<Row> _rows;
  PostWords _bio;
  Connection _accountStatus;  // tells when the user has proved an age
  TypedRequest<NameVerdict> _nameCheck{*this};
  bool _hasSaved = false;
  // Names turned down by a verdict that wasn't offline, counted for analytics.
  int _rejectedNames = 0;
};

}  // namespace Vaziza::UI
