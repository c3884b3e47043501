/*
 * Checks what a panel does around its layout: which events it sends and when, how styles resolve,
 * when scheduled actions run, and how units become pixels. These tests drive a panel by hand,
 * through a clock and explicit updates. The last ones put panels into a frame loop with a window,
 * a device and an input queue, and look at drawing order, touches, idle frames and allocations.
 */
#include "engine/EngineLog.h"
#include "engine/FrameLoop.h"
#include "engine/PanelTest.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/Interface.h"
#include "engine/window/Window.h"

// There where allocations are checked.
extern "C" __attribute__((weak)) int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                                               void (*)(const volatile void*));

namespace Vaziza::Engine {

TEST_F(PanelTest, TellsAboutGeometryAfterThePass) {
  auto page = Named("page"), plain = Named("plain"), view = Named("view");
  root.Add(page);
  page->Add(plain);
  plain->Add(view);
  view->Style().SetHeight(10);
  std::string log;
  for (auto& element : {page, plain, view}) {
    // Captures a plain pointer, as a counted one would let the element's own callback keep it
    // alive. The mark "!" shows that the element was already hidden when it heard of its change.
    element->RegisterCallback<GeometryChangedEvent>([&log, e = element.get()](GeometryChangedEvent& event) {
      log += fmt::format("{}:{}{} ", e->Name(), event.newRect.height, e->IsHierarchyDisplayed() ? "" : "!");
    }).Keep();
  }
  panel->Update();
  // One event each, parents before children. The second update must stay silent, as nothing has
  // moved.
  EXPECT_EQ(std::exchange(log, ""), "page:10 plain:10 view:10 ");
  panel->Update();
  EXPECT_EQ(log, "");
  page->SetDisplay(false);
  panel->Update();
  EXPECT_EQ(std::exchange(log, ""), "page:0! plain:0! view:0! ");
  page->SetDisplay(true);
  panel->Update();
  EXPECT_EQ(std::exchange(log, ""), "page:10 plain:10 view:10 ");

  // An empty element keeps its rectangle, and hears all the same.
  view->Style().SetHeight(0);
  panel->Update();
  // Drops the event about the new height, so that only those about hiding remain.
  log.clear();
  plain->SetDisplay(false);
  panel->Update();
  EXPECT_EQ(std::exchange(log, ""), "plain:0! view:0! ");
}

// As lists do with what is seen again at once.
TEST_F(PanelTest, WhoIsTakenOutMeanwhileHearsOfItWhenBack) {
  auto list = Named("list"), cell = Named("cell"), content = Named("content");
  root.Add(list);
  list->Add(cell);
  cell->Add(content);
  content->Style().SetHeight(10);
  std::vector<float> heights;
  content->RegisterCallback<GeometryChangedEvent>([&](auto& event) { heights.push_back(event.newRect.height); }).Keep();
  // The list hears first and takes the cell out before the content has had its turn. The content's
  // event must not be lost: it comes once the cell is back, and only once over two updates.
  auto leaving = list->RegisterCallback<GeometryChangedEvent>([&] { cell->RemoveFromHierarchy(); });
  panel->Update();
  EXPECT_EQ(heights, std::vector<float>());
  // Otherwise the listener would take the cell out again.
  leaving.Close();
  list->Add(cell);
  panel->Update();
  panel->Update();
  EXPECT_EQ(heights, std::vector<float>{10});
}

TEST_F(PanelTest, WhatIsOnlyMeasuredStaysWhereItIs) {
  auto box = Named("box"), inner = Named("inner");
  inner->Style().SetWidth(20);
  inner->Style().SetHeight(20);
  root.Add(box);
  box->Add(inner);
  panel->Update();
  const Rect bounds = box->BoundingBox();
  // Measuring asks for the size of the content, 20, although layout had stretched the box to the
  // panel's width of 200. The next update has to restore the old bounds even though no style has
  // changed.
  EXPECT_EQ(box->CalculateSize().x, 20);
  EXPECT_EQ(box->BoundingBox().width, 20);  // somebody asks before it is laid out again
  panel->Update();
  EXPECT_EQ(box->BoundingBox(), bounds);
}

TEST_F(PanelTest, RepeatsUntilNothingChanges) {
  auto box = Named("box"), follower = Named("follower");
  root.Add(box);
  root.Add(follower);
  box->Style().SetHeight(10);
  std::vector<float> inside;
  auto connection = box->RegisterCallback<GeometryChangedEvent>([&] {
    // A change made while events are sent is laid out by the same update: twice 10 gives 20, and
    // the follower lies below the box at y = 10.
    follower->Style().SetHeight(box->Layout().height * 2);
    panel->ValidateLayout();  // brings sizes up to date, sends nothing yet
    inside.push_back(follower->Layout().height);
    inside.push_back(follower->CalculateSize().y);
  });
  panel->Update();
  EXPECT_EQ(inside, (std::vector<float>{20, 20}));
  EXPECT_EQ(follower->Layout(), (Rect{0, 10, 200, 20}));

  std::string warnings;
  auto log = ListenToLog([&](LogKind kind, std::string_view) { warnings += kind == LogKind::Warning ? "!" : ""; });
  int rounds = 0;
  // Assigning replaces the first listener. This one changes the size it is told about, so it never
  // settles: each update gives up after ten rounds, and the first is checked to warn once.
  connection = box->RegisterCallback<GeometryChangedEvent>([&] {
    ++rounds;
    box->Style().SetHeight(box->Layout().height + 1);
  });
  box->Style().SetHeight(20);
  panel->Update();
  EXPECT_EQ(rounds, 10);
  EXPECT_EQ(warnings, "!");
  panel->Update();
  EXPECT_EQ(rounds, 20);

  // The last round above left a height that is still to be told, so one more event comes. Its
  // error goes to the handler and does not leave the update.
  connection = box->RegisterCallback<GeometryChangedEvent>([&] { throw Error("reported"); });
  int reported = 0;
  SetErrorHandler([&](std::exception_ptr) { ++reported; });
  panel->Update();
  // The handler refers to a local variable and must be gone before that is.
  SetErrorHandler(nullptr);
  EXPECT_EQ(reported, 1);
}

TEST_F(PanelTest, ResolvedStylesAreCurrent) {
  auto box = Named("box"), text = Named("text");
  root.Add(box);
  box->Add(text);
  box->Style().SetFontSize(20);
  // No update runs in this test: asking for a resolved style brings it up to date, through the
  // parents too. Half of 20 is 10, and half of 30 is 15.
  EXPECT_EQ(text->ResolvedStyle().FontSize(), 20);
  text->Style().SetFontSize(Length::Percent(50));
  EXPECT_EQ(text->ResolvedStyle().FontSize(), 10);
  box->Style().SetFontSize(30);
  EXPECT_EQ(text->ResolvedStyle().FontSize(), 15);
  text->Style().SetOpacity(0.5f);
  EXPECT_EQ(text->ResolvedStyle().Transform().opacity, 0.5f);
  text->Style().SetOpacity(StyleKeyword::Null);
  EXPECT_EQ(text->ResolvedStyle().Transform().opacity, 1);
  box->RemoveFromHierarchy();
  text->RemoveFromHierarchy();
  EXPECT_EQ(text->ResolvedStyle().FontSize(), 7);  // of the default
  EXPECT_TRUE(text->IsDisplayed());
  // The element is displayed already, so nothing is written into its own style.
  text->SetDisplay(true);
  EXPECT_EQ(text->Style().Display().Keyword(), StyleKeyword::Undefined);
}

TEST_F(PanelTest, SchedulesActions) {
  auto box = Named("box");
  std::string log;
  box->Schedule([&] { log += "once "; }).Keep();
  box->Schedule([&] { log += "late "; }, {.delay = 1}).Keep();
  int left = 2;
  // The end is asked for after each run, so a count of 2 gives two runs, the first of them without
  // delay.
  box->Schedule([&] { log += "often "; }, {.every = 0.5, .until = [&] { return --left == 0; }}).Keep();
  auto pass = [&](double seconds) {
    clock.Advance(seconds);
    panel->Update();
    return std::exchange(log, "");
  };
  // Nothing runs while the element is in no panel, and waiting does not start either.
  EXPECT_EQ(pass(1), "");
  root.Add(box);
  EXPECT_EQ(pass(0), "once often ");
  EXPECT_EQ(pass(0.3), "");
  box->RemoveFromHierarchy();
  EXPECT_EQ(pass(10), "");  // waits
  root.Add(box);
  // Time outside does not count: 0.3 before and 0.3 after make 0.6, enough for the interval of 0.5
  // but not for the delay of 1. Another 0.5 makes 1.1, and the late one runs.
  EXPECT_EQ(pass(0.3), "often ");
  EXPECT_EQ(pass(0.5), "late ");
  auto connection = box->Schedule([&] { log += "closed "; });
  connection.Close();
  // The action takes its own element out and drops the reference held here, so the panel has to
  // survive an element that may vanish while its action runs.
  box->Schedule([&] {
    log += "last ";
    box->RemoveFromHierarchy();
    box = nullptr;
  }).Keep();
  EXPECT_EQ(pass(0), "last ");
  root.Schedule([&] {
    log += "failed ";
    // An action that fails counts as done and is not tried again.
    throw Error("once");
  }).Keep();
  EXPECT_EQ(pass(0), "failed ");
  EXPECT_EQ(pass(1), "");
}

TEST_F(PanelTest, ScalesPanels) {
  panel->SetDisplay({1080, 1920}, 326);
  // 326 dots per inch are twice the 163 at which a unit is a pixel. World positions are pixels
  // from the bottom: (100, 1900) is 20 pixels below the top, so (50, 10) in units.
  EXPECT_EQ(panel->ScaledPixelsPerPoint(), 2);
  EXPECT_EQ(panel->GetScaledDisplayWidth(), 540);
  EXPECT_EQ(panel->LocalToWorld({0, 0}), (Vector2{0, 1920}));
  EXPECT_EQ(panel->WorldToLocal({100, 1900}), (Vector2{50, 10}));
  panel->ValidateLayout();
  EXPECT_EQ(root.Layout(), (Rect{0, 0, 540, 960}));
  root.Style().SetWidth(StyleKeyword::Null);
  auto settings = std::make_shared<PanelSettings>(*panel->Settings());
  settings->scaleMode = PanelSettings::ScaleMode::ScreenSize;
  // The width decides here: 1080 / 270 gives a scale of 4, and 1920 / 4 a height of 480.
  settings->referenceResolution = {270, 100};
  panel->SetSettings(settings);
  panel->ValidateLayout();
  EXPECT_EQ(root.Layout(), (Rect{0, 0, 270, 480}));
  auto box = AddBox(root, "box", {0, 0, 2.625f, 2.875f});
  EXPECT_EQ(box->GetPixelSize(), std::nullopt);
  panel->ValidateLayout();
  // At a scale of 4 the sides are 10.5 and 11.5 pixels, which become 10 and 12.
  EXPECT_EQ(box->GetPixelSize(), (Vector2Int{10, 12}));
  root.SetDisplay(false);
  panel->ValidateLayout();
  root.SetDisplay(true);
  EXPECT_EQ(box->GetPixelSize(), std::nullopt) << "before it has a place again";
  panel->ValidateLayout();
  EXPECT_EQ(box->GetPixelSize(), (Vector2Int{10, 12}));
}

// Members are destroyed in reverse, so the interface goes before the loop, window and input it was
// given.
struct PanelsInTheFrame : testing::Test {
  FrameLoop loop;
  ManualWindow window{{200, 100}};
  GraphicsDevice device{window};
  InputQueue input;
  Connection next = loop.Add(Phase::Input, "Touches", [this] { input.NextFrame(); });
  Interface interface{loop, window, input};
};

TEST_F(PanelsInTheFrame, ShareInputByTheirOrder) {
  auto show = [&](int order, Rect place, std::string& log) {
    auto settings = std::make_shared<PanelSettings>();
    settings->sortingOrder = order;
    auto panel = Panel::Create(settings);
    auto box = Make<VisualElement>();
    box->Style().SetWidth(place.width);
    box->Style().SetHeight(place.height);
    box->Style().SetBackgroundColor(order ? Color{0, 1, 0, 1} : Color{1, 0, 0, 1});
    // The order is copied because the callback outlives this call; the log is a reference, so it
    // has to be declared before the panels.
    box->RegisterCallback<PointerDownEvent>([&log, order](PointerDownEvent& event) {
      log += fmt::to_string(order);
      static_cast<VisualElement*>(event.CurrentTarget())->CapturePointer(event.pointerId);
    }).Keep();
    box->RegisterCallback<PointerUpEvent>([&log] { log += "up"; }).Keep();
    panel->VisualTree()->Add(box);
    return panel;
  };
  std::string log;
  auto above = show(1, {0, 0, 50, 50}, log), below = show(0, {0, 0, 100, 100}, log);
  loop.RunFrame();
  auto picture = device.ReadPixels();
  // Row 90 is 10 from the top. At column 10 both boxes lie, and the higher order wins; column 80
  // belongs to the lower one alone.
  EXPECT_EQ(picture.At(10, 90).g, 255);
  EXPECT_EQ(picture.At(80, 90).r, 255);
  EXPECT_TRUE(device.IsDisplayDrawn());
  device.Present();
  loop.RunFrame();
  EXPECT_FALSE(device.IsDisplayDrawn()) << "nothing has changed";
  // Tells that the window's content was lost, so the panels have to be drawn again though they did
  // not change.
  ++window.Change().exposures;
  loop.RunFrame();
  EXPECT_TRUE(device.IsDisplayDrawn());
  input.FingerDown(0, {10, 90});
  input.FingerDown(1, {80, 90});
  loop.RunFrame();
  // The finger leaves over the other panel, but its pointer was captured on the way down, so
  // exactly one box hears of it.
  input.FingerUp(0, {80, 90});
  loop.RunFrame();
  EXPECT_EQ(log, "10up");
}

TEST_F(PanelsInTheFrame, TakeNoMemoryWhileNothingChanges) {
  // The symbol is weak, so its address is null where no sanitizer is linked.
  if (!__sanitizer_install_malloc_and_free_hooks) GTEST_SKIP() << "nobody counts here";
  auto panel = Panel::Create(std::make_shared<PanelSettings>());
  panel->VisualTree()->Add(Make<Label>("text"));
  auto frame = [&] {
    loop.RunFrame();
    device.Present();
  };
  // The first frames may allocate, for layout, letters and buffers that later ones use again.
  for (int i = 0; i < 3; ++i) frame();
  // Counts per thread, so work on other threads does not disturb it. Being static, it can be used
  // by a lambda without captures, which is what a plain function pointer needs.
  static thread_local int allocations = 0;
  __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++allocations; },
                                            [](const volatile void*) {});
  allocations = 0;
  frame();
  EXPECT_EQ(allocations, 0);
}

}  // namespace Vaziza::Engine
