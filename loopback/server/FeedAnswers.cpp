#include "core/ObjectId.h"
#include "loopback/server/Server.h"

// Who follows whom, and what was written in another language.
namespace Vaziza::Loopback {

namespace feed = fbs::networking::socket::feed;
using flatbuffers::GetString;

namespace {

feed::FollowOutcomeType Follow(Account& me, Account& other, bool follow) {
  using enum feed::FollowOutcomeType;
  if (!follow) {
    me.follows.erase(other.id);
    me.requests.erase(other.id);
    return Success;
  }
  if (other.blocks.contains(me.id)) return Blocked;
  if (other.isPrivate) {
    me.requests.insert(other.id);
    return FollowRequestSent;
  }
  me.follows.insert(other.id);
  return other.follows.contains(me.id) ? SuccessWithFriendship : Success;
}

void TellOfFollow(Call& call, Account& other, std::string_view type, std::string_view text) {
  std::erase_if(other.news, [&](auto& each) {  // who changes their mind is told of once
    return each.value("type", "") == type && each["user"].value("id", "") == call.account->id;
  });
  nlohmann::json news{{"id", ObjectId::GenerateNewId().ToString()}, {"user", {{"id", call.account->id}}}, {"type", type}};
  other.news.insert(other.news.begin(), std::move(news));  // a list in braces would be one piece of news a line
  call.server.PushTo(other, [](Call& told) { return feed::CreateUserFollowedEvent(told.out); });
  PushNotice(call.server, other, *call.account,
             {.text = text, .link = "vaziza://user?id=" + call.account->id, .kind = "friends/follow"});
}

void AddFollows(Server& server) {
  server.Answer([](Call& call, const feed::FollowUserRequest& request) {
    auto& other = call.Find(request.user_id());
    const auto outcome = Follow(*call.account, other, request.follow());
    if (request.follow() && outcome != feed::FollowOutcomeType::Blocked) {
      const bool isAsking = outcome == feed::FollowOutcomeType::FollowRequestSent;
      TellOfFollow(call, other, isAsking ? "FollowRequest" : "Followed",
                   isAsking ? "would like to follow you" : "follows you now");
    }
    return feed::CreateFollowUserResponse(call.out, outcome);
  });
  server.Answer([](Call& call, const feed::RemoveFollowerRequest& request) {
    call.Find(request.user_id()).follows.erase(call.account->id);
    return feed::CreateRemoveFollowerResponse(call.out);
  });
  server.Answer([](Call& call, const feed::RespondToFollowRequestRequest& request) {
    auto& follower = call.Find(request.user_id());
    if (follower.requests.erase(call.account->id) && request.accept()) {
      follower.follows.insert(call.account->id);
      TellOfFollow(call, follower, "FollowAccepted", "accepted your follow request");
    }
    return feed::CreateRespondToFollowRequestResponse(call.out);
  });
}

}  // namespace

void AddFeedAnswers(Server& server) {
  server.Answer([](Call& call, const feed::TranslateContentRequest& request) {
    call.lasts = false;
    const auto text = request.content()->string_view();
    auto told = call.server.Interpret(text, call.language);
    if (!told) {  // clients send messages as they show them: "Very even. (edited)"
      const auto remark = std::min(text.rfind(text.ends_with(')') ? "(" : "（"), text.size());
      told = call.server.Interpret(Trim(text.substr(0, remark)), call.language);
      if (told) told->append(remark > 0 && text[remark - 1] == ' ' ? " " : "").append(text.substr(remark));
    }
    if (!told) throw Refusal{"Nobody in town can translate that."};
    return feed::CreateTranslateContentResponse(call.out, call.Text(*told));
  });
  AddFollows(server);
}

}  // namespace Vaziza::Loopback
