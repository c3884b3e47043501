/*
 * Builds a group conversation among three made-up users and shows its messages one below the
 * other, so that the looks a message can take are seen together. Bind makes one of the users the
 * local one, collects the messages with their looks in a list, then makes a cell for each in that
 * order. OnDispose takes the local user away again.
 */
#include "screens/inbox/messages/UIMessageCell.h"
#include "social/UniversalReactionManager.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/Message.h"
#include "ui/gallery/people/GalleryFigure.h"

namespace Vaziza::UI {

using Inbox::Delivery;
using Inbox::Message;
using Inbox::MessageType;

// Messages of all kinds, for preview: GalleryInbox
class GalleryInbox : public UIView {
  VIEW(GalleryInbox)

 protected:
  void Bind() override {
    const auto ann = MakeUser("ann"), pablo = MakeUser("pablo");
    _self = MakeUser("juno");
    User::SetLocal(_self);
    _conversation->Type = Inbox::ConversationType::Group;
    _conversation->IsJoined = true;

    Say(ann, "are you coming tonight?", {.HasDate = true});
    // Say hands back the message it has stored, so a line can go on to change it. The cells are
    // made after the last of these changes and so show them.
    Say(ann, "Pablo thinks it's about the sofa 🤫", {.IsGrouped = true})->EditCount = 1;
    Say(_self, "it is always about the sofa")->Reactions = {{"1F602", 2, true}, {"2764-FE0F", 1, false}};
    Say(pablo, "bring the cat")->PinnedBy = Inbox::Sender(ann->Id);
    // The question is the message added just before, "bring the cat".
    Answer(_self, "she has plans", *_messages.back().first);
    Say(ann, "")->IsDeleted = true;
    Say(pablo, "joined")->Type = MessageType::ConversationUpdated;
    Say(pablo, "updated")->Type = MessageType::Trade;
    Say(ann, "")->Type = MessageType::Gift;
    Say(pablo, "")->Type = MessageType::VoiceCall;
    Say(_self, "on its way")->Delivery = Delivery::Sending;
    Say(_self, "lost on its way", {.HasTime = true})->Delivery = Delivery::Failed;
    for (auto& [message, look] : _messages) {
      auto cell = Instantiate<UIMessageCell>();
      cell->Show(message, look);
      Add(std::move(cell));
    }
  }
  void OnDispose() override {
    // Another local user, set since Bind, is left in place.
    if (User::Local() == _self) User::SetLocal(nullptr);
  }

 private:
  Ref<Message> Say(const Ref<User>& user, std::string text, MessageLook look = {}) {
    return Add(user, std::make_shared<Message>(std::move(text), nullptr), look);
  }
  void Answer(const Ref<User>& user, std::string text, const Message& question) {
    Add(user, std::make_shared<Message>(std::move(text), &question), {});
  }
  Ref<Message> Add(const Ref<User>& user, Ref<Message> message, MessageLook look) {
    message->Sender = Inbox::Sender(user->Id);
    // These two overwrite whatever the caller's look held, so all messages share one conversation
    // and one width.
    look.Conversation = _conversation;
    look.Width = 390;
    return _messages.emplace_back(std::move(message), std::move(look)).first;
  }
  using VisualElement::Add;

  const Ref<Inbox::Conversation> _conversation = std::make_shared<Inbox::Conversation>("1");
  Ref<User> _self;
  std::vector<std::pair<Ref<Message>, MessageLook>> _messages;
};
VIEW_CLASS(GalleryInbox, UIView)

}  // namespace Vaziza::UI
