/*
 * Binds plain and outlined labels for Lua scripts. New labels are made by the world or taken over
 * by it, and start with a minimum font size of 0. PreLocalized filters the tags of its text unless
 * the script declares it trusted, whereas setting the text property hands the text on as it is. A
 * function for pressed links is kept by the world together with its label. Outlined labels pass
 * changes on as a whole, but their text is read from a label inside them.
 */
#include "bindings/widgets/Disposal.h"
#include "core/RichText.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UIOutlinedLabel.h"

namespace Vaziza::Lua {

namespace {

using UI::UILabel;
using UI::UIOutlinedLabel;
using Flag = std::optional<bool>;

// For labels that come from UILabel's own functions and not from Make, which the world would
// otherwise not know of. It returns the label so that calls can be nested.
Ref<UILabel> Own(Ref<UILabel> label) {
  WorldElements::Here().TakeOver(*label);
  return label;
}

// Shared by New, PreLocalized and EmojiPrelocalized, so a script gets the same starting size from
// each of them.
Ref<UILabel> AsNew(Ref<UILabel> label) {
  label->SetMinFontSize(0);  // in markup it begins with 1
  return label;
}
Ref<UILabel> NewLabel() { return AsNew(WorldElements::Here().Make<UILabel>()); }
Ref<UILabel> MakeLabel(std::string text, Flag isTrusted, Flag isFixed) {
  // The sprite tag survives the filter, so emojis still show in text that is not trusted.
  constexpr std::array<std::string_view, 1> emojis = {"sprite"};
  auto label = NewLabel();
  // A missing flag counts as not trusted. The filter has to run before the text is moved into the
  // label on the next line.
  if (!isTrusted.value_or(false)) text = RichTextUtils::RemoveUnsafeTagsWithExceptions(text, emojis);
  label->SetPrelocalizedText(std::move(text), isFixed.value_or(false));
  return label;
}

void SetValue(UILabel& label, std::string text) {
  // Must come before the new value is set, or it could cancel a fetch that belongs to the new
  // text.
  label.CancelPendingDecoratedLinksFetch();  // what it finds belongs to the text before
  label.SetValue(std::move(text));
}

std::string TextOf(UIOutlinedLabel& label) {  // all its labels have the same
  // Takes the first label found inside, and an outlined label without one reads as empty text.
  auto inner = label.Q<UILabel>();
  return inner ? inner->PrelocalizedText() : "";
}

// Links of worlds lead nowhere by themselves: their scripts hear of them.
const Bound label = Bind<UILabel, Engine::TextElement>("UILabel")
    .New<&NewLabel>()
    .Static<"PreLocalized", &MakeLabel>()
    .Static<"EmojiPrelocalized", [](std::string text, Flag isTrusted, Flag) {
      // The third argument is accepted but has no effect. Own comes first, then AsNew sets the
      // size.
      return AsNew(Own(UILabel::EmojiPrelocalized(std::move(text), {.isTrusted = isTrusted.value_or(false)})));
    }>()
    .Property<"text", [](UILabel& label) { return label.PrelocalizedText(); },
              [](UILabel& label, std::string text) { label.SetPrelocalizedText(std::move(text)); }>()
    .Property<"autoSizingFontSize", &UILabel::AutoSizingFontSize, &UILabel::SetAutoSizingFontSize>()
    .Property<"minFontSize", &UILabel::MinFontSize, &UILabel::SetMinFontSize>()
    .Property<"titlecase", &UILabel::Titlecase, &UILabel::SetTitlecase>()
    .Property<"uppercase", &UILabel::Uppercase, &UILabel::SetUppercase>()
    .Property<"onLinkPress", [](UILabel&) -> OrNil<bool> { throw Error("'onLinkPress' can be set, but not read"); },
              [](UILabel& label, Fn<void(std::string)> press) {
      // A nil removes the function set before, and there is nothing for the world to keep.
      if (!press) return label.SetOnLinkPress(nullptr);
      // Has to come before the move below, which leaves the function empty.
      WorldElements::Here().Keep(label, press);
      label.SetOnLinkPress(std::move(press));
    }>()
    .Method<"AdjustFontSize", &UILabel::AdjustFontSize>()
    .Method<"CancelPendingDecoratedLinksFetch", &UILabel::CancelPendingDecoratedLinksFetch>()
    .Method<"Dispose", &DisposeElement>()
    .Method<"SetValue", &SetValue>()
    .Method<"SetPrelocalizedText", [](UILabel& label, std::string text, Flag isFixed) {
      // Unlike PreLocalized, this does not filter tags; a missing isFixed counts as false.
      label.SetPrelocalizedText(std::move(text), isFixed.value_or(false));
    }>()
    .Method<"SetEmojiPrelocalizedText", [](UILabel& label, std::string text) {
      // Without the flag, the label's own default options apply; the second form sets isTrusted
      // outright.
      label.SetEmojiPrelocalizedText(std::move(text));
    }, [](UILabel& label, std::string text, bool isTrusted) {
      label.SetEmojiPrelocalizedText(std::move(text), {.isTrusted = isTrusted});
    }>()
    .Method<"SetSocialText", [](UILabel& label, std::string text) { label.SetSocialText(std::move(text)); }>()
    .Method<"SetSocialEmojiText", [](UILabel& label, std::string text) {
      label.SetSocialEmojiText(std::move(text));
    }>();

const Bound outlinedLabel = Bind<UIOutlinedLabel, Engine::TextElement>("UIOutlinedLabel")
    .New<[] { return WorldElements::Here().Make<UIOutlinedLabel>(); }>()
    .Property<"text", &TextOf, [](UIOutlinedLabel& label, std::string text) {
      // Set on the outlined label and not on the one that TextOf reads, so that all the labels
      // inside change together.
      label.SetPrelocalizedText(std::move(text));
    }>()
    .StaticProperty<"ussOutlinedLabel", [] { return "outlined-label"; }>()
    .Setter<"hasShadow", &UIOutlinedLabel::SetHasShadow>().Setter<"uppercase", &UIOutlinedLabel::SetUppercase>()
    .Method<"Dispose", &DisposeElement>()
    .Method<"AdjustFontSize", &UIOutlinedLabel::AdjustFontSize>()
    .Method<"SetPrelocalizedText", [](UIOutlinedLabel& label, std::string text, Flag isFixed) {
      // The same default as for plain labels: text is not fixed unless the script says so.
      label.SetPrelocalizedText(std::move(text), isFixed.value_or(false));
    }>();

}  // namespace

}  // namespace Vaziza::Lua
