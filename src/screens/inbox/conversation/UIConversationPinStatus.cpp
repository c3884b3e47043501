/*
 * Shows the latest pinned message as a bar and, on a press, a bottom sheet with the list of pinned
 * messages. Setup decides whether the bar is visible, and closes the sheet when there is nothing
 * to show. The sheet's provider fetches the messages from the inbox manager and is refreshed by
 * message signals while the sheet is displayed. The press handler travels from the bar through the
 * sheet and its provider to the message cells.
 */
#include "screens/inbox/conversation/UIConversationPinStatus.h"

#include "commands/PopupCommands.h"
#include "l10n/strings/screens/inbox/conversation.h"
#include "screens/inbox/messages/UIMessageCell.h"
#include "social/User.h"
#include "social/UserManager.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/InboxSignals.h"
#include "social/inbox/Message.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIConversationPinStatus, UIView)
VIEW_CLASS(UIPinnedMessages, UIView)

void UIConversationPinStatus::Bind() {
  BindPress(*this, [this] {
    // The handler is copied at this moment; one that is set later does not reach a sheet already
    // open.
    const auto messages = UIPinnedMessages::Instantiate(_conversation, OnMessagePress);
    // Held weakly, so the bar can close the sheet but does not keep it alive.
    _messages = messages;
    ScheduleCommand(OpenPopup{.View = messages,
                              .Config = PopupConfig::BottomSheet({.HalfExpandedHeight = 324, .IsHalfExpandable = true,
                                                                  .HasInertia = true})});
  }, {.effect = PressEffect::NONE});
}

void UIConversationPinStatus::CloseMessages() {
  // The user may have closed the sheet already, so both an expired pointer and a disposed view
  // mean there is nothing to do.
  if (const auto messages = _messages.lock(); messages && !messages->IsDisposed()) ClosePopupOrNavigateBack(*messages);
}

void UIConversationPinStatus::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnMessagePress = nullptr;
}

void UIConversationPinStatus::Setup(const Ref<Inbox::Conversation>& conversation) {
  _conversation = conversation;
  // No conversation, and one not joined yet, count as having nothing pinned.
  const auto latest = conversation && conversation->IsJoined ? conversation->LatestPinnedMessage : nullptr;
  const bool isShown = latest && !latest->IsDeleted;
  SetDisplay(isShown);
  if (!isShown) return CloseMessages();  // none of them is left
  _preview->SetEmojiPrelocalizedText(latest->ShortText());
}

namespace {

class PinnedMessagesProvider final : public UICollectionAsyncProvider<Ref<Inbox::Message>> {
 public:
  PinnedMessagesProvider(Ref<Inbox::Conversation> conversation, MessagePressHandler onPress, UILabel& title)
      : _conversation(std::move(conversation)), _onPress(std::move(onPress)), _title(title) {}

 private:
  // The page request is not used, as one call brings the whole list.
  Task<Result> FetchPageAsync(PageRequest) override {
    auto found = co_await Module::Get<Inbox::IInboxManager>().GetPinnedMessagesAsync(_conversation->Id);
    std::vector<std::string> unknown;  // the servers name them by their ids alone
    for (auto& message : found.Messages) {
      // Senders not found locally are gathered and fetched in one batch before the page is
      // returned, so they are there when the cells are bound. Somebody unknown with three messages
      // is listed three times.
      if (!message->Sender.Find()) unknown.push_back(message->Sender.Id());
    }
    if (!unknown.empty()) _people = co_await Module::Get<UserManager>().GetBatchUsers(std::move(unknown));
    _title.SetPluralText(Strings::num_pinned_messages, double(found.Messages.size()));
    co_return PrefetchResult(std::move(found.Messages), false);
  }
  Ref<UIView> AsyncCellForIndex(int) override {
    auto cell = UIView::Instantiate<UIMessageCell>();
    cell->OnPress = _onPress;
    return cell;
  }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    const float width = Cells()->Collection()->Layout().width;
    static_cast<UIMessageCell&>(cell).Show(Items()[index],
                                           {.Conversation = _conversation, .IsListed = true, .Width = width});
  }

  const Ref<Inbox::Conversation> _conversation;
  const MessagePressHandler _onPress;
  // The label belongs to the sheet that made this provider, and must not be used once that sheet
  // is gone.
  UILabel& _title;
  // Nothing here reads it; it holds on to the users who were fetched.
  std::vector<Ref<User>> _people;
};

}  // namespace

Ref<UIPinnedMessages> UIPinnedMessages::Instantiate(const Ref<Inbox::Conversation>& conversation,
                                                    MessagePressHandler onPress) {
  auto sheet = UIView::Instantiate<UIPinnedMessages>();
  sheet->_cells->SetProvider(
      std::make_shared<PinnedMessagesProvider>(conversation, std::move(onPress), *sheet->_title));
  return sheet;
}

void UIPinnedMessages::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _cells->Collection()->ScrollView()}));
  ListenWhileDisplayed<Signals::MessageChanged>([this](auto&) {
    // The cast holds because Instantiate gives the list a provider of this very type. The signal
    // is not examined, so a changed message of another conversation refreshes the list as well.
    if (const auto& provider = _cells->Provider()) static_cast<PinnedMessagesProvider&>(*provider).Refresh();
  });
}

}  // namespace Vaziza::UI
