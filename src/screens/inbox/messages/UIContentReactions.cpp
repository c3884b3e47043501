/*
 * Draws a row of chips, one for each reaction to a message, and one more that asks for another.
 * Show builds them anew each time, and taps reach the owner through OnSelect.
 */
#include "screens/inbox/messages/UIContentReactions.h"

#include "l10n/EmojiUtils.h"
#include "l10n/NumberText.h"
#include "screens/inbox/messages/UIReactionsSheet.h"
#include "social/UniversalReactionManager.h"
#include "social/inbox/Message.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIContentReactions, UIView)

void UIContentReactions::Show(const Ref<Inbox::Message>& message) {
  ClearAndDisposeChildren(*this);
  if (message->Reactions.empty()) return;
  // OnSelect is looked up at the tap, not now, so it may be set after Show, and ForgetCallbacks
  // silences chips that are still there.
  const auto select = [this](std::string reactionId) {
    return [this, reactionId] { if (OnSelect) OnSelect(reactionId); };
  };
  // The options hold the message, so a long press opens the sheet for it on whichever chip it
  // falls.
  const PressOptions options{.onLongPress = [message] { UIReactionsSheet::Open(message); }};
  for (auto& reaction : message->Reactions) {
    auto chip = UILabel::EmojiPrelocalized(
        fmt::format("{} {}", EmojiUtils::UnicodeEmojiNameToSprite(reaction.ReactionId), WithCommas(reaction.Count)));
    chip->AddToClassList("reaction");
    chip->SetCheckedPseudoState(reaction.LocalUserReacted);
    BindPress(*chip, select(reaction.ReactionId), options);
    Add(std::move(chip));
  }
  if (message->Reactions.size() > size_t(UniversalReactionManager::ReactionsLimit)) return;
  auto add = Engine::Make<VisualElement>();
  for (auto* name : {"reaction", "icon", "icon-add"}) add->AddToClassList(name);
  BindPress(*add, select(""), options);
  Add(std::move(add));
}

void UIContentReactions::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnSelect = nullptr;
}

}  // namespace Vaziza::UI
