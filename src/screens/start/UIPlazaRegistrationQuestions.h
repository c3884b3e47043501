/*
 * Declares the three pages that end the registration, for style, birthday and first room. Each is
 * made through its Instantiate, which hands it the flow before it is displayed, and the answers go
 * into the flow's account and not into the pages.
 */
#pragma once
#include "screens/start/RegistrationFlow.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class LoadingIndicator;
class UIButton;
class UIDatePicker;
class UIImage;
class UILabel;

// What the avatar would rather see first in the closet.
class UIPlazaRegistrationGender final : public UINavigationView {
  VIEW(UIPlazaRegistrationGender)

 public:
  static Ref<UIPlazaRegistrationGender> Instantiate(RegistrationFlow flow);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  // Stores the answer and goes on at once; there is no separate button for the next page.
  void SelectGender(fbs::user::Gender gender);

  BIND(VisualElement, _island);
  BIND(VisualElement, _feminineButton);
  BIND(VisualElement, _masculineButton);
  BIND(VisualElement, _anythingButton);
  RegistrationFlow _flow;
};

// Children under 13 are turned away.
class UIPlazaRegistrationBirthday final : public UINavigationView {
  VIEW(UIPlazaRegistrationBirthday)

 public:
  // In years, and itself old enough: only an age below it is refused.
  static constexpr int MinimumAge = 13;

  static Ref<UIPlazaRegistrationBirthday> Instantiate(RegistrationFlow flow);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Next();
  // Has to follow each change of _savedBirthday, since the button's state is not derived anywhere
  // else.
  void UpdateNext();

  BIND(VisualElement, _island);
  BIND(UIDatePicker, _datePicker);
  BIND(UIButton, _nextButton);
  RegistrationFlow _flow;
  // Empty until a date is known, from the account or from the picker. Next() needs it filled.
  std::optional<std::chrono::year_month_day> _savedBirthday;
};

// The first room of one's own, and the end of the way in.
class UIPlazaRegistrationRoom final : public UINavigationView {
  VIEW(UIPlazaRegistrationRoom)

 public:
  static Ref<UIPlazaRegistrationRoom> Instantiate(RegistrationFlow flow);

 protected:
  void Bind() override;

 private:
  using StarterRoomType = fbs::networking::http::StarterRoomType;
  // Serves both the first display and each tap, and keeps account, picture and marks in step.
  void SelectRoom(StarterRoomType type);
  void Finish();

  BIND(UIImage, _roomImage);
  BIND(VisualElement, _section);
  BIND(VisualElement, _navigationRight);
  BIND(UIButton, _doneButton);
  BIND(LoadingIndicator, _loadingIndicator);
  BIND(UILabel, _termsAndPrivacy);
  RegistrationFlow _flow;
};

}  // namespace Vaziza::UI
