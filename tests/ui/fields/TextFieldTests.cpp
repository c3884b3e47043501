/*
 * Drives text fields by touches, keys and composed input, and checks their values, events and
 * caret. Two fields share one log, in which callbacks write what was told and in what order;
 * taking the log empties it. Input that is pushed waits for the next frame, so several pushes
 * before one run count as simultaneous, while the helpers for typing and pressing handle one input
 * at a time. Three texts are told apart: the value, the text in the edit overlay and the one the
 * field displays, which may be masked, decorated or reordered.
 */
#include "ui/TouchTest.h"
#include "ui/fields/UITextField.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UrlDecorator.h"

namespace Vaziza::UI {

namespace {

using Engine::Key;

struct TestDecorator final : UrlUnitDecorator {
  // Accepts whatever link it is given: "..." is there at once, "the place" when the task has
  // finished.
  std::optional<UrlDecorationResult> TryDecorate(const std::string&, const AppCommand&,
                                                 const UrlDecorationConfiguration&) override {
    return UrlDecorationResult{.SyncValue = "...", .AsyncValue = []() -> Task<std::string> { co_return "the place"; }};
  }
};

class TextFields : public TouchTest {
 protected:
  // The log has "=" for a new value, "return:" and "rejected:" with the value concerned, and
  // "back" for a backspace.
  Ref<UITextField> AddField(std::string name) {
    auto field = Add<UITextField>();
    field->RegisterCallback<Engine::StringChangeEvent>([this](Engine::StringChangeEvent& event) {
      log += fmt::format("={} ", event.newValue);
    }).Keep();
    field->RegisterCallback<ReturnEvent>([this](ReturnEvent& event) { log += fmt::format("return:{} ", event.Value); })
        .Keep();
    field->RegisterCallback<ValueRejectedEvent>([this](ValueRejectedEvent& event) {
      log += fmt::format("rejected:{} ", event.Value);
    }).Keep();
    field->RegisterCallback<BackspaceEvent>([this] { log += "back "; }).Keep();
    field->SetName(std::move(name));
    return field;
  }
  std::string Log() { return std::exchange(log, {}); }

  // Declared before the fields, because their initializers call AddField, whose callbacks write
  // here.
  std::string log;
  // The order matters: Tab goes from the first field to the second.
  Ref<UITextField> field = AddField("first"), second = AddField("second");
};

}  // namespace

TEST_F(TextFields, ATouchBringsTheKeyboardAndTypingOneChangeAFrame) {
  EXPECT_FALSE(UITextField::IsTextFieldFocused());
  Tap(*field);
  EXPECT_EQ(UITextField::FocusedTextField(), field.get());
  input.Push(Engine::TextInput{"a"});
  input.Push(Engine::TextInput{"b"});
  input.Push(Engine::TextInput{"c"});
  frames.Run();
  // Three inputs within a frame make a single change.
  EXPECT_EQ(Log(), "=abc ");
  Press(Key::Backspace);
  // The new value is told before the backspace itself.
  EXPECT_EQ(Log(), "=ab back ");
  Press(Key::Enter);
  EXPECT_EQ(Log(), "return:ab ");
  input.Push(Engine::TextInput{"!"});  // and away in the same frame
  input.Press(Key::Tab);
  frames.Run(2);
  EXPECT_EQ(Log(), "=ab! ");
  EXPECT_EQ(UITextField::FocusedTextField(), second.get());
  Type("x");
  EXPECT_EQ(second->Value(), "x");
  EXPECT_EQ(field->Value(), "ab!");
  // Taking the focused field out of the panel ends the focus and hides the edit overlay.
  second->RemoveFromHierarchy();
  EXPECT_FALSE(UITextField::IsTextFieldFocused());
  EXPECT_FALSE(Engine::EditOverlay::Current().IsShown());
}

TEST_F(TextFields, WhatIsStillComposedStaysWhenTheFieldIsLeft) {
  Tap(*field);
  Type("안");
  // The first syllable is already typed, the second is still being composed when the other field
  // is tapped. It must end up in the field that is left, not in the one that is entered.
  input.Push(Engine::CompositionInput{"녕", 1, 0});
  Tap(*second);
  EXPECT_EQ(field->Value(), "안녕");
  EXPECT_EQ(second->Value(), "");
}

TEST_F(TextFields, TheHintMakesWayForWhatIsComposed) {
  // The hint stays in a focused field as long as it is empty. Composed text hides it, and a
  // composition that ends empty brings it back.
  field->ShowPlaceholderOnEmptyFocus = true;
  field->Focus();
  const auto hint = field->Q<UILabel>("", "text-field__placeholder");
  for (std::string text : {"ni", ""}) {
    input.Push(Engine::CompositionInput{text, int(text.size()), 0});
    frames.Run();
    EXPECT_EQ(hint->ResolvedStyle().Transform().opacity, text.empty() ? 1 : 0) << text;
  }
}

TEST_F(TextFields, WhatAValueMayBe) {
  field->SetInputPattern("[0-9]+|none");
  // The anchors are added by the field. "12a" is refused although its beginning fits, so the whole
  // value has to match.
  EXPECT_EQ(field->InputPattern(), "^[0-9]+|none$");
  field->SetValue("12");
  field->SetValue("12a");
  field->SetValue("none");
  EXPECT_EQ(Log(), "=12 rejected:12a =none ");
  // Not a valid regular expression, so the pattern before it stays in force.
  field->SetInputPattern("(");
  EXPECT_EQ(field->InputPattern(), "^[0-9]+|none$");
  field->Focus();
  Type("x");
  // The pattern holds for typed text as well: "nonex" is refused, and the overlay has to return to
  // "none" or it would differ from the value.
  EXPECT_EQ(Log(), "rejected:nonex ");
  EXPECT_EQ(Engine::EditOverlay::Current().Text(), "none");
  field->SetInputPattern("");
  EXPECT_EQ(field->InputPattern(), "");

  // Backslashes are dropped, whether typed or set by code.
  Type("\\");
  EXPECT_EQ(field->Value(), "none");
  EXPECT_EQ(Engine::EditOverlay::Current().Text(), "none");
  field->SetValue("a\\b");
  EXPECT_EQ(field->Value(), "ab");

  // With the number keyboard a typed letter is ignored, while the letters already there stay: "c"
  // does nothing and "7" makes "ab7".
  field->TouchKeyboardType = NativeKeyboardType::Number;
  Log();
  Type("c");
  Type("7");
  EXPECT_EQ(Log(), "=ab7 ");
}

TEST_F(TextFields, WhatIsSentHasNoLineBreakWhereTheCaretStood) {
  std::string sent;
  field->SendOnReturn([&] {
    sent = field->Value();
    field->SetValue("");
  });
  Tap(*field);
  Type("to the moon");
  // The caret now stands before "moon", where a line break from the Enter key would split the
  // text.
  for (int i = 0; i < 4; ++i) Press(Key::Left);
  Press(Key::Enter);
  EXPECT_EQ(sent, "to the moon");
  EXPECT_EQ(field->Value(), "");
}

TEST_F(TextFields, ReturnSendsWhatWasWrittenUntilThenAndPastedLinesWaitForIt) {
  std::vector<std::string> sent;
  field->SendOnReturn([&] {
    sent.push_back(field->Value());
    field->SetValue("");
  });
  Tap(*field);
  input.Push(Engine::TextInput{"hello"});
  input.Press(Key::Enter);
  // Belongs to the next message: the first is sent as it was at Enter, and "a" stays in the
  // emptied field.
  input.Push(Engine::TextInput{"a"});  // in the same frame
  frames.Run();
  EXPECT_EQ(sent, std::vector<std::string>{"hello"});
  EXPECT_EQ(field->Value(), "a");

  // Line breaks that arrive as text are kept and send nothing; that takes the key.
  Type("\nb\n");
  EXPECT_EQ(sent.size(), 1u);
  // With everything selected, a key that typed a line break would replace the whole text before it
  // was sent.
  Press(Key('a'), {.control = true});
  Press(Key::Enter);
  EXPECT_EQ(sent.back(), "a\nb\n");  // all of it, also what is selected

  Type("a");
  // With shift, Enter breaks the line and doesn't send.
  Press(Key::Enter, {.shift = true});
  Type("b");
  EXPECT_EQ(sent.size(), 2u);
  EXPECT_EQ(field->Value(), "a\nb");
}

TEST_F(TextFields, AnEmptyClipboardReplacesNothing) {
  field->SetValue("abc");
  // Pasting replaces the selection, here the whole value, so an empty paste could wipe it.
  field->SelectAll();
  Press(Key('v'), {.control = true});
  EXPECT_EQ(field->Value(), "abc");
}

TEST_F(TextFields, APressFindsAllThatWasTypedBeforeIt) {
  std::string found;
  // Reads the first field while the press on the second is being handled, when typed and composed
  // text must already be in its value.
  second->RegisterCallback<Engine::PointerDownEvent>([&] { found = field->Value(); }).Keep();
  Tap(*field);
  input.Push(Engine::TextInput{"안"});
  input.Push(Engine::CompositionInput{"녕", 1, 0});
  Tap(*second);  // in the same frame
  EXPECT_EQ(found, "안녕");
}

TEST_F(TextFields, AnotherAmountReplacesTheOneThatStandsThere) {
  field->TouchKeyboardType = NativeKeyboardType::Number;
  field->SetValue("1");
  // The tap selects the amount, so "2" replaces "1". "5" then follows it, as typing doesn't select
  // again.
  Tap(*field);
  Type("2");
  Type("5");
  EXPECT_EQ(field->Value(), "25");
}

TEST_F(TextFields, ALineBreakReturnsOnce) {
  field->SetMultiline(true);
  field->Focus();
  Type("hi");
  Press(Key::Enter);
  // The value with the line break is told first, then the return, which carries the text without
  // it.
  EXPECT_EQ(Log(), "=hi =hi\n return:hi ");
  Type("you");
  EXPECT_EQ(Log(), "=hi\nyou ");
  // A password has one line: the field stops being multiline and its lines are joined.
  field->SetPasswordField(true);
  EXPECT_FALSE(field->IsMultiline());
  EXPECT_EQ(field->Value(), "hiyou");
}

TEST_F(TextFields, LimitsCountWhatUsersSee) {
  // Each emoji consists of several code points but counts as one character. With the letter that
  // makes 3, just within the limit, and "x" is the fourth.
  const std::string family = "👩‍👩‍👧‍👦", thumb = "👍🏽";
  field->InputLengthLimit = 3;
  field->SetValue(family + thumb + "é");
  EXPECT_FALSE(field->ClassListContains("text-field__input-too-long"));
  field->SetValue(family + thumb + "éx");
  EXPECT_TRUE(field->ClassListContains("text-field__input-too-long"));
}

TEST_F(TextFields, ClearingAndShowingAPassword) {
  field->SetShowSearchIcon(true);
  field->SetShowClearButton(true);
  auto clear = field->Q({}, "text-field__clear");
  // There is nothing to clear yet, so the button is hidden until the field has a value.
  EXPECT_FALSE(clear->IsDisplayed());
  field->SetValue("secret");
  frames.Run();
  Tap(*clear);
  EXPECT_EQ(field->Value(), "");

  second->SetPasswordField(true);
  frames.Run();
  second->Focus();
  Type("secret");
  auto show = second->Q({}, "text-field__show-password");
  ASSERT_TRUE(show);
  // The displayed text has one bullet for each of the six letters, and the button switches it to
  // the real ones.
  EXPECT_EQ(second->OriginalValue(), "••••••");
  Tap(*show);
  EXPECT_EQ(second->OriginalValue(), "secret");
  EXPECT_TRUE(show->HasPseudoState(Engine::PseudoState::Checked));
  // The field still takes input after the tap on the button, so there are seven bullets once it is
  // hidden again.
  Type("s");
  Tap(*show);
  EXPECT_EQ(second->OriginalValue(), "•••••••");
}

TEST_F(TextFields, RightToLeftTextIsTypedInItsOrderAndShownInThatOfReading) {
  field->Focus();
  Type("שלום");
  // The caret is after the last letter, at the left end of the word. It can't go further left, so
  // "x" is added at the end of the value.
  Press(Key::Left);
  Type("x");
  EXPECT_EQ(field->Value(), "שלוםx");
  Press(Key('a'), {.control = true});
  Type("שלום");
  EXPECT_EQ(field->Value(), "שלום");
  // The value keeps the letters as typed; the displayed text has them in visual order, from left
  // to right.
  EXPECT_EQ(field->OriginalValue(), "םולש");
}

TEST_F(TextFields, LinksAreDecoratedUntilTheTextIsEdited) {
  std::vector<std::unique_ptr<UrlUnitDecorator>> decorators;
  decorators.push_back(std::make_unique<TestDecorator>());
  UrlDecorator::AddDecorators(std::move(decorators));
  // Decorators aren't added to one field but by a static call, so they are bound to the scope of
  // this test.
  Connection remove(UrlDecorator::RemoveDecorators);
  field->SetDecoratedValueWithoutNotify("see https://vaziza.example/a");
  // Decoration changes what is displayed and leaves the value alone.
  EXPECT_EQ(field->Value(), "see https://vaziza.example/a");
  EXPECT_EQ(field->OriginalValue(), "see ...");
  frames.Run(3);
  EXPECT_EQ(field->OriginalValue(), "see the place");
  // Editing starts from the real link, and after a change that is what the field displays. The
  // typed tag doesn't appear.
  field->Focus();
  EXPECT_EQ(Engine::EditOverlay::Current().Text(), "see https://vaziza.example/a");
  Type("<size=90>!");
  EXPECT_EQ(field->OriginalValue(), "see https://vaziza.example/a!") << "as labels show it";
}

TEST_F(TextFields, KeyboardHeightsGoRound) {
  std::string heights;
  auto listening = Signal::AddListener<NativeKeyboardSizeChanged>([&](const NativeKeyboardSizeChanged& signal) {
    heights += fmt::format("{}-{} ", signal.From, signal.To);
  });
  UITextField::OnKeyboardSizeChanged(840);
  // The former height is remembered, so this goes from 840 back to 0 and leaves no open keyboard
  // to later tests.
  UITextField::OnKeyboardSizeChanged(0);
  EXPECT_EQ(heights, "0-840 840-0 ");
}

TEST_F(TextFields, TellWhereTheUserWrites) {
  // Without focus there is no caret.
  EXPECT_FALSE(field->CaretPosition());
  field->SetValue("to @an");
  Tap(*field);
  // After the tap the caret is at the end, behind the sixth character.
  EXPECT_EQ(field->CaretPosition(), 6);
  const Rect end = *field->CaretArea();
  EXPECT_TRUE(field->WorldBound().Contains(end.Center()));
  Press(Key::Left);
  EXPECT_EQ(field->CaretPosition(), 5);
  EXPECT_LT(field->CaretArea()->x, end.x);
  field->SetValue(std::string(200, 'm'));
  // The text is wider than the field, so it has to scroll for the caret to be inside.
  field->SelectTextEnd();
  EXPECT_TRUE(field->WorldBound().Contains(field->CaretArea()->Center()));  // the beginning is out of sight
  field->SelectAll();
  Type("x");
  EXPECT_EQ(field->Value(), "x");
}

TEST_F(TextFields, WhatIsLeftOfALongTextComesBackIntoSight) {
  field->Style().SetWidth(100);
  for (auto align : {Engine::TextAnchor::MiddleLeft, Engine::TextAnchor::MiddleRight}) {
    field->SetTextAlign(align);
    field->SetValue("");
    Tap(*field);
    Type("של");
    const float caret = field->CaretArea()->x;
    // Adds 40 letters, far more than fit, and removes 40 again. The first two remain, and the
    // caret must be where it was, or the text would still be scrolled.
    for (int i = 0; i < 20; ++i) Type("של");
    for (int i = 0; i < 40; ++i) Press(Key::Backspace);
    EXPECT_EQ(field->Value(), "של");
    EXPECT_NEAR(field->CaretArea()->x, caret, 1);
    // The next alignment starts with a new tap on a field without focus.
    field->Blur();
  }
}

}  // namespace Vaziza::UI
