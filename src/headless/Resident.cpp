#include "headless/Resident.h"

#include <nlohmann/json.hpp>

#include "avatar/EmoteItem.h"
#include "avatar/OutfitUtils.h"
#include "avatar/Pet.h"
#include "base/Json.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "items/ClothingItem.h"
#include "items/IDescriptors.h"
#include "items/IInventoryManager.h"
#include "items/Item.h"
#include "items/OutfitManager.h"
#include "rooms/JoinErrors.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomManager.h"
#include "social/UserFollower.h"
#include "social/UserManager.h"
#include "social/UserProfile.h"
#include "social/feed/FeedManager.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "social/inbox/Message.h"
#include "world2d/ChatEvent.h"
#include "world2d/Room2D.h"
#include "world2d/RoomController2D.h"
#include "world2d/Subfloor.h"
#include "world2d/design/RoomDesign.h"
#include "world2d/furniture/Furniture.h"
#include "world2d/furniture/FurnitureAsset.h"

namespace Vaziza {

using namespace VirtualWorld;
using Inbox::Conversation;
using Inbox::IInboxManager;

namespace {

std::vector<std::string> Words(std::string_view line) {
  std::vector<std::string> words;
  for (auto& word : Split(line, ' ')) {
    if (!word.empty()) words.emplace_back(word);
  }
  return words;
}

// The first word, and what follows it.
std::pair<std::string, std::string> TakeWord(std::string_view line) {
  const auto end = std::min(line.find(' '), line.size());
  return {std::string(line.substr(0, end)), std::string(Trim(line.substr(end)))};
}

Vector3 ReadPlace(std::string_view line) {
  const auto words = Words(line);
  const auto x = words.size() == 2 ? Parse<float>(words[0]) : std::nullopt, y = x ? Parse<float>(words[1]) : x;
  if (!y) throw Error("a place has two numbers");
  return {*x, 0, *y};
}

Room2D& CurrentRoom() {
  auto* room = dynamic_cast<Room2D*>(Room::Current());
  if (!room) throw Error("the user is in no room");
  return *room;
}
Avatar2D& Me(Room2D& room) {
  auto* avatar = dynamic_cast<Avatar2D*>(room.LocalPlayer());
  if (!avatar) throw Error("the user has no avatar in this room");
  return *avatar;
}
RoomController2D& ControllerOf(Room2D& room) { return dynamic_cast<RoomController2D&>(*room.Controller()); }

Task<Ref<User>> FindUser(std::string id) {
  if (auto user = User::Find(id)) co_return user;
  const auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(id);
  co_return profile->UserStatus.User;
}

// Walks, or is on the way into a seat or out of it.
bool IsUnderWay(const Avatar2D& avatar) {
  const std::string animation = avatar.Rig().AnimationName();
  const bool changesPlace = animation.starts_with("sit") || animation.starts_with("jump");
  return avatar.IsMoving() || (changesPlace && (animation.ends_with("-IN") || animation.ends_with("-LOOP") || animation.ends_with("-OUT")));
}

// Until the avatar has done what it was told, and the servers have answered. Throws if the room is gone by then.
Task<> Settle() {
  constexpr int calm = 5;  // frames: between an answer and the first step nothing seems to happen
  for (int frames = 0; frames < calm;) {
    co_await Async::Delay(20);
    auto& room = CurrentRoom();
    frames = ControllerOf(room).IsAsking() || IsUnderWay(Me(room)) ? 0 : frames + 1;
  }
}

Task<Ref<Conversation>> FindConversation(std::string userId) {
  auto conversation = co_await Module::Get<IInboxManager>().FindConversationAsync({std::move(userId)});
  if (!conversation) throw Error("there is no conversation with that user");
  co_return conversation;
}

Task<> WriteTo(std::string userId, std::string text) {
  auto& inbox = Module::Get<IInboxManager>();
  const auto conversation = co_await inbox.FindConversationAsync({userId});
  if (conversation) co_await inbox.SendMessageAsync(conversation->Id, std::move(text), {});
  else co_await inbox.CreateConversationAsync({std::move(userId)}, std::move(text));
}

Task<Ref<UserPost>> FindPost(std::string id) {
  auto post = std::dynamic_pointer_cast<UserPost>(co_await FeedManager::Instance()->GetPostAsync(std::move(id)));
  if (!post) throw Error("there is no such post");
  co_return post;
}

Json Ids(const Outfit& outfit) {
  auto ids = Json::array();
  for (auto& piece : outfit.Clothing()) ids.push_back(piece.DescriptorId);
  if (outfit.Pet()) ids.push_back(outfit.Pet()->DescriptorId);
  return ids;
}
Json Ids(const Ref<const Outfit>& outfit) { return outfit ? Ids(*outfit) : Json::array(); }

}  // namespace

Resident::~Resident() = default;
Resident::Resident() {
  auto add = [this](const char* name, auto carryOut) {
    _orders.emplace(name, [carryOut](std::string rest) -> Task<std::string> {
      co_await carryOut(std::move(rest));
      co_return std::string();
    });
  };
  add("join", [this](std::string id) { return Join(std::move(id)); });
  add("leave", [](std::string) -> Task<> {
    Module::Get<ICurrentRoom>().UnloadRoom(false);
    co_return;
  });
  add("say", [this](std::string text) { return Say(std::move(text)); });
  add("whisper", [this](std::string rest) {
    auto [user, text] = TakeWord(rest);
    return Say(std::move(text), std::move(user));
  });
  add("walk", [this](std::string place) { return Walk(ReadPlace(place)); });
  add("sit", [this](std::string id) { return Sit(std::move(id)); });
  add("stand", [this](std::string) { return Stand(); });
  add("emote", [this](std::string id) { return Emote(std::move(id)); });
  add("wear", [this](std::string items) { return Wear(Words(items)); });
  auto furnish = [this, add](const char* name, auto carryOut) {  // each order sees what the one before has done
    add(name, [this, carryOut](std::string rest) {
      return _furnishing.InTurn("room", [this, carryOut, rest] { return carryOut(*this, rest); });
    });
  };
  furnish("place", [](Resident& self, std::string rest) { return self.PlaceFurniture(Words(rest)); });
  furnish("move-piece", [](Resident& self, std::string rest) { return self.MoveFurniture(Words(rest)); });
  furnish("take-away", [](Resident& self, std::string id) { return self.TakeFurniture(std::move(id)); });
  furnish("save-room", [](Resident& self, std::string) { return self.SaveRoom(); });
  add("follow", [](std::string id) -> Task<> { co_await UserFollower::Instance()->Follow(co_await FindUser(id)); });
  add("unfollow", [](std::string id) -> Task<> {  // nobody is here to be asked whether that is meant
    co_await UserFollower::Instance()->CancelFollowRequest(co_await FindUser(id));
  });
  add("block", [](std::string id) -> Task<> { co_await UserFollower::Instance()->BlockUserAsync(id, true); });
  add("unblock", [](std::string id) -> Task<> { co_await UserFollower::Instance()->BlockUserAsync(id, false); });
  add("message", [](std::string rest) {
    auto [user, text] = TakeWord(rest);
    return WriteTo(std::move(user), std::move(text));
  });
  add("read", [](std::string userId) -> Task<> {
    const auto conversation = co_await FindConversation(std::move(userId));
    auto& inbox = Module::Get<IInboxManager>();
    inbox.SetActiveConversation(conversation);
    co_await inbox.GetMessagesAsync(conversation->Id);
    conversation->UnreadCount = 0;
    inbox.ClearActiveConversation(conversation);
  });
  add("post", [](std::string text) -> Task<> {
    const auto& colors = FeedManager::Instance()->BackgroundColors();
    co_await FeedManager::Instance()->CreateTextPostAsync(std::move(text), colors.empty() ? Color::White() : colors.front(), {});
  });
  add("like", [](std::string id) -> Task<> {
    co_await FeedManager::Instance()->LikePostAsync(co_await FindPost(std::move(id)), true, FeedManager::ScreenContext::None);
  });
  add("comment", [](std::string rest) -> Task<> {
    auto [id, text] = TakeWord(rest);
    co_await FeedManager::Instance()->CreateCommentAsync(co_await FindPost(id), text, FeedManager::ScreenContext::None);
  });
  _orders.emplace("know", [this](std::string rest) -> Task<std::string> {
    const auto [what, whom] = TakeWord(rest);
    if (what == "room") co_return KnowRoom();
    if (what == "me") co_return KnowMe();
    if (what == "items") co_return KnowItems();
    if (what == "user") co_return co_await KnowUser(whom);
    if (what == "inbox") co_return co_await KnowInbox();
    if (what == "conversation") co_return co_await KnowConversation(whom);
    if (what == "feed") co_return co_await KnowFeed();
    throw Error("nobody can know that");
  });

  _listening.push_back(Signal::AddListener<Signals::RoomUnloaded>([this](auto&) {
    _heard.clear();
    _design = nullptr;
  }));
  _listening.push_back(Signal::AddListener<ChatEvent>([this](auto& event) {
    if (event.From && event.From->User()) _heard.push_back({event.From->User()->Id, event.Message, event.IsWhisper});
  }));
}

// --- In a room

Task<> Resident::Join(std::string id) {
  auto& rooms = *RoomManager::Instance();
  rooms.UnloadRoom(false);
  Room* room = nullptr;
  try {
    room = co_await rooms.JoinRoomAsync({.Address = RoomAddress::OfRoom(std::move(id))});
  } catch (const RoomJoinException& exception) {
    std::rethrow_exception(exception.Cause);
  }
  Signal::Dispatch(Signals::RoomJoined{room, false});
}

Task<> Resident::Say(std::string text, std::string userId) {
  auto& room = CurrentRoom();
  Ref<User> to;
  if (!userId.empty()) {
    to = User::Find(userId);
    const auto players = room.Players();
    if (std::ranges::none_of(players, [&](auto* player) { return to && player->User() == to; })) {
      throw Error("that user is not in this room");
    }
  }
  room.SendChat(User::Local(), to, std::move(text));
  while (ControllerOf(CurrentRoom()).IsAsking()) co_await Async::Delay(5);
}

Task<> Resident::Walk(Vector3 place) {
  auto& room = CurrentRoom();
  const Vector3 goal = room.Owner().ToWorld(room.ServerToClient(place));
  const auto path = Me(room).FindPath(goal);
  const auto floor = room.Entities().OfType<Subfloor>();
  if (!path || floor.empty()) throw Error("there is no way to that place");
  ControllerOf(room).HandleTap(*floor.front(), goal);
  co_await Settle();
  const Vector3 way = Me(CurrentRoom()).Owner().Position() - path->Destination();
  if (Dot(way, way) > 0.25f) throw Error("something came between");
}

Task<> Resident::Sit(std::string furnitureId) {
  auto& room = CurrentRoom();
  const auto id = ObjectId::FromText(furnitureId);
  auto* furniture = room.Entities().TryGet<Furniture>(id);
  if (!furniture) throw Error("there is no such piece of furniture in this room");
  Anchor2D* free = nullptr;
  bool hasAny = false;
  for (int i = std::ssize(furniture->Asset()->Anchors); i-- > 0;) {
    auto* place = TryGetAnchor(room.Entities(), id, i);
    hasAny |= place != nullptr;
    const bool isTaken = std::ranges::any_of(room.Entities().OfType<Avatar2D>(), [&](auto* who) { return who->Anchor() == place; });
    if (place && !isTaken) free = place;
  }
  if (!hasAny) throw Error("nobody can sit there");
  if (!free) throw Error("the seat is taken");
  ControllerOf(room).HandleTap(*furniture, free->Owner().Position());
  co_await Settle();
  auto* anchor = Me(CurrentRoom()).Anchor();
  auto* seat = anchor ? anchor->Owner().GetAbove<Furniture>() : nullptr;
  if (!seat || seat->Id() != id) throw Error("the seat is taken");
}

Task<> Resident::Stand() {
  auto& room = CurrentRoom();
  if (auto* anchor = Me(room).Anchor()) co_await Walk(room.ClientToServer(room.Owner().ToLocal(anchor->EnterPosition())));
}

Task<> Resident::Emote(std::string id) {
  auto descriptor = co_await LoadDescriptor<EmoteDescriptor>(id);
  CurrentRoom().PlayEmote(std::make_shared<EmoteItem>(std::move(descriptor), ItemStack()), false, true);
}

// --- Furnishing it

namespace {

// The nearest corner and the side that it shows, as the last words of an order.
FurnitureTransform ReadTransform(const RoomDesign& design, const Furniture& piece, std::span<const std::string> words) {
  std::array<float, 3> numbers{};
  for (size_t i = 0; i < numbers.size(); ++i) {
    const auto number = i < words.size() ? Parse<float>(words[i]) : std::nullopt;
    if (!number) throw Error("a piece has a place and a direction");
    numbers[i] = *number;
  }
  const auto direction = IsoDirection(int(numbers[2]));
  if (EnumNameIsoDirection(direction)[0] == 0) throw Error("directions are 0 to 3");
  const Vector3 corner = design.Room().ServerToClient({numbers[0], 0, numbers[1]});
  const auto transform = design.SnapTo(piece, {corner.x, corner.z}, direction);
  if (!transform) throw Error("the piece does not fit there");
  return *transform;
}

Furniture& FindPiece(const RoomDesign& design, const std::string& id) {
  auto* piece = design.Room().Entities().TryGet<Furniture>(ObjectId::FromText(id));
  if (!piece || !piece->Owner().IsActive()) throw Error("there is no such piece of furniture in this room");
  return *piece;
}

}  // namespace

Task<RoomDesign*> Resident::OpenDesign() {
  if (!_design) {
    auto& room = CurrentRoom();
    if (!room.CanDesign()) throw Error("this room is not the user's to furnish");
    _design = co_await RoomDesign::OpenAsync(Engine::Handle(&room));
  }
  co_return _design.get();
}

Task<> Resident::PlaceFurniture(std::vector<std::string> words) {
  if (words.empty()) throw Error("which item?");
  const auto items = Module::Get<IInventoryManager>().Items();
  const auto item = std::ranges::find_if(*items, [&](auto& item) {
    return item->Type() == ItemType::Furniture && item->DescriptorId() == words[0] && item->IsAvailable();
  });
  if (item == items->end()) throw Error("the user has no such piece of furniture left");
  auto* design = co_await OpenDesign();
  const auto piece = co_await design->InstantiateAsync(GetDescriptor<FurnitureDescriptor>(words[0]), (*item)->IsAccountBound());
  if (!piece) throw AsyncCancelException();
  try {
    design->Move(*piece, ReadTransform(*design, *piece, std::span(words).subspan(1)));
  } catch (...) {
    piece->Dispose();
    throw;
  }
  design->Add(*piece);
}

Task<> Resident::MoveFurniture(std::vector<std::string> words) {
  auto* design = co_await OpenDesign();
  auto& piece = FindPiece(*design, words.empty() ? "" : words[0]);
  design->Transform(piece, ReadTransform(*design, piece, std::span(words).subspan(1)));
}

Task<> Resident::TakeFurniture(std::string id) {
  auto* design = co_await OpenDesign();
  design->Remove(FindPiece(*design, id));
}

Task<> Resident::SaveRoom() {
  if (!_design) co_return;
  co_await _design->SaveAsync();
  _design = nullptr;
}

// --- Anywhere

Task<> Resident::Wear(std::vector<std::string> items) {
  if ((co_await LoadDescriptors<ClothingDescriptor>(items)).size() != items.size()) throw Error("that is nothing to wear");
  if (!User::Local()) throw Error("nobody is signed in");
  const auto& worn = User::Local()->Outfit;
  co_await OutfitManager::Instance()->SaveOutfitAsync(
      EquipOutfitOneByOne(Outfit::FromIds(items, false), worn ? *worn : Outfit::Default()));
}

// --- What the client knows

std::string Resident::KnowRoom() const {
  auto* room = dynamic_cast<Room2D*>(Room::Current());
  if (!room) return "null";
  auto people = Json::array(), furniture = Json::array(), chat = Json::array();
  for (auto* avatar : room->Entities().OfType<Avatar2D>()) {
    const Vector3 place = room->ClientToServer(room->Owner().ToLocal(avatar->Owner().Position()));
    people.push_back({{"id", avatar->User()->Id},
                      {"name", avatar->Name()},
                      {"x", place.x},
                      {"y", place.z},
                      {"direction", int(avatar->Rig().FacingDirection())},
                      {"outfit", Ids(avatar->User()->Outfit)}});
  }
  for (auto* piece : room->Entities().OfType<Furniture>()) {
    const Vector3 place = piece->ServerPosition();
    furniture.push_back({{"id", piece->Id().ToString()},
                         {"item", piece->Descriptor().Id},
                         {"x", place.x},
                         {"y", place.z},
                         {"height", place.y},
                         {"direction", int(piece->Direction())},
                         {"state", piece->State() ? piece->State()->Name : ""}});
  }
  for (auto& [user, text, isWhisper] : _heard) chat.push_back({{"user", user}, {"text", text}, {"whisper", isWhisper}});
  return WriteJson({{"id", room->Id()},
                    {"name", room->Info() ? room->Info()->Name : ""},
                    {"state", room->IsLoaded() ? "loaded" : "loading"},
                    {"people", people},
                    {"furniture", furniture},
                    {"chat", chat}});
}

std::string Resident::KnowMe() {
  const auto& me = User::Local();
  if (!me) return "null";
  auto tokens = Json::object();
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    if (item->Type() == ItemType::Currency) tokens[item->DescriptorId()] = item->Count();
  }
  return WriteJson({{"id", me->Id}, {"username", me->Name}, {"tokens", tokens}, {"outfit", Ids(me->Outfit)}});
}

std::string Resident::KnowItems() {
  auto items = Json::array();
  for (auto& item : *Module::Get<IInventoryManager>().Items()) {
    items.push_back({{"item", item->DescriptorId()}, {"count", item->Count()}});
  }
  return WriteJson(items);
}

Task<std::string> Resident::KnowUser(std::string id) {
  const auto status = (co_await Module::Get<IUserManager>().GetUserProfileAsync(id))->UserStatus;
  co_return WriteJson({{"id", status.User->Id},
                       {"username", status.User->Name},
                       {"following", status.IsFollowedByMe},
                       {"follower", status.IsFollower},
                       {"blocked", status.IsBlocked}});
}

Task<std::string> Resident::KnowInbox() {
  auto all = Json::array();
  const auto inbox = co_await Module::Get<IInboxManager>().GetConversationsAsync(Inbox::ConversationFilterType::AllJoined);
  for (auto& conversation : inbox.Conversations) {
    all.push_back({{"id", conversation->Id},
                   {"people", conversation->MemberIds},
                   {"unread", conversation->UnreadCount},
                   {"last", conversation->LastMessage ? conversation->LastMessage->Content : ""}});
  }
  co_return WriteJson(all);
}

Task<std::string> Resident::KnowConversation(std::string userId) {
  const auto conversation = co_await FindConversation(std::move(userId));
  const auto page = co_await Module::Get<IInboxManager>().GetMessagesAsync(conversation->Id);
  auto messages = Json::array();
  for (auto& message : page.Messages | std::views::reverse) {
    messages.push_back({{"user", message->Sender.Id()},
                        {"text", message->Content},
                        {"state", message->IsDeleted ? "deleted" : "sent"}});
  }
  co_return WriteJson(messages);
}

Task<std::string> Resident::KnowFeed() {
  auto posts = Json::array();
  for (auto& post : (co_await FeedManager::Instance()->GetTimelineAsync({}, 0)).Posts) {
    const auto* own = dynamic_cast<const UserPost*>(post.get());
    if (!own) continue;
    const auto* words = dynamic_cast<const TextPost*>(own);
    posts.push_back({{"id", own->Id},
                     {"user", own->Author ? own->Author->Id : ""},
                     {"text", words ? words->Text : own->Caption},
                     {"likes", own->LikeCount},
                     {"liked", own->Liked},
                     {"comments", own->CommentCount}});
  }
  co_return WriteJson(posts);
}

}  // namespace Vaziza
