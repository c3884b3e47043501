/*
 * Opens popups, sheets, alerts, modals, popovers and pages with drawers on a test panel, moves a
 * finger or presses the back key, and checks what stays open and which callbacks ran in which
 * order. PopupTest adds sized content, a config that writes its callbacks to a log, and a clock
 * counted in frames to TouchTest. A test opens something, runs frames until it has arrived, acts,
 * runs frames again and takes the log. Positions are for a panel of 390 by 844, so a sheet at rest
 * has its lower edge at 844.
 */
#include "device/Screen.h"
#include "ui/TouchTest.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIAlert.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/popups/UIEventPopup.h"
#include "ui/popups/UIModal.h"
#include "ui/popups/UIPopover.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

namespace {

// Gives the lower edge in world coordinates. Sheets are checked by it because it tells their state
// whatever their height: 844 at rest, 944 when pulled down by 100.
float BottomOf(const Engine::VisualElement& element) {
  const Rect bound = element.WorldBound();
  return bound.y + bound.height;
}

// Has a list, and tells where the drawer around it is; or has a drawer of its own.
struct DrawerPage : UIView {
  ELEMENT(DrawerPage)

 public:
  void OnDisplayBegin() override {
    UIView::OnDisplayBegin();
    // The list and the drawer are read at this moment, so a test must set them before the page is
    // displayed. The connection ends when the page is hidden, and after that translations gets no
    // more entries.
    WhileDisplayed(UseDrawer(*this, {.ScrollView = list,
                                     .OnMoved = [this](float translation) { translations.push_back(translation); },
                                     .OwnDrawer = drawer}));
  }
  Ref<UIScrollView> list;
  Ref<UIBottomDrawer> drawer;
  std::vector<float> translations;
};
ELEMENT_CLASS(DrawerPage, UIView)

struct PartOfEvent : UIView, IEventPopup {
  ELEMENT(PartOfEvent)

 public:
  // Lets a test refuse the back key first and allow it later by setting isDone, without opening
  // the event anew.
  bool CanDismiss() const override { return isDone; }
  bool isDone = false;
};
ELEMENT_CLASS(PartOfEvent, UIView)

class PopupTest : public TouchTest {
 protected:
  // The base class is built first, so panel exists here. Each test has a fixture of its own and so
  // starts with Screen set to the tree of its own panel.
  PopupTest() { Screen::SetRoot(panel->VisualTree()); }

  // Makes an element of a fixed size and binds its hierarchy by hand. The tests compute where to
  // tap from these sizes: content 400 high in a sheet at rest covers 444 to 844.
  template <class T = UIView>
  Ref<T> MakeContent(Vector2 size = {200, 100}) {
    auto content = Engine::Make<T>();
    content->Style().SetWidth(size.x);
    content->Style().SetHeight(size.y);
    // Otherwise a flex parent with room to spare may stretch the content, and the places computed
    // from its size would be wrong.
    content->Style().SetFlexGrow(0);
    UIView::BindHierarchy(content.get());
    return content;
  }
  // Replaces the animation and three callbacks of the given config and leaves the rest, such as
  // ShouldClose, as it was. The lambdas hold this, so the config must not be used after the
  // fixture has gone.
  PopupOpenConfig Logging(PopupOpenConfig config = {}) {
    config.Animation = UIPopup::Animation::SlideInBottom;
    config.OnDidOpen = [this](UIPopup&) { log += "opened "; };
    config.OnWillClose = [this](UIPopup&) { log += "closing "; };
    config.OnClosed = [this] { log += "closed "; };
    return config;
  }
  // Counts 60 frames to the second and drops fractions of a frame: 0.25 seconds are 15 frames.
  void Run(double seconds) { frames.Run(static_cast<int>(seconds * 60)); }
  // Empties the log as it returns it, so each check sees just what was logged since the last one.
  // A callback that runs twice shows up as a repeated word.
  std::string TakeLog() { return std::exchange(log, ""); }

  std::string log;
};

}  // namespace

// Follows one popup through its whole life. Opening reports nothing until the slide is over, and
// closing reports twice: at once when it begins, and again when the content is gone.
TEST_F(PopupTest, ComesAndGoes) {
  auto content = MakeContent();
  auto popup = UIPopup::Open(content, Logging());
  EXPECT_EQ(TakeLog(), "");
  Run(0.5);
  EXPECT_EQ(TakeLog(), "opened ");
  EXPECT_TRUE(popup->IsFullScreen());
  popup->Close(true);
  EXPECT_EQ(TakeLog(), "closing ");
  popup->Close(true);  // once is enough
  popup->Close(true, true);
  popup->Close(true, true);
  // Six frames are too few for the slide out, so the content must still be in the panel although
  // Close was called several times meanwhile.
  Run(0.1);
  EXPECT_TRUE(content->GetPanel());
  Run(0.5);
  // The popup is closed by now, but the reference still holds the object. This late call must not
  // add a second "closed " to the log.
  popup->Close(false, true);
  EXPECT_EQ(TakeLog(), "closed ");
  EXPECT_TRUE(content->IsDisposed());
}

// Closes a popup that is still sliding in. Two frames later it must be lower than it was but still
// above 844, so it turns round where it is and does not jump to either end. It never arrived, so
// "opened " is missing from the log.
TEST_F(PopupTest, TurnsBackOnItsWay) {
  auto content = MakeContent();
  auto popup = UIPopup::Open(content, Logging());
  Run(0.1);
  const float place = content->WorldBound().y;
  popup->Close(true);
  frames.Run(2);
  EXPECT_GT(content->WorldBound().y, place);
  EXPECT_LT(content->WorldBound().y, 844);
  Run(0.5);
  EXPECT_EQ(TakeLog(), "closing closed ");
}

// Keeps the delegate that ShouldClose receives and answers it later, as a question to the user
// would. A no leaves the popup open, a later yes through the same delegate still closes it, and
// further answers change nothing.
TEST_F(PopupTest, ClosesByATapBesideItsContentIfItMay) {
  UIPopup::CloseDelegate answer;
  auto config = Logging({.ShouldClose = [&](UIPopup::CloseDelegate close) { answer = std::move(close); }});
  auto content = MakeContent();
  UIPopup::Open(content, config);
  Run(0.5);
  Tap(*content);
  EXPECT_FALSE(answer);
  Tap({10, 10});
  ASSERT_TRUE(answer);
  answer(false);
  Run(0.5);
  EXPECT_EQ(TakeLog(), "opened ");
  answer(true);
  answer(true);
  Run(0.5);
  EXPECT_EQ(TakeLog(), "closing closed ");
  answer(true);  // there is nothing left to close
}

// The field has the focus before the popup comes, so its editor is already there. The tap must
// reach the content and not the editor.
TEST_F(PopupTest, LiesOverATextThatIsEdited) {
  auto field = Engine::Make<UITextField>();
  field->Style().Overlay();
  panel->VisualTree()->Add(field);
  frames.Run(2);
  field->Focus();
  auto content = MakeContent();
  int taps = 0;
  content->RegisterCallback<Engine::PointerDownEvent>([&](auto&) { ++taps; }).Keep();
  auto popup = UIPopup::Open(content, {});
  Run(0.5);
  Tap(*content);
  EXPECT_EQ(taps, 1);
}

// Each kind of dialog must take the focus as it opens, and must keep the editor hidden even if the
// field gets the focus back behind it. Once the dialog is disposed, the editor shows again.
TEST_F(PopupTest, DialogsOfWideScreensTakeTheKeysFromAField) {
  auto field = Add<UITextField>();
  const std::function<void()> dialogs[] = {[&] { UIAlert::Open(MakeContent(), root, {}); },
                                           [&] { UIPopover::Open(MakeContent(), root, nullptr); },
                                           [&] { UIModal::Open(MakeContent(), root, {}); }};
  for (auto& open : dialogs) {
    field->Focus();
    frames.Run(2);
    open();
    EXPECT_FALSE(field->HasFocus());
    field->Focus();  // something goes on behind it
    frames.Run(2);
    // Relies on the editor being the last child of the visual tree. Anything added there after it
    // would be checked in its stead.
    const auto editor = panel->VisualTree()->Children().back();
    EXPECT_FALSE(editor->IsDisplayed());
    UIView::DisposeElement(*TopmostDialog(root));
    frames.Run(2);
    EXPECT_TRUE(editor->IsDisplayed());
    field->Blur();
  }
}

TEST_F(PopupTest, GoesWithTheBackKeyUnlessItsContentHasUseForThat) {
  auto content = MakeContent();
  bool isNeeded = true;
  // Returns true the first time, which uses up the key press, and false from then on, which passes
  // it to the popup.
  content->RegisterBackCallback([&] { return std::exchange(isNeeded, false); });
  auto popup = UIPopup::Open(content, {.CloseOnBackgroundClick = true});
  Run(0.5);
  auto question = UIPopup::Open(MakeContent(), {.CloseOnBackgroundClick = false});
  Run(0.5);
  EXPECT_TRUE(BackPressDispatcher::Press());
  Run(0.5);
  EXPECT_FALSE(question->IsDisposed());  // it wants an answer
  question->Close(false, true);
  // The first press is used up by the content and the popup stays; the second one closes it. With
  // nothing left to go back from, the press after the loop must return false.
  for (bool isDisposed : {false, true}) {
    EXPECT_TRUE(BackPressDispatcher::Press());
    Run(0.5);
    EXPECT_EQ(popup->IsDisposed(), isDisposed);
  }
  EXPECT_FALSE(BackPressDispatcher::Press());
}

// The key belongs to what lies on top, not to what was opened last. The sheet comes later, but its
// parent was inserted at index 0, below the error. The error uses up the first press without
// closing, and the sheet gets its turn once the error is gone.
TEST_F(PopupTest, ThatLiesBelowAnErrorStaysWhileThatIsRead) {
  auto pages = Engine::Make<Engine::VisualElement>();
  root.Insert(0, pages);
  auto error = UIPopup::Open(MakeContent(), {.CloseOnBackgroundClick = false});
  auto sheet = UIPopup::Open(MakeContent(), {.CloseOnBackgroundClick = true, .ParentView = pages});  // later, but below
  Run(0.5);
  EXPECT_TRUE(BackPressDispatcher::Press());
  Run(0.5);
  EXPECT_FALSE(sheet->IsDisposed());
  error->Close(false, true);
  EXPECT_TRUE(BackPressDispatcher::Press());
  Run(0.5);
  EXPECT_TRUE(sheet->IsDisposed());
}

TEST_F(PopupTest, GoesBeforeThePageBelowAlsoAfterBothWereHidden) {
  auto page = MakeContent();
  page->RegisterBackCallback([&] { return log += "page ", true; });
  root.Insert(0, page);
  Run(0.1);
  auto sheet = UIPopup::Open(MakeContent(), {.CloseOnBackgroundClick = true});
  Run(0.5);
  // Hides both, then shows both again, the page before the sheet. The sheet must still come first
  // for the back key, so the page's callback may not write to the log.
  for (bool isShown : {false, true}) {
    page->SetDisplay(isShown);
    sheet->SetDisplay(isShown);
    Run(0.1);
  }
  EXPECT_TRUE(BackPressDispatcher::Press());
  Run(0.5);
  EXPECT_TRUE(sheet->IsDisposed());
  EXPECT_EQ(TakeLog(), "");
}

// The page registers its callback while it stands in the root and is moved into a popup
// afterwards. It must come before the popup that now holds it, although that is newer.
TEST_F(PopupTest, LetsThePageInItGoBackFirstAlsoWhenThatWasElsewhereBefore) {
  auto page = MakeContent();
  page->RegisterBackCallback([&] { return log += "page ", true; });
  root.Add(page);
  Run(0.1);
  page->RemoveFromHierarchy();  // the window is turned
  UIPopup::Open(page);
  Run(0.5);
  EXPECT_TRUE(BackPressDispatcher::Press());
  EXPECT_EQ(TakeLog(), "page ");
}

// CanDismiss decides whether the key closes the event. While it says no, the press is still used
// up, so nothing below can react to it. The close itself takes no frames: the log is checked right
// after the press.
TEST_F(PopupTest, OfAnEventGoesWithTheBackKeyToo) {
  auto content = MakeContent<PartOfEvent>();
  UIEventPopup::Open(content, root, [this] { log += "closed "; });
  Run(0.1);
  EXPECT_TRUE(BackPressDispatcher::Press());
  EXPECT_EQ(TakeLog(), "");
  content->isDone = true;
  EXPECT_TRUE(BackPressDispatcher::Press());
  EXPECT_EQ(TakeLog(), "closed ");
  EXPECT_FALSE(BackPressDispatcher::Press());
}

// CloseOverride stands in for the closing of the page. The popup must leave the decision to it and
// stay open, even half a second later.
TEST_F(PopupTest, AsksThePageWithinBeforeItGoes) {
  auto page = MakeContent<UINavigationView>();
  page->CloseOverride = [&] { log += "saved"; };
  auto popup = UIPopup::Open(UINavigationController::InstantiateView(page));
  Run(0.5);
  EXPECT_TRUE(BackPressDispatcher::Press());
  Run(0.5);
  EXPECT_EQ(TakeLog(), "saved");
  EXPECT_FALSE(popup->IsDisposed());
}

// Callbacks may close or dispose the popup that is calling them. If OnDidOpen closes it, OnOpened
// must not follow. If OnWillClose disposes it, neither the rest of the closing nor OnClosed may
// run, so the log ends with "opened ".
TEST_F(PopupTest, SurvivesWhatCallbacksDo) {
  auto closing = [](UIPopup& popup) { popup.Close(false); };
  UIPopup::Open(MakeContent(), {.OnDidOpen = closing}, {.OnOpened = [](UIView&) { FAIL(); }});
  auto config = Logging();
  config.OnWillClose = [](UIPopup& popup) { popup.Dispose(); };
  auto popup = UIPopup::Open(MakeContent(), config);
  Run(0.5);
  popup->Close(true);
  Run(0.5);
  EXPECT_EQ(TakeLog(), "opened ");
  EXPECT_EQ(root.ChildCount(), 0);
}

TEST_F(PopupTest, WrapsPagesWithACloseButton) {
  auto page = Engine::Make<UINavigationView>();
  UIView::BindHierarchy(page.get());
  auto config = Logging({.NavControllerStyle = PopupNavControllerStyle::WithCloseButton});
  UIPopup::Open(page, config);
  Run(0.5);
  EXPECT_EQ(page->Layout(), Rect(0, 0, 390, 844));
  page->CloseOverride = [&] { log += "saved "; };
  // Hits the close button at the top left. While CloseOverride is set the tap just logs "saved ";
  // once it is null, the same tap closes the popup.
  Tap({26, 22});
  Run(0.5);
  EXPECT_EQ(TakeLog(), "opened saved ");
  page->CloseOverride = nullptr;
  Tap({26, 22});
  Run(0.5);
  EXPECT_EQ(TakeLog(), "closing closed ");
}

// A sheet reports "closing " as soon as it is pulled down and "opened " when the finger turns back
// up, both before any release. What happens on release depends on how far and how fast the finger
// went.
TEST_F(PopupTest, SheetIsDraggedAway) {
  const auto below = MakeContent({390, 844});
  BindPress(*below, [this] { log += "pressed "; });
  root.Add(below);
  auto content = MakeContent({390, 400});
  const auto config = PopupConfig::ActionSheet();
  auto popup = UIPopup::Open(UIBottomSheet::From(content, *config.BottomSheetConfig), Logging());
  Run(0.6);
  EXPECT_EQ(TakeLog(), "opened ");
  EXPECT_NEAR(BottomOf(*content), 844, 0.01);
  const Vector2 finger = content->WorldBound().Center();

  // The false keeps the finger down, so the sheet stays where it was pulled: 844 + 100 = 944.
  Drag(finger, finger + Vector2{0, 100}, 10, false);  // what lies below shows meanwhile
  EXPECT_EQ(TakeLog(), "closing ");
  EXPECT_NEAR(BottomOf(*content), 944, 0.01);
  input.FingerMove(0, At(finger + Vector2{0, 50}));
  frames.Run();
  EXPECT_EQ(TakeLog(), "opened ");
  // Lets the speed of the last move fade, so that the release is judged by the place alone and not
  // as a flick.
  Run(0.2);  // the finger stands still
  Release(finger + Vector2{0, 50});
  Run(0.5);
  EXPECT_NEAR(BottomOf(*content), 844, 0.01);
  EXPECT_FALSE(popup->IsClosing());
  TakeLog();

  Drag(finger, finger + Vector2{0, 200}, 10);
  Run(0.25);
  // The tap must reach what lies below before the popup is disposed, hence "pressed " between
  // "closing " and "closed ".
  Tap({200, 100});  // by then the sheet is down
  Run(1);
  EXPECT_EQ(TakeLog(), "closing pressed closed ");
}

TEST_F(PopupTest, AListThatComesLaterTakesTheFinger) {
  UIScrollView::TouchBehaviour = TouchScrollBehavior::Elastic;
  // The behaviour is static and would carry over into other tests, so it is put back at the end of
  // the scope, also when a check fails.
  const Connection restore([] { UIScrollView::TouchBehaviour = TouchScrollBehavior::None; });
  const auto page = MakeContent({390, 500});
  UIPopup::Open(UIBottomSheet::From(page, *PopupConfig::ActionSheet().BottomSheetConfig), Logging());
  Run(0.6);
  const auto list = Engine::Make<UIScrollView>();
  const auto lines = Engine::Make<Engine::VisualElement>();
  list->Style().SetHeight(500);
  lines->Style().SetHeight(3000);
  list->Add(lines);
  // The sheet was set up without any list. It has to notice this one later, or the drag would go
  // to the sheet and the list would stay at 0 instead of moving by about 200.
  page->Add(list);
  Run(0.1);
  Drag({200, 750}, {200, 550});
  Run(1);
  EXPECT_GT(list->Value(), 150);
}

// Pulls a tall sheet down by 300 and lets go after a pause. It must settle there as open, which
// the log shows as "closing opened ", and must still be able to close afterwards.
TEST_F(PopupTest, SheetIsOpenWhereItIsLetGo) {
  const auto content = MakeContent({390, 800});
  const BottomSheetConfig config{.HalfExpandedRatio = 0.5f, .IsExpanded = true, .IsHalfExpandable = true};
  const auto popup = UIPopup::Open(UIBottomSheet::From(content, config), Logging());
  Run(0.6);
  TakeLog();
  Drag({200, 200}, {200, 500}, 20, false);
  Run(0.2);
  Release({200, 500});
  Run(0.5);
  EXPECT_EQ(TakeLog(), "closing opened ");
  popup->Close(true);
  Run(0.5);
  EXPECT_TRUE(popup->IsDisposed());
}

// The answer is no, and comes while ShouldClose is still running. The sheet must end at 844 again
// and not remain partly lowered.
TEST_F(PopupTest, SheetComesBackIfItMayNotClose) {
  auto content = MakeContent({390, 400});
  auto config = Logging({.ShouldClose = [](const UIPopup::CloseDelegate& close) { close(false); }});
  auto popup = UIPopup::Open(UIBottomSheet::From(content, *PopupConfig::ActionSheet().BottomSheetConfig), config);
  Run(0.6);
  Tap({10, 10});
  Run(1);
  EXPECT_FALSE(popup->IsDisposed());
  EXPECT_NEAR(BottomOf(*content), 844, 0.01);
}

// A press that begins on the buttons and ends elsewhere is no tap beside the sheet, wherever it
// ends. The sheet covers 444 to 844, so 700 is inside it and 100 is not. The plain tap at the end
// shows that closing still works.
TEST_F(PopupTest, SheetStaysWhenAFingerSlidesOffItsButtons) {
  auto content = MakeContent({390, 400});
  auto popup = UIPopup::Open(UIBottomSheet::From(content, *PopupConfig::ActionSheet().BottomSheetConfig));
  Run(0.6);
  auto buttons = Engine::Make<Engine::VisualElement>();
  buttons->Style().SetHeight(60);
  UIBottomSheet::TryAddFloatingView(*content, buttons);
  frames.Run(2);
  for (const float y : {700, 100}) {  // in the sheet and beside it
    Drag(buttons->WorldBound().Center(), {200, y}, 10);
    Run(1);
    EXPECT_FALSE(popup->IsDisposed()) << y;
  }
  Tap({200, 100});
  Run(1);
  EXPECT_TRUE(popup->IsDisposed());
}

TEST_F(PopupTest, NothingInASheetIsPressedOnItsWayDown) {
  auto content = MakeContent({390, 400});
  int presses = 0;
  BindPress(*content, [&] { ++presses; });
  auto popup = UIPopup::Open(UIBottomSheet::From(content, *PopupConfig::ActionSheet().BottomSheetConfig));
  const auto buttons = MakeContent({390, 60});
  BindPress(*buttons, [&] { ++presses; });
  UIBottomSheet::TryAddFloatingView(*content, buttons);
  Run(0.6);
  // The sheet covers 444 to 844 and the buttons its last 60, from 784. So 700 hits the content and
  // 820 the buttons, which makes two presses while the sheet is open and none once it is closing.
  const auto tapBoth = [this] {
    for (float y : {700, 820}) Tap({200, y});
  };
  tapBoth();
  EXPECT_EQ(presses, 2);
  ClosePopupOrNavigateBack(*content);
  frames.Run(2);
  tapBoth();
  Run(1);
  EXPECT_EQ(presses, 2);
  EXPECT_TRUE(popup->IsDisposed());
}

// Content that grows after the sheet has opened must be followed by a movement, not a jump.
TEST_F(PopupTest, SheetGrowsWithItsContent) {
  auto content = MakeContent({390, 200});
  auto config = PopupConfig::BottomSheet({.IsHalfExpandable = true});  // as high as its content
  for (auto sheet : {config, PopupConfig::ActionSheet()}) {
    content = MakeContent({390, 200});
    UIPopup::Open(UIBottomSheet::From(content, *sheet.BottomSheetConfig));
    Run(0.6);
    EXPECT_NEAR(BottomOf(*content), 844, 0.01);
    content->Style().SetHeight(500);  // the data has arrived
    frames.Run(2);
    // At a height of 200 the top was at 844 - 200 = 644, and with 500 it will rest at 344. Two
    // frames after the change it must still be within 100 of the old place.
    EXPECT_NEAR(content->WorldBound().y, 644, 100);
    Run(0.6);
    EXPECT_NEAR(BottomOf(*content), 844, 0.01);
    UIPopup::Close(*content, false);
  }
}

// Taps are ignored for a moment after opening, and a drag that begins inside does not count as a
// tap beside. A valid tap removes the dialog at once, so no frames are run before the child count
// is checked.
TEST_F(PopupTest, AlertsAndModalsCloseByATapBesideTheirContent) {
  auto content = MakeContent();
  UIAlert::Open(content, root, {.OnClosed = [&] { log += "closed"; }});
  frames.Run(2);
  Tap(*content);
  Tap({10, 10});  // the second of two clicks that opened it
  EXPECT_EQ(root.ChildCount(), 1);
  Run(0.5);
  Drag(content->WorldBound().Center(), {10, 10}, 10);  // whoever marks a text may let go anywhere
  EXPECT_EQ(root.ChildCount(), 1);
  Tap({10, 10});
  EXPECT_EQ(root.ChildCount(), 0);
  EXPECT_EQ(TakeLog(), "closed");

  content = MakeContent();
  UIModal::Open(content, root, {});
  Run(0.5);
  Tap({5, 5});
  EXPECT_EQ(root.ChildCount(), 0);
}

TEST_F(PopupTest, PopoverStandsWhereThereIsRoom) {
  auto origin = Engine::Make<Engine::VisualElement>();
  origin->Style().Overlay();
  origin->Style().SetWidth(20);
  origin->Style().SetHeight(20);
  root.Add(origin);
  // Each case gives the middle of the origin and the expected corner of the container. The top
  // stands 16 above the middle (100 - 84) where there is room below, but 86 above it (800 - 714)
  // near the lower edge. To the left, the container begins 218 before the middle (350 - 132).
  struct {
    Vector2 origin, content;  // the middle of the one, the top left of the other
    bool isLeft;
  } cases[] = {{{50, 100}, {50, 84}, false},        // to the right and down
               {{350, 100}, {132, 84}, true},       // to the left
               {{50, 800}, {50, 714}, false},       // up
               {{50, 60}, {50, 44}, false}};
  for (auto& place : cases) {
    // The origin is 20 by 20, so half of that turns its middle into its top left corner.
    origin->Style().SetLeft(place.origin.x - 10);
    origin->Style().SetTop(place.origin.y - 10);
    frames.Run(2);
    auto content = MakeContent();
    UIPopover::Open(content, root, origin);
    frames.Run(2);
    const auto container = content->GetFirstAncestor<UIPopover>()->Q("_contentContainer");
    EXPECT_NEAR(container->WorldBound().x, place.content.x, 0.01);
    EXPECT_NEAR(container->WorldBound().y, place.content.y, 0.01);
    EXPECT_EQ(content->WorldBound().x > container->WorldBound().x + 8, !place.isLeft);
    Drag(content->WorldBound().Center(), {380, 400}, 10);
    EXPECT_FALSE(content->IsDisposed());
    Tap({380, 400});
    EXPECT_TRUE(content->IsDisposed());
  }
  auto content = MakeContent();
  UIPopover::Open(content, root, origin);
  frames.Run(2);
  EXPECT_TRUE(BackPressDispatcher::Press());
  EXPECT_TRUE(content->IsDisposed());
}

// The page has no drawer of its own here and must find the one of the sheet around it. Moves are
// reported while the page is displayed; hidden, it must not hear of the 60, and the last entry
// stays 50.
TEST_F(PopupTest, APageUsesTheDrawerThatItStandsIn) {
  auto page = MakeContent<DrawerPage>({390, 400});
  page->list = Engine::Make<UIScrollView>();
  page->list->Style().SetHeight(400);
  page->Add(page->list);
  UIPopup::Open(UIBottomSheet::From(page, *PopupConfig::ActionSheet().BottomSheetConfig));
  Run(0.6);
  auto* drawer = UIBottomSheet::TryGetDrawer(*page);
  drawer->SetTranslation(50);
  EXPECT_EQ(page->translations.back(), 50);
  page->SetDisplay(false);
  frames.Run();
  drawer->SetTranslation(60);
  EXPECT_EQ(page->translations.back(), 50);
}

// Runs once with a drag and once with a tap, since both must close the page. The drawer covers 344
// to 844 and the button, pulled up by its margin, lies over its last 60. Before that come four
// gestures that must not close it.
TEST_F(PopupTest, ADrawerOfItsOwnClosesThePage) {
  for (bool isDragged : {true, false}) {
    auto page = MakeContent<DrawerPage>({390, 844});
    page->drawer = Engine::Make<UIBottomDrawer>();
    page->drawer->Style().SetHeight(500);
    page->drawer->Style().SetMarginTop(344);
    page->drawer->SetUp({.IsExpanded = true});
    page->Add(page->drawer);
    auto button = Engine::Make<Engine::VisualElement>();
    button->Style().SetHeight(60);
    button->Style().SetMarginTop(-60);
    page->Add(button);
    UIPopup::Open(page);
    frames.Run(4);
    Tap({200, 100});  // the second of two taps that opened it
    Tap({200, 600});
    Drag({200, 820}, {200, 600}, 10);  // off the button
    EXPECT_FALSE(page->IsDisposed());
    Run(0.5);
    Drag({200, 300}, {200, 100}, 10);  // what lies behind is no way out for who wants to see more
    EXPECT_FALSE(page->IsDisposed());
    if (isDragged) Drag({200, 400}, {200, 830}, 20);
    else Tap({200, 100});
    Run(1);
    EXPECT_TRUE(page->IsDisposed());
  }
}

}  // namespace Vaziza::UI
