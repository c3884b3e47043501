/*
 * Works out what the local user may do with a message and offers it in an action sheet.
 * ShowMessageActions asks MessageRights::Of, fills three categories of buttons and, where
 * reactions are allowed, adds the quick picker. When that picker is attached to a panel, Lift
 * shows a copy of the message above the shade and keeps it in step with the list; FindCell looks
 * up the cell and Raise moves the list. The list is held weakly and cells are found by message id,
 * because a cell may show another message by the time a button is pressed.
 */
#include "screens/inbox/messages/MessageActions.h"

#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "core/tween/TweenStyle.h"
#include "engine/device/Plugins.h"
#include "l10n/EmojiTable.h"
#include "l10n/ITranslatable.h"
#include "l10n/strings/screens/inbox/messages.h"
#include "screens/inbox/ConversationActions.h"
#include "screens/inbox/messages/UIMessageCell.h"
#include "screens/inbox/messages/UIMessageComposer.h"
#include "screens/inbox/messages/UIQuickReactionPicker.h"
#include "social/Crew.h"
#include "social/ReportSubject.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Message.h"
#include "social/inbox/Outbox.h"
#include "ui/UIViewExtensions.h"
#include "ui/lists/UICollection.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

using Engine::VisualElement;
using Inbox::Conversation;
using Inbox::ConversationType;
using Inbox::IInboxManager;
using Inbox::Message;
using Inbox::MessageType;

namespace {

// In a crew conversation it takes two things: to belong to that same crew, and to rank above a
// plain member. In a group the right to add users decides, and types not named here cannot pin.
bool MayPin(const Conversation& conversation) {
  const auto& self = User::Local();
  switch (conversation.Type) {
    case ConversationType::Direct: return true;
    case ConversationType::Group: return conversation.CanAddUsers(self->Id);
    case ConversationType::Crew:
      return conversation.Crew && self->Crew && self->Crew->Id == conversation.Crew->Id &&
             self->CrewRank > fbs::crew::CrewRank::Member;
    default: return false;
  }
}

// Until the popup leaves.
void Raise(UIPopup& popup, const Weak<VisualElement>& list, float way) {
  auto moving = std::make_shared<Tween>();
  const auto move = [list, way, moving](bool isRaised) {
    const auto there = list.lock();
    if (!there) return;
    moving->Stop(false);
    // Starts from where the list stands now, not from an end position, so a move that was cut
    // short goes on without a jump.
    const Vector3 from = there->ResolvedStyle().Translate(), to{0, isRaised ? -way : 0, 0};
    *moving = TweenTranslate(*there, from, to).Duration(isRaised ? 0.25f : 0.12f).EaseOutCubic().Play();
  };
  // If the window turns, the menu goes on in another popup, and raises the list from its own place.
  const auto end = std::make_shared<Connection>([list, moving] {
    moving->Stop(false);
    if (const auto there = list.lock()) there->Style().SetTranslate(Engine::StyleKeyword::Null);
  });
  // The handler does not use end, but holding it ties the connection's life to its own.
  popup.OnStay.Add([move, end](bool stays) { move(stays); }).Keep();
  move(true);
}

// The one that shows it now: when the window turns, cells go to other messages.
Ref<UIMessageCell> FindCell(const Weak<VisualElement>& list, const Message& message) {
  // The cast is unchecked: a list handed in here must be a UICollectionCells, as
  // ShowMessageActions sees to. One that is gone gives a null pointer.
  const auto cells = std::static_pointer_cast<UICollectionCells>(list.lock());
  if (!cells) return nullptr;
  for (auto& [view, index] : cells->VisibleCells()) {
    auto cell = std::dynamic_pointer_cast<UIMessageCell>(view);
    if (cell && cell->Message()->Id == message.Id) return cell;
  }
  return nullptr;
}

// The message is seen above the shade, where it stands in its list, and as far as that is seen. If the sheet would
// cover it, the list rises.
void Lift(const UIView& sheet, const Weak<VisualElement>& list, const Ref<Message>& message) {
  auto* popup = sheet.GetFirstAncestor<UIPopup>();
  auto* drawer = sheet.GetFirstAncestor<UIBottomDrawer>();
  if (!popup || !drawer) return;
  const auto frame = Engine::Make<VisualElement>();
  frame->SetPicking(Engine::PickingMode::Ignore);
  // Cuts the copy off at the edges of the list, so a message half scrolled out looks the same
  // here.
  frame->Style().SetOverflow(Engine::Overflow::Hidden);
  popup->Insert(1, frame);  // above the background
  const auto put = [](VisualElement& element, const Rect& at) {
    auto& style = element.Style();
    style.SetPosition(Engine::Position::Absolute);
    style.SetLeft(at.x);
    style.SetTop(at.y);
    style.SetWidth(at.width);
    style.SetHeight(at.height);
  };
  // This runs repeatedly, so its captures are its memory: what was copied last, where it was put,
  // and whether the list was raised.
  auto follow = [=, frame = frame.get(), shown = std::pair<Ref<Message>, Vector2>(), places = std::pair<Rect, Rect>(),
                 isRaised = false]() mutable {
    popup->GetPanel()->ValidateLayout();  // it may have moved in this very frame
    const auto cell = FindCell(list, *message);
    frame->SetDisplay(cell != nullptr);
    if (!cell) return;
    const std::pair now(cell->Message(), cell->Layout().Size());
    // The copy is made anew when the cell has another message object or another size. Clearing
    // places then makes the next check position the new child, even if the cell has not moved.
    if (std::exchange(shown, now) != now) {
      UIView::ClearAndDisposeChildren(*frame);
      const auto lifted = cell->Alone();
      lifted->OnPress = [popup](auto&) { popup->Close(true); };
      frame->Add(lifted);
      places = {};
    }
    const auto* collection = cell->GetFirstAncestor<UICollection>();
    const Rect seen = collection->WorldBound(), place = collection->WorldToLocal(cell->WorldBound());
    if (std::exchange(places, {seen, place}) != std::pair(seen, place)) {
      put(*frame, seen);  // the popup fills the screen
      put(*frame->ElementAt(0), place);
    }
    constexpr float gap = 12;
    const float free = popup->Layout().height - drawer->Layout().height - gap;
    // How far the message reaches below the free space, but at most its distance from the top of
    // the list, so its head is not pushed out. With a popup of 800 and a drawer of 300, free is
    // 488: a message ending at 550 needs 62, but if it starts 40 below the list's top, the way is
    // 40.
    const float way = std::min(seen.y + place.Max().y - free, place.y);
    if (way > 0 && !std::exchange(isRaised, true)) Raise(*popup, collection->ScrollView(), way);
  };
  frame->Schedule(std::move(follow), {.every = 0}).Keep();
}

// The message is taken by value because a coroutine may go on after its caller has left; a
// reference could then dangle.
Task<> DeleteMessage(Ref<Message> message) {
  if (message->IsLocallyGenerated) {  // the servers have none
    Module::Get<Inbox::Outbox>().Discard(message);
    co_return;
  }
  const UIGenericMenu::Configuration question{
      .Title = Strings::delete_message,
      .Icon = UIGenericMenu::IconType::Destructive,
      .Content = Engine::Make<UILabel>(Strings::delete_message_confirmation),
      .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive, .Text = Strings::delete_message},
                  UIGenericMenu::Button::Cancel()}};
  if (!co_await UIGenericMenu::Confirm(question)) co_return;
  const auto waiting = ShowWaiting();
  const bool isDeleted = co_await Module::Get<IInboxManager>().DeleteMessageAsync(message);
  if (isDeleted) ScheduleCommand(ShowConfirmationToast{Strings::message_deleted});
  else TellFailed();
}

}  // namespace

// The early returns narrow it down: a deleted message can at most be reported, and one made
// locally gets no reactions, replies, edits or pins. The conversation may be null; reacting,
// replying and pinning are then off.
MessageRights MessageRights::Of(const Message& message, const Conversation* conversation) {
  constexpr std::chrono::minutes editable(15);
  constexpr int mostEdits = 9;
  const bool isOwn = message.Sender.IsLocal(), isText = message.Type == MessageType::Text;
  MessageRights rights{.Report = !isOwn};
  if (message.IsDeleted) return rights;
  rights.Copy = isText;
  if (message.IsLocallyGenerated) {
    // Discarding a local message takes a failed delivery, or media still being sent; a text on its
    // way cannot be taken back.
    rights.Delete = message.Delivery == Inbox::Delivery::Failed ||
                    (message.Delivery == Inbox::Delivery::Sending && message.Type == MessageType::Media);
    return rights;
  }
  rights.React = conversation && conversation->IsJoined;
  // React has to be set first: it is false for a null conversation, which keeps the access after
  // it from being reached.
  rights.Reply = rights.React && !conversation->IsAlert;  // where one can write
  // The time limit is strict: a text received at 12:00:00 is still young enough at 12:14:59, but
  // not at 12:15:00.
  rights.Edit = isOwn && isText && message.EditCount <= mostEdits &&
                message.Received > Clock::Current().UtcNow() - editable;
  rights.Delete = isOwn && (isText || message.Type == MessageType::Image || message.Type == MessageType::Url ||
                            message.Type == MessageType::RoomInvite || message.Type == MessageType::Media);
  const bool isNote = message.Type == MessageType::Trade || message.Type == MessageType::ConversationUpdated;
  const bool mayPin = conversation && !isNote && MayPin(*conversation);
  rights.Pin = mayPin && !message.IsPinned();
  rights.Unpin = mayPin && message.IsPinned();
  return rights;
}

void React(const Ref<Message>& message, const std::string& reactionId) {
  // The picker's choice comes back through this same function, now with an id, and goes on to the
  // toggle.
  if (reactionId.empty()) {
    return ScheduleCommand(
        OpenEmojiPicker{[message](auto& emoji) { React(message, std::string(emoji.Unified)); }});
  }
  Async::Run([message, reactionId]() -> Task<> {
    const auto waiting = ShowWaiting();
    co_await Module::Get<IInboxManager>().ToggleReactionAsync(message, reactionId);
  });
}

void ShowMessageActions(const MessagePress& press, const Ref<Conversation>& conversation, UIMessageComposer& composer,
                        std::vector<std::string> context) {
  const auto& message = press.Message;
  const auto rights = MessageRights::Of(*message, conversation.get());
  const auto origin = press.Origin.lock();
  // Without an origin, or with one outside a list, the weak pointer stays empty; the menu can
  // still open, but no message is lifted.
  auto* cells = origin ? origin->GetFirstAncestor<UICollectionCells>() : nullptr;
  const Weak<VisualElement> list = cells ? cells->Share() : nullptr;
  auto* translatable = dynamic_cast<ITranslatable*>(origin.get());
  const auto write = [&](auto begin) {
    return WhileThere(composer, [&composer, message, begin] { (composer.*begin)(message); });
  };
  const auto pin = [message](bool isPinned) {
    return [message, isPinned] {
      Async::Run([message, isPinned]() -> Task<> {
        const auto waiting = ShowWaiting();
        co_await Module::Get<IInboxManager>().PinMessageAsync(message->Id, isPinned);
      });
    };
  };
  using enum UIActionSheet::ButtonType;
  UIActionSheet::Category regular, own, others;
  // The button is built before isOffered is looked at, so its arguments must be valid even when it
  // is left out.
  auto add = [](UIActionSheet::Category& category, bool isOffered, UIActionSheet::Button button) {
    if (isOffered) category.Buttons.push_back(std::move(button));
  };
  add(regular, rights.Reply, {"icon-reply", Strings::reply, Regular, write(&UIMessageComposer::StartReply)});
  add(regular, rights.Pin, {"icon-pin-unfilled", Strings::pin_message, Regular, pin(true)});
  add(regular, rights.Unpin, {"icon-pin-small", Strings::unpin_message, Regular, pin(false)});
  if (translatable) {
    const bool isTranslated = translatable->IsTranslated();
    add(regular, translatable->CanTranslate(),
        {"icon-translate", isTranslated ? std::string(Trim(Strings::see_original.Format(""))) : Strings::translate,
         Regular, [list, message] {
           if (const auto cell = FindCell(list, *message)) cell->ToggleTranslation();
         }});
    // The text is taken now, not at the press, so the cell may change or go in the meantime.
    add(regular, rights.Copy, {"icon-copy", Strings::copy_text, Regular, [text = translatable->TextToCopy()] {
      Engine::Plugins::Current().clipboard->SetText(text);
      ScheduleCommand(ShowConfirmationToast{Strings::message_copied});
    }});
  }
  add(own, rights.Edit, {"icon-edit", Strings::edit_message, Regular, write(&UIMessageComposer::StartEdit)});
  add(own, rights.Delete, {"icon-delete", Strings::delete_message, Destructive, [message] {
    Async::Run([message] { return DeleteMessage(message); });
  }});
  add(others, rights.Report, {"icon-report", Strings::report, Destructive,
                              [message, media = press.Media, context = std::move(context)] {
    const auto& sender = message->Sender.Id();
    Signal::Dispatch(Signals::OpenReport{
        media ? ReportSubject::CreateMediaMessageSubject(sender, context, message->Id, media->Id)
              : ReportSubject::CreateInboxMessageSubject(sender, context, message->Id)});
  }});

  UIActionSheet::Configuration sheet;
  for (auto* category : {&regular, &own, &others}) {
    if (!category->Buttons.empty()) sheet.Categories.push_back(std::move(*category));
  }
  if (rights.React) {
    auto picker = UIQuickReactionPicker::Instantiate([message](auto& reactionId) { React(message, reactionId); });
    // And again if the window turns: then the menu goes on in another popup.
    picker->RegisterCallback<Engine::AttachToPanelEvent>([self = picker.get(), list, message](auto&) {
      Lift(*self, list, message);
    }).Keep();
    sheet.CustomView = std::move(picker);
  }
  // An own message that was deleted ends here, unless its view offers a translation.
  if (sheet.Categories.empty() && !sheet.CustomView) return;
  auto* cell = dynamic_cast<UIMessageCell*>(origin.get());
  ScheduleCommand(OpenActionSheetPopup{.Configuration = std::move(sheet), .Origin = cell ? cell->MenuOrigin() : origin});
}

}  // namespace Vaziza::UI
