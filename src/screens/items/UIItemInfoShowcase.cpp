/*
 * Offers the owner of a showcase a button to add or remove an item, and anyone else a button to
 * message the owner about it. SetUp picks the button from the owner, the item's place in the
 * showcase and whether it can be traded. Both actions use the configuration and the close callback
 * that SetUp stored.
 */
#include "screens/items/UIItemInfoShowcase.h"

#include "commands/People.h"
#include "l10n/strings/screens/items.h"
#include "shop/Showcase.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemInfoShowcase, UIView)

using Showcase = ItemInfoConfiguration::ShowcaseInfo;

void UIItemInfoShowcase::Bind() {
  SetDisplay(false);
  BindPress(*_showcaseButton, [this] { AddToShowcase(true); });
  BindPress(*_removeFromShowcasesButton, [this] { AddToShowcase(false); });
  BindPress(*_messageUserButton, [this] { MessageOwner(); });
}

void UIItemInfoShowcase::SetUp(const ItemInfoConfiguration& about, std::function<void()> onClose) {
  _configuration = about;
  _onClose = std::move(onClose);
  const auto* showcase = about.Get<Showcase>();
  const bool isOwn = showcase && showcase->Owner && showcase->Owner->IsLocal();
  const bool isThere = isOwn && IsInShowcase(*about.Item);
  // At most one button shows. An item of one's own gets add or remove, a tradable one of somebody
  // else gets the message button, and without an owner the whole view hides.
  const bool canAsk = showcase && showcase->Owner && !isOwn && about.Item->IsTradable();
  SetDisplay(isOwn || canAsk);
  _showcaseButton->SetDisplay(isOwn && !isThere);
  _removeFromShowcasesButton->SetDisplay(isThere);
  _messageUserButton->SetDisplay(canAsk);
}

void UIItemInfoShowcase::AddToShowcase(bool add) {
  if (!_configuration.Item) return;
  RunAsync(
      [this, add](Ref<AsyncContext>) -> Task<> {
        co_await ChangeShowcaseAsync(_configuration.Item, add);
        // The sheet closes only after the change has gone through; if it throws, this line is not
        // reached. The view may have been disposed during the wait.
        if (!IsDisposed()) _onClose();
      },
      {.modal = false});
}

void UIItemInfoShowcase::MessageOwner() {
  const auto* showcase = _configuration.Get<Showcase>();
  // This method is public, so it can be called while its button is hidden and checks for an owner
  // itself.
  if (!showcase || !showcase->Owner) return;
  ExecuteCommand(OpenConversation{
      .View = std::static_pointer_cast<UIView>(Share()),
      .Receiver = showcase->Owner,
      .InitialMessage = Strings::showcase_conversation_message.Format(_configuration.Item->DisplayName()),
      .OnFinished = _onClose});
}

}  // namespace Vaziza::UI
