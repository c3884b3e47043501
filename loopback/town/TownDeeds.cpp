/*
 * Listens to what users ask of the server and turns it into named deeds such as "visit", "tip" or
 * "buy", which the seasons note together with the room. WatchDeeds ties these deeds to request
 * types; some of its watchers also tell the records or the events, show a tip to the room or start
 * a dance. DanceAlong then keeps itself going through Later, one partner a round, until its dancer
 * stops. LookForYellow goes by outfits instead of requests, and notes who wears the colour at the
 * moment it is called.
 */
#include "loopback/town/Town.h"

// What users do, as far as somebody may have asked them for it.
namespace Vaziza::Loopback {

namespace events = fbs::networking::socket::events;
namespace feed = fbs::networking::socket::feed;
namespace inbox = fbs::networking::socket::inbox;
namespace room = fbs::networking::socket::room;
namespace shop = fbs::networking::socket::shop;
namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;

void Town::WatchDeeds() {
  const auto note = [this](Call& call, std::string_view deed, const std::string& thing = {}) {
    _seasons->Note(*call.account, deed, RoomOf(*call.account), thing);
  };
  _server.Watch([=, this](Call& call, const room::ConnectRoomRequest&) {
    note(call, "visit");
    _records->NoteVisit(*call.account, RoomOf(*call.account));
  });
  _server.Watch([this](Call& call, const world::ConnectWorldRequest& request) {
    _records->NoteVisit(*call.account, GetString(request.address()->id()));
  });
  _server.Watch([=, this](Call& call, const room::VWChatEvent&) {
    note(call, "chat");
    // The same chat counts twice: "chat" goes without a thing, "greet" has the room as its thing.
    note(call, "greet", RoomOf(*call.account));
    _events->Hear(*call.account, RoomOf(*call.account));
  });
  const auto noteEmote = [=, this](Call& call, const std::string& emote) {
    // Idle animations come through here as well as single emotes, so going back to "idle" must not
    // count as an emote.
    if (emote.empty() || emote == "idle") return;
    note(call, "emote");
    if (emote.contains("wave")) note(call, "wave");
    _events->Hear(*call.account, RoomOf(*call.account));
  };
  _server.Watch([=](Call& call, const room::AvatarEmoteEvent& event) {
    const auto emote = GetString(event.emote_id());
    noteEmote(call, emote);
    if (emote.contains("dance")) note(call, "dance");
  });
  _server.Watch([=, this](Call& call, const room::SetIdleAnimationRequest& request) {  // that goes on until they have had enough
    const auto emote = GetString(request.animation());
    noteEmote(call, emote);
    // Unlike a single emote, this notes no "dance" itself. DanceAlong does so for each partner,
    // and only where there is a dance floor.
    if (!emote.empty() && emote != "idle") DanceAlong(call.account->id, emote);
  });
  _server.Watch([=](Call& call, const room::iso::AnchorHitRequest&) { note(call, "sit"); });
  _server.Watch([=, this](Call& call, const room::SendTipRequest& request) {
    note(call, "tip");
    ShowTip(*call.account, request);
  });
  _server.Watch([=](Call& call, const feed::CreatePostRequestV2&) { note(call, "post"); });
  _server.Watch([=](Call& call, const feed::LikePostRequest& request) {
    if (request.liked()) note(call, "like", GetString(request.post_id()));
  });
  _server.Watch([=](Call& call, const inbox::SendMessageRequest& request) {
    using enum fbs::inbox::MessageType;
    if (request.message_type() == Image || request.message_type() == Media) note(call, "photo");
  });
  const auto noteIfBought = [=](Call& call) {  // whoever came too late hasn't
    // The request alone proves no purchase, so the account's newest entry has to: its reason
    // begins with "bought" and it is at most a second old. At second 100 an entry from 99 counts,
    // one from 98 doesn't.
    const auto& newest = call.account->entries.back();
    if (newest.reason.starts_with("bought") && newest.at + 1 >= SecondsNow()) note(call, "buy");
  };
  _server.Watch([=](Call& call, const shop::BuyItemRequest&) { noteIfBought(call); });
  _server.Watch([=](Call& call, const shop::BuyItemCollectionOfferRequestV2&) { noteIfBought(call); });
  _server.Watch([=](Call& call, const shop::BuySaleRequest&) { noteIfBought(call); });
  _server.Watch([=](Call& call, const shop::marketplace::BuyListingRequest&) { noteIfBought(call); });
  _server.Watch([=](Call& call, const events::style::JudgeContestantsRequest&) { note(call, "vote"); });
  _server.Watch([=](Call& call, const world::LikeWorldRequest& request) {
    if (request.status() != fbs::world::LikeStatus::None) note(call, "vote");
  });
}

// Where there is a dance floor, whatever somebody goes on with is a dance, and one after the other joins in.
void Town::DanceAlong(const std::string& dancerId, const std::string& dance, std::set<std::string> partners) {
  constexpr double pause = 2;
  // The plan keeps ids and looks up dancer and place afresh, as both may have changed in the
  // meantime. It is mutable because the captured partners grow and are then moved on to the next
  // round.
  Later(pause, [=, this]() mutable {
    const auto* dancer = _server.FindAccount(&Account::id, dancerId);
    auto* place = dancer ? PlaceOf(*dancer) : nullptr;
    const auto isDance = [](const Guest& guest) { return guest.animation.starts_with("dance"); };
    // Whoever changes to another animation ends this chain here; the new animation has started its
    // own.
    if (!place || place->visitors[dancerId].animation != dance || std::ranges::none_of(place->spots, isDance)) return;
    const auto hosts = _events->HostsIn(place->id);
    // Hosts of events are left alone, and nobody is chosen twice in one chain. With two free
    // guests the first joins after 2 seconds and the second after 4.
    const auto next = std::ranges::find_if(place->guests, [&](auto& guest) {
      return !partners.contains(guest.person->id) && !hosts.contains(guest.person->id);
    });
    if (next != place->guests.end()) {
      if (!isDance(*next)) {
        // Who stands dances on the spot, who sits needs a free tile first. A guest who is dancing
        // already stays put but still counts as a partner below.
        auto spot = next->seat.empty() ? *next : FindFreeTile(*place);
        spot.animation = "dance-disco";
        GoTo(*place, *next, spot);
      }
      partners.insert(next->person->id);
      _seasons->Note(*dancer, "dance", place->id, next->person->id);
    }
    // Goes on even when no partner was left, so that guests who arrive later can still join in.
    DanceAlong(dancerId, dance, std::move(partners));
  });
}

// Everybody who is there sees it, and whoever was given something has something to say.
void Town::ShowTip(const Account& giver, const room::SendTipRequest& request) {
  auto* place = PlaceSeenBy(giver);
  if (!place) return;
  const auto receiver = GetString(request.target_id());
  Tell(*place, [&](Call& call) {
    // An offset of 0 leaves the field out of the message, so an anonymous tip carries neither the
    // giver's id nor their name.
    const auto from = request.anonymous() ? 0 : call.Text(giver.id), to = call.Text(receiver),
               name = request.anonymous() ? 0 : call.Text(giver.username), message = call.Quote(GetString(request.message()));
    const auto item = _belongings->Write(call, Goods(*request.item()));
    return room::CreateTipReactionEvent(call.out, from, to, item, name, request.tip_type(), message);
  });
  // Reply finds no guest with this id if the tip went to somebody else, and then nobody answers.
  Reply(*place, "thank you", {}, receiver);
}

// The roof is too near to the bees.
void Town::LookForYellow() {
  constexpr std::array yellow{2, 19};  // Marigold, Lemon: art/avatar/palettes.json
  static const std::set<std::string_view> skinAndHair{"body", "freckles", "eyes", "brows", "lashes", "nose", "mouth", "beard", "blush", "hair"};
  for (auto* account : _server.SignedIn()) {
    const auto* place = PlaceOf(*account);
    const bool isYellow = std::ranges::any_of(account->outfit, [&](auto& piece) {
      // The part before the first hyphen tells the kind of piece: "hair-long" gives "hair" and
      // doesn't count, however yellow. Without a hyphen the whole name is compared.
      return std::ranges::count(yellow, piece.color) && !skinAndHair.contains(std::string_view(piece.item).substr(0, piece.item.find('-')));
    });
    if (isYellow && place && place->key != "roof-at-dusk") _seasons->Note(*account, "yellow");
  }
}

}  // namespace Vaziza::Loopback
