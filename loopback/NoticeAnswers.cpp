/*
 * Keeps the notification settings of users and pushes links, surveys and notices to them. The
 * settings live in one map, shared by the handlers that read and change it, and last as long as
 * those do. A user's entry comes into being with the defaults of Wishes when it is first asked for
 * or set. The pushes are separate: they build their event at once and don't look at the settings.
 */
#include "loopback/Server.h"

// What users want to be told, and what they are told.
namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
using fbs::user::NotificationSettingValue;
using flatbuffers::GetString;

namespace {

// Holds plain pointers, so the texts must outlive it, as literals do. The id is what a client
// sends back to change the value.
struct Setting {
  const char *id, *name, *example;
  bool isOfFollows = false;  // may come from those alone whom one follows
  NotificationSettingValue value = NotificationSettingValue::On;
};
// A new one is what a user starts with. Groups and settings are sent in the order written here,
// and ids must differ across all groups, because a change is applied to every setting with its id.
struct Wishes {
  bool push = true, inApp = true, sms = false;
  std::vector<std::pair<const char*, std::vector<Setting>>> groups = {
      {"Friends",
       {{"friends/follow", "New followers", "Ann follows you", true},
        {"friends/online", "Friends who come online", "Theo is in Lamp Street", true}}},
      {"Messages",
       {{"messages/new", "New messages", "Ann: surprise for Bob at nine, bring the cat", true},
        {"messages/request", "Message requests", "Theo would like to write to you", true},
        {"messages/call", "Calls", "Lin is calling you", true},
        {"messages/reaction", "Reactions", "Noor reacted with a heart to “purple!”", true}}},
      {"Rooms and events", {{"events/energy-full", "Full energy", "You have energy again", false}}},
      {"Daily rewards",
       {{"shop/free-blind-box", "Free gifts", "A free gift is waiting", false},
        {"daily-quests/reminder", "Daily quests", "Three quests are left for today", false}}},
  };
};

// Getting and setting answer with the same fields in two different types, so the caller passes the
// function that creates its own. Everything is built from the inside out, texts, settings, groups
// and then the response, because FlatBuffers wants the parts finished before the whole.
template <class Response, class F>
flatbuffers::Offset<Response> Write(Call& call, const Wishes& wishes, F create) {
  std::vector<flatbuffers::Offset<fbs::user::NotificationSettingGroup>> groups;
  for (auto& [name, settings] : wishes.groups) {
    std::vector<flatbuffers::Offset<fbs::user::NotificationSettingV2>> entries;
    for (auto& setting : settings) {
      const auto id = call.Text(setting.id), display = call.Text(setting.name), example = call.Text(setting.example);
      entries.push_back(fbs::user::CreateNotificationSettingV2(call.out, id, setting.isOfFollows ? 7 : 5, display,
                                                               example, setting.value));
    }
    const auto title = call.Text(name);
    groups.push_back(fbs::user::CreateNotificationSettingGroup(call.out, title, call.out.CreateVector(entries)));
  }
  return create(call.out, wishes.push, wishes.inApp, call.out.CreateVector(groups), wishes.sms);
}

}  // namespace

void AddNoticeAnswers(Server& server) {
  // Replies to surveys and push tokens are acknowledged and not kept.
  server.Answer([](Call& call, const user::ReplySurveyRequest&) { return user::CreateReplySurveyResponse(call.out); });
  server.Answer([](Call& call, const user::SetPushTokenRequest&) { return user::CreateSetPushTokenResponse(call.out); });
  // Shared, because the handlers outlive this function and must see the same map: with a copy in
  // each, a change would not show when the settings are asked for again.
  auto all = std::make_shared<std::map<std::string, Wishes>>();  // by the user's id
  server.Answer([all](Call& call, const user::GetNotificationSettingsRequest&) {
    return Write<user::GetNotificationSettingsResponse>(call, (*all)[call.account->id],
                                                        user::CreateGetNotificationSettingsResponse);
  });
  server.Answer([all](Call& call, const user::SetNotificationSettingsRequest& request) {
    auto& wishes = (*all)[call.account->id];
    wishes.push = request.push_enabled();
    wishes.inApp = request.in_app_enabled();
    wishes.sms = request.sms_opted_in();
    // Settings that aren't named keep their value, and ids that fit none are passed over. A list
    // with "messages/call" alone changes that one and leaves the other eight; if an id comes
    // twice, the later value stays.
    for (auto* value : *request.values()) {
      for (auto& [name, settings] : wishes.groups) {
        for (auto& setting : settings) {
          if (value->identifier()->string_view() == setting.id) setting.value = value->value();
        }
      }
    }
    // The whole state goes back, not just the changes, so the client can replace what it shows.
    return Write<user::SetNotificationSettingsResponse>(call, wishes, user::CreateSetNotificationSettingsResponse);
  });
}

void PushLink(Server& server, std::string_view link) {
  server.Push([&](Call& call) { return user::CreateOpenDeeplinkEvent(call.out, call.Text(link)); });
}

void PushSurvey(Server& server) {
  server.Push([](Call& call) {
    std::vector<flatbuffers::Offset<fbs::user::SurveyAnswer>> answers;
    // The first entry has to keep its std::pair: the type of the list is deduced from it, and the
    // bare braces after it fit themselves to that.
    for (auto [id, title] : {std::pair("friends", "I made friends"), {"sofa", "Nice sofa"}, {"loud", "A bit loud"},
                             {"asleep", "I fell asleep"}}) {
      const auto idText = call.Text(id);
      answers.push_back(fbs::user::CreateSurveyAnswer(call.out, idText, call.Text(title)));
    }
    const auto id = call.Text("room-today"), title = call.Text("How was the room today?"),
               subtitle = call.Text("One tap, and you’re done.");
    const auto offered = call.out.CreateVector(answers);
    // A string to FlatBuffers, though it holds JSON: its contents aren't checked here.
    const auto context = call.Text(R"({"room": "lamps", "visit": 3})");
    return user::CreateShowSurveyEvent(call.out, id, offered, true, title, subtitle, context);
  });
}

// Shows the face of the sender at the left and the name as title. Pass isTheirs when the sender
// wrote the text: it then goes through Quote, as the name does, and otherwise it is sent as it
// stands.
void PushNotice(Server& server, const Account& to, const Account& from, std::string_view text, std::string_view link,
                bool isTheirs) {
  using fbs::inbox::InAppNotificationRichComponentPosition;
  using Content = fbs::inbox::InAppNotificationRichComponentContent;
  server.PushTo(to, [&](Call& call) {
    const std::vector users{call.User(from)};
    const auto who = fbs::inbox::CreateInAppNotificationUser(call.out, call.out.CreateVector(users));
    // The kind and the table behind Union must belong together; FlatBuffers doesn't compare them
    // when writing, and a reader would take the bytes for something else.
    const std::vector parts{fbs::inbox::CreateInAppNotificationRichComponent(
        call.out, InAppNotificationRichComponentPosition::Left, Content::InAppNotificationUser, who.Union())};
    const auto id = call.Text("notice"), message = isTheirs ? call.Quote(text) : call.Text(text), url = call.Text(link);
    // Not everybody has a display name; the username stands in for it.
    const auto title = call.Quote(from.displayName.empty() ? from.username : from.displayName);
    const auto notice =
        fbs::inbox::CreateInAppNotification(call.out, id, message, call.out.CreateVector(parts), title, url);
    return fbs::networking::socket::inbox::CreateInAppNotificationEvent(call.out, notice);
  });
}

}  // namespace Vaziza::Loopback
