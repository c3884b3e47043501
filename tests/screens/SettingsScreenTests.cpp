/*
 * Types, taps and presses keys in the fields for settings, one-time codes, the safety lock and the
 * birthday, and checks what is shown against what is told to listeners. The tests use the touch
 * fixture directly and share no state of their own. Fields that are made by hand rather than as
 * part of a page are bound first, so that they are wired up before text is set.
 */
#include "core/Dates.h"
#include "screens/settings/SafetyLock.h"
#include "screens/settings/UISettingsView.h"
#include "screens/shared/UIOneTimeCodeField.h"
#include "screens/start/UIPlazaRegistrationQuestions.h"
#include "ui/TouchTest.h"
#include "ui/fields/UIDatePicker.h"
#include "ui/fields/UITextField.h"

namespace Vaziza::UI {

TEST_F(TouchTest, ASettingTakesTheNumberThatIsTyped) {
  const auto row = Engine::Make<UISettingQuantity>();
  row->SetMaxValue(5);
  UIView::BindHierarchy(row.get());
  root.Add(row);
  std::string told;
  // Writes down the new value of each change, one digit after the other, so that the end of the
  // test can tell how often and in which order it was told.
  row->RegisterCallback<Engine::IntChangeEvent>([&](auto& change) { told += fmt::to_string(change.newValue); }).Keep();
  auto& field = *row->Q<UITextField>();
  struct {
    const char *typed, *shown;
    // What is above 5 is cut to 5, as with 007. Zero, words and numbers that are too long empty
    // the field but leave the last value, 5, in force.
    int value;
  } cases[] = {{"3", "3", 3}, {"007", "5", 5}, {"0", "", 5}, {"six", "", 5}, {"99999999999", "", 5}, {"1", "1", 1}};
  for (auto& [typed, shown, value] : cases) {
    SCOPED_TRACE(typed);
    field.SetValue(typed);
    EXPECT_EQ(field.Value(), shown);
    EXPECT_EQ(row->Value(), value);
  }
  row->SetValueWithoutNotify(4);
  EXPECT_EQ(field.Value(), "4");
  // Three changes out of six entries: 3, 5 and 1. The refused ones and the value set without
  // notice told nothing.
  EXPECT_EQ(told, "351");
}

TEST_F(TouchTest, WhoTypesOnAfterAWholeCodeBeginsAnotherOne) {
  const auto code = Engine::Make<UIOneTimeCodeField>();
  UIView::BindHierarchy(code.get());
  root.Add(code);
  std::string told;
  code->OnComplete = [&](auto whole) { told += whole + " "; };
  auto& field = *code->Q<UITextField>();
  // The cases build on one another. Six digits make a whole code and what goes beyond is cut off,
  // unless the field already held a whole one: then 1234567 leaves the 7 as the start of the next,
  // and 765432111111 leaves the second code.
  constexpr std::pair<const char*, const char*> cases[] = {
      {"12345", "12345"}, {"123456789", "123456"}, {"1234567", "7"}, {"765432", "765432"}, {"765432111111", "111111"}};
  for (auto& [typed, left] : cases) {
    SCOPED_TRACE(typed);
    field.SetValue(typed);
    EXPECT_EQ(field.Value(), left);
  }
  EXPECT_EQ(told, "123456 765432 111111 ");
}

TEST_F(TouchTest, NeitherTapsNorArrowsLeadBetweenDigits) {
  const auto page = UISafetyLockPin::Instantiate(UISafetyLockPin::State::EnterNewPin);
  root.Add(page);
  auto& field = *page->Q<UITextField>();
  field.Focus();
  frames.Run(2);
  Type("123");
  // Neither the tap on the first digit nor the arrow may move the caret, or the 4 and 5 would land
  // among the earlier digits.
  Tap(*page->Q({}, "code__digit"));
  Type("4");
  Press(Engine::Key::Left);
  Type("5");
  EXPECT_EQ(field.Value(), "12345");
}

TEST_F(TouchTest, ThePinIsTheOneThatIsShown) {
  const auto page = UISafetyLockPin::Instantiate(UISafetyLockPin::State::EnterNewPin);
  root.Add(page);
  auto& field = *page->Q<UITextField>();
  field.Focus();
  frames.Run(2);
  // The third entry differs from the first two and must not take the place of the one on show.
  for (auto typed : {"123456", "123456", "654321"}) Type(typed);
  EXPECT_EQ(field.Value(), "123456");
}

TEST_F(TouchTest, WhoSignsUpSaysWhenTheyWereBorn) {
  const RegistrationFlow flow;
  const auto page = UIPlazaRegistrationBirthday::Instantiate(flow);
  const auto next = page->NavigationItem().Right();
  EXPECT_FALSE(next->EnabledSelf());
  const auto today = LocalDate(Clock::Current().UtcNow());
  // Goes back to 0 at the end, so the button has to be disabled again and not just enabled once.
  for (auto [age, goesOn] : {std::pair(0, false), {20, true}, {0, false}}) {
    page->Q<UIDatePicker>()->OnDateSet(today - std::chrono::years(age));
    EXPECT_EQ(next->EnabledSelf(), goesOn) << age;
    // A second page made from the same flow gets the date that was chosen on the first, so its
    // button agrees without any input.
    const auto again = UIPlazaRegistrationBirthday::Instantiate(flow);  // back, and here again
    EXPECT_EQ(again->NavigationItem().Right()->EnabledSelf(), goesOn) << age;
  }
}

}  // namespace Vaziza::UI
