#include "core/ObjectId.h"
#include "loopback/server/Server.h"

// The feed, and who follows whom.
namespace Vaziza::Loopback {

namespace feed = fbs::networking::socket::feed;
using flatbuffers::GetString;

namespace {

struct Post {
  std::string author, caption, picture;  // a file among the content, if any
};

flatbuffers::Offset<fbs::feed::Post> Write(Call& call, const Post& post, size_t number) {
  auto* author = call.server.FindAccount(&Account::username, post.author);
  auto status = author ? call.Status(*author) : 0;
  auto id = call.Text(fmt::format("{:024x}", 0xf00000 + number)), caption = call.Text(post.caption);
  auto url = post.picture.empty() ? 0 : call.Text(call.server.Address("/content/" + post.picture));
  fbs::feed::PostBuilder table(call.out);
  table.add_id(id);
  table.add_type(post.picture.empty() ? fbs::feed::PostType::Text : fbs::feed::PostType::Photo);
  table.add_caption(caption);
  table.add_author(status);
  table.add_media_url(url);
  return table.Finish();
}

void AddPosts(Server& server) {
  auto posts = std::make_shared<std::vector<Post>>(std::vector<Post>{  // the oldest first
      {"ben", "Good night, everybody", "night.webp"},
      {"ada", "Who comes along for a walk? I know a path over the hills.", "day.webp"},
      {"ben", "Up before the birds", "sunrise.webp"}});
  server.Answer([posts](Call& call, const feed::GetTimelineRequest&) {
    std::vector<flatbuffers::Offset<fbs::feed::Post>> all;
    for (size_t i = posts->size(); i-- > 0;) all.push_back(Write(call, (*posts)[i], i));
    return feed::CreateGetTimelineResponse(call.out, call.out.CreateVector(all));
  });
  server.Answer([posts](Call& call, const feed::CreatePostRequestV2& request) {
    posts->push_back({call.account->username, GetString(request.caption()), {}});
    return feed::CreateCreatePostResponse(call.out, Write(call, posts->back(), posts->size() - 1));
  });
}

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
  AddPosts(server);
  AddFollows(server);
}

}  // namespace Vaziza::Loopback
