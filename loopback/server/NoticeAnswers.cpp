/*
 * Keeps what each account wants to be told, lists it for clients and sends the notices themselves.
 * The ids in groups hold this together: clients read and set a wish by its id, the account's
 * notices map stores it under that id, and PushNotice looks it up by the kind of the notice.
 * TellFriends picks the readers and leaves their wishes to PushNotice. Links and surveys are
 * pushed without a look at those wishes.
 */
#include "loopback/server/Server.h"

// What users want to be told, and what they are told.
namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
using fbs::user::NotificationSettingValue;
using flatbuffers::GetString;

namespace {

struct Setting {
  std::string id;
  const char *name, *example;
  bool isOfFollows = false;  // may come from those alone whom one follows
};
struct Group {
  const char* name;
  std::vector<Setting> settings;
};
// Clients get the groups and settings in this order. If an id changes here, wishes stored under
// the old one no longer count, and WishOf says On for the new one.
const std::vector<Group> groups = {
    {"Friends",
     {{"friends/follow", "New followers", "Ann follows you", true},
      {"friends/online", "Friends who come online", "Theo is in Lamp Street", true}}},
    {"Messages",
     {{"messages/new", "New messages", "Ann: surprise for Bob at nine, bring the cat", true},
      {"messages/request", "Message requests", "Theo would like to write to you", true},
      {"messages/call", "Calls", "Lin is calling you", true},
      {"messages/reaction", "Reactions", "Noor reacted with a heart to “purple!”", true}}},
    {"Rooms and events", {{"events/energy-full", "Full energy", "You have energy again"}}},
    {"Daily rewards",
     {{"shop/free-blind-box", "Free gifts", "A free gift is waiting"},
      {"daily-quests/reminder", "Daily quests", "Three quests are left for today"}}},
};

// A kind without an entry counts as On, so an account with an empty map is told of everything
// until it says otherwise.
NotificationSettingValue WishOf(const Account& reader, const std::string& kind) {
  const auto wish = reader.notices.find(kind);
  return wish == reader.notices.end() ? NotificationSettingValue::On : wish->second;
}

// Serves both the question for the settings and their change, as the two create functions take the
// same arguments in the same order. FlatBuffers can't begin a table while another is being
// written, so this goes from the inside out: texts, entries, the group around them, and the answer
// last.
template <class Response, class F>
flatbuffers::Offset<Response> Write(Call& call, F create) {
  std::vector<flatbuffers::Offset<fbs::user::NotificationSettingGroup>> written;
  for (auto& [name, settings] : groups) {
    std::vector<flatbuffers::Offset<fbs::user::NotificationSettingV2>> entries;
    for (auto& setting : settings) {
      const auto id = call.Text(setting.id), display = call.Text(setting.name), example = call.Text(setting.example);
      entries.push_back(fbs::user::CreateNotificationSettingV2(call.out, id, setting.isOfFollows ? 7 : 5, display,
                                                               example, WishOf(*call.account, setting.id)));
    }
    const auto title = call.Text(name);
    written.push_back(fbs::user::CreateNotificationSettingGroup(call.out, title, call.out.CreateVector(entries)));
  }
  const auto& account = *call.account;
  return create(call.out, account.wantsPush, account.wantsNotices, call.out.CreateVector(written), account.wantsTexts);
}

}  // namespace

void AddNoticeAnswers(Server& server) {
  // Replies to surveys and push tokens are acknowledged, and nothing of them is kept.
  server.Answer([](Call& call, const user::ReplySurveyRequest&) { return user::CreateReplySurveyResponse(call.out); });
  server.Answer([](Call& call, const user::SetPushTokenRequest&) { return user::CreateSetPushTokenResponse(call.out); });
  server.Answer([](Call& call, const user::GetNotificationSettingsRequest&) {
    return Write<user::GetNotificationSettingsResponse>(call, user::CreateGetNotificationSettingsResponse);
  });
  server.Answer([](Call& call, const user::SetNotificationSettingsRequest& request) {
    auto& account = *call.account;
    account.wantsPush = request.push_enabled();
    account.wantsNotices = request.in_app_enabled();
    account.wantsTexts = request.sms_opted_in();
    // Wishes for kinds that the request doesn't name stay as they were, while the three switches
    // above are replaced each time. Write has to come after this, so that the answer shows the new
    // state.
    for (auto* value : *request.values()) account.notices[value->identifier()->str()] = value->value();
    return Write<user::SetNotificationSettingsResponse>(call, user::CreateSetNotificationSettingsResponse);
  });
}

void PushLink(Server& server, std::string_view link) {
  server.Push([&](Call& call) { return user::CreateOpenDeeplinkEvent(call.out, call.Text(link)); });
}

void PushSurvey(Server& server) {
  server.Push([](Call& call) {
    std::vector<flatbuffers::Offset<fbs::user::SurveyAnswer>> answers;
    for (auto [id, title] : {std::pair("friends", "I made friends"), {"sofa", "Nice sofa"}, {"loud", "A bit loud"},
                             {"asleep", "I fell asleep"}}) {
      // On a line of its own, the id is written before the title. As two arguments of one call,
      // their order would be up to the compiler.
      const auto idText = call.Text(id);
      answers.push_back(fbs::user::CreateSurveyAnswer(call.out, idText, call.Text(title)));
    }
    const auto id = call.Text("room-today"), title = call.Text("How was the room today?"),
               subtitle = call.Text("One tap, and you’re done.");
    const auto offered = call.out.CreateVector(answers);
    const auto context = call.Text(R"({"room": "lamps", "visit": 3})");
    return user::CreateShowSurveyEvent(call.out, id, offered, true, title, subtitle, context);
  });
}

void TellFriends(Server& server, const Account& who) {
  for (auto* reader : server.SignedIn()) {
    // The privacy is that of whoever came online, and it is asked for each reader, since it may
    // differ between them.
    if (!who.IsFriendOf(*reader) || !who.Shows(who.onlinePrivacy, reader)) continue;
    // The kind has to be an id from groups, or the reader's switch would have no effect.
    PushNotice(server, *reader, who, {.text = "is online now", .link = "vaziza://user?id=" + who.id, .kind = "friends/online"});
  }
}

// Three things have to agree: the reader's switch for all notices, the wish for this kind, and
// that the two aren't apart. If Bob has set "messages/new" to FromFollows and follows Ann but not
// Theo, he is told of Ann's message and not of Theo's. Neither wantsPush nor wantsTexts matters
// here.
void PushNotice(Server& server, const Account& to, const Account& from, const NoticeText& notice) {
  const auto wish = WishOf(to, notice.kind);
  const bool isWanted = wish == NotificationSettingValue::On ||
                        (wish == NotificationSettingValue::FromFollows && to.follows.contains(from.id));
  if (!to.wantsNotices || !isWanted || to.IsApartFrom(from)) return;
  using fbs::inbox::InAppNotificationRichComponentPosition;
  using Content = fbs::inbox::InAppNotificationRichComponentContent;
  server.PushTo(to, [&](Call& call) {
    // From the inside out again: the user, the list that holds this one user, the component around
    // it, and then the notice.
    const std::vector users{call.User(from)};
    const auto who = fbs::inbox::CreateInAppNotificationUser(call.out, call.out.CreateVector(users));
    const std::vector parts{fbs::inbox::CreateInAppNotificationRichComponent(
        call.out, InAppNotificationRichComponentPosition::Left, Content::InAppNotificationUser, who.Union())};
    const auto id = call.Text("notice"), url = call.Text(notice.link);
    // With isTheirs the words are the sender's own and go through Quote, as the name below does.
    const auto message = notice.isTheirs ? call.Quote(notice.text) : call.Text(notice.text);
    const auto title = call.Quote(from.displayName.empty() ? from.username : from.displayName);
    const auto written =
        fbs::inbox::CreateInAppNotification(call.out, id, message, call.out.CreateVector(parts), title, url);
    return fbs::networking::socket::inbox::CreateInAppNotificationEvent(call.out, written);
  });
}

}  // namespace Vaziza::Loopback
