/*
 * Asks the last questions of the registration: style, birthday and first room. Each page writes
 * its answer into the account that the flow carries and pushes the next page with that flow, so an
 * answer is still there when one comes back. The birthday can end the way, which resets the stack.
 * The room page sends the account off, and returns to the user name if that has been taken in the
 * meantime.
 */
#include "screens/start/UIPlazaRegistrationQuestions.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/RegistrationEvents.h"
#include "commands/Account.h"
#include "commands/AppCommandScheduler.h"
#include "core/Dates.h"
#include "l10n/strings/screens/start.h"
#include "screens/start/PlazaManager.h"
#include "screens/start/PlazaScene.h"
#include "screens/start/UIPlazaRegistrationName.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UIDatePicker.h"
#include "ui/images/ItemImageProviders.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/images/UIImage.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPlazaRegistrationGender, UINavigationView)
VIEW_CLASS(UIPlazaRegistrationBirthday, UINavigationView)
VIEW_CLASS(UIPlazaRegistrationRoom, UINavigationView)

using fbs::user::Gender;

// --- Style

Ref<UIPlazaRegistrationGender> UIPlazaRegistrationGender::Instantiate(RegistrationFlow flow) {
  auto page = UIView::Instantiate<UIPlazaRegistrationGender>();
  page->_flow = std::move(flow);
  return page;
}

void UIPlazaRegistrationGender::Bind() {
  SetReportToAnalytics(true);
  NavigationItem().Style = UINavigationBarStyle::TransparentOverlay;
  // The island's size is known only after layout and can change later, so the person is moved
  // beside it each time.
  _island->RegisterCallback<Engine::GeometryChangedEvent>([this] { _flow.StandBeside(*_island); }).Keep();
  // Ties one button to one answer. The picture is optional: a button without an image still works.
  auto offer = [this](VisualElement& button, Gender gender, std::string clothing) {
    BindPress(button, [this, gender] { SelectGender(gender); });
    if (auto picture = button.Q<UIImage>()) {
      picture->Load(std::make_shared<ClothingImageProvider>(ClothingEntity{.DescriptorId = std::move(clothing)},
                                                            ItemImageOptions()));
    }
  };
  offer(*_feminineButton, Gender::Female, "dress-wrap");
  offer(*_masculineButton, Gender::Male, "jacket-bomber");
  offer(*_anythingButton, Gender::Unknown, "top-cardigan");
}

void UIPlazaRegistrationGender::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  _flow.StandBeside(*_island);
  if (_flow.Room) _flow.Room->Focus(Plaza::PlazaCreatorRoom::Shot::Figure);
}

void UIPlazaRegistrationGender::SelectGender(Gender gender) {
  Analytics::Log(Analytics::RegistrationChoseGender{
      .gender = gender == Gender::Female ? Analytics::RegistrationGender::Female
                : gender == Gender::Male ? Analytics::RegistrationGender::Male
                                         : Analytics::RegistrationGender::Unknown,
      .tap_count = RegistrationFlow::Taps(),
      .time_spent_since_last_step = RegistrationFlow::SecondsSinceLastStep()});
  // Stored before the push, since the pages that follow read the same account.
  _flow.Account->Gender = gender;
  if (auto* stack = NavigationController()) stack->Push(UIPlazaRegistrationBirthday::Instantiate(_flow));
}

// --- Birthday

Ref<UIPlazaRegistrationBirthday> UIPlazaRegistrationBirthday::Instantiate(RegistrationFlow flow) {
  auto page = UIView::Instantiate<UIPlazaRegistrationBirthday>();
  page->_flow = std::move(flow);
  int year = 0, month = 0, day = 0;  // whoever comes this way again has said it already
  // All three numbers must be read: "2009-04-17" gives 3 and sets the wheels, while an empty
  // birthday gives no match and leaves them as they are.
  if (std::sscanf(page->_flow.Account->Birthday.c_str(), "%d-%d-%d", &year, &month, &day) == 3) {
    page->_savedBirthday = std::chrono::year(year) / month / day;
    page->_datePicker->SetDate(*page->_savedBirthday);
  }
  // Needed without a saved date too, so that the button starts out disabled.
  page->UpdateNext();
  return page;
}

void UIPlazaRegistrationBirthday::Bind() {
  SetReportToAnalytics(true);
  NavigationItem().Style = UINavigationBarStyle::TransparentOverlay;
  NavigationItem().SetRight(_nextButton.Get());
  BindPress(*_nextButton, [this] { Next(); });
  // Return goes round the button, so it has to ask for the button's state itself.
  GoOnWithReturn(*_island, [this] {
    if (_nextButton->EnabledSelf()) Next();
  });
  _island->RegisterCallback<Engine::GeometryChangedEvent>([this] { _flow.StandBeside(*_island); }).Keep();
  _datePicker->OnDateSet = [this](auto date) {
    _savedBirthday = date;
    if (date) {
      // Padded with zeros, as in "2009-04-07", and in the same order in which Instantiate reads it
      // back.
      _flow.Account->Birthday =
          fmt::format("{:04}-{:02}-{:02}", int(date->year()), unsigned(date->month()), unsigned(date->day()));
    }
    UpdateNext();
  };
}

// The wheels begin at today. Whoever leaves the year as it is hasn't answered yet.
void UIPlazaRegistrationBirthday::UpdateNext() {
  // Compares years only, by the local date. If today lies in 2030, any day of 2030 keeps the
  // button disabled and any day of 2029 enables it; whether that is old enough is for Next() to
  // say.
  _nextButton->SetEnabled(_savedBirthday && _savedBirthday->year() != LocalDate(Clock::Current().UtcNow()).year());
}

void UIPlazaRegistrationBirthday::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  _flow.StandBeside(*_island);
  if (_flow.Room) _flow.Room->Focus(Plaza::PlazaCreatorRoom::Shot::Figure);
}

void UIPlazaRegistrationBirthday::Next() {
  // The button and Return both get here only while the button is enabled, and that takes a date,
  // so the optional is filled.
  const int age = GetAge(*_savedBirthday);
  Analytics::Log(Analytics::RegistrationPickedBirthday{.age = age, .tap_count = RegistrationFlow::Taps()});
  auto* stack = NavigationController();
  // With a minimum of 13, an age of 12 is turned away and 13 goes on.
  if (age < MinimumAge) {
    UIGenericMenu::Open({.Title = Strings::you_are_not_old_enough,
                         .Icon = UIGenericMenu::IconType::Alert,
                         .Content = Engine::Make<UILabel>(Strings::you_are_not_old_enough_description),
                         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary25, .Text = Strings::i_understand},
                                     UIGenericMenu::Button::Cancel()}});
    // The account outlives this page, so the refused date is cleared or it would be filled in
    // again next time. The flag is kept in the plaza's manager, which does not go away with the
    // stack.
    _flow.Account->Birthday.clear();
    Module::Get<PlazaManager>().UserGotRejectedBecauseOfAge = true;
    if (stack) stack->Reset();
    return;
  }
  if (stack) stack->Push(UIPlazaRegistrationRoom::Instantiate(_flow));
}

// --- The first room

Ref<UIPlazaRegistrationRoom> UIPlazaRegistrationRoom::Instantiate(RegistrationFlow flow) {
  auto page = UIView::Instantiate<UIPlazaRegistrationRoom>();
  page->_flow = std::move(flow);
  // Shows the choice that the account already holds, so a room is marked before anything is
  // tapped. The flow must be set by then.
  page->SelectRoom(page->_flow.Account->RoomType);
  return page;
}

void UIPlazaRegistrationRoom::Bind() {
  SetReportToAnalytics(true);
  NavigationItem().Style = UINavigationBarStyle::TransparentOverlay;
  NavigationItem().SetRight(_navigationRight.Get());
  BindPress(*_doneButton, [this] { Finish(); });
  _loadingIndicator->SetDisplay(false);
  _termsAndPrivacy->SetOnLinkPress([](auto& link) { ExecuteCommand(RouteToExternalUrl{link}); });
  for (int i = 0; i < _section->ChildCount(); ++i) {
    // The place of a child is taken for the value of the enum, so the children of the section must
    // stand in the order of StarterRoomType.
    const auto type = StarterRoomType(i);
    BindPress(*_section->ElementAt(i), [this, type] { SelectRoom(type); });
  }
}

void UIPlazaRegistrationRoom::SelectRoom(StarterRoomType type) {
  _flow.Account->RoomType = type;
  // The file is named after the enum's value, so each type that can be chosen needs a picture of
  // that name.
  _roomImage->Load(fmt::format("builtin:///cdn/starter-rooms/{}.png", EnumNameStarterRoomType(type)),
                   {.resizeMode = ImageResizeMode::ScaleToFill});
  // Goes through all the children, so the mark of the earlier choice is removed in the same pass.
  for (int i = 0; i < _section->ChildCount(); ++i) _section->ElementAt(i)->SetCheckedPseudoState(i == int(type));
}

void UIPlazaRegistrationRoom::Finish() {
  Analytics::Log(Analytics::RegistrationPickedStarterRoom{.selected_room = EnumNameStarterRoomType(_flow.Account->RoomType),
                                                          .tap_count = RegistrationFlow::Taps()});
  // The button makes way for the indicator, so it can't be pressed again while the request runs.
  // The callback at the end brings it back.
  _doneButton->SetDisplay(false);
  _loadingIndicator->SetDisplay(true);
  auto end = [this] {
    _doneButton->SetDisplay(true);
    _loadingIndicator->SetDisplay(false);
  };
  // The coroutine holds the account itself, and so does not depend on the page's flow for it while
  // it waits.
  RunAsync([this, account = _flow.Account](Ref<AsyncContext>) -> Task<> {
    const bool needsName = co_await FinalizeRegistration(account) == CreateUserResponseCodeType::NameTaken;
    // Only a taken name leads back. The name page forgets its old verdict when it is displayed and
    // checks again; after any other answer the stack is left alone here.
    if (auto* stack = needsName ? NavigationController() : nullptr) stack->PopTo<UIPlazaRegistrationName>();
  }, {.callback = end});
}

}  // namespace Vaziza::UI
