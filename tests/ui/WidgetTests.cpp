/*
 * Drives single widgets and input helpers with simulated fingers, mouse, keys and frames, then
 * checks what was pressed, focused, shown or counted. Layout, scrolling and animation advance when
 * frames run, so the tests run some before they read bounds or expect a result. Press tests gather
 * what the callbacks did in one string, which also shows their order. The keyboard tests install
 * the focus handling on the panel first and then follow Tab through what can be pressed. Later
 * parts cover the appearance, small widgets, advertisement views and documents on scene objects.
 */
#include "core/signals/AppSignals.h"
#include "device/AppearanceManager.h"
#include "device/DeviceUtility.h"
#include "device/Palettes.h"
#include "device/Settings.h"
#include "device/gestures/Gestures.h"
#include "engine/EngineLog.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/Scene.h"
#include "engine/ui/PointerShapes.h"
#include "ui/AdsTracker.h"
#include "ui/EventConstants.h"
#include "ui/ITrackableCell.h"
#include "ui/KeyboardFocus.h"
#include "ui/QuickPresses.h"
#include "ui/TouchTest.h"
#include "ui/UIWorldDocumentInternal.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UILabeledProgress.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIRefreshIndicator.h"
#include "ui/lists/UIScrollView.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Engine::Make;
using Engine::VisualElement;

namespace {

class Widgets : public TouchTest {};

class Presses : public TouchTest {
 protected:
  Presses() {
    // An empty element has no height of its own. The frames then lay it out, so that its centre is
    // a point to press.
    box->Style().SetHeight(50);
    frames.Run(2);
  }
  // Counts 60 frames to a second, so 0.5 runs 30 frames. The finger stays down, and the caller has
  // to release it.
  void Hold(double seconds) {
    input.FingerDown(0, At(box->WorldBound().Center()));
    frames.Run(static_cast<int>(seconds * 60));
  }
  // Empties the log as it reads it, so an expectation sees just what happened since the last one.
  std::string TakeLog() { return std::exchange(log, ""); }
  std::function<void()> Log(std::string text) {
    return [this, text = std::move(text)] { log += text; };
  }

  Ref<VisualElement> box = Add<VisualElement>();
  std::string log;
};

}  // namespace

TEST_F(Presses, TheLastBindingHolds) {
  std::vector<std::string> lines;
  auto listening = Engine::ListenToLog([&](Engine::LogKind, std::string_view line) { lines.emplace_back(line); });
  BindPress(*box, Log("a"));
  Tap(*box);
  EXPECT_EQ(TakeLog(), "a");
  BindPress(*box, [this] {
    log += "b";
    // The callback replaces itself while it is being called. The tap under way still logs b, and
    // the next one logs c.
    BindPress(*box, Log("c"));  // while it runs
  });
  Tap(*box);
  Tap(*box);
  EXPECT_EQ(TakeLog(), "bc");
  BindPress(*box, nullptr);
  Tap(*box);
  EXPECT_EQ(TakeLog(), "");
  EXPECT_EQ(lines[0], fmt::format("UIPress: VisualElement index={}", root.IndexOf(box.get())));
}

TEST_F(Presses, AreWhereTheFingerIsWhileTheWindowChanges) {
  BindPress(*box, Log("a"));
  // Taken before the window shrinks. The finger's y counts from the bottom edge, hence 500 -
  // place.y with the new height. No frame runs between the resize and the touch, so the touch has
  // to be converted with the new size already.
  const Vector2 place = box->WorldBound().Center();
  window.Resize({390, 500});
  input.FingerDown(0, {place.x, 500 - place.y});
  frames.Run();
  input.FingerUp(0, {place.x, 500 - place.y});
  frames.Run(2);
  EXPECT_EQ(TakeLog(), "a");
}

TEST_F(Presses, TwoAtOnceMayCountAsOne) {
  BindPress(*box, OnceForTwoClicks(Log("play ")));
  Tap(*box);
  Tap(*box);
  EXPECT_EQ(TakeLog(), "play ");
  frames.Run(1, 0.5);
  // Three taps with steps of 0.25 between them still give a single call, as the two immediate ones
  // did above.
  for (int i = 0; i < 3; ++i) {
    Tap(*box);
    frames.Run(1, 0.25);
  }
  EXPECT_EQ(TakeLog(), "play ");
}

TEST_F(Presses, LongOnesAreAnotherThing) {
  BindPress(*box, Log("short "), {.onLongPress = Log("long ")});
  // Logs how the press ended: "no " for a short tap, which cancels the long press, and "yes " for
  // one held long enough. The first expectation shows that this arrives before the short press is
  // called.
  RegisterLongPressCallback(*box, [this](LongPressEndedEvent& event) { log += event.Cancelled ? "no " : "yes "; });
  Tap(*box);
  EXPECT_EQ(TakeLog(), "no short ");
  Hold(0.5);
  Release(box->WorldBound().Center());
  // The bound callback fires and the release then confirms it. The short press isn't called after
  // a long one.
  EXPECT_EQ(TakeLog(), "long yes ");
  // Binding again without onLongPress drops "long ", while the separately registered callback goes
  // on reporting. A long hold doesn't call the new short press either.
  BindPress(*box, Log("other "));  // what was registered stays
  Tap(*box);
  EXPECT_EQ(TakeLog(), "no other ");
  Hold(0.5);
  Release(box->WorldBound().Center());
  EXPECT_EQ(TakeLog(), "yes ");
}

TEST_F(Presses, TheMouseTellsAndHasAButtonForLongOnes) {
  BindPress(*box, Log("short "), {.onLongPress = Log("long ")});
  const auto field = Add<UITextField>();
  // Moves the mouse over the element and lets two frames take note of it before the shape is
  // handed to the window, where it can be read.
  auto shapeOver = [&](const VisualElement& element) {
    input.Push(Engine::PointerInput{.kind = Engine::PointerInput::Move, .position = At(element.WorldBound().Center())});
    frames.Run(2);
    Engine::ShowPointerShape(*panel, window);
    return window.pointerShape;
  };
  EXPECT_EQ(shapeOver(*field), Engine::PointerShape::Text);
  EXPECT_EQ(shapeOver(*box), Engine::PointerShape::Hand);
  const int left = 0, right = 1, middle = 2;
  // Down and up are one frame apart, far too short for holding. A "long " from the right button
  // therefore comes from the button itself.
  auto click = [&](int button) {
    for (auto kind : {Engine::PointerInput::Down, Engine::PointerInput::Up}) {
      input.Push(Engine::PointerInput{.kind = kind, .position = At(box->WorldBound().Center()), .button = button});
      frames.Run();
    }
    return TakeLog();
  };
  EXPECT_EQ(click(right), "long ");
  EXPECT_EQ(click(left), "short ");
  EXPECT_EQ(click(middle), "");
  EXPECT_EQ(click(left), "short ");
  BindPress(*box, Log("short "), {.onLongPress = Log("sure "), .longPressDuration = 2});
  // With a longPressDuration of 2 the right button no longer stands in for holding.
  EXPECT_EQ(click(right), "");
  box->SetEnabled(false);
  EXPECT_EQ(shapeOver(*box), Engine::PointerShape::Arrow);
}

TEST(Elements, HaveOneClassOfAKind) {
  auto element = Make<VisualElement>();
  auto classes = [&] {
    auto all = element->GetClasses();
    return std::vector<std::string>(all.begin(), all.end());
  };
  SetRarityClass(*element, fbs::item::ItemRarity::Common);
  SetRarityClass(*element, fbs::item::ItemRarity::Epic);
  SetEnumClass(*element, "PressEffect", PressEffect::Press);
  SetEnumClass(*element, "PressEffect", PressEffect::Highlight);
  // The second value of a kind replaces the first, while classes of another kind stay: Epic ousts
  // Common, and Highlight ousts Press.
  EXPECT_EQ(classes(), (std::vector<std::string>{"rarity-epic", "PressEffect-Highlight"}));
}

TEST_F(Widgets, PlacesAreComparedByArea) {
  auto box = Add<VisualElement>();
  box->Style().SetWidth(100);
  box->Style().SetHeight(100);
  frames.Run(2);
  // Without a share given, the whole box has to lie inside: 99 of its 100 units of height aren't
  // enough. With 0.5 the overlap of 50 by 100 is exactly half of the area and counts. The
  // rectangle that ends at the corner 0, 0 shares no area.
  EXPECT_TRUE(IntersectsWith(*box, {0, 0, 100, 100}));
  EXPECT_FALSE(IntersectsWith(*box, {0, 0, 100, 99}));
  EXPECT_TRUE(IntersectsWith(*box, {50, 0, 100, 100}, 0.5f));
  EXPECT_FALSE(IntersectsWith(*box, {-50, -50, 50, 50}, 0.01f));
  // The overlap would be 100 - 200 = -100 on both sides, and their product of 10,000 would pass
  // for the whole box.
  EXPECT_FALSE(IntersectsWith(*box, {200, 200, 50, 50}, 0.01f));  // two negative sides make no area
  // The anchor is a share of the size: 1 * 100 across and 0.5 * 100 down.
  EXPECT_EQ(GetAnchoredPosition(*box, nullptr, {1, 0.5f}), (Vector2{100, 50}));
}

TEST_F(Widgets, TouchesFocusTextFieldsAlone) {
  InstallKeyboardFocus(*panel);
  auto field = Add<UITextField>();
  auto button = Add<UIButton>(std::string("press"));
  auto ground = Add<VisualElement>();
  ground->Style().SetHeight(50);
  frames.Run(2);
  Tap(*field);
  EXPECT_TRUE(field->HasFocus());
  // Touching plain ground leaves the field its focus. Touching a button takes it away without
  // giving it to the button.
  Tap(*ground);
  EXPECT_TRUE(field->HasFocus());
  Tap(*button);
  EXPECT_FALSE(field->HasFocus() || button->HasFocus());
}

TEST_F(Widgets, KeysReachAndPressWhateverDoesSomething) {
  InstallKeyboardFocus(*panel);
  auto addLine = [this](std::function<void()> onPress, PressEffect effect) {
    auto line = Add<VisualElement>();
    line->Style().SetHeight(50);
    BindPress(*line, std::move(onPress), {.effect = effect});
    return line;
  };
  int presses = 0;
  auto field = Add<UITextField>();
  // Tab passes over this line because its effect is NONE: from the field it goes straight to the
  // next one.
  addLine([] {}, PressEffect::NONE);  // keeps touches from what lies behind
  auto line = addLine([&] { ++presses; }, PressEffect::Press);
  auto shown = Make<UIButton>(std::string("claim"));
  shown->Style().SetWidth(100);
  // As it ignores picking, the button inside is no stop of its own for Tab. The line around it
  // takes the focus and the press.
  shown->SetPicking(Engine::PickingMode::Ignore);  // the line is pressed
  line->Add(shown);
  auto next = addLine([] {}, PressEffect::Press);
  auto ground = Add<VisualElement>();
  ground->Style().SetHeight(50);
  frames.Run(2);
  Press(Engine::Key::Tab);
  EXPECT_TRUE(field->HasFocus());
  Press(Engine::Key::Tab);
  EXPECT_TRUE(line->HasFocus());
  Press(Engine::Key::Enter);
  EXPECT_EQ(presses, 1);
  Tap(*ground);
  EXPECT_FALSE(line->HasFocus());

  // The tap on the ground has cleared the focus, so two Tabs lead through the field to the line
  // again.
  Press(Engine::Key::Tab);
  Press(Engine::Key::Tab);
  EXPECT_TRUE(line->HasFocus());
  line->SetDisplay(false);
  frames.Run(2);
  Press(Engine::Key::Enter);
  EXPECT_EQ(presses, 1);  // nobody presses what isn't seen
  Press(Engine::Key::Tab);
  EXPECT_TRUE(next->HasFocus());  // they go on from where it was

  line->SetDisplay(true);
  frames.Run(2);
  // The next line is the last stop, so Tab wraps round to the field.
  Press(Engine::Key::Tab);
  EXPECT_TRUE(field->HasFocus());
  Press(Engine::Key::Tab);
  // The line has just received the focus from Tab. Disabling it must not lose the place in the
  // order, so the following Tab goes to its successor and not back to the start.
  line->SetEnabled(false);  // as while it waits for an answer
  Press(Engine::Key::Tab);
  EXPECT_TRUE(next->HasFocus());
  line->SetEnabled(true);
  Press(Engine::Key::Tab);
  EXPECT_TRUE(field->HasFocus());
  Tap(*line);
  EXPECT_EQ(presses, 2);
  EXPECT_TRUE(field->HasFocus());  // for touches it never had any
}

TEST_F(Widgets, KeysPressOnceAndNothingThatIsCovered) {
  InstallKeyboardFocus(*panel);
  int presses = 0;
  auto button = Add<UIButton>(std::string("open"));
  auto cover = Make<VisualElement>();
  cover->Style().SetPosition(Engine::Position::Absolute);
  cover->Style().SetWidth(390);
  cover->Style().SetHeight(844);
  // The second press puts the cover over the button, so the keys pressed after it must not raise
  // the count to 3.
  BindPress(*button, [&] {
    if (++presses == 2) root.Add(cover);
  });
  Press(Engine::Key::Tab);
  Press(Engine::Key::Space);
  // Space is still down from the press before, and a repeated key doesn't press again.
  input.Push(Engine::KeyInput{.key = Engine::Key::Space, .repeated = true});  // held down
  frames.Run();
  EXPECT_EQ(presses, 1);
  Press(Engine::Key::Enter);
  frames.Run(2);
  Press(Engine::Key::Enter);
  Press(Engine::Key::Tab);
  EXPECT_EQ(presses, 2);
  EXPECT_FALSE(panel->Focus().FocusedElement());  // whatever has come may take the keyboard
  cover->RemoveFromHierarchy();
  // The focus returns by itself, some frames after the cover has gone.
  EXPECT_TRUE(frames.RunUntil([&] { return button->HasFocus(); }));
  root.Add(cover);
  auto answer = Make<UIButton>(std::string("answer"));
  cover->Add(answer);
  // Here the focus moves to the answer before a frame could notice the cover. The button must be
  // remembered all the same and get the focus back.
  answer->Focus();  // what asks at once has the keys before the next frame
  frames.Run(2);
  cover->RemoveFromHierarchy();
  EXPECT_TRUE(frames.RunUntil([&] { return button->HasFocus(); }));
}

TEST_F(Widgets, WhatGoesByItselfComesBackWithoutTheKeys) {
  InstallKeyboardFocus(*panel);
  const auto send = Add<UIButton>(std::string("send"));  // there is one as long as something is written
  Press(Engine::Key::Tab);
  EXPECT_TRUE(send->HasFocus());
  // Hidden for three frames and then shown again. Unlike a button that was covered for a while,
  // one that was itself hidden doesn't get the focus back.
  for (bool isShown : {false, true}) {
    send->SetDisplay(isShown);
    frames.Run(3);
  }
  EXPECT_FALSE(panel->Focus().FocusedElement());
}

TEST_F(Widgets, KeysGoOnWhereSomethingHadOpened) {
  InstallKeyboardFocus(*panel);
  auto before = Add<UIButton>(std::string("before"));
  auto opener = Add<UIButton>(std::string("open"));
  auto opened = Add<UIButton>(std::string("opened"));
  auto after = Add<UIButton>(std::string("after"));
  opened->SetDisplay(false);
  // The opener gives up the focus itself. The next Tab still starts from its place and so reaches
  // what has opened right behind it.
  BindPress(*opener, [&] {
    panel->Blur();
    opened->SetDisplay(true);
  });
  Press(Engine::Key::Tab);
  Press(Engine::Key::Tab);
  Press(Engine::Key::Enter);
  frames.Run(2);
  Press(Engine::Key::Tab);
  EXPECT_TRUE(opened->HasFocus());
  // Hiding the focused button keeps its place too: the next Tab goes on to the one after it and
  // doesn't start over.
  opened->SetDisplay(false);
  frames.Run(2);
  Press(Engine::Key::Tab);
  EXPECT_TRUE(after->HasFocus());

  // Lays something over the given area, expects the focus to be gone, then takes it away and
  // expects the focus back on the last button. It has to be removed again, or the second call
  // would start without a focus.
  auto cover = [&](const Rect& place) {
    auto cover = Make<VisualElement>();
    cover->Style().SetPosition(Engine::Position::Absolute);
    cover->Style().SetTop(place.y);
    cover->Style().SetWidth(place.width);
    cover->Style().SetHeight(place.height);
    root.Add(cover);
    frames.Run(2);
    EXPECT_FALSE(panel->Focus().FocusedElement());
    cover->RemoveFromHierarchy();
    frames.Run(2);
    EXPECT_TRUE(after->HasFocus());
  };
  cover({0, 0, 390, 844});
  cover(after->WorldBound());  // as a notice that passes
}

TEST_F(Widgets, KeysReachWhatLiesUnderTheEndOfItsList) {
  InstallKeyboardFocus(*panel);
  auto list = Add<UIScrollView>();
  list->Style().SetHeight(400);
  std::vector<Ref<VisualElement>> lines;
  for (int i = 0; i < 8; ++i) {
    auto& line = lines.emplace_back(Make<VisualElement>());
    line->Style().SetHeight(80);
    BindPress(*line, [] {});
    list->Add(line);
  }
  // Lets the last line scroll clear of what covers 250 to 400. The content is 8 * 80 + 150 = 790
  // high, so it scrolls by up to 390, which brings the last centre from 600 to 210. Without the
  // space it would stop at 640 - 400 = 240 and leave that centre at 360, under the cover.
  auto space = Make<VisualElement>();
  space->Style().SetHeight(150);
  list->Add(space);
  auto over = Add<VisualElement>();  // as the button below a page
  over->Style().SetPosition(Engine::Position::Absolute);
  over->Style().SetTop(250);
  over->Style().SetWidth(390);
  over->Style().SetHeight(150);
  frames.Run(2);
  for (auto& line : lines) {
    Press(Engine::Key::Tab);
    // Gives the list time to scroll to the focused line before its place is checked.
    frames.Run(40);
    EXPECT_TRUE(line->HasFocus());
    EXPECT_LE(line->WorldBound().Center().y, 250);
  }
}

TEST_F(Widgets, ListsTurnToThePageThatTheKeysReach) {
  InstallKeyboardFocus(*panel);
  auto list = Add<UIScrollView>(ScrollViewMode::Horizontal);
  list->IsPagingEnabled = true;
  // Two buttons of 180 take 360, which is the width of 390 less this offset.
  list->PageEndOffset = 30;
  auto columns = Make<VisualElement>();  // two on each page
  columns->Style().SetFlexDirection(Engine::FlexDirection::Row);
  std::vector<Ref<UIButton>> buttons;
  for (int i = 0; i < 4; ++i) {
    columns->Add(buttons.emplace_back(Make<UIButton>(std::string("enter"))));
    buttons.back()->Style().SetWidth(180);
    // The four buttons need 720, more than the width, and would otherwise be squeezed together
    // instead of making a second page.
    buttons.back()->Style().SetFlexShrink(0);
  }
  list->Add(columns);
  frames.Run(2);
  for (auto& button : buttons) {
    Press(Engine::Key::Tab);
    frames.Run(60);
    EXPECT_TRUE(button->HasFocus());
    EXPECT_GE(button->WorldBound().x, 0);
    EXPECT_LE(button->WorldBound().Max().x, 390);
  }
}

TEST_F(Widgets, HintsAndPromptsAreInTheUsersWords) {
  EXPECT_EQ(EventConstants::StyleHints()[2].SeeMoreLink, "https://www.vaziza.example/events/style-faq");
  EXPECT_TRUE(EventConstants::ExcludedStylePickerItems().empty());
  // The reward's name becomes the lower title, and its description isn't shown here.
  const auto reward = EventRewardAnimationConfiguration::Event({{"Hat", "A hat", true}}, 3, "Goal");
  EXPECT_EQ(reward.TopTitle, "Goal reached");
  EXPECT_EQ(reward.BottomTitle, "Hat");
  EXPECT_FALSE(reward.BottomDescription);
  EXPECT_TRUE(ClosetPrompt::ForOOTD("sun").Message.contains("><b>#sun</b></color>"));
}

// --- Dark and light

TEST_F(Widgets, TheAppearanceIsTheUsersOrTheSystems) {
  struct Phone : Device {
    // Holds a reference, so the test can change the system's setting after the device has been
    // handed over.
    explicit Phone(bool& isDark) : isDark(isDark) {}
    bool IsDarkModeEnabled() override { return isDark; }
    bool& isDark;
  };
  bool isDark = false;
  Device::SetCurrent(std::make_unique<Phone>(isDark));
  std::string changes;
  auto listening = Signal::AddListener<Signals::AppearanceChanged>(
      [&](auto& signal) { changes += signal.IsDark ? "d" : "l"; });
  auto screen = Add<VisualElement>();
  Settings::Appearance.Set(Appearance::System);
  AppearanceManager::Load(screen);
  EXPECT_TRUE(screen->ClassListContains("lightmode"));
  EXPECT_EQ(Granite::Eel(), Color::White());
  // Coming back to the program reads the system's setting again. Nothing is signalled as long as
  // the result is the same.
  Signal::Dispatch(Signals::AppFocusChanged{true});
  EXPECT_EQ(changes, "");
  isDark = true;
  Signal::Dispatch(Signals::AppFocusChanged{true});
  EXPECT_EQ(changes, "d");
  EXPECT_TRUE(screen->ClassListContains("darkmode") && !screen->ClassListContains("lightmode"));
  EXPECT_EQ(Granite::Eel(), DarkGranite::Eel);
  // The system is dark already, so choosing Dark changes the setting but not the look, and no
  // signal follows.
  AppearanceManager::SetAppearance(Appearance::Dark);
  EXPECT_EQ(changes, "d");
  AppearanceManager::SetAppearance(Appearance::Light);
  EXPECT_EQ(changes, "dl");
  EXPECT_EQ(Settings::Appearance.Get(), Appearance::Light);

  // In light mode the tag's colour EFEDFF becomes 060607, with or without a trailing FF for
  // opacity. The match is case-sensitive, so efedff stays. Short tags are written out as color=
  // even where the colour is kept, as with 123456. In dark mode the text comes back unchanged.
  EXPECT_EQ(LightMode::FixColorTags("<#EFEDFF>a<color=#EFEDFFFF>b<#efedff>c<#123456>"),
            "<color=#060607>a<color=#060607>b<color=#efedff>c<color=#123456>");
  AppearanceManager::SetAppearance(Appearance::Dark);
  EXPECT_EQ(LightMode::FixColorTags("<#EFEDFF>"), "<#EFEDFF>");
  AppearanceManager::SetAppearance(Appearance::Light);
  // The device refers to the local isDark and has to go before that does.
  Device::SetCurrent(nullptr);
}

// --- Small widgets

TEST_F(Widgets, ProgressCountsUpToItsNewValue) {
  auto progress = UIView::Instantiate<UILabeledProgress>();
  root.Add(progress);
  frames.Run(2);
  auto text = [&] { return progress->Q<UILabel>("_progressLabel")->Text(); };
  auto fill = progress->Q("_progressFill");
  progress->SetProgress(3, 10, true);
  // An animated change starts one below the new value, and the text reaches 3 while the frames
  // run.
  EXPECT_EQ(text(), "2/10");
  frames.Run(40);
  EXPECT_EQ(text(), "3/10");
  EXPECT_NEAR(fill->Style().Width().Value().Value(), 30, 0.001f);
  // A maximum of zero gives an empty bar instead of a division by zero.
  progress->SetProgress(1, 0);
  EXPECT_EQ(fill->Style().Width().Value().Value(), 0);
  // Disposed while this animation has just begun, which has to go through without a frame in
  // between.
  progress->SetProgress(4, 10, true);
  progress->Dispose();
}

TEST_F(Widgets, AmountsThatNobodyKnowsAreDashes) {
  auto price = Add<UICurrency>();
  price->SetCurrency({.Amount = 1234567});
  EXPECT_EQ(price->Q<UILabel>()->Text(), "1,234,567");
  // A negative amount stands for an unknown one: it shows dashes and also gets the disabled look.
  price->SetAmount(-1);
  EXPECT_EQ(price->Q<UILabel>()->Text(), "--");
  EXPECT_TRUE(price->ClassListContains("currency__disabled"));
}

TEST_F(Widgets, TheLogoMovesWhileItIsSeen) {
  auto logo = Make<UIRefreshIndicator>();
  logo->Style().SetHeight(20);
  root.Add(logo);
  auto letter = logo->Q({}, "refresh-indicator__logo-part-3");
  // Returns the smallest vertical offset seen in that many frames. Up is negative, so about -6 is
  // the top of the jump, and 0 means that the letter never rose.
  auto highest = [&](int count) {
    float least = 0;
    for (int i = 0; i < count; ++i) {
      frames.Run();
      least = std::min(least, letter->ResolvedStyle().Translate().y);
    }
    return least;
  };
  EXPECT_NEAR(highest(100), -6, 0.2f);
  logo->SetRefreshing(false);
  EXPECT_EQ(highest(100), 0);
  logo->SetRefreshing(true);
  EXPECT_NEAR(highest(100), -6, 0.2f);
  logo->Style().SetHeight(0);
  frames.Run(2);
  // Puts the letter back by hand, as it may have stopped in mid-air. If it then stays at 0,
  // nothing moves it while the logo has no height.
  letter->Style().SetTranslate(Engine::Translate());
  EXPECT_EQ(highest(100), 0);
}

// --- Advertisements

namespace {

struct AdCell : VisualElement, ITrackableCell {
  Ref<const Vaziza::AdMetadata> AdMetadata() const override { return ad; }
  void OnAdViewed(const Ref<const Vaziza::AdMetadata>&) override { ++views; }
  // Shares ownership of a dummy int but points at views, which gives a non-null address of its own
  // for the tracker to hold. There is no AdMetadata behind it, so nothing may read through it.
  Ref<const Vaziza::AdMetadata> ad{std::make_shared<int>(), reinterpret_cast<const Vaziza::AdMetadata*>(&views)};
  int views = 0;
};

}  // namespace

TEST_F(Widgets, AdsCountOnceHalfOfThemWasSeenForASecond) {
  auto list = Add<UICollection>(nullptr);
  list->Style().SetHeight(100);
  auto cell = Make<AdCell>();
  cell->Style().SetPosition(Engine::Position::Absolute);
  cell->Style().SetWidth(100);
  cell->Style().SetHeight(100);
  // Leaves 49 of the cell's 100 units inside the list, just under half, so even 90 frames count
  // nothing.
  cell->Style().SetTop(51);
  list->Add(cell);
  frames.Run(2);
  auto tracker = std::make_unique<AdsTracker>(*list);
  // The frame applies the new position before the tracker is told to look again.
  auto moveTo = [&](float top) {
    cell->Style().SetTop(top);
    frames.Run();
    tracker->NotifyUpdatesPerformed();
  };
  tracker->OnCellDisplay(*cell);
  frames.Run(90);
  EXPECT_EQ(cell->views, 0);
  // Exactly half is enough to start the time. Moving to 60 leaves 40 visible and breaks it off, so
  // the 40 frames before and the 40 after don't add up to a second.
  moveTo(50);
  frames.Run(40);
  moveTo(60);
  moveTo(0);
  frames.Run(40);
  EXPECT_EQ(cell->views, 0);
  // However long the cell stays, this counts as one view. It has to go out of sight and return to
  // be counted again.
  frames.Run(300);
  EXPECT_EQ(cell->views, 1);
  moveTo(90);
  moveTo(0);
  frames.Run(70);
  EXPECT_EQ(cell->views, 2);
  moveTo(90);
  moveTo(0);
  // The tracker goes before the second is over, and the view it was timing must not be counted
  // later.
  tracker.reset();
  frames.Run(70);
  EXPECT_EQ(cell->views, 2);
}

// --- Elements on things in a scene

TEST(WorldDocuments, KeepTheirElementsWhileTheyAreNotShown) {
  AsyncFrames frames;
  Engine::ManualWindow window{{8, 8}};
  Engine::GraphicsDevice device{window};
  Engine::Scene scene("scene", frames.loop);
  auto& card = scene.Root().AddChild("card");
  auto& document = card.Add<UIWorldDocumentInternal>(Vector2Int{32, 16});
  EXPECT_EQ(document.Root(), nullptr);  // there is nothing to show it on
  auto& renderer = card.Add<Engine::MeshRenderer>();
  document.SetClearColor(false);
  // Needs the renderer added above. Root() makes the tree when there is none, whereas HasRoot()
  // merely asks.
  auto root = document.Root();
  ASSERT_TRUE(root);
  EXPECT_FALSE(root->GetPanel()->Settings()->clearColor);
  renderer.SetMaterial(nullptr);
  auto material = std::make_shared<Engine::Material>("Sprite");
  document.SetNewMaterial(material);
  // The document hands its texture to the new material, in the size given at the start.
  EXPECT_EQ(material->MainTexture()->Size(), (Vector2Int{32, 16}));

  auto face = Make<UIView>();
  UIView::BindHierarchy(face.get());
  root->Add(face);
  root->AddToClassList("darkmode");
  // No frames run in this test, so the layout is brought up to date by hand before visibility is
  // checked.
  root->GetPanel()->ValidateLayout();
  EXPECT_TRUE(face->IsDisplayed());
  // Deactivating the card drops the root and hides the view. Once the card is active, the next
  // root receives the same children and style classes.
  card.SetActive(false);
  EXPECT_FALSE(document.HasRoot());
  EXPECT_FALSE(face->IsDisplayed());
  card.SetActive(true);
  document.Root()->GetPanel()->ValidateLayout();
  EXPECT_TRUE(face->IsDisplayed());
  EXPECT_TRUE(document.Root()->ClassListContains("darkmode"));
  // Reuse forgets the contents for good: the root made afterwards has neither children nor
  // classes.
  document.PrepareForReuse();
  EXPECT_FALSE(document.HasRoot());
  EXPECT_EQ(document.Root()->ChildCount(), 0);
  EXPECT_FALSE(document.Root()->ClassListContains("darkmode"));
}

}  // namespace Vaziza::UI
