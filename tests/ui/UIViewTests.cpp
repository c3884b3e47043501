/*
 * Follows views through their life: binding, coming onto the screen and leaving it, running
 * operations, growing stale, taking the back key and being disposed. A test view writes a mark
 * into one global string from each hook it overrides, so the order of calls across nested views
 * can be compared as a whole. Coming onto the screen is noticed as a frame runs, which is why
 * frames stand between the steps. Some tests let go of a view and use a weak reference to see that
 * nothing else holds it.
 */
#include "ui/UIView.h"

#include "core/tween/TweenStyle.h"
#include "device/Screen.h"
#include "engine/EngineLog.h"
#include "engine/ui/Panel.h"
#include "engine/ui/TextElement.h"
#include "net/NetworkExceptions.h"
#include "support/AsyncFrames.h"
#include "support/Views.h"
#include "ui/LoadWhileThere.h"
#include "ui/buttons/UIButton.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

namespace {

// Shared by all test views and tests, so a test empties it before it relies on it. std::exchange
// reads and empties it in one step.
std::string s_calls;

// Writes its name and a mark: b for bound, + and - for display begun and ended, w for about to be
// disposed, d for disposed. A view named "inner" that is bound leaves "innerb ".
class TestView : public UIView {
  VIEW(TestView)

 public:
  void Load() { EndLoading(); }
  template <class S>
  void StaleOn(std::function<bool(const S&)> predicate) {
    AddStaleListener<S>(predicate);
  }
  bool HasTitle() const { return bool(_title); }

 protected:
  void Bind() override { s_calls += Name() + "b "; }
  void OnDisplayBegin() override {
    UIView::OnDisplayBegin();
    s_calls += Name() + "+ ";
  }
  void OnDisplayEnd() override {
    UIView::OnDisplayEnd();
    s_calls += Name() + "- ";
  }
  void OnWillDispose() override { s_calls += Name() + "w "; }
  void OnDispose() override { s_calls += Name() + "d "; }

 private:
  BIND_OPTIONAL(Engine::Label, _title);
};
VIEW_CLASS(TestView, UIView)

class StrictView : public UIView {
  VIEW(StrictView)

 private:
  // Both fields are required: one gets no element at all, the other an element of the wrong type.
  BIND(Engine::Label, _missing);
  BIND(Engine::Label, _wrong);
};
VIEW_CLASS(StrictView, UIView)

Ref<TestView> Named(std::string name) {
  auto view = Engine::Make<TestView>();
  view->SetName(std::move(name));
  return view;
}

struct Changed {
  int id;
};

}  // namespace

TEST(UIView, BindsInnerViewsFirstAndLearnsWhenItIsOnTheScreen) {
  Views views;
  s_calls.clear();
  auto outer = Named("outer"), inner = Named("inner");
  auto title = Engine::Make<Engine::Label>();
  title->SetName("_title");
  auto plain = Engine::Make<Engine::VisualElement>();
  // The inner view isn't a direct child: binding and display have to pass through elements that
  // aren't views.
  outer->Add(plain);
  plain->Add(inner);
  plain->Add(title);
  UIView::BindHierarchy(outer.get());
  // Binding a part of what is already bound must add nothing to the calls.
  UIView::BindHierarchy(plain.get());
  EXPECT_EQ(std::exchange(s_calls, ""), "innerb outerb ");
  EXPECT_TRUE(outer->HasTitle());

  views.Root().Add(outer);
  // Adding the view isn't enough; display begins with the next frame, the outer view first.
  EXPECT_EQ(s_calls, "");
  views.frames.Run();
  EXPECT_EQ(std::exchange(s_calls, ""), "outer+ inner+ ");
  plain->SetDisplay(false);
  views.frames.Run();
  // The outer view stands above the hidden element and hears nothing.
  EXPECT_EQ(std::exchange(s_calls, ""), "inner- ");
  plain->SetDisplay(true);
  views.frames.Run();
  EXPECT_EQ(std::exchange(s_calls, ""), "inner+ ");
  outer->RemoveFromHierarchy();
  // No frame has run: removal counts at once.
  EXPECT_FALSE(inner->IsDisplayed());
  s_calls.clear();
  views.Root().Add(outer);
  views.frames.Run();
  s_calls.clear();
  outer->Dispose();
  outer->Dispose();
  // Everyone is warned first, from the outside in. Then display ends and disposal follows from the
  // inside out, so a view outlives those within it. The second Dispose leaves no mark.
  EXPECT_EQ(s_calls, "outerw innerw inner- innerd outer- outerd ");
}

TEST(UIView, NamesElementsThatDoNotFit) {
  Views views;
  std::vector<std::string> errors;
  auto listening = Engine::ListenToLog([&](Engine::LogKind, std::string_view text) { errors.emplace_back(text); });
  auto view = Engine::Make<StrictView>();
  auto wrong = Engine::Make<Engine::VisualElement>();
  wrong->SetName("_wrong");
  view->Add(wrong);
  UIView::BindHierarchy(view.get());
  // Misfits are logged with the view, the element and the field, and binding goes on to the next
  // field instead of throwing.
  EXPECT_EQ(errors, (std::vector<std::string>{
                        "StrictView: missing named element '._missing' for field 'StrictView._missing'",
                        "StrictView: type mismatch of element '_wrong' for field 'StrictView._wrong'"}));
}

TEST(UIView, RunsOneOperationAtATime) {
  Views views;
  auto blockers = Engine::Make<Engine::VisualElement>();
  // A running operation puts an element over the screen's root; an empty root makes these easy to
  // count.
  Screen::SetRoot(blockers);
  auto view = Named("view");
  std::string log;
  int ended = 0;
  auto work = [&](char mark) {
    // The mark is copied, since the parameter is gone by the time the coroutine runs.
    return [&, mark](Ref<AsyncContext>) -> Task<> {
      log += mark;
      EXPECT_FALSE(view->EnabledSelf());
      // Runs when the coroutine ends in whatever way, being cancelled included, and logs a slash
      // with the mark.
      Connection end([&, mark] { log += std::string{'/', mark}; });
      co_await Async::Delay(1000);
    };
  };
  view->RunAsync(work('a'), {.callback = [&] { ++ended; }});
  views.frames.Run();
  EXPECT_EQ(blockers->ChildCount(), 1);
  // Without leave to cancel the running operation, a second one is refused, and nothing of it gets
  // into the log.
  EXPECT_THROW(view->RunAsync(work('x'), {.cancel = false}), Error);
  view->RunAsync(work('b'));
  views.frames.Run(3);
  // The second operation cancels the first and begins after the first has cleaned up: a, then /a,
  // then b.
  EXPECT_EQ(log, "a/ab");
  EXPECT_FALSE(view->EnabledSelf());
  views.frames.Run(100);
  EXPECT_EQ(log, "a/ab/b");
  EXPECT_TRUE(view->EnabledSelf());
  EXPECT_FALSE(view->IsRunningAsync());
  // The callback was given to the first operation alone, and it ran although that one was
  // cancelled.
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(blockers->ChildCount(), 0);
  // The root is shared by the whole program and would otherwise be left for the next test.
  Screen::SetRoot(nullptr);
}

TEST(UIView, NobodyHasToWaitForWhatTakesLong) {
  Views views;
  auto& screen = views.Root();
  Screen::SetRoot(screen.Share());
  auto view = Named("view");
  UIView::BindHierarchy(view.get());
  screen.Add(view);
  const auto hasWayOut = [&] { return screen.Q<UIButton>() != nullptr; };
  const auto work = [](Ref<AsyncContext>) -> Task<> { co_await Async::Delay(20'000); };
  view->RunAsync(work);
  // Twenty frames of a quarter second are 5 seconds: too early for a button. The back key is
  // swallowed by then, but it doesn't end the operation.
  views.frames.Run(20, 0.25);
  EXPECT_FALSE(hasWayOut());
  EXPECT_TRUE(BackPressDispatcher::Press());  // it would reach the page below
  EXPECT_TRUE(view->IsRunningAsync());
  // Now 12.5 seconds have passed. The button is there, and the back key cancels.
  views.frames.Run(30, 0.25);
  EXPECT_TRUE(hasWayOut());
  EXPECT_TRUE(BackPressDispatcher::Press());  // as the button does
  views.frames.Run(3);
  EXPECT_FALSE(view->IsRunningAsync());
  EXPECT_FALSE(hasWayOut());
  view->RunAsync(work);
  // These 22.5 seconds outlast the delay of 20, so the button, which came up meanwhile, has to go
  // without being pressed.
  views.frames.Run(90, 0.25);  // it ends by itself
  EXPECT_FALSE(hasWayOut());
  Screen::SetRoot(nullptr);
}

TEST(UIView, GrowsStaleWithTimeAndBySignals) {
  Views views;
  auto view = Named("view");
  // A view that has never loaded counts as stale.
  EXPECT_TRUE(view->IsStale());
  view->Load();
  views.frames.clock.Advance(299.9);
  EXPECT_FALSE(view->IsStale());
  // The predicate picks the signals that matter: id 1 passes by, id 2 makes the view stale long
  // before its time.
  view->StaleOn<Changed>([](const Changed& signal) { return signal.id == 2; });
  Signal::Dispatch(Changed{1});
  EXPECT_FALSE(view->IsStale());
  Signal::Dispatch(Changed{2});
  EXPECT_TRUE(view->IsStale());
}

// As in a window that has turned: what is around it isn't ready yet.
TEST(UIView, IsDisplayedIfItCameWhileThatWasHidden) {
  Views views;
  auto view = Named("view");
  auto box = Engine::Make<Engine::VisualElement>();
  UIView::BindHierarchy(view.get());
  views.Root().Add(box);
  box->Add(view);
  views.frames.Run();
  ASSERT_TRUE(view->IsDisplayed());
  view->RemoveFromHierarchy();
  box->SetDisplay(false);
  views.frames.Run();
  box->Add(view);
  EXPECT_FALSE(view->IsDisplayed());
  box->SetDisplay(true);
  views.frames.Run(2);
  EXPECT_TRUE(view->IsDisplayed());
}

TEST(UIView, TakesTheBackKeyOnlyWhileItIsDisplayed) {
  Views views;
  auto view = Named("view");
  UIView::BindHierarchy(view.get());
  view->RegisterBackCallback([] { return true; });
  // The callback is registered, but the view isn't on the screen, so the key isn't taken.
  EXPECT_FALSE(BackPressDispatcher::Press());
  views.Root().Add(view);
  views.frames.Run();
  EXPECT_TRUE(BackPressDispatcher::Press());
  // A new callback replaces the one before; if both stayed, the older one would still take the
  // key.
  view->RegisterBackCallback([] { return false; });
  EXPECT_FALSE(BackPressDispatcher::Press());
  view->RegisterBackCallback([] { return true; });
  // Added last and asked first. It disposes the view while the key is still being passed on, and
  // the view's own callback, which would return true, must no longer be reached.
  auto inner = BackPressDispatcher::AddCallback([&] {
    view->Dispose();  // with everything in it
    return false;
  });
  EXPECT_FALSE(BackPressDispatcher::Press());
}

// Views are not always disposed: whoever removes one may simply let go of it.
TEST(UIView, IsNotCalledBackByWhatOutlivesIt) {
  Views views;
  auto view = Named("view");
  auto plain = Engine::Make<Engine::VisualElement>(), bar = Engine::Make<Engine::VisualElement>();
  view->Add(plain);
  plain->Add(bar);
  UIView::BindHierarchy(view.get());
  views.Root().Add(view);
  views.frames.Run();
  // Holds a bare pointer, as a ref would keep the view alive by itself. A call after the view is
  // gone would touch freed memory, so none of the three ways below may lead to one.
  auto rename = [self = view.get()] { self->SetName("called"); };
  bar->RegisterCallback<PageChanged>(rename).Keep();
  Tween::Group(bar).Element(TweenOpacity(*bar, 0, 1)).OnStop(rename).Play();
  // The delay makes this callback fall due after the view has been let go.
  TweenOpacity(*bar, 0, 1).OnPlay(rename).Delay(0.1f).Play();
  views.frames.Run();
  view->RemoveFromHierarchy();
  const auto gone = Weak<Engine::VisualElement>(view);
  // The test still holds two elements from inside the view, and neither they nor their tweens may
  // keep the view alive.
  view = nullptr;
  EXPECT_TRUE(gone.expired());
  views.frames.Run(90);
  bar->SendEvent(*PageChanged::GetPooled());
}

TEST(UIView, WhatFailsAtTheEndOfAnOperationIsReported) {
  Views views;
  auto view = Named("view");
  // The work itself succeeds and its callback throws. The error has to be recorded, and the view
  // must not stay disabled.
  view->RunAsync([](Ref<AsyncContext>) -> Task<> { co_return; },
                 {.modal = false, .callback = [] { throw Error("broken"); }});
  views.frames.Run(2);
  EXPECT_EQ(views.frames.TakeErrors().size(), 1);
  EXPECT_TRUE(view->EnabledSelf());
}

TEST(UIView, WhatItShowsBesidesIsAskedForAgainWhileItIsThere) {
  Views views;
  auto view = Named("view");
  int asked = 0, refusals = 2;
  const auto load = [&] {
    asked = 0;
    // A refusal by the server leads to another try after a while. Two refusals and one success
    // make three calls.
    LoadWhileThere(*view, "view", [&]() -> Task<> {
      if (++asked <= refusals) throw ServerErrorException("", "busy");
      co_return;
    });
  };
  const auto wait = [&] { views.frames.Run(60, 1); };
  load();
  wait();
  EXPECT_EQ(asked, 3);
  refusals = 100;
  load();
  views.frames.Run(2);
  // One call has been refused by now. A whole minute then passes without another, as disposal ends
  // the tries.
  view->Dispose();
  wait();
  EXPECT_EQ(asked, 1);
}

TEST(UIView, NothingOfItGoesOnOnceItIsDisposed) {
  Views views;
  auto view = Named("view");
  views.Root().Add(view);
  // A loop has no end of its own: Dispose must stop it, and the tween must let go of the view, or
  // the weak reference wouldn't expire.
  TweenOpacity(*view, 0, 1).Loop().Play();
  views.frames.Run();
  view->Dispose();
  const auto gone = Weak<Engine::VisualElement>(view);
  view = nullptr;
  EXPECT_TRUE(gone.expired());
  EXPECT_FALSE(Tween::IsAnyTweenAnimating());
}

}  // namespace Vaziza::UI
