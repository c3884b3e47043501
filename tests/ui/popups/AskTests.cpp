/*
 * Runs coroutines that put a question to the user through Ask and checks with what they go on: the
 * first answer given, or none once what was opened for it has gone. The fixture loads the command
 * modules and makes its root the screen's root before a test begins. A coroutine writes to a
 * shared log when its wait ends, while the test runs frames, answers or closes the question, and
 * then compares the log.
 */
#include "ui/popups/Ask.h"

#include "commands/AppCommandScheduler.h"
#include "device/Screen.h"
#include "screens/main/UICommandExecutor.h"
#include "ui/TouchTest.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/popups/UIGenericMenu.h"

namespace Vaziza::UI {

namespace {

class AskTest : public TouchTest {
 protected:
  AskTest() {
    Screen::SetRoot(root.Share());
    Finish(Async::Run([this](Ref<AsyncContext> context) { return commands.LoadModulesAsync(context); }));
  }
  ~AskTest() override {
    // Undoes the constructor in reverse: the views go while the modules are still loaded, and the
    // screen loses its root last.
    root.Clear();
    Finish(Async::Run([this] { return commands.UnloadModulesAsync(); }));
    Screen::SetRoot(nullptr);
  }

  static Ref<UIView> MakeView(float height = 200) {
    auto view = Engine::Make<UIView>();
    view->Style().SetHeight(height);
    UIView::BindHierarchy(view.get());
    return view;
  }
  Ref<UIView> AddPage() {
    auto page = Add<UIView>();
    UIView::BindHierarchy(page.get());
    frames.Run();
    return page;
  }
  // Counts 60 frames to a second and drops a fraction, so 0.5 gives 30 frames.
  void Run(double seconds) { frames.Run(static_cast<int>(seconds * 60)); }
  std::string TakeLog() { return std::exchange(log, {}); }

  std::string log;

 private:
  static std::vector<std::unique_ptr<Module>> Modules() {
    std::vector<std::unique_ptr<Module>> modules;
    modules.push_back(std::make_unique<UICommandExecutor>());
    modules.push_back(std::make_unique<AppCommandScheduler>());
    return modules;
  }
  // Built before the constructor's body and destroyed after the destructor's, so both can use it.
  ModuleLoader commands{{}, Modules()};
};

}  // namespace

TEST_F(AskTest, TheFirstAnswerCountsAndClosingGivesNone) {
  Ref<UIView> question, held;
  std::optional<Answer<int>> give;
  auto controller = Add<UINavigationController>();
  controller->Push(Engine::Make<UINavigationView>(), false);
  struct {
    std::string_view name;
    std::function<Ref<UIView>()> open;  // and returns what closes it
  } ways[] = {
      {"popup", [&] { return UIPopup::Open(question, {.Animation = UIPopup::Animation::SlideInBottom}); }},
      {"sheet", [&] {
         return UIPopup::Open(UIBottomSheet::From(question, *PopupConfig::ActionSheet().BottomSheetConfig));
       }},
      {"page", [&] {
         // Replaces the view just made for the question, so here the question and what closes it
         // are the same object.
         question = Engine::Make<UINavigationView>();
         controller->Push(question, false);
         return question;
       }},
  };
  for (auto& way : ways) {
    SCOPED_TRACE(way.name);
    auto ask = [&] {
      Async::Run([&]() -> Task<> {
        auto answer = co_await Ask<int>([&](auto answer) {
          give = answer;
          question = MakeView();
          held = way.open();
          return question;
        });
        log += answer ? fmt::to_string(*answer) : "none";
      });
      Run(0.5);
      EXPECT_EQ(TakeLog(), "");
    };
    // Right after 3 comes 4, which must neither replace it nor resume the coroutine again: the log
    // has to be exactly "3".
    ask();
    (*give)(3);
    (*give)(4);
    Run(1);
    EXPECT_EQ(TakeLog(), "3");
    EXPECT_TRUE(question->IsDisposed());
    EXPECT_EQ(controller->StackCount(), 1);
    ask();
    held->Dispose();  // though somebody still holds the question and could answer it
    Run(1);
    EXPECT_EQ(TakeLog(), "none");
  }
}

TEST_F(AskTest, AQuestionClosesWithWhoeverAsks) {
  auto page = AddPage();
  Ref<UIView> question;
  page->RunAsync([&](Ref<AsyncContext>) -> Task<> {
    // Writes when the coroutine's frame is destroyed. As the log ends up with "ended" alone,
    // nothing after the wait has run.
    const Connection end([&] { log += "ended"; });
    co_await Ask<int>([&](auto) {
      question = MakeView();
      UIPopup::Open(question);
      return question;
    });
    log += "answered";
  });
  Run(0.1);
  EXPECT_TRUE(question->IsDisplayed());
  page->Dispose();
  Run(0.5);
  EXPECT_EQ(log, "ended");
  EXPECT_TRUE(question->IsDisposed());
}

// What an operation blocks must not keep the user from answering what it asks.
TEST_F(AskTest, OperationsThatBlockTheScreenCanAsk) {
  auto page = AddPage();
  for (bool confirms : {true, false}) {
    page->RunAsync([&](Ref<AsyncContext>) -> Task<> {
      log += co_await UIGenericMenu::Confirm({.Title = "?"}) ? "yes " : "no ";
      // Outlasts the answer: half a second after the tap the page is still blocked, a second later
      // it is free.
      co_await Async::Delay(1000);
    });
    Run(0.5);
    auto menu = root.Q<UIGenericMenu>();
    ASSERT_TRUE(menu);
    EXPECT_TRUE(page->EnabledSelf());
    Tap(*menu->Q("_buttons")->ElementAt(confirms ? 0 : 1));
    Run(0.5);
    EXPECT_EQ(TakeLog(), confirms ? "yes " : "no ");
    EXPECT_FALSE(page->EnabledSelf());
    EXPECT_FALSE(root.Q<UIGenericMenu>());
    Run(1);
    EXPECT_TRUE(page->EnabledSelf());
  }
}

TEST_F(AskTest, WithoutAnythingOpenThereIsNoAnswer) {
  Async::Run([&]() -> Task<> {
    // No view comes back that could be closed, so the wait must end without an answer instead of
    // lasting on.
    log += co_await Ask<int>([](auto) { return nullptr; }) ? "answer" : "none";
  });
  Run(0.1);
  EXPECT_EQ(log, "none");
}

}  // namespace Vaziza::UI
