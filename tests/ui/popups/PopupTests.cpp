#include "ui/TouchTest.h"
#include "app/UIApplication.h"
#include "ui/commands/AppCommand.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/popups/UIAlert.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/popups/UIModal.h"
#include "ui/popups/UIPopover.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

namespace {

// Counts the popups that the queue hears of.
class TestScheduler final : public ModuleOf<TestScheduler, IAppCommandScheduler> {
 public:
  void Schedule(AppCommand command) override { closed += command.As<ClosePopup>() != nullptr; }
  bool IsInitialized() const override { return true; }
  Ref<UIView> Execute(const AppCommand&) override { return nullptr; }
  static inline int closed = 0;
};
MODULE_CLASS(TestScheduler)

float BottomOf(const Engine::VisualElement& element) {
  const Rect bound = element.WorldBound();
  return bound.y + bound.height;
}

class PopupTest : public TouchTest {
 protected:
  PopupTest() {
    UIApplication::SetRoot(panel->VisualTree());
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<TestScheduler>());
    scheduler = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    Finish(Async::Run([this](Ref<AsyncContext> context) { return scheduler->LoadModulesAsync(context); }));
    TestScheduler::closed = 0;
  }
  ~PopupTest() override {
    root.Clear();
    Finish(Async::Run([this] { return scheduler->UnloadModulesAsync(); }));
  }

  template <class T = UIView>
  Ref<T> MakeContent(Vector2 size = {200, 100}) {
    auto content = Engine::Make<T>();
    content->Style().SetWidth(size.x);
    content->Style().SetHeight(size.y);
    content->Style().SetFlexGrow(0);
    UIView::BindHierarchy(content.get());
    return content;
  }
  PopupOpenConfig Logging(PopupOpenConfig config = {}) {
    config.Animation = UIPopup::Animation::SlideInBottom;
    config.OnDidOpen = [this](UIPopup&) { log += "opened "; };
    config.OnWillClose = [this](UIPopup&) { log += "closing "; };
    config.OnClosed = [this] { log += "closed "; };
    config.CanBeQueued = true;
    return config;
  }
  void Run(double seconds) { frames.Run(static_cast<int>(seconds * 60)); }
  std::string TakeLog() { return std::exchange(log, ""); }

  std::string log;
  std::unique_ptr<ModuleLoader> scheduler;
};

}  // namespace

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
  Run(0.1);
  EXPECT_TRUE(content->GetPanel());
  Run(0.5);
  popup->Close(false, true);
  EXPECT_EQ(TakeLog(), "closed ");
  EXPECT_TRUE(content->IsDisposed());
  EXPECT_EQ(TestScheduler::closed, 1);
}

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
  Tap({26, 22});
  Run(0.5);
  EXPECT_EQ(TakeLog(), "opened closing closed ");
}

TEST_F(PopupTest, SheetIsDraggedAway) {
  auto content = MakeContent({390, 400});
  const auto config = PopupConfig::ActionSheet();
  auto popup = UIPopup::Open(UIBottomSheet::From(content, *config.BottomSheetConfig), Logging());
  Run(0.6);
  EXPECT_EQ(TakeLog(), "opened ");
  EXPECT_NEAR(BottomOf(*content), 844, 0.01);
  const Vector2 finger = content->WorldBound().Center();

  Drag(finger, finger + Vector2{0, 100}, 10, false);  // what lies below shows meanwhile
  EXPECT_EQ(TakeLog(), "closing ");
  EXPECT_NEAR(BottomOf(*content), 944, 0.01);
  input.FingerMove(0, At(finger + Vector2{0, 50}));
  frames.Run();
  EXPECT_EQ(TakeLog(), "opened ");
  Run(0.2);  // the finger stands still
  Release(finger + Vector2{0, 50});
  Run(0.5);
  EXPECT_NEAR(BottomOf(*content), 844, 0.01);
  EXPECT_FALSE(popup->IsClosing());
  TakeLog();

  Drag(finger, finger + Vector2{0, 200}, 10);
  Run(1);
  EXPECT_EQ(TakeLog(), "closing closed ");
  EXPECT_EQ(TestScheduler::closed, 1);
}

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
    EXPECT_NEAR(content->WorldBound().y, 644, 100);
    Run(0.6);
    EXPECT_NEAR(BottomOf(*content), 844, 0.01);
    UIPopup::Close(*content, false);
  }
}

TEST_F(PopupTest, AlertsAndModalsTellTheQueue) {
  auto content = MakeContent();
  UIAlert::Open(content, root,
                {.OnClosed = [&] { log += fmt::to_string(TestScheduler::closed); }, .CanBeQueued = true});
  frames.Run(2);
  Tap(*content);
  EXPECT_EQ(root.ChildCount(), 1);
  Tap({10, 10});
  EXPECT_EQ(root.ChildCount(), 0);
  EXPECT_EQ(TakeLog(), "1");

  content = MakeContent();
  UIModal::Open(content, root, {.CanBeQueued = true});
  frames.Run(2);
  Tap({5, 5});
  EXPECT_EQ(root.ChildCount(), 0);
  EXPECT_EQ(TestScheduler::closed, 2);
}

TEST_F(PopupTest, PopoverStandsWhereThereIsRoom) {
  auto origin = Engine::Make<Engine::VisualElement>();
  origin->Style().Overlay();
  origin->Style().SetWidth(20);
  origin->Style().SetHeight(20);
  root.Add(origin);
  struct {
    Vector2 origin, content;  // the middle of the one, the top left of the other
    bool isLeft;
  } cases[] = {{{50, 100}, {50, 84}, false},        // to the right and down
               {{350, 100}, {132, 84}, true},       // to the left
               {{50, 800}, {50, 714}, false},       // up
               {{50, 60}, {50, 44}, false}};
  for (auto& place : cases) {
    origin->Style().SetLeft(place.origin.x - 10);
    origin->Style().SetTop(place.origin.y - 10);
    frames.Run(2);
    auto content = MakeContent();
    UIPopover::Open(content, root, origin);
    frames.Run(2);
    auto* container = content->Parent()->Parent();
    EXPECT_NEAR(container->WorldBound().x, place.content.x, 0.01);
    EXPECT_NEAR(container->WorldBound().y, place.content.y, 0.01);
    EXPECT_EQ(content->WorldBound().x > container->WorldBound().x + 8, !place.isLeft);
    Tap({380, 400});
    EXPECT_TRUE(content->IsDisposed());
  }
}

}  // namespace Vaziza::UI
