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
#include "ui/lists/UIScrollView.h"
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

// The list, and what lies above it, until the popup leaves.
void Raise(UIPopup& popup, VisualElement& list, VisualElement& lifted, float way) {
  auto moving = std::make_shared<Tween>();
  const auto move = [list = Weak<VisualElement>(list.Share()), lifted = lifted.Share(), way, moving](bool isRaised) {
    const auto there = list.lock();
    if (!there) return;
    moving->Stop(false);
    const Vector3 from = there->ResolvedStyle().Translate(), to{0, isRaised ? -way : 0, 0};
    auto both = Tween::Group(there);
    for (auto* element : {there.get(), lifted.get()}) {
      both.Element(TweenTranslate(*element, from, to).Duration(isRaised ? 0.25f : 0.12f).EaseOutCubic());
    }
    *moving = both.Play();
  };
  // If the window turns, the menu goes on in another popup.
  const auto end = std::make_shared<Connection>([move] { move(false); });
  popup.OnStay.Add([move, end](bool stays) { move(stays); }).Keep();
  move(true);
}

// What was pressed stays where it is, above the shade, as far as its list is seen. If the sheet would cover it, the
// list rises.
void Lift(const Weak<VisualElement>& pressed, const UIView& sheet) {
  const auto origin = pressed.lock();
  auto* cell = dynamic_cast<UIMessageCell*>(origin.get());
  if (origin && !cell) cell = origin->GetFirstAncestor<UIMessageCell>();  // a picture was pressed
  auto* popup = sheet.GetFirstAncestor<UIPopup>();
  auto* list = cell ? cell->GetFirstAncestor<UIScrollView>() : nullptr;
  if (!popup || !list) return;
  const Rect place = cell->WorldBound(), seen = list->WorldBound();
  auto put = [](VisualElement& element, const Rect& at, Vector2 in) {
    auto& style = element.Style();
    style.SetPosition(Engine::Position::Absolute);
    style.SetLeft(at.x - in.x);
    style.SetTop(at.y - in.y);
    style.SetWidth(at.width);
    style.SetHeight(at.height);
  };
  const auto frame = Engine::Make<VisualElement>();
  frame->SetPicking(Engine::PickingMode::Ignore);
  frame->Style().SetOverflow(Engine::Overflow::Hidden);
  put(*frame, seen, {});  // the popup fills the screen
  const auto lifted = cell->Alone();
  lifted->OnPress = [popup](auto&) { popup->Close(true); };
  put(*lifted, place, {seen.x, seen.y});
  frame->Add(lifted);
  popup->Insert(1, frame);  // above the background
  auto* drawer = sheet.GetFirstAncestor<UIBottomDrawer>();
  if (!drawer) return;
  const auto raise = [=, list = Weak<VisualElement>(list->Share()), lifted = lifted.get(),
                      isRaised = false](auto&) mutable {
    constexpr float gap = 12;
    const float free = popup->Layout().height - drawer->Layout().height - gap;
    const float way = std::min(place.Max().y - free, place.y - seen.y);
    const auto there = list.lock();
    if (there && way > 0 && !std::exchange(isRaised, true)) Raise(*popup, *there, *lifted, way);
  };
  drawer->RegisterCallback<Engine::GeometryChangedEvent>(raise).Keep();  // once it has a size
}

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

MessageRights MessageRights::Of(const Message& message, const Conversation* conversation) {
  constexpr std::chrono::minutes editable(15);
  constexpr int mostEdits = 9;
  const bool isOwn = message.Sender.IsLocal(), isText = message.Type == MessageType::Text;
  MessageRights rights{.Report = !isOwn};
  if (message.IsDeleted) return rights;
  rights.Copy = isText;
  if (message.IsLocallyGenerated) {
    rights.Delete = message.Delivery == Inbox::Delivery::Failed ||
                    (message.Delivery == Inbox::Delivery::Sending && message.Type == MessageType::Media);
    return rights;
  }
  rights.Reply = true;
  rights.React = conversation && conversation->IsJoined;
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
         Regular, [origin = press.Origin] {
           if (auto* text = dynamic_cast<ITranslatable*>(origin.lock().get())) text->ToggleTranslation();
         }});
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
    picker->Schedule([self = picker.get(), origin = press.Origin] { Lift(origin, *self); }).Keep();  // once it is there
    sheet.CustomView = std::move(picker);
  }
  if (sheet.Categories.empty() && !sheet.CustomView) return;
  auto* cell = dynamic_cast<UIMessageCell*>(origin.get());
  ScheduleCommand(OpenActionSheetPopup{.Configuration = std::move(sheet), .Origin = cell ? cell->MenuOrigin() : origin});
}

}  // namespace Vaziza::UI
