/*
 * Checks the widgets around text fields: a search control that unfolds, a counter of remaining
 * characters, a popover at an anchor and a container that makes room for the keyboard. Views are
 * put into the panel and given frames for their layout before they are tapped or measured. Where
 * the order of callbacks matters, they write to a shared log, which is emptied each time it is
 * taken.
 */
#include "l10n/strings/ui/fields.h"
#include "ui/TouchTest.h"
#include "ui/fields/UIKeyboardContainer.h"
#include "ui/fields/UISearchControl.h"
#include "ui/fields/UITextField.h"
#include "ui/fields/UITextFieldCounter.h"
#include "ui/popups/UITextPopover.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

class TextWidgets : public TouchTest {
 protected:
  template <class T>
  Ref<T> AddView() {
    auto view = UIView::Instantiate<T>();
    root.Add(view);
    frames.Run(2);
    return view;
  }
  std::string TakeLog() { return std::exchange(log, {}); }
  std::string log;
};

}  // namespace

TEST_F(TextWidgets, SearchUnfoldsTypesAndFolds) {
  auto control = AddView<UISearchControl>();
  control->OnQueryChange = [this](const std::string& query) { log += fmt::format("'{}' ", query); };
  control->OnExpandedChange = [this](bool expanded) { log += expanded ? "open " : "closed "; };
  auto collapsed = control->Q("_collapsed");
  auto label = control->Q<UILabel>("_queryLabel");
  Tap(*collapsed);
  EXPECT_TRUE(UITextField::IsTextFieldFocused());
  Type(" cat ");
  // The query is told without the spaces around it.
  EXPECT_EQ(TakeLog(), "open 'cat' ");
  // Enter folds the control and keeps the query, which the label then shows.
  Press(Engine::Key::Enter);
  frames.Run(2);
  EXPECT_EQ(TakeLog(), "closed ");
  EXPECT_EQ(label->Text(), "cat");
  EXPECT_TRUE(label->IsDisplayed() && control->HasPseudoState(Engine::PseudoState::Checked));

  Tap(*collapsed);
  frames.Run(1, 0.5);  // or it would be a double click
  // Going back folds as well, and as the query is the same, it isn't told again.
  Tap(*control->Q("_backButton"));
  EXPECT_EQ(TakeLog(), "open closed ");
  EXPECT_FALSE(UITextField::IsTextFieldFocused());
  // Resetting tells "closed" even though the control is folded already, and it doesn't call
  // OnQueryChange.
  control->ResetQuery();
  EXPECT_EQ(TakeLog(), "closed ");
  EXPECT_FALSE(label->IsDisplayed() || control->HasPseudoState(Engine::PseudoState::Checked));
}

TEST_F(TextWidgets, CounterTellsWhatIsLeft) {
  auto counter = AddView<UITextFieldCounter>();
  auto field = Add<UITextField>();
  field->InputLengthLimit = 4;
  counter->BindTextField(field);
  auto label = counter->Q<UILabel>("_label");
  // An emoji with a skin tone counts as one, so the first text leaves 2 of 4. The class for too
  // long is set as soon as 0 are left, and beyond that the number turns negative.
  for (auto& [text, shown, isTooLong] :
       {std::tuple("👍🏽é", "2", false), {"abc", "1", false}, {"abcd", "0", true}, {"abcde", "-1", true}}) {
    field->SetValue(text);
    EXPECT_EQ(label->Text(), shown);
    EXPECT_EQ(counter->ClassListContains("textfield-counter-too-long"), isTooLong);
  }
  // The field outlives its counter, and a later change must not trouble the disposed one.
  counter->Dispose();
  field->SetValue("");
}

TEST_F(TextWidgets, PopoverStandsOnItsAnchorAndStays) {
  auto anchor = Engine::Make<Engine::VisualElement>();
  anchor->Style().SetMarginTop(200);
  anchor->Style().SetMarginLeft(30);
  root.Add(anchor);
  auto popover = UITextPopover::Instantiate(Strings::search, anchor);
  root.Add(popover);
  frames.Run(3);
  EXPECT_FLOAT_EQ(popover->WorldBound().x, 30);
  // The lower edge of the popover touches the upper edge of the anchor, at 200.
  EXPECT_FLOAT_EQ(popover->WorldBound().Max().y, 200);
  EXPECT_GT(popover->WorldBound().height, 10);
  // The place is taken once: an anchor that moves to 300 leaves the popover where it is.
  anchor->Style().SetMarginTop(300);
  frames.Run(3);
  EXPECT_FLOAT_EQ(popover->WorldBound().Max().y, 200);
}

TEST_F(TextWidgets, RoomForTheKeyboard) {
  root.Style().SetJustifyContent(Engine::Justify::FlexEnd);
  auto container = Add<UIKeyboardContainer>();
  auto bar = Engine::Make<Engine::VisualElement>();
  // The bar lies below the container and takes up 40 of the keyboard's 300, so the container has
  // to grow to just 260.
  bar->Style().SetHeight(40);
  root.Add(bar);
  frames.Run();
  container->RegisterCallback<KeyboardContainerStateChangeEvent>([this](KeyboardContainerStateChangeEvent& event) {
    log += fmt::format("{}-{} ", event.From, event.To);
  }).Keep();
  container->OnAnimationStart = [this] { log += "start "; };
  container->OnAnimationEnd = [this] { log += "end "; };
  Signal::Dispatch(NativeKeyboardSizeChanged{.From = 0, .To = 300});
  frames.Run(6);
  // A third of the frames brings more than half of the height.
  EXPECT_GT(container->Layout().height, 130);  // fast at first
  EXPECT_EQ(TakeLog(), "start ");
  frames.Run(12);
  EXPECT_EQ(container->Layout().height, 260);
  // The change of state is told after the animation has ended, with the height of the container
  // and not that of the keyboard.
  EXPECT_EQ(TakeLog(), "end 0-260 ");
  // Without a duration the height changes at once, and neither start nor end is told.
  Signal::Dispatch(NativeKeyboardSizeChanged{.From = 300, .To = 0, .Duration = 0});
  frames.Run();
  EXPECT_EQ(container->Layout().height, 0);
  EXPECT_EQ(TakeLog(), "260-0 ");
  container->RemoveFromHierarchy();
  Signal::Dispatch(NativeKeyboardSizeChanged{.From = 0, .To = 300, .Duration = 0});
  // Out of the panel the container still hears the signal but takes no room.
  EXPECT_EQ(TakeLog(), "0-0 ");
}

}  // namespace Vaziza::UI
