/*
 * Binds texts, labels and buttons, along with the bindable element they derive from. Elements are
 * made through WorldElements, so they belong to the world whose script runs. Text set by a script
 * goes through UI::ShowText, whether it comes from the property or from a label's constructor,
 * while reading asks the element itself.
 */
#include "engine/ui/TextElement.h"

#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "ui/texts/TextDirection.h"

namespace Vaziza::Lua {

namespace {
// A type of its own, so that Convert can be specialised for it and report ActionKind without
// touching other functions that take and return nothing.
struct Action : Fn<void()> {
  using Fn::Fn;
};
}  // namespace
template <>
struct Convert<Action> {
  static const Kind& GetKind() { return ActionKind; }
  static Action Get(State* state, int index) { return {state, index}; }
};

namespace {

using namespace Engine;

void SetText(TextElement& element, std::string text) { UI::ShowText(element, std::move(text)); }

Ref<Label> MakeLabel(std::string text) {
  auto label = WorldElements::Here().Make<Label>();
  // Uses the property's setter, so a label made with a text and one given it later are treated
  // alike.
  SetText(*label, std::move(text));
  return label;
}

Ref<Button> MakeButton(Action clicked) {
  // Checked before anything is made, so a refused call leaves no button behind. A button without a
  // function comes from the constructor that takes no arguments.
  if (!clicked) throw Error("a button calls a function, or nothing at all");
  auto& elements = WorldElements::Here();
  auto button = elements.Make<Button>();
  // Has to come before SetClicked: the move there leaves clicked with nothing dependable to keep.
  elements.Keep(*button, clicked);
  button->SetClicked(std::move(clicked));
  return button;
}

// An empty binding path is read as nil, so scripts can test for it directly.
const Bound bindable = Bind<BindableElement, VisualElement>("BindableElement")
    .New<[] { return WorldElements::Here().Make<BindableElement>(); }>()
    .Property<"binding", &BindableElement::Binding, &BindableElement::SetBinding>()
    .Property<"bindingPath", [](BindableElement& element) {
      return element.BindingPath().empty() ? OrNil<std::string>() : OrNil<std::string>(element.BindingPath());
    }, &BindableElement::SetBindingPath>();

// The getter is the element's own and the setter is SetText above. Labels and buttons inherit both
// through their base.
const Bound text = Bind<TextElement, BindableElement>("TextElement")
    .New<[] { return WorldElements::Here().Make<TextElement>(); }>()
    .StaticProperty<"selectableUssClassName", [] { return TextElement::SelectableUssClassName; }>()
    .StaticProperty<"ussClassName", [] { return TextElement::UssClassName; }>()
    .Property<"text", &TextElement::Text, &SetText>()
    .Property<"displayTooltipWhenElided", &TextElement::DisplayTooltipWhenElided,
              &TextElement::SetDisplayTooltipWhenElided>()
    .Property<"emojiFallbackSupport", &TextElement::EmojiFallbackSupport, &TextElement::SetEmojiFallbackSupport>()
    .Property<"enableRichText", &TextElement::EnableRichText, &TextElement::SetEnableRichText>()
    .Property<"parseEscapeSequences", &TextElement::ParseEscapeSequences, &TextElement::SetParseEscapeSequences>()
    .Getter<"isElided", &TextElement::IsElided>()
    .Missing<"selection">();

const Bound label = Bind<Label, TextElement>("Label")
    .New<[] { return WorldElements::Here().Make<Label>(); }, &MakeLabel>()
    .StaticProperty<"ussClassName", [] { return Label::UssClassName; }>();

// Makes a button with no arguments, or with one function through MakeButton, which refuses nil.
const Bound button = Bind<Button, TextElement>("Button")
    .New<[] { return WorldElements::Here().Make<Button>(); }, &MakeButton>()
    .StaticProperty<"ussClassName", [] { return Button::UssClassName; }>()
    .StaticProperty<"iconOnlyUssClassName", [] { return Button::IconOnlyUssClassName; }>()
    .StaticProperty<"iconUssClassName", [] { return Button::IconUssClassName; }>()
    .StaticProperty<"imageUSSClassName", [] { return Button::ImageUssClassName; }>();

}  // namespace

}  // namespace Vaziza::Lua
