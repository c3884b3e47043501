/*
 * Drives text fields through a panel with typed text, compositions, keys, wheel and pointers, and
 * checks what the shared EditOverlay shows, selects and writes back. The fixture puts two fields
 * into the panel and gathers their change events in one log, so a test can check both values and
 * reports. Focus decides which field gets the input: a test focuses or presses a field, sends
 * input, then reads its value or the overlay's selection. Checks that rest on positions need an
 * Update first, since that brings the layout up to date.
 */
#include "engine/PanelTest.h"
#include "engine/ui/TextField.h"
#include "engine/ui/TextSelection.h"

namespace Vaziza::Engine {

namespace {

class ElementEditing : public PanelTest {
 protected:
  ElementEditing() {
    for (auto& field : {first, second}) {
      root.Add(field);
      field->RegisterCallback<StringChangeEvent>([&](StringChangeEvent& event) { log += event.newValue + ";"; }).Keep();
    }
    panel->Update();
  }
  // This body runs before the fields are destroyed and before the base class gives up the panel,
  // so the focus can still be taken away in order.
  ~ElementEditing() override { panel->Focus().Focus(nullptr); }
  void Type(std::string text) { panel->SendInput(TextInput{std::move(text)}); }

  Ref<TextField> first = Make<TextField>(), second = Make<TextField>("Label");
  std::string log;
};

}  // namespace

TEST_F(ElementEditing, FocusBringsTheOverlay) {
  Type("nobody listens");
  first->Focus();
  auto& overlay = EditOverlay::Current();
  ASSERT_TRUE(overlay.IsShown());
  EXPECT_EQ(first->InputPart()->TextPart()->ResolvedStyle().Transform().opacity, 0);
  Type("ab");
  Press(Key::Left);
  // Left has moved the caret from 2 to 1, so the x lands between a and b and the caret ends at 2.
  // The move itself reports no change.
  Type("x");
  EXPECT_EQ(first->Value(), "axb");
  EXPECT_EQ(std::exchange(log, ""), "ab;axb;");
  Press(Key::Left, {.shift = true});
  EXPECT_EQ(EditedSelection().anchor, 2);
  EXPECT_EQ(EditedSelection().caret, 1);
  Press(Key('a'), {.control = true});
  Press(Key('x'), {.control = true});
  EXPECT_EQ(first->Value(), "");
  Press(Key::Tab);
  EXPECT_TRUE(second->HasFocus());
  EXPECT_EQ(first->InputPart()->TextPart()->ResolvedStyle().Transform().opacity, 1);
  Press(Key('v'), {.control = true});
  EXPECT_EQ(second->Value(), "axb");
  second->SetValue("set");
  EXPECT_EQ(overlay.Text(), "set");
  second->RemoveFromHierarchy();
  EXPECT_FALSE(overlay.IsShown());
}

TEST_F(ElementEditing, WhatStrangersWriteCoversNoMoreThanTheirField) {
  auto field = Make<TextField>();
  field->SetMark(this);
  field->SetMultiline(true);
  field->Style().SetHeight(20);
  field->Style().SetFlexDirection(FlexDirection::Row);  // what stands in it is as high as it needs
  field->Style().SetAlignItems(Align::Center);
  field->Style().SetWhiteSpace(WhiteSpace::PreWrap);
  field->SetValue("1\n2\n3\n4\n5\n6");
  root.Clear();
  root.Add(field);
  AddBox(root, "button", {0, 40, 200, 20});
  panel->Update();
  field->Focus();
  // The overlay takes its place only after the focus, hence a second update. Six lines overflow
  // the height of 20, yet must not take the hit from the button at 40 to 60.
  panel->Update();
  EXPECT_NE(NameAt({50, 10}), "button");
  EXPECT_EQ(NameAt({50, 50}), "button");
}

TEST_F(ElementEditing, TheOverlayLiesOverTheTextEachTime) {
  for (int i = 0; i < 2; ++i) {
    first->Focus();
    panel->Update();
    EXPECT_GT(panel->VisualTree()->Children().back()->Layout().width, 0);
    panel->Focus().Focus(nullptr);
  }
}

TEST_F(ElementEditing, KeepsWhatWasComposed) {
  auto compose = [&](std::string text, int caret) { panel->SendInput(CompositionInput{std::move(text), caret, 0}); };
  first->Focus();
  compose("ni", 2);
  compose("", 0);  // given up, or chosen: then it comes as text
  Type("你");
  EXPECT_EQ(first->Value(), "你");
  compose("hao", 3);
  // A composition reports nothing while it runs. Home keeps "hao" where it stands and only then
  // moves, so the next composition goes in front of 你.
  Press(Key::Home);
  EXPECT_EQ(first->Value(), "你hao");
  compose("한국", 1);
  Press(Key::Tab);
  EXPECT_EQ(first->Value(), "한국你hao");
  EXPECT_EQ(log, "你;你hao;한국你hao;");
}

TEST_F(ElementEditing, OnePanelAtATimeHasTheKeyboard) {
  auto other = Panel::Create(std::make_shared<PanelSettings>());
  auto field = Make<TextField>();
  other->VisualTree()->Add(field);
  other->Update();
  first->Focus();
  field->Focus();
  EXPECT_FALSE(first->HasFocus());
  EXPECT_TRUE(EditOverlay::Current().IsShown());
  other->SendInput(TextInput{"a"});
  EXPECT_EQ(field->Value(), "a");
  // The fixture's destructor clears the focus of its own panel only, so this one has to be cleared
  // here.
  other->Focus().Focus(nullptr);
  EXPECT_FALSE(EditOverlay::Current().IsShown());
}

TEST_F(ElementEditing, ClicksSelectWhatTheFieldWants) {
  first->SetValue("one two");
  first->Focus();
  panel->Update();
  const auto selected = [&](int clicks) {
    // Input counts y from the bottom of the panel, which is 100 high, and layout counts it from
    // the top.
    const Vector2 at = EditOverlay::Current().CaretArea().Center();
    for (auto kind : {PointerInput::Down, PointerInput::Up}) {
      panel->SendInput(PointerInput{kind, MousePointer, {at.x, 100 - at.y}, clock.Seconds(), 0, clicks});
    }
    const auto [anchor, caret] = EditedSelection();
    // Puts the caret back to the end, so the next click finds the caret area in the same place.
    EditOverlay::Current().Select(7, 7);
    return std::pair(anchor, caret);
  };
  using Range = std::pair<size_t, size_t>;
  EXPECT_EQ(selected(1), Range(7, 7));
  EXPECT_EQ(selected(2), Range(4, 7));
  EXPECT_EQ(selected(3), Range(0, 7));
  SetClickSelection({.lineByThree = false, .allByFirst = true});
  EXPECT_EQ(selected(3), Range(4, 7)) << "the user has selected something else";
  // The first double click now takes all seven characters, the next only sets the caret:
  // allByFirst works once.
  SetClickSelection({.wordByTwo = false, .allByFirst = true});
  EXPECT_EQ(selected(2), Range(0, 7));
  EXPECT_EQ(selected(2), Range(7, 7));
  second->Focus();
  second->SetValue("one two");
  panel->Update();
  EXPECT_EQ(selected(2), Range(4, 7)) << "another field has its own";
}

TEST_F(ElementEditing, LongTextsStayBelowThePointer) {
  first->SetMultiline(true);
  first->InputPart()->Style().SetHeight(40);
  first->SetValue("0\n1\n2\n3\n4\n5\n6\n7\n8\n9");
  panel->Update();
  const Vector2 top = first->InputPart()->LocalToWorld(first->InputPart()->ContentRect()).Min() + Vector2{1, 1};
  const auto line = [](size_t position) { return position / 2; };
  const auto wait = [&](double seconds) {
    clock.Advance(seconds);
    panel->Update();
  };
  Point(PointerInput::Down, top);
  Point(PointerInput::Up, top);
  panel->Update();
  EXPECT_EQ(line(EditedSelection().caret), 0) << "that is where one has pressed";

  panel->SendInput(WheelInput{{top.x, 100 - top.y}, {0, -1}});
  Point(PointerInput::Down, top);
  EXPECT_EQ(line(EditedSelection().caret), 3);
  Point(PointerInput::Move, {5, -500});
  Point(PointerInput::Move, {5, -600});
  EXPECT_EQ(line(EditedSelection().caret), 3) << "only what one sees";
  // Holding the pointer above the field scrolls with the clock, here one line for each 0.06
  // seconds.
  wait(0.06);
  EXPECT_EQ(line(EditedSelection().caret), 2);
  wait(0.06);
  EXPECT_EQ(line(EditedSelection().caret), 1);
  second->CapturePointer(FirstTouchPointer);
  wait(1);
  EXPECT_EQ(line(EditedSelection().caret), 3) << "something else moves with it";
  EXPECT_EQ(EditedSelection().anchor, EditedSelection().caret);
  Point(PointerInput::Up, {5, -600});
}

TEST_F(ElementEditing, TextsStandInTheMiddleOfAFieldThatGrows) {
  auto& input = *first->InputPart();
  input.Style().SetTextAlign(TextAnchor::MiddleLeft);
  input.Style().SetHeight(0);
  panel->Update();
  first->Focus();
  // The field grows after the overlay has been placed, so a position kept from the time of the
  // focus would be wrong.
  input.Style().SetHeight(200);
  panel->Update();
  panel->Update();
  const Rect field = input.LocalToWorld(input.ContentRect());
  EXPECT_NEAR(EditOverlay::Current().CaretArea().Center().y, field.Center().y, 1);
}

TEST_F(ElementEditing, ThePressThatBeginsSelectsToo) {
  first->SetValue("one two three");
  panel->Update();
  const Vector2 begin = first->InputPart()->LocalToWorld(first->InputPart()->ContentRect()).Min() + Vector2{1, 1};
  const auto drag = [&](int pointer, float way) {
    // Without focus the press has to begin the editing and the selection at once, as no update
    // runs before the move.
    panel->Focus().Focus(nullptr);
    Point(PointerInput::Down, begin, pointer);
    Point(PointerInput::Move, begin + Vector2{way, 0}, pointer);  // in one frame
    Point(PointerInput::Up, begin + Vector2{way, 0}, pointer);
    return EditedSelection().caret;
  };
  const auto selected = drag(MousePointer, 20);
  EXPECT_GT(selected, 0);
  EXPECT_LT(selected, 8);
  EXPECT_EQ(EditedSelection().anchor, 0);
  panel->Update();
  Point(PointerInput::Down, begin);
  Point(PointerInput::Move, begin + Vector2{7, 0});
  EXPECT_EQ(EditedSelection().caret, 0) << "a finger is never still";
  Point(PointerInput::Move, begin + Vector2{20, 0});
  EXPECT_EQ(EditedSelection().caret, selected);
}

TEST_F(ElementEditing, LimitsAndKinds) {
  first->SetMaxLength(3);
  first->Focus();
  Type("abcd");
  EXPECT_LE(first->Value().size(), 3u);
  first->SetMaxLength(-1);
  first->SetValue("one");
  first->SetPasswordField(true);
  EXPECT_EQ(first->InputPart()->TextPart()->Text(), "•••");
  Press(Key::Enter);
  EXPECT_EQ(first->Value(), "one");

  second->SetMultiline(true);
  second->SetDelayed(true);
  second->Focus();
  Type("a");
  Press(Key::Enter);
  Type("b");
  // A delayed field keeps its old value until the focus leaves it.
  EXPECT_EQ(second->Value(), "");
  first->Focus();
  EXPECT_EQ(second->Value(), "a\nb");
  second->SetMultiline(false);
  EXPECT_EQ(second->Value(), "ab");
}

}  // namespace Vaziza::Engine
