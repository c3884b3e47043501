/*
 * Builds a row of buttons from up to five of the most used emojis, with a plus button at the end.
 * A press first closes the popup around the picker and then calls onSelected with the reaction's
 * id. The plus button passes an empty id, which the receiver must take as a wish for the full
 * choice.
 */
#include "screens/inbox/messages/UIQuickReactionPicker.h"

#include "l10n/EmojiUtils.h"
#include "social/IUniversalReactionManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIQuickReactionPicker, UIView)

Ref<UIQuickReactionPicker> UIQuickReactionPicker::Instantiate(std::function<void(const std::string&)> onSelected) {
  auto picker = UIView::Instantiate<UIQuickReactionPicker>();
  auto add = [&](Ref<VisualElement> button, std::string reactionId) {
    button->AddToClassList("quick-reaction");
    // A bare pointer, because the picker owns the button; a counted one would let the two keep
    // each other alive.
    BindPress(*button, [self = picker.get(), onSelected, reactionId] {
      ClosePopupOrNavigateBack(*self);
      onSelected(reactionId);
    });
    picker->Add(std::move(button));
  };
  constexpr int offered = 5;
  for (auto& emoji : Module::Get<IUniversalReactionManager>().GetTopUsedEmojis(offered)) {
    add(UILabel::EmojiPrelocalized(EmojiUtils::UnicodeEmojiNameToSprite(emoji)), emoji);
  }
  auto more = Engine::Make<VisualElement>();
  more->AddToClassList("icon");
  more->AddToClassList("icon-add");
  add(std::move(more), "");
  return picker;
}

}  // namespace Vaziza::UI
