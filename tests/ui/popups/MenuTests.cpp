/*
 * Opens menus, action sheets and coach marks in a test panel and checks what taps and keys do,
 * where the focus goes when a menu closes, and how things are named, grouped and placed. The tests
 * with keys first install the focus or Return handling they need on the panel. A menu is then
 * instantiated, initialized with its buttons and opened in the root. How long a question has been
 * open can decide whether a key answers it, so the numbers of frames between presses matter.
 */
#include "core/Log.h"
#include "ui/KeyboardFocus.h"
#include "ui/TouchTest.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIAlert.h"
#include "ui/popups/UICoachMark.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

using MenuTest = TouchTest;

TEST_F(MenuTest, ClosesAfterItsButtons) {
  std::string log;
  bool isValid = false;
  // The first condition is false, so no button is made for "no": "yes" stands at 0 and "away" at
  // 1. The callbacks refer to the test's variables, so a change of isValid counts for a menu that
  // is already open.
  const UIGenericMenu::Configuration configuration{
      .Buttons = {{.Text = "no", .Condition = [] { return false; }},
                  {.Text = "yes", .Callback = [&] { log += "pressed "; }, .Validate = [&] { return isValid; }},
                  {.Text = "away", .Callback = [&] { root.Clear(); }}}};
  auto open = [&] {
    auto menu = UIView::Instantiate<UIGenericMenu>();
    menu->Initialize(configuration);
    UIAlert::Open(menu, root, {.OnClosed = [&] { log += "closed "; }});
    frames.Run(2);
    return menu->Q("_buttons");
  };
  auto buttons = open();
  ASSERT_EQ(buttons->ChildCount(), 2);
  Tap(*buttons->ElementAt(0));
  EXPECT_EQ(log, "");
  isValid = true;
  Tap(*buttons->ElementAt(0));
  EXPECT_EQ(log, "pressed closed ");
  EXPECT_EQ(root.ChildCount(), 0);
  Tap(*open()->ElementAt(1));  // its callback has thrown everything away
  EXPECT_EQ(root.ChildCount(), 0);
}

TEST_F(MenuTest, TakesTheKeysWhileItIsOpen) {
  InstallKeyboardFocus(*panel);
  std::string log;
  auto below = Add<UIButton>();
  BindPress(*below, [&] { log += "below "; });
  auto menu = UIView::Instantiate<UIGenericMenu>();
  menu->Initialize({.Buttons = {{.Text = "yes", .Callback = [&] { log += "yes "; }},
                                {.Text = "no", .Callback = [&] { log += "no "; }}}});
  UIAlert::Open(menu, root, {});
  frames.Run(5);
  // Three steps in a round of two, starting at the first answer: no, yes, no. The button below
  // must not be a stop on the way.
  for (int i = 0; i < 3; ++i) Press(Engine::Key::Tab);  // round to the second answer
  Press(Engine::Key::Enter);
  EXPECT_EQ(log, "no ");
}

TEST_F(MenuTest, ReturnInItsFieldAnswers) {
  InstallKeyboardFocus(*panel);
  std::string written;
  const auto field = Engine::Make<UITextField>();
  auto menu = UIView::Instantiate<UIGenericMenu>();
  // Return in the content's field has to act as "yes" and not as Cancel, and the callback finds
  // what was typed.
  menu->Initialize({.Content = field, .Buttons = {{.Text = "yes", .Callback = [&] { written = field->Value(); }},
                                                  UIGenericMenu::Button::Cancel()}});
  UIAlert::Open(menu, root, {});
  frames.Run(2);
  Tap(*field);
  Type("lamp");
  Press(Engine::Key::Enter);
  EXPECT_EQ(written, "lamp");
}

TEST_F(MenuTest, WhatIsHeldCountsAfterAMomentOnKeysToo) {
  InstallKeyboardFocus(*panel);
  std::string log;
  auto menu = UIView::Instantiate<UIGenericMenu>();
  menu->Initialize({.Buttons = {{.Text = "yes", .Callback = [&] { log += "yes "; }, .RequiresTouchAndHold = true},
                                {.Text = "back", .Callback = [&] { log += "back "; }}}});
  UIAlert::Open(menu, root, {});
  frames.Run(5);
  Press(Engine::Key::Enter);
  frames.Run(150);
  EXPECT_EQ(log, "");
  // Pushes the key down without letting go. The Press before was too short, and waiting 150 frames
  // after it did not make it count.
  input.Push(Engine::KeyInput{.key = Engine::Key::Enter});
  frames.Run(150);
  EXPECT_EQ(log, "yes ");
}

TEST_F(MenuTest, ReturnAnswersOnceNobodyWritesBelow) {
  InstallReturnKey(*panel);
  int answers = 0;
  const auto field = Add<UITextField>();
  field->Style().SetHeight(48);
  frames.Run(2);
  Tap(*field);
  auto menu = UIView::Instantiate<UIGenericMenu>();
  menu->Initialize({.Buttons = {{.Text = "okay", .Callback = [&] { ++answers; }}}});
  UIAlert::Open(menu, root, {});
  frames.Run(5);
  // The field below still has the focus, so this Return must not answer the menu; after Blur the
  // same key does.
  Press(Engine::Key::Enter);
  EXPECT_EQ(answers, 0);
  field->Blur();
  Press(Engine::Key::Enter);
  EXPECT_EQ(answers, 1);
}

TEST_F(MenuTest, ReturnPressedTwiceAnswersNoQuestionThatItOpensAndSendsNothingBehindIt) {
  InstallKeyboardFocus(*panel);
  InstallReturnKey(*panel);
  int answers = 0, sent = 0;
  const auto button = Add<UIButton>();
  button->Style().SetHeight(48);
  const auto field = Add<UITextField>();
  field->SendOnReturn([&] { ++sent; });
  Ref<UITextField> words;  // that the question asks for
  BindPress(*button, [&] {
    auto menu = UIView::Instantiate<UIGenericMenu>();
    menu->Initialize({.Content = words, .Buttons = {{.Text = "buy", .Callback = [&] {
                                                       ++answers;
                                                       // Leads the next Return to the field below, where an
                                                       // unfinished text stands that must not be sent by
                                                       // it.
                                                       field->Focus();
                                                     }}}});
    UIAlert::Open(menu, root, {});
    if (words) words->Focus();
  });
  frames.Run(2);
  Press(Engine::Key::Tab);
  // Once the question has only its button, once also a field that takes the focus; the rules for
  // Return must be the same.
  for (const auto& asked : {Ref<UITextField>(), Engine::Make<UITextField>()}) {
    words = asked;
    answers = sent = 0;
    field->SetValue("half a");
    button->Focus();
    Press(Engine::Key::Enter);
    frames.Run(5);
    // Five frames after the opening this still belongs to a double press. After 30 more frames
    // Return is meant and answers.
    Press(Engine::Key::Enter);
    EXPECT_EQ(answers, 0);
    frames.Run(30);
    Press(Engine::Key::Enter);
    EXPECT_EQ(answers, 1);
    // Comes straight after the answer, with the focus in the field below. Nothing is sent until
    // something has been typed; the "b" then goes to the end of the text.
    Press(Engine::Key::Enter);
    EXPECT_EQ(sent, 0);
    Type("b");
    Press(Engine::Key::Enter);
    EXPECT_EQ(sent, 1) << "whoever writes on means it";
    EXPECT_EQ(field->Value(), "half ab");
    frames.Run(30);
  }
}

TEST_F(MenuTest, WhoeverTypesOnDoesNotAnswer) {
  InstallKeyboardFocus(*panel);
  InstallReturnKey(*panel);
  std::string log;
  const auto field = Add<UITextField>();
  field->Style().SetHeight(48);
  frames.Run(2);
  Tap(*field);
  Type("how");
  field->Blur();  // as popups do
  auto menu = UIView::Instantiate<UIGenericMenu>();
  menu->Initialize({.Buttons = {{.Text = "yes", .Callback = [&] { log += "yes "; }}}});
  UIAlert::Open(menu, root, {});
  frames.Run(5);
  for (auto key : {Engine::Key::Space, Engine::Key('a'), Engine::Key::Enter}) {
    Press(key);
    // Each key follows the last by 0.3 seconds, too soon to be an answer, although the whole row
    // lasts longer. With the 0.5 below, 0.8 seconds of quiet have passed, and Space counts.
    frames.Run(1, 0.3);
  }
  EXPECT_EQ(log, "");
  frames.Run(1, 0.5);
  Press(Engine::Key::Space);
  EXPECT_EQ(log, "yes ");
  frames.Run(30);
  Type(" are you");
  EXPECT_EQ(field->Value(), "how are you") << "now that it is answered";
}

TEST_F(MenuTest, AfterMenusOneGoesOnInThePagesField) {
  Screen::SetRoot(root.Share());
  InstallKeyboardFocus(*panel);
  const auto field = Add<UITextField>(), other = Add<UITextField>();
  const auto button = Add<UIButton>(std::string("menu"));
  bool hasMenu = true, isMeant = true;
  BindPress(*button, [&] {
    if (!hasMenu) return;
    auto menu = UIView::Instantiate<UIGenericMenu>();
    menu->Initialize({.Buttons = {{.Text = "okay"}}});
    UIAlert::Open(menu, root, {});
  });
  // Takes the focus out of the field by tapping the button and answers the menu only if there is
  // one, so that both ways of leaving can be compared.
  auto press = [&] {
    Tap(*button);
    frames.Run(5);
    EXPECT_FALSE(field->HasFocus());
    if (hasMenu) Tap(*root.Q("_buttons")->ElementAt(0));
    frames.Run(5);
  };
  // The function is asked again as frames run, and null means that no field is meant just now. The
  // result is kept until the test ends.
  const auto writing = KeepWritingIn(root, [&] { return isMeant ? field.get() : nullptr; });
  frames.Run(2);
  EXPECT_TRUE(field->HasFocus());
  press();
  EXPECT_TRUE(field->HasFocus());
  hasMenu = false;
  press();
  EXPECT_FALSE(field->HasFocus()) << "whoever leaves it for a button has left it";
  // Null for a while and then the field again counts as a new place to write, which brings back
  // the focus that the tap on the button had taken.
  isMeant = false;
  frames.Run(2);
  isMeant = true;
  frames.Run(2);
  EXPECT_TRUE(field->HasFocus()) << "something has been in its place";
  Press(Engine::Key::Tab);
  Press(Engine::Key::Tab);
  hasMenu = true;
  for (int i = 0; i < 2; ++i) {  // opens and closes it
    Press(Engine::Key::Enter);
    frames.Run(30);
  }
  EXPECT_TRUE(button->HasFocus()) << "by keys one goes back to where they were";
  isMeant = false;
  frames.Run(2);
  isMeant = true;
  frames.Run(2);
  EXPECT_TRUE(field->HasFocus());
  Tap(*other);
  // Its coming back must not take the focus from a field that the user has chosen.
  field->SetDisplay(false);
  frames.Run(2);
  field->SetDisplay(true);
  frames.Run(2);
  EXPECT_TRUE(other->HasFocus());
}

TEST_F(MenuTest, AnotherPasswordTakesThePlaceOfTheWrongOneThatIsShown) {
  Screen::SetRoot(root.Share());
  const auto field = Add<UITextField>();
  field->TouchKeyboardType = NativeKeyboardType::Password;
  field->SetPasswordField(true);
  field->SetValue("wrong");
  frames.Run();
  Tap(*field->Q({}, "text-field__show-password"));
  field->Blur();  // while it is tried
  const auto writing = KeepWritingIn(root, [&] { return field.get(); });
  frames.Run(2);
  // Nothing is deleted first: "ada" has to replace all of "wrong" and not follow it.
  Type("ada");
  EXPECT_EQ(field->Value(), "ada");
}

TEST_F(MenuTest, ReturnSaysGotIt) {
  InstallReturnKey(*panel);
  int pressed = 0;
  const auto button = Add<UIButton>();
  button->SetName("_gotItButton");
  button->Style().SetHeight(48);
  BindPress(*button, [&] { ++pressed; });
  frames.Run(2);
  Press(Engine::Key::Enter);
  EXPECT_EQ(pressed, 1);
  // Covers the button. Return must not reach through what lies above, so the count stays at 1.
  const auto above = Add<Engine::VisualElement>();
  above->Style().Overlay();
  frames.Run(2);
  Press(Engine::Key::Enter);
  EXPECT_EQ(pressed, 1);
}

TEST_F(MenuTest, NamesStyleClasses) {
  EXPECT_EQ(UIGenericMenu::ButtonTypeToUss(UIGenericMenu::ButtonType::Live25), "button-live-25");
  // None falls back to the alert's icon, while a type that has no class throws.
  EXPECT_EQ(UIGenericMenu::IconTypeToUss(UIGenericMenu::IconType::None), "generic-menu--icon-alert");
  EXPECT_EQ(UIGenericMenu::IconTypeToUss(UIGenericMenu::IconType::NetworkError), "generic-menu--icon-network-error");
  EXPECT_THROW(UIGenericMenu::IconTypeToUss(UIGenericMenu::IconType::Checkmark), Error);
  EXPECT_THROW(UIGenericMenu::ButtonTypeToUss(UIGenericMenu::ButtonType(11)), Error);

  std::vector<std::string> warnings;
  auto listening = Log::ListenToLines([&](LogLevel, std::string_view line) { warnings.emplace_back(line); });
  // The lower-case "primary" is not known and falls back to Primary with a warning. The last
  // argument asks for touch and hold.
  UIGenericMenuButtonLua wrong("primary", "", {}, "", false), right("Secondary25", "", {}, "", true);
  EXPECT_EQ(wrong.ToButton().Type, UIGenericMenu::ButtonType::Primary);
  EXPECT_EQ(right.ToButton().Type, UIGenericMenu::ButtonType::Secondary25);
  EXPECT_TRUE(right.ToButton().RequiresTouchAndHold);
  // Exactly one line: the wrong name was converted once, and the right one, converted twice, says
  // nothing.
  EXPECT_EQ(warnings, std::vector<std::string>{"Unkown button type: primary, defaulting to Primary"});
}

TEST_F(MenuTest, ActionsStandInGroups) {
  const UIActionSheet::Button button{.Title = "one"};
  // A line stands between groups, also after a custom view, but not at the ends. An empty category
  // adds none, so one button, nothing and one button give "b-b".
  struct {
    std::vector<UIActionSheet::Category> categories;
    bool hasCustomView;
    std::string shown;  // a button, a line
  } cases[] = {{{{{button, button}}, {{button, button}}}, false, "bb-bb"},
               {{{{button}}}, false, "b"},
               {{{{button}}, {}, {{button}}}, false, "b-b"},
               {{{{button}}}, true, "v-b"}};
  for (auto& given : cases) {
    auto sheet = UIActionSheet::Instantiate(
        {.Categories = given.categories, .CustomView = given.hasCustomView ? Engine::Make<UIView>() : nullptr});
    std::string shown;
    for (auto& child : sheet->Q("_container")->Children()) {
      shown += child->ClassListContains("action-sheet-separator")            ? '-'
               : std::dynamic_pointer_cast<UIActionSheetButton>(child) ? 'b'
                                                                              : 'v';
    }
    EXPECT_EQ(shown, given.shown);
  }
}

TEST_F(MenuTest, CoachMarkFollowsItsElement) {
  auto button = Engine::Make<Engine::VisualElement>();
  button->Style().SetWidth(60);
  button->Style().SetHeight(60);
  root.Add(button);
  auto container = Engine::Make<Engine::VisualElement>();
  container->Style().Overlay();
  root.Add(container);
  frames.Run(2);
  for (auto language : {"en", "ar"}) {
    strings->Load(language);
    for (auto position : {UICoachMark::Position::Top, UICoachMark::Position::Right}) {
      // At 60 by 60 the button has its centre at 130, 230 and its right edge at 160. Above it the
      // mark is centred on 130 and ends at 200; beside it, it begins at 160 in English and,
      // mirrored for Arabic, ends at 100.
      button->Style().SetTranslate(Engine::Translate{100, 200});
      auto mark = UICoachMark::AttachToView(*button, *container, {.Text = "here", .Position = position});
      frames.Run(2);
      const Rect before = mark->Layout();
      button->Style().SetTranslate(Engine::Translate{120, 230});
      frames.Run();
      EXPECT_EQ(mark->Layout().x, before.x + 20);
      EXPECT_EQ(mark->Layout().y, before.y + 30);
      if (position == UICoachMark::Position::Top) {
        EXPECT_NEAR(before.Center().x, 130, 0.01);
        EXPECT_NEAR(before.y + before.height, 200, 0.01);
      } else {
        EXPECT_NEAR(before.Center().y, 230, 0.01);
        EXPECT_NEAR(*language == 'e' ? before.x : before.x + before.width, *language == 'e' ? 160 : 100, 0.01);
      }
      mark->Dispose();
    }
    const float edge = *language == 'e' ? root.Layout().width - 60 : 0;  // where there is no room beside the button
    button->Style().SetTranslate(Engine::Translate{edge, 200});
    // The button stands here for the overload that is given no container.
    for (auto* over : {container.get(), button.get()}) {
      const UICoachMark::Configuration about{.Text = "here", .Position = UICoachMark::Position::Right};
      auto mark = over == button.get() ? UICoachMark::AttachToView(*button, about) : UICoachMark::AttachToView(*button, *over, about);
      frames.Run(3);
      const Rect place = mark->WorldBound();
      EXPECT_GE(place.x, 0);
      EXPECT_LE(place.x + place.width, root.Layout().width);
      mark->Dispose();
    }
  }
}

}  // namespace Vaziza::UI
