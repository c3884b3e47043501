/*
 * Sends events and input through a panel and checks who gets them, in what order, and what state
 * is left. The EventTest group follows one made-up event along a chain of three elements whose
 * callbacks log each step and can be told to stop it or change the tree. The PanelTest group sends
 * pointers, keys and wheel turns and reads logs, focus, hover or the values of controls. Positions
 * are judged by the layout, so tests run ValidateLayout or Update once a change has to count. Logs
 * are often emptied by std::exchange, so that the next check starts afresh.
 */
#include "engine/PanelTest.h"
#include "engine/ui/DropdownField.h"
#include "engine/ui/ProgressBar.h"
#include "engine/ui/Slider.h"

namespace Vaziza::Engine {

namespace {

struct Ping : EventOf<Ping> {
  static constexpr std::string_view Name = "Ping";
  int value = 0;
};

// a > b > c
class EventTest : public PanelTest {
 protected:
  EventTest() {
    root.Add(a);
    a->Add(b);
    b->Add(c);
    for (auto& element : {a, b, c}) {
      for (auto phase : {TrickleDown::NoTrickleDown, TrickleDown::TrickleDown}) {
        // The name is copied, since a test drops c while c's own callback runs. Stopping comes
        // before the action, and both come after the log entry.
        element->RegisterCallback<Ping>([this, phase, name = element->Name()](Ping& event) {
          const auto step = (phase == TrickleDown::TrickleDown ? "v" : "^") + name;
          log += step;
          if (step == stopAt) event.StopPropagation();
          if (then.contains(step)) then[step]();
        }, phase).Keep();
      }
    }
  }
  std::string Send() {
    auto event = Ping::GetPooled();
    c->SendEvent(*event);
    return std::exchange(log, "");
  }
  Ref<VisualElement> a = Named("a"), b = Named("b"), c = Named("c");
  std::string log, stopAt;
  std::map<std::string, std::function<void()>> then;
};

}  // namespace

TEST_F(EventTest, TravelsDownAndUp) {
  EXPECT_EQ(Send(), "vavbvc^c^b^a");
  stopAt = "vb";
  EXPECT_EQ(Send(), "vavb");
  // Stopping at the target's first callback still lets its second one run; only the way up to b
  // and a is cut off.
  stopAt = "vc";
  EXPECT_EQ(Send(), "vavbvc^c");
  stopAt = "^c";
  EXPECT_EQ(Send(), "vavbvc^c");
}

TEST_F(EventTest, HandlersMayChangeTheTree) {
  then["vc"] = [&] { b->RemoveFromHierarchy(); };  // the target's own ancestors
  // c and b are out of the panel by then: the target still hears the way up, b does not, and a
  // does.
  EXPECT_EQ(Send(), "vavbvc^c^a");
  a->Add(b);
  then.clear();
  // The test gives up its own reference inside the callback. Afterwards the element must be gone,
  // and the event answers null for its target instead of keeping it alive.
  Weak<VisualElement> gone = c;
  then["^c"] = [&] {
    c->RemoveFromHierarchy();
    c = nullptr;
  };
  auto event = Ping::GetPooled();
  c->SendEvent(*event);
  EXPECT_TRUE(gone.expired());
  EXPECT_EQ(event->Target(), nullptr);
}

TEST_F(EventTest, ConnectionsEndCallbacks) {
  int calls = 0;
  // Declared first so the other callback can close it. That works in the middle of a dispatch: the
  // count is 1, not 11.
  Connection second;
  auto first = c->RegisterCallback<Ping>([&] {
    ++calls;
    second.Close();
  });
  second = c->RegisterCallback<Ping>([&] { calls += 10; });
  Send();
  EXPECT_EQ(calls, 1);
  // The assignment ends the old callback, so the count goes from 1 to 101 and not to 102.
  first = c->RegisterCallback<Ping>([&] { calls += 100; });  // replaces
  Send();
  EXPECT_EQ(calls, 101);
  // Unlike StopPropagation, this also silences the target's remaining callbacks, so the one adding
  // 100 does not run.
  c->RegisterCallback<Ping>([](Ping& event) { event.StopImmediatePropagation(); }, TrickleDown::TrickleDown).Keep();
  Send();
  EXPECT_EQ(calls, 101);
}

TEST_F(EventTest, PoolsWhatNobodyHolds) {
  auto kept = Ping::GetPooled();
  kept->value = 7;
  // The handle ends with this statement and the event goes back to the pool; only the bare pointer
  // stays.
  auto* other = Ping::GetPooled().get();
  EXPECT_NE(other, kept.get());
  EXPECT_EQ(kept->value, 7);
  // Written after the return to the pool, so the event has to be reset when it is handed out
  // again.
  other->value = 3;
  other->StopPropagation();
  auto again = Ping::GetPooled();
  EXPECT_EQ(again.get(), other);
  EXPECT_EQ(again->value, 0);
  EXPECT_FALSE(again->IsPropagationStopped());
  EXPECT_THROW(([&] {
                 c->RegisterCallback<Ping>([] { throw Error("no"); }).Keep();
                 c->SendEvent(*again);
               }()),
               Error);
  // The exception must not leave the event marked as under way, or its next use would find old
  // state.
  EXPECT_FALSE(again->IsDispatched());
  EXPECT_EQ(again->CurrentTarget(), nullptr);
}

TEST_F(PanelTest, PicksThroughTransforms) {
  auto box = AddBox(root, "box", {20, 20, 100, 60});
  // far begins at 150, outside its parent's width of 100, and can still be picked while the
  // overflow is visible.
  auto left = AddBox(*box, "left", {0, 0, 50, 60}), far = AddBox(*box, "far", {150, 0, 20, 60});
  panel->ValidateLayout();
  EXPECT_EQ(NameAt({30, 30}), "left");
  EXPECT_EQ(NameAt({100, 30}), "box");
  EXPECT_EQ(NameAt({175, 30}), "far");
  EXPECT_EQ(NameAt({5, 5}), "-");
  // The mirror stands at x 70, the middle of the box: left moves from 20..70 to 70..120, and panel
  // x 115 becomes 5 inside it.
  box->Style().SetScale(Vector2{-1, 1});  // mirrored in place
  panel->ValidateLayout();
  EXPECT_EQ(NameAt({30, 30}), "box");
  EXPECT_EQ(NameAt({110, 30}), "left");
  EXPECT_EQ(left->WorldBound(), (Rect{70, 20, 50, 60}));
  EXPECT_EQ(left->WorldToLocal(Vector2{115, 30}), (Vector2{5, 10}));
  EXPECT_EQ(box->BoundingBox(), (Rect{0, 0, 170, 60}));
  box->Style().SetScale(Vector2{1, 1});
  box->Style().SetRotate(Rotate{{90}});  // around (70, 50)
  panel->ValidateLayout();
  // A quarter turn brings the left half to the top, y 0 to 50, and the box to x 40 to 100, so 30
  // misses it.
  EXPECT_EQ(NameAt({70, 10}), "left");
  EXPECT_EQ(NameAt({30, 50}), "-");
  box->Style().SetRotate(StyleKeyword::Null);
  box->Style().SetOverflow(Overflow::Hidden);
  panel->ValidateLayout();
  EXPECT_EQ(NameAt({175, 30}), "-");
  // Clipped children count no more: the bounds shrink from 170, where far ended, to the box's own
  // 100.
  EXPECT_EQ(box->BoundingBox(), (Rect{0, 0, 100, 60}));
  box->SetPicking(PickingMode::Ignore);
  EXPECT_EQ(NameAt({100, 30}), "-");
  EXPECT_EQ(NameAt({30, 30}), "left");
  left->Style().SetVisibility(Visibility::Hidden);
  panel->ValidateLayout();
  EXPECT_EQ(NameAt({30, 30}), "-");
  // A width of zero cannot be turned back into local coordinates; picking must then find nothing.
  box->Style().SetScale(Vector2{0, 1});
  panel->ValidateLayout();
  EXPECT_EQ(NameAt({70, 30}), "-");
}

TEST_F(PanelTest, CapturesPointers) {
  auto a = AddBox(root, "a", {0, 0, 50, 50}), b = AddBox(root, "b", {50, 0, 50, 50});
  panel->ValidateLayout();
  std::string log;
  for (auto& element : {a, b}) {
    auto add = [&log, e = element.get()](std::string_view what) { log += fmt::format("{}{} ", what, e->Name()); };
    element->RegisterCallback<PointerDownEvent>([=](PointerDownEvent& event) {
      add("+");
      static_cast<VisualElement*>(event.CurrentTarget())->CapturePointer(event.pointerId);
    }).Keep();
    element->RegisterCallback<PointerMoveEvent>([=](PointerMoveEvent& event) {
      add(fmt::format("{}:", event.LocalPosition().x));
    }).Keep();
    element->RegisterCallback<PointerUpEvent>([=] { add("-"); }).Keep();
  }
  Point(PointerInput::Down, {10, 10});
  Point(PointerInput::Down, {60, 10}, FirstTouchPointer + 1);
  // x 70 is over b, but a holds this pointer and gets it as local 70. After the release the same
  // place goes to b as 70 - 50 = 20.
  Point(PointerInput::Move, {70, 10});
  Point(PointerInput::Up, {70, 10});
  EXPECT_FALSE(a->HasPointerCapture(FirstTouchPointer));
  Point(PointerInput::Move, {70, 10});
  EXPECT_EQ(log, "+a +b 70:a -a 20:b ");
  b->RemoveFromHierarchy();
  EXPECT_FALSE(b->HasPointerCapture(FirstTouchPointer + 1));
  Point(PointerInput::Up, {60, 10}, FirstTouchPointer + 1);
}

TEST_F(PanelTest, MovesTheFocus) {
  std::string log;
  auto add = [&](std::string name, float x) {
    auto box = AddBox(root, name, {x, 0, 20, 20});
    box->SetFocusable(true);
    auto listen = [&]<class E>(E*, std::string_view sign) {
      box->RegisterCallback<E>([&log, sign, name](E& event) {
        auto other = event.relatedTarget.lock();
        log += fmt::format("{}{}({}) ", sign, name, other ? other->Name() : "");
      }).Keep();
    };
    listen(static_cast<FocusOutEvent*>(nullptr), "<");
    listen(static_cast<FocusInEvent*>(nullptr), ">");
    listen(static_cast<BlurEvent*>(nullptr), "-");
    listen(static_cast<FocusEvent*>(nullptr), "+");
    return box;
  };
  auto a = add("a", 0), b = add("b", 30), c = add("c", 60);
  auto inner = AddBox(*c, "inner", {0, 0, 10, 10});
  panel->ValidateLayout();
  Point(PointerInput::Down, {5, 5});
  EXPECT_EQ(std::exchange(log, ""), ">a() +a() ");
  Press(Key::Tab);
  // Both out and in events come before blur and focus, and each names the element on the other
  // side.
  EXPECT_EQ(std::exchange(log, ""), "<a(b) >b(a) -a(b) +b(a) ");
  EXPECT_TRUE(b->HasPseudoState(PseudoState::Focus));
  Point(PointerInput::Down, {65, 5});
  EXPECT_TRUE(c->HasFocus(false));
  Press(Key::Tab);
  EXPECT_TRUE(a->HasFocus());
  Press(Key::Tab, {.shift = true});
  EXPECT_TRUE(c->HasFocus());
  Point(PointerInput::Down, {150, 50});  // on nothing
  EXPECT_TRUE(c->HasFocus());
  log.clear();
  // Blur waits for the next Update, which leaves b time to take the focus and keep it.
  panel->Blur();
  EXPECT_TRUE(c->HasFocus());
  b->Focus();
  panel->Update();
  EXPECT_TRUE(b->HasFocus()) << "whoever takes it first keeps it";
  panel->Blur();
  panel->Update();
  EXPECT_EQ(panel->Focus().FocusedElement(), nullptr);
  b->Focus();
  b->SetEnabled(false);
  EXPECT_FALSE(b->CanGrabFocus());
  b->RemoveFromHierarchy();
  EXPECT_EQ(panel->Focus().FocusedElement(), nullptr);
  EXPECT_FALSE(panel->Blur());

  // Answers with whatever has the focus, here nothing, so the press on a moves no focus: presses
  // go by the ring too.
  struct Stubborn : IFocusRing {
    VisualElement* Next(VisualElement* current, EventBase&) override { return current; }
  };
  panel->Focus().SetRing(std::make_unique<Stubborn>());
  Point(PointerInput::Down, {5, 5});
  EXPECT_FALSE(a->HasFocus());
}

TEST_F(PanelTest, ButtonsAreClicked) {
  int clicks = 0;
  auto button = Make<Button>([&] { ++clicks; });
  button->SetText("Button");
  root.Add(button);
  panel->ValidateLayout();
  Point(PointerInput::Down, {5, 5});
  EXPECT_TRUE(button->HasPseudoState(PseudoState::Active));
  Point(PointerInput::Up, {5, 5});
  EXPECT_EQ(clicks, 1);
  EXPECT_FALSE(button->HasPseudoState(PseudoState::Active));
  // A release outside the button is no click, though the focus stays, so Enter works afterwards.
  Point(PointerInput::Down, {5, 5});
  Point(PointerInput::Up, {5, 90});
  EXPECT_EQ(clicks, 1);
  Press(Key::Enter);
  EXPECT_EQ(clicks, 2);
  root.SetEnabled(false);
  Press(Key::Enter);
  Point(PointerInput::Down, {5, 5});
  Point(PointerInput::Up, {5, 5});
  EXPECT_EQ(clicks, 2);
}

TEST_F(PanelTest, FocusPassesElementsThatLeave) {
  auto first = Named("first"), second = Named("second");
  for (auto& each : {first, second}) {
    each->SetFocusable(true);
    root.Add(each);
  }
  panel->Update();
  first->Focus();
  // The next holder leaves while the old one is being told, so the focus must end up nowhere.
  first->RegisterCallback<FocusOutEvent>([&] { second->RemoveFromHierarchy(); }).Keep();
  second->Focus();
  EXPECT_EQ(panel->Focus().FocusedElement(), nullptr);
}

TEST_F(PanelTest, ExplainsWhatTheMouseRestsOn) {
  auto text = AddBox(root, "text", {0, 0, 100, 20});
  auto label = Make<Label>("a text that is much too long for its box");
  label->Style().SetWhiteSpace(WhiteSpace::NoWrap);
  label->Style().SetTextOverflow(TextOverflow::Ellipsis);
  text->Add(label);
  AddBox(root, "button", {0, 50, 100, 50})->SetTooltip("Press");
  auto shownAt = [&](Vector2 place) {
    Point(PointerInput::Move, place, MousePointer);
    panel->Update();
    // The move has taken away the last tooltip, and the new one needs the mouse to rest first.
    EXPECT_FALSE(root.Q({}, "tooltip"));
    clock.Advance(1);
    panel->Update();
    auto tooltip = root.Q<Label>({}, "tooltip");
    if (tooltip) {
      const Rect area = tooltip->Layout();
      EXPECT_LE(area.Max().y, 100);
      EXPECT_TRUE(area.x == place.x || area.Max().x == 200 || area.x == 0) << area.x;  // there, or at the edge
    }
    return tooltip ? tooltip->Text() : "";
  };
  EXPECT_EQ(shownAt({5, 5}), label->Text());
  EXPECT_EQ(shownAt({5, 95}), "Press");
  EXPECT_EQ(shownAt({150, 5}), "");
  // Text without a break, far larger than the panel, must still be shown and end within the
  // panel's height.
  AddBox(root, "novel", {150, 50, 50, 50})->SetTooltip(std::string(10'000, 'm'));
  EXPECT_NE(shownAt({155, 55}), "");
  label->SetDisplayTooltipWhenElided(false);
  EXPECT_EQ(shownAt({5, 5}), "");

  // What comes up under a mouse that has just pressed something waits until that moves.
  Point(PointerInput::Down, {150, 5}, MousePointer);
  Point(PointerInput::Up, {150, 5}, MousePointer);
  AddBox(root, "page", {0, 0, 200, 100})->SetTooltip("Page");
  EXPECT_EQ(shownAt({150, 5}), "");
  EXPECT_EQ(shownAt({151, 5}), "Page");
}

TEST_F(PanelTest, NothingIsHoveredOnceTheMouseHasLeftOrAFingerTouches) {
  auto box = AddBox(root, "box", {0, 0, 50, 50});
  panel->Update();
  for (auto [kind, pointer] : {std::pair(PointerInput::Leave, MousePointer), {PointerInput::Down, FirstTouchPointer}}) {
    Point(PointerInput::Move, {5, 5}, MousePointer);
    EXPECT_TRUE(box->HasPseudoState(PseudoState::Hover));
    Point(kind, {0, 60}, pointer);
    EXPECT_FALSE(box->HasPseudoState(PseudoState::Hover));
    // A repaint and an update must not bring the hover back from the mouse's last place.
    box->MarkDirtyRepaint();
    panel->Update();
    EXPECT_FALSE(box->HasPseudoState(PseudoState::Hover));
  }
}

TEST_F(PanelTest, LinksArePressed) {
  auto label = Make<Label>("see <link=\"terms\">terms</link>");
  root.Add(label);
  panel->ValidateLayout();
  std::string log;
  label->RegisterCallback<PointerDownLinkEvent>([&](PointerDownLinkEvent& e) { log += "+" + e.linkId; }).Keep();
  label->RegisterCallback<PointerOutLinkEvent>([&](PointerOutLinkEvent& e) { log += "-" + e.linkId; }).Keep();
  const Vector2 link = label->ShownText().links.at(0).area.Center();
  Point(PointerInput::Down, {2, 5});
  Point(PointerInput::Up, {2, 5});
  EXPECT_EQ(log, "");
  for (int pointer : {MousePointer, FirstTouchPointer}) {
    Point(PointerInput::Down, link, pointer);
    Point(PointerInput::Up, link, pointer);
    EXPECT_EQ(std::exchange(log, ""), "+terms-terms");
  }
}

TEST_F(PanelTest, ControlsTellNewValuesOnce) {
  auto bar = Make<ProgressBar>();
  std::string log;
  bar->RegisterCallback<FloatChangeEvent>([&](FloatChangeEvent& event) {
    log += fmt::format("{}>{} ", event.previousValue, event.newValue);
  }).Keep();
  bar->SetValue(3);
  root.Add(bar);
  // Nothing was sent before the bar had a panel, and the same value again is no change, so the log
  // starts with 3>150.
  bar->SetValue(3);
  bar->SetValue(150);
  bar->SetValueWithoutNotify(20);
  EXPECT_EQ(bar->Value(), 20);
  EXPECT_EQ(std::exchange(log, ""), "3>150 ");

  auto slider = Make<SliderInt>();
  slider->SetHighValue(4);
  slider->Style().SetPosition(Position::Absolute);
  slider->PhysicalChildren()[0]->Style().SetWidth(100);
  slider->PhysicalChildren()[0]->Style().SetHeight(20);
  root.Add(slider);
  slider->SendToBack();
  slider->RegisterCallback<IntChangeEvent>([&](IntChangeEvent& event) {
    log += fmt::format("{}>{} ", event.previousValue, event.newValue);
  }).Keep();
  panel->ValidateLayout();
  const float y = slider->WorldBound().Center().y;
  bar->RemoveFromHierarchy();
  Point(PointerInput::Down, {30, y});
  Point(PointerInput::Move, {35, y});
  Point(PointerInput::Move, {500, y});
  Point(PointerInput::Up, {500, y});
  Point(PointerInput::Down, {30, y});  // somebody scrolls a list around it
  Point(PointerInput::Move, {31, y + 40});
  Point(PointerInput::Up, {31, y + 40});
  const auto press = [&](std::initializer_list<Key> keys) {
    for (const Key key : keys) {
      auto down = KeyDownEvent::GetPooled();
      down->key = key;
      slider->SendEvent(*down);
    }
  };
  press({Key::Left, Key::Right, Key::Right, Key::Home});
  // The first drag gives 1, then 4 as the end of the range. The mostly vertical drag changes
  // nothing, nor does Right at 4.
  EXPECT_EQ(std::exchange(log, ""), "0>1 1>4 4>3 3>4 4>0 ");
  slider->Style().SetScale(Scale(Vector2{-1, 1}));  // as where one reads from right to left
  panel->ValidateLayout();
  press({Key::Left, Key::Left, Key::Right});
  EXPECT_EQ(log, "0>1 1>2 2>1 ");
}

TEST_F(PanelTest, DropdownOpensItsMenu) {
  auto dropdown = Make<DropdownField>();
  dropdown->SetChoices({"one", "two"});
  dropdown->SetValue("one");
  root.Add(dropdown);
  int changes = 0;
  dropdown->RegisterCallback<StringChangeEvent>([&] { ++changes; }).Keep();
  panel->ValidateLayout();
  Point(PointerInput::Down, {5, 5});
  ASSERT_TRUE(dropdown->IsOpen());
  auto menu = root.Q({}, DropdownField::MenuUssClassName);
  EXPECT_EQ(menu->Parent(), &root);
  // Taking the menu out from outside must close the dropdown, or it would count as open without
  // one.
  menu->RemoveFromHierarchy();
  EXPECT_FALSE(dropdown->IsOpen());
  dropdown->Open();
  panel->ValidateLayout();
  auto item = root.Q({}, DropdownField::MenuUssClassName)->Q<Button>({}, DropdownField::MenuItemUssClassName);
  ASSERT_TRUE(item);
  // Counts as the first change, to "two" while the menu is open; choosing "one" in the menu is the
  // second.
  dropdown->SetIndex(1);
  item->SendEvent(*NavigationSubmitEvent::GetPooled());
  EXPECT_EQ(dropdown->Value(), "one");
  EXPECT_EQ(changes, 2);
  EXPECT_FALSE(dropdown->IsOpen());
}

TEST_F(PanelTest, EachChoiceOfALongMenuCanBeReached) {
  auto dropdown = Make<DropdownField>();
  std::vector<std::string> choices;
  for (int i = 0; i < 60; ++i) choices.push_back(fmt::format("choice {}", i));
  dropdown->SetChoices(choices);
  root.Add(dropdown);
  panel->ValidateLayout();
  auto open = [&] {
    dropdown->Open();
    panel->ValidateLayout();
    EXPECT_EQ(DropdownField::Current(), dropdown.get());
    return root.Q({}, DropdownField::MenuContainerUssClassName);
  };
  Vector2 middle = open()->WorldBound().Center();
  // Far more than the menu's length, so it ends at the last choices; the middle then shows one
  // beyond 50.
  panel->SendInput(WheelInput{{middle.x, 100 - middle.y}, {0, -1000}});
  panel->ValidateLayout();
  Point(PointerInput::Down, middle);
  Point(PointerInput::Up, middle);
  EXPECT_GT(dropdown->Index(), 50);

  dropdown->SetIndex(20);
  auto menu = open();
  auto item = menu->ElementAt(20);
  EXPECT_TRUE(menu->WorldBound().Overlaps(item->WorldBound())) << "the chosen one is in sight";
  middle = item->WorldBound().Center();
  Point(PointerInput::Down, middle);
  Point(PointerInput::Move, {middle.x, middle.y + 30});
  Point(PointerInput::Up, {middle.x, middle.y + 30});
  EXPECT_TRUE(dropdown->IsOpen()) << "a drag chooses nothing";
  // The highlight starts at the chosen 20 and the drag has not moved it, so three steps lead to
  // 23.
  for (int i = 0; i < 3; ++i) Press(Key::Down);
  Press(Key::Enter);
  EXPECT_EQ(dropdown->Index(), 23);
  EXPECT_TRUE(dropdown->HasFocus());
  EXPECT_EQ(DropdownField::Current(), nullptr);
}

}  // namespace Vaziza::Engine
