/*
 * Carries out typed orders that make the server do on demand what a client otherwise meets by
 * chance: broken connections, odd data, notices, and events in rooms, crews and seasons. All holds
 * the table of orders, Obey finds the one that a line means and runs it, and Help prints the same
 * table. An order acts on the relay, the server or the town, or sends an event through Push, which
 * writes it from JSON once for each user signed in. Orders that need a town fail with an Error if
 * there is none.
 */
#include "loopback/Orders.h"

#include "loopback/server/Faults.h"
#include "loopback/server/Widgets.h"

namespace Vaziza::Loopback {

namespace feed = fbs::networking::socket::feed;
namespace inbox = fbs::networking::socket::inbox;
namespace notification = fbs::networking::socket::notification;
namespace room = fbs::networking::socket::room;
namespace user = fbs::networking::socket::user;

// The table is built at the first call and stays, so the span remains valid. It is shared by all
// objects of this class, which is why the functions in it capture nothing and get theirs as self.
std::span<const Orders::Order> Orders::All() {
  // An order without a function: Obey passes its name to Inject instead. The name is therefore
  // more than a label, and has to be one that Inject knows.
  static constexpr auto fail = [](std::string_view name, std::string_view what) {
    return Order{name, "", what, nullptr};
  };
  // Name, argument as Help shows it, explanation, and what to do with the argument. The sequence
  // matters to Help alone, as Obey looks through all of them for the longest name that fits.
  static const Order all[] = {
      // The connection
      {"cut", "BYTES", "hangs up after so many more bytes",
       [](Orders& self, auto& bytes) { self._relay.CutAfter(Parse<size_t>(bytes).value_or(0)); }},
      {"hang up", "", "hangs up on everybody", [](Orders& self, auto&) { self._relay.HangUp(); }},
      {"stall", "", "nothing passes any more, and nobody is told",
       [](Orders& self, auto&) { self._relay.Stall(true); }},
      {"go on", "", "ends that", [](Orders& self, auto&) { self._relay.Stall(false); }},
      fail("lose", "the next message never arrives"),
      fail("duplicate", "the next message comes twice"),
      fail("swap", "the next two messages change places"),
      fail("truncate", "half of the next message is missing"),
      fail("oversize", "the next message grows beyond all bounds"),
      fail("garbage", "the next message is none"),
      fail("unknown-service", "something comes from a service that nobody knows"),
      fail("unknown-member", "something comes that nobody knows"),
      fail("forget", "lost connections can't be taken up again"),
      fail("logout", "ends the session"),
      fail("suspend", "ends the session: suspended for an hour"),
      fail("update", "ends the session: the client is too old"),
      fail("maintenance", "ends the session: the servers are being mended"),
      {"sparse", "NUMBER", "one of so many fields that may be left out isn't there; 0 ends that",
       [](Orders& self, auto& number) { self.Talk(&Nonsense::missing, number); }},
      {"odd", "NUMBER", "one of so many values is one that nobody expects; 0 ends that",
       [](Orders& self, auto& number) { self.Talk(&Nonsense::odd, number); }},
      {"endless", "NUMBER", "lists say that there is more, and begin anew; 0 ends that",
       [](Orders& self, auto& number) { self.Talk(&Nonsense::endless, number); }},
      {"late", "SECONDS", "answers take up to so long, and overtake each other; 0 ends that",
       [](Orders& self, auto& number) { self.Talk(&Nonsense::late, number); }},
      {"silent", "NUMBER", "one of so many answers never comes; 0 ends that",
       [](Orders& self, auto& number) { self.Talk(&Nonsense::silent, number); }},
      {"unanswered", "[REQUEST...]", "these are carried out, but never answered: BuyListingRequest; none: all are",
       [](Orders& self, auto& names) {
         std::vector<std::string> requests;
         for (auto name : Split(names, ' ')) {
           // Several spaces in a row, or no argument, may leave empty pieces. They must not become
           // names, since an empty list has a meaning of its own here: all requests.
           if (!name.empty()) requests.emplace_back(name);
         }
         self._server.LeaveUnanswered(std::move(requests));
       }},
      {"fail", "NUMBER", "one of so many requests fails, those for files, too; 0 ends that",
       [](Orders& self, auto& number) { self.Talk(&Nonsense::failing, number); }},
      {"without", "[FIELD...]", "these are never there: GameItem.descriptor, or descriptor, whatever has one",
       [](Orders& self, auto& fields) {
         // Each order replaces the fields of the one before rather than adding to them.
         self._nonsense.without.clear();
         for (auto field : Split(fields, ' ')) self._nonsense.without.emplace(field);
         // Named in full, because the member Talk hides the function of the same name. It gets all
         // of _nonsense, so the numbers set by other orders stay in force.
         Loopback::Talk(self._server, self._nonsense);
       }},
      {"refuse file", "", "the next file that is sent is refused",
       [](Orders& self, auto&) { self._server.RefuseFile(); }},

      // Notices and popups
      {"notice", "[LINK]", "somebody says something; a tap leads there",
       [](Orders& self, auto& link) {
         // One notice for each user, because the sender depends on who receives it: nobody should
         // hear from oneself while there is another account.
         for (auto* account : self._server.SignedIn()) {
           PushNotice(self._server, *account, self.Other(*account), {.text = "Have a look at this", .link = link});
         }
       }},
      {"notice media", "", "one with a picture",
       [](Orders& self, auto&) {
         const auto picture = self._server.Address("/content/rooms/opening-night-small.webp");
         // The identifier is added by Notice. "content_type" says what "content" is, so the two
         // have to be changed together, and "rich_components" is a list, hence one more pair of
         // braces around its single entry.
         self.Notice({{"title", "Opening night"}, {"message", "The doors are open"}, {"deeplink_url", "vaziza://travel"},
                      {"rich_components", {{{"position", "Left"}, {"content_type", "InAppNotificationMedia"},
                                            {"content", {{"urls", {picture}}}}}}}});
       }},
      {"notice item", "", "one with an item",
       [](Orders& self, auto&) {
         // The item is taken from the town, so this notice needs one, unlike those with a picture
         // or plain text.
         self.Notice({{"title", "A crown"}, {"message", "Somebody has left it here"},
                      {"rich_components", {{{"position", "Right"}, {"content_type", "InAppNotificationItem"},
                                            {"content", {{"items", {self.NeededTown().ItemOf("hat-crown")}}}}}}}});
       }},
      {"notice plain", "", "one without a title, whose text has tags",
       [](Orders& self, auto&) { self.Notice({{"message", "<b>Bold</b> words, <size=90>not large ones</size>"}}); }},
      {"notices", "", "three at once, the last about the conversation that one has read last",
       [](Orders& self, auto&) {
         for (auto* account : self._server.SignedIn()) {
           // May be empty. The third notice then goes without a link, as an address with no id at
           // its end would lead nowhere.
           const auto conversation = self.NeededTown().LastReadBy(*account);
           const auto& other = self.Other(*account);
           PushNotice(self._server, *account, other, {.text = "One", .link = ""});
           PushNotice(self._server, *account, other, {.text = "Two", .link = "https://vaziza.example/two"});
           PushNotice(self._server, *account, other,
                      {.text = "Three", .link = conversation.empty() ? "" : "vaziza://conversation?id=" + conversation});
         }
       }},
      {"survey", "", "asks how the room was", [](Orders& self, auto&) { PushSurvey(self._server); }},
      {"open", "LINK", "opens what the link leads to", [](Orders& self, auto& link) { PushLink(self._server, link); }},
      {"news", "[POST]", "sessions begin with that post from now on, or with the newest, once for each user",
       [](Orders& self, auto& post) {
         // The town is asked only if no post is named, so an order with a post works without one.
         self._server.BeginWithNews(post.empty() ? self.NeededTown().NewestPost() : post);
       }},
      {"call", "", "somebody calls, of the conversation that one has read last",
       [](Orders& self, auto&) {
         for (auto* account : self._server.SignedIn()) self.NeededTown().Ring(*account);
       }},
      {"end call", "", "one is removed from the call",
       [](Orders& self, auto&) {
         for (auto* account : self._server.SignedIn()) self.NeededTown().RemoveFromCall(*account);
       }},
      {"sms", "", "asks whether one wants text messages",
       [](Orders& self, auto&) {
         self.Push<user::SmsNotificationPopupEvent>("fbs.networking.socket.user.SmsNotificationPopupEvent");
       }},

      // What makes badges appear
      {"gift", "", "a gift comes", [](Orders& self, auto&) { self.NeededTown().GiveSomething(); }},
      {"follow", "", "somebody follows everybody",
       [](Orders& self, auto&) {
         for (auto* account : self._server.SignedIn()) {
           // Done as a request in the name of the other account, so the server treats it like a
           // follow that came from a client. The other is looked up again by id because Other
           // returns it as const.
           self._server.Do(*self._server.FindAccount(&Account::id, self.Other(*account).id), [&](Call& call) {
             return feed::CreateFollowUserRequest(call.out, call.Text(account->id), true);
           });
         }
       }},
      {"ask", "", "somebody asks to follow",
       [](Orders& self, auto&) {
         for (auto* account : self._server.SignedIn()) {
           auto& other = *self._server.FindAccount(&Account::id, self.Other(*account).id);
           // Whoever follows already has nothing to ask for, so that is undone first. An account's
           // requests are the ids that it would like to follow, so both changes belong to the one
           // who asks.
           other.follows.erase(account->id);
           other.requests.insert(account->id);
         }
         self.Push<feed::UserRequestedFollowEvent>("fbs.networking.socket.feed.UserRequestedFollowEvent");
       }},
      {"accept", "", "whom one has asked to follow agrees",
       [](Orders& self, auto&) {
         // The ids move from the user's own requests into follows. One that was followed already
         // isn't moved and stays among the requests.
         for (auto* account : self._server.SignedIn()) account->follows.merge(account->requests);
       }},
      {"like", "[quietly]", "somebody likes a comment",
       [](Orders& self, auto& how) {
         for (auto* account : self._server.SignedIn()) {
           // The last argument is false for exactly "quietly"; any other word, or none, counts as
           // aloud.
           self.NeededTown().LetLikeComment(*account, self.Other(*account), how != "quietly");
         }
       }},
      {"referral", "", "invited friends have come, and there is a reward for it",
       [](Orders& self, auto&) {
         // The comma keeps both changes inside the loop. After three orders recruits is still 5,
         // but unclaimed is three higher, and that is the number among the unseen indicators. The
         // event follows the change, so a client that asks at once gets the new count.
         for (auto* account : self._server.SignedIn()) account->recruits = 5, ++account->unclaimed;
         self.Push<user::invite::ReferralRewardClaimableEvent>(
             "fbs.networking.socket.user.invite.ReferralRewardClaimableEvent");
       }},
      {"event", "[KIND]", "an event begins: style, prank, donate or studio; otherwise the one that runs is over, with its rewards",
       [](Orders& self, auto& kind) { self.NeededTown().BeginEvent(kind); }},
      {"quest", "", "a request of the season is one step further",
       [](Orders& self, auto&) {
         for (auto* account : self._server.SignedIn()) self.NeededTown().Seasons().Advance(*account);
       }},
      {"mission", "", "a day of each mission opens, and its quests are done",
       [](Orders& self, auto&) {
         for (auto* account : self._server.SignedIn()) self.NeededTown().Seasons().EndMissionDay(*account);
       }},
      {"xp", "NUMBER", "so many XP in the season",
       [](Orders& self, auto& xp) {
         // Without a readable number it is 100. It is read once, so all users gain the same.
         const auto gained = Parse<int64_t>(xp).value_or(100);
         for (auto* account : self._server.SignedIn()) self.NeededTown().Seasons().GiveXp(*account, gained);
       }},
      {"season", "", "another season begins, with fewer tiers",
       [](Orders& self, auto&) {
         for (auto* account : self._server.SignedIn()) self.NeededTown().Seasons().BeginAnew(*account);
       }},

      {"month", "", "the month of each rented room is over",
       [](Orders& self, auto&) { self.NeededTown().EndMonths(); }},
      {"spin", "", "somebody draws from the machines that users have filled",
       [](Orders& self, auto&) { self.NeededTown().LetSomebodySpin(); }},

      // Crews
      {"rank", "RANK", "one's rank in one's crew: Member, Senior, Admin, Founder; NONE sends one out",
       [](Orders& self, auto& rank) {
         for (auto* account : self._server.SignedIn()) self.NeededTown().SetCrewRank(*account, rank);
       }},
      {"ask crew", "", "somebody would like to be in one's crew",
       [](Orders& self, auto&) {
         for (auto* account : self._server.SignedIn()) self.NeededTown().LetAskForCrew(*account);
       }},

      // What one owns
      {"give", "[ITEM]", "an item comes; otherwise gold",
       [](Orders& self, auto& item) {
         // Giving, taking and buying are one call: the number is added or taken away, and the
         // source tells a purchase from a present.
         self.NeededTown().Bring(item, 1, Belongings::Source::ServerReward);
       }},
      {"take", "ITEM", "an item goes",
       [](Orders& self, auto& item) { self.NeededTown().Bring(item, -1, Belongings::Source::ServerReward); }},
      {"buy", "ITEM", "an item was bought elsewhere",
       [](Orders& self, auto& item) { self.NeededTown().Bring(item, 1, Belongings::Source::DirectPurchase); }},
      {"renew", "ITEM", "what is known of an item has changed",
       [](Orders& self, auto& item) {
         // The name goes out as typed, without a search for the item, so this works for unknown
         // ones and without a town.
         self.Push<user::DescriptorsUpdatedEvent>("fbs.networking.socket.user.DescriptorsUpdatedEvent",
                                                  {{"descriptor_ids", {item}}});
       }},

      // The account, and those who watch over people
      {"unsubscribe", "", "the subscription that was paid for runs out",
       [](Orders& self, auto&) {
         for (auto* account : self._server.SignedIn()) self.NeededTown().EndSubscription(*account);
       }},
      {"drop", "", "the shop has something new",
       [](Orders& self, auto&) {
         // The event has no contents; that it arrives is the whole message.
         self._server.Push([](Call& call) {
           return fbs::networking::socket::shop::CreateDropShopUpdateEvent(call.out);
         });
       }},
      {"email", "", "the address has been confirmed",
       [](Orders& self, auto&) {
         // The accounts change before the event is sent, so whoever asks on receiving it finds the
         // address confirmed. The event is written by a function, not from one fixed JSON, because
         // each user gets their own address.
         for (auto* account : self._server.SignedIn()) account->isEmailVerified = true;
         self.Push<user::EmailVerifiedEvent>("fbs.networking.socket.user.EmailVerifiedEvent",
                                             [](auto& to) { return Json{{"verified_email", to.email}}; });
       }},
      {"age", "yes|no", "who one is has been looked at: of age or not",
       [](Orders& self, auto& answer) {
         // Anything but "no" means of age, a missing answer included.
         for (auto* account : self._server.SignedIn()) SettleAge(self._server, *account, answer != "no");
       }},
      {"status", "", "one has to show one's age",
       [](Orders& self, auto&) {
         self.Push<user::UserAccountStatusUpdatedEvent>("fbs.networking.socket.user.UserAccountStatusUpdatedEvent",
                                                        {{"status", {{"verify_age_required", true}}}});
       }},
      {"birthday", "", "asks for it",
       [](Orders& self, auto&) { self.Push<user::AgePromptEvent>("fbs.networking.socket.user.AgePromptEvent"); }},
      {"warn", "", "a warning",
       [](Orders& self, auto&) {
         self.Push<user::WarningEvent>("fbs.networking.socket.user.WarningEvent",
                                       {{"reason_message", "The piano needs its sleep."}, {"offense_type", "spam"}});
       }},
      {"mute", "[MINUTES]", "nobody hears one for so long",
       [](Orders& self, auto& minutes) {
         // Ten minutes if no number can be read. This order sends the event and changes nothing in
         // the account.
         self.Push<user::MuteEvent>("fbs.networking.socket.user.MuteEvent",
                                    {{"reason_message", "Everybody has heard it by now."}, {"offense_type", "spam"},
                                     {"minutes", Parse<int>(minutes).value_or(10)}});
       }},
      {"spam", "", "one writes too fast",
       [](Orders& self, auto&) {
         self.Push<notification::SpamDetectedEventV2>("fbs.networking.socket.notification.SpamDetectedEventV2",
                                                      {{"seconds_left", 5}});
       }},
      {"block", "", "somebody blocks everybody",
       [](Orders& self, auto&) {
         self._server.Push([&](Call& call) {
           auto write = [&](const Account& account) {
             // The status has to be finished before the builder begins, as a FlatBuffers table
             // can't be built inside another.
             const auto status = call.Status(account);
             fbs::user::ProfileBuilder profile(call.out);
             profile.add_user_status(status);
             return profile.Finish();
           };
           // The receiver is the one who is blocked, and Other gives the one who does it.
           const auto blocker = write(self.Other(*call.account));
           return user::CreateUserBlockedEvent(call.out, blocker, write(*call.account), true);
         });
       }},

      // In rooms
      {"come", "", "somebody comes in", [](Orders& self, auto&) { self.NeededTown().LetSomebodyCome(); }},
      {"leave", "", "somebody leaves", [](Orders& self, auto&) { self.NeededTown().LetSomebodyLeave(); }},
      {"crowd", "NUMBER", "so many day trippers come in, up to 120, who all talk, walk and dance",
       [](Orders& self, auto& count) { self.NeededTown().LetCrowdCome(Parse<int>(count).value_or(100)); }},
      {"friend", "", "a friend has come in",
       [](Orders& self, auto&) {
         self._server.Push([&](Call& call) {
           // Push of this class fills in the room itself; this event is built by hand and has to
           // name the room that its receiver is in.
           call.roomId = self.NeededTown().RoomOf(*call.account);
           return room::CreateFriendJoinedEvent(call.out, call.User(self.Other(*call.account)));
         });
       }},
      {"kick", "", "everybody finds oneself in the first room of the town",
       [](Orders& self, auto&) {
         for (auto* account : self._server.SignedIn()) self.NeededTown().SendAway(*account);
       }},
      {"tip", "", "somebody there gives one gold",
       [](Orders& self, auto&) {
         self.Push<room::TipReactionEvent>("fbs.networking.socket.room.TipReactionEvent", [&](auto& to) {
           // Asked anew for each receiver, since the giver should be somebody in the same room as
           // they are.
           const auto giver = self.NeededTown().NeighbourOf(to);
           return Json{{"sender_id", giver}, {"receiver_id", to.id}, {"message", "For the lamp"}, {"tip_type", "User"},
                       {"tip_item", {{"id", "gold"}, {"type", "Gold"}, {"amount", 50}}}};
         });
       }},
      {"live", "", "somebody there goes live for 20 seconds", [](Orders& self, auto&) { self.NeededTown().GoLive(); }},
      {"spectators", "NUMBER", "so many watch",
       [](Orders& self, auto& count) {
         self.Push<room::iso::SpectatorCountChangedEvent>("fbs.networking.socket.room.iso.SpectatorCountChangedEvent",
                                                          {{"spectator_count", Parse<int>(count).value_or(0)}});
       }},
      {"widgets", "", "there is another shortcut, for a minute",
       [](Orders& self, auto&) {
         // The 60 in "ends_in" is the minute. The order sends no second event when it is over, so
         // the client has to take the shortcut away by itself.
         const Json widget{{"id", "minute"}, {"title", "One minute"}, {"image_url", "addressables://GoldGiftBox"},
                           {"background_color", "#7A59FF"}, {"deeplink_url", "vaziza://gift"}, {"position", "Right"},
                           {"ends_in", {{"value", 60}}}};
         self.Push<user::VWWidgetsUpdatedEvent>(
             "fbs.networking.socket.user.VWWidgetsUpdatedEvent",
             {{"configuration", {{"widgets", {{{"widget_type", "ListWidget"}, {"widget", widget}}}}, {"show_season_phone", true}}}});
       }},
      {"phone", "on|off", "the season's telephone lies there, or not any more",
       [](Orders& self, auto& state) { TellWidgets(self._server, state != "off"); }},
  };
  return all;
}

// The line must be the name of an order or begin with it, and the rest is its argument. An unknown
// order and a refused one both end in an Error with a text for whoever typed it.
void Orders::Obey(const std::string& line) {
  const Order* found = nullptr;
  for (auto& order : All()) {
    // The space is what tells "notice" with an argument from "notices", which is an order of its
    // own.
    const bool fits = line == order.name || line.starts_with(fmt::format("{} ", order.name));
    // The longest name wins: "notice media" fits "notice" with the argument "media" as well, but
    // means the longer one. Without this the sequence of the table would decide.
    if (fits && (!found || order.name.size() > found->name.size())) found = &order;
  }
  if (!found) throw Error(fmt::format("there is no order '{}'", line));
  try {
    // Orders change the same accounts and the same town as the handlers do, so the whole order
    // runs under the server's exclusion, Inject included.
    _server.Exclusively([&] {
      // What follows the name is trimmed: "give  hat-crown " leaves "hat-crown". If the line is
      // just the name, substr starts at its end and the argument is empty.
      if (found->obey) found->obey(*this, std::string(Trim(std::string_view(line).substr(found->name.size()))));
      else Inject(_server, found->name);
    });
  } catch (const Refusal& refusal) {  // as for an item that nobody knows
    // Turned into an Error, so the caller has one kind of failure to deal with.
    throw Error(refusal.message);
  }
}

std::string Orders::Help() {
  std::string help;
  // Takes an Order apart by position, so a new field there needs a new name here.
  for (auto& [name, argument, what, obey] : All()) {
    // Pads the name and its argument to 22 columns: "cut BYTES" has 9 characters and gets 13
    // spaces.
    help += fmt::format("{:<22}{}\n", argument.empty() ? name : fmt::format("{} {}", name, argument), what);
  }
  return help;
}

// Orders reach the town through this instead of _town, so that one without a town ends in a
// message and not in a null pointer. Push looks at _town itself, as it can do without.
Town& Orders::NeededTown() {
  if (!_town) throw Error("that needs a town, and so --content");
  return *_town;
}

// Somebody for the other side of an event: the first of these names that exists and isn't the
// account given. For ben that is ada, for ada it is ben. If there is nobody, the account itself
// comes back, so callers needn't test for null.
const Account& Orders::Other(const Account& than) {
  for (auto name : {"ben", "ada", "cleo", "rich"}) {  // any of them may have another name by now, or none
    const auto* account = _server.FindAccount(&Account::username, name);
    // Compares addresses, so the argument must be the server's own account and not a copy of it.
    if (account && account != &than) return *account;
  }
  return than;
}

// Sends an event to all users signed in, written for each of them from what write returns. The
// name of the table and Event must mean the same table: the bytes are written by the one and
// embedded as the other.
template <class Event>
void Orders::Push(const char* table, const std::function<Json(const Account& to)>& write) {
  for (auto* account : _server.SignedIn()) {
    // Written before PushTo, so JSON that can't be written throws before anything goes to this
    // user; those earlier in the list have theirs already.
    const auto bytes = _tables.Write(table, write(*account));
    _server.PushTo(*account, [&](Call& call) {
      // Without a town there is no room to name, and the event goes out without one.
      if (_town) call.roomId = _town->RoomOf(*account);
      return call.Embed<Event>(bytes);
    });
  }
}

// The pointer to a member lets six orders share this. Without a readable number it is 8: "odd"
// alone spoils one value of eight, "late" alone delays up to eight seconds. A 0 is readable and is
// stored as it is, which ends the effect.
void Orders::Talk(int Nonsense::*how, const std::string& number) {
  _nonsense.*how = Parse<int>(number).value_or(8);
  Loopback::Talk(_server, _nonsense);
}

// Takes the notice by value, as it adds the identifier to it. That is the same for all of them, so
// they can't be told apart by it.
void Orders::Notice(Json notice) {
  notice["identifier"] = "notice";
  Push<inbox::InAppNotificationEvent>("fbs.networking.socket.inbox.InAppNotificationEvent", {{"notification", notice}});
}

}  // namespace Vaziza::Loopback
