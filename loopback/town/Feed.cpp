/*
 * Keeps the posts of the town and its accounts and answers what clients ask of the feed: lists,
 * single posts, comments, likes, tags and reviews. Posts lie in one list with new ones put in
 * front, each as a JSON record beside the sets of who liked, saved or hid it. Handlers find a post
 * by its id, change it there and, where somebody should hear of it, go through Tell, which stores
 * news and pushes an event. Nothing personal is kept in the record: RecordOf works out for each
 * reader what is liked, saved or followed, and Write turns that into FlatBuffers. Posts are read
 * before handlers are set up.
 */
#include "loopback/town/Feed.h"

#include <ranges>

#include "base/Json.h"
#include "core/ObjectId.h"
#include "loopback/town/Person.h"

namespace Vaziza::Loopback {

namespace feed = fbs::networking::socket::feed;
namespace ootd = fbs::networking::socket::events::ootd;
namespace user = fbs::networking::socket::user;
using fbs::feed::PostType;
using feed::FeedNotificationType;
using flatbuffers::GetString;
using nlohmann::json;

namespace {

constexpr size_t PostsPerPage = 10;
// The name under which the deed is set, made to happen and taken away again; the three places must
// agree on it.
constexpr auto HideDeed = "a post or comment is hidden";
constexpr std::string_view Uploads = "/uploads/";

// Hashtags, or with an @ those who are mentioned, in small letters. Names may have dots within.
std::vector<std::string> WordsBehind(char sign, std::string_view text) {
  // Bytes above 127 belong to a word, so letters that take several bytes in UTF-8 stay whole. The
  // cast matters, as isalnum must not be given a negative value.
  auto belongs = [&](size_t at) {
    return at < text.size() && (std::isalnum(uint8_t(text[at])) || text[at] == '_' || uint8_t(text[at]) > 127);
  };
  std::vector<std::string> words;
  for (size_t at = 0; (at = text.find(sign, at)) != text.npos;) {
    std::string word;
    // A dot counts just for names and just with a letter or digit behind it: "@ann.lee." gives
    // "ann.lee", while "#ann.lee" gives "ann".
    for (++at; belongs(at) || (sign == '@' && at < text.size() && text[at] == '.' && belongs(at + 1));) {
      word += char(std::tolower(uint8_t(text[at++])));
    }
    // Lone signs are dropped, and so are repeats: "##cat #Cat" gives a single "cat". Callers rely
    // on it to count a post once for each tag and to tell somebody once that they are mentioned.
    if (!word.empty() && std::ranges::find(words, word) == words.end()) words.push_back(std::move(word));
  }
  return words;
}

// The words come in small letters, but the tag is as the client sent it, so case must not matter.
// The tag is expected without its sign.
bool HasTag(const auto& post, const std::string& tag) {
  const auto tags = WordsBehind('#', post.Words());
  return std::ranges::find_if(tags, [&](auto& each) { return EqualsIgnoreCaseAscii(each, tag); }) != tags.end();
}

}  // namespace

PostType Feed::Post::Type() const {
  const auto name = record.value("type", "Text");
  for (auto type : fbs::feed::EnumValuesPostType()) {
    if (name == EnumNamePostType(type)) return type;
  }
  // A name that the schema does not know is taken for a text, as is a missing one.
  return PostType::Text;
}
// Text posts keep their words in one field and the others in the other. The space keeps a tag at
// the end of the first from growing into the second.
std::string Feed::Post::Words() const { return record.value("text", "") + " " + record.value("caption", ""); }

// The handlers hold this feed by its address, so it must not move or go while the server can still
// call them.
Feed::Feed(Server& server, const Rooms& rooms, Neighbours neighbours) : _server(server), _neighbours(std::move(neighbours)) {
  Read(rooms);
  AnswerLists();
  AnswerChanges();
  AnswerReaders();
  AnswerComments();
  AnswerSearch();
  HearModerators();
}

// The deed's function points to this feed and must not outlast it.
Feed::~Feed() { _server.LetHappen(HideDeed, nullptr); }

void Feed::Read(const Rooms& rooms) {
  auto read = [&](const char* file) {
    auto all = ParseJson(rooms.Read("town", file));
    JsonTables::Refresh(all);
    CompleteAddresses(all, _server);
    return all;
  };
  for (auto& entry : read("people.json")) {
    if (!entry.contains("fbs.user.Profile")) continue;
    // Kept by id for PersonOf, and to tell the town's own people from accounts.
    auto& user = entry["fbs.user.Profile"]["user_status"]["user"];
    _people[user.at("id")] = user;
  }
  for (auto& entry : read("posts.json")) {
    auto& record = entry["fbs.feed.Post"];
    Post post{.id = record.at("id"), .author = record["author"]["user"]["id"],
              .likedBy = entry.value("liked_by", std::vector<std::string>())};
    // Comments get a list of their own, each with an empty set of likers. They have to be taken
    // out before the next line erases them from the record.
    for (auto& comment : record.value("comments", json::array())) post.comments.push_back({comment, {}});
    // RecordOf fills these in for each reader, so the values from the file would only go stale.
    for (auto name : {"comments", "author", "liked"}) record.erase(name);
    post.record = std::move(record);
    _posts.push_back(std::move(post));
  }
  // Comes after the posts, because a rule looks for the one it belongs to among them. Rules that
  // make something else are passed over.
  for (auto& rule : read("rules.json")) {
    if (rule.at("makes") == "fbs.feed.Comment") AddGeneratedComments(rule);
  }
  constexpr auto announcement = "fbs.feed.announcements.Announcement";
  for (auto& entry : read("activity.json")) {
    // Stored as finished buffers, since they are the same for each reader; the handlers embed them
    // as they are.
    if (entry.contains(announcement)) _announcements.push_back(_tables.Write(announcement, entry[announcement]));
  }
}

void Feed::AddGeneratedComments(const json& rule) {
  auto post = std::ranges::find(_posts, rule.at("of").get<std::string>(), &Post::id);
  if (post == _posts.end()) return;
  // Generated comments replace those from the file and do not add to them. A rule for an unknown
  // post has no effect.
  post->comments.clear();
  for (auto& comment : JsonTables::Generate(rule, "author_id")) post->comments.push_back({std::move(comment), {}});
}

// --- Records as a reader sees them

Feed::Post& Feed::Find(const flatbuffers::String* id) {
  auto found = std::ranges::find(_posts, GetString(id), &Post::id);
  if (found == _posts.end()) throw Refusal{"There is no such post"};
  return *found;
}

// For changes that are the author's alone. It does not look at the state, so a deleted post is
// still found here.
Feed::Post& Feed::FindOwn(const Call& call, const flatbuffers::String* id) {
  auto& post = Find(id);
  if (post.author != call.account->id) throw Refusal{"That is somebody else's post"};
  return post;
}

// Whoever the author has blocked gets the same words as for an unknown id and cannot tell the
// difference. Deleted posts pass, with their state in the record; FindThere is for those who need
// one that still stands.
Feed::Post& Feed::FindFor(const Account& reader, const flatbuffers::String* id) {
  auto& post = Find(id);
  const auto* author = _server.FindAccount(&Account::id, post.author);
  return author && author->blocks.contains(reader.id) ? throw Refusal{"There is no such post"} : post;
}

Feed::Post& Feed::FindThere(const Account& reader, const flatbuffers::String* id) {
  auto& post = FindFor(reader, id);
  return post.record.value("state", "") == "Deleted" ? throw Refusal{"There is no such post"} : post;
}

// The reference points into the post's list of comments and is good only until one is added or
// erased.
Feed::Comment& Feed::FindComment(Post& post, const flatbuffers::String* id) {
  auto found = std::ranges::find_if(post.comments, [&](auto& each) { return each.record["id"] == GetString(id); });
  if (found == post.comments.end()) throw Refusal{"There is no such comment"};
  return *found;
}

// The town's people come first; whoever is not among them is looked up on the server.
json Feed::PersonOf(const std::string& id) const {
  if (auto found = _people.find(id); found != _people.end()) return found->second;
  return Loopback::PersonOf(_server, id);
}

// Authors without an account, such as the town's people, are never apart from anybody here.
bool Feed::AreApart(const Account& reader, const std::string& author) const {
  const auto* other = _server.FindAccount(&Account::id, author);
  return other && other->IsApartFrom(reader);
}

// A deleted post is for nobody and a hidden one for its author alone. Then come the reader's own
// wish not to see it and blocks between accounts. HiddenFromProfile is not refused here.
bool Feed::MayRead(const Account& reader, const Post& post) const {
  const auto state = post.record.value("state", "Public");
  return state != "Deleted" && (state != "Hidden" || post.author == reader.id) &&
         !post.hiddenFrom.contains(reader.id) && !AreApart(reader, post.author);
}

std::vector<std::string> Feed::PinsOf(const Post& post, user::ObjectPinType type) const {
  const auto* author = _server.FindAccount(&Account::id, post.author);
  return author && author->pins.contains(type) ? author->pins.at(type) : std::vector<std::string>();
}

// Either the file says so or the author has pinned it since; a pin from the file cannot be undone
// through the author's pins.
bool Feed::IsPinned(const Post& post) const {
  return post.record.value("is_pinned", false) || std::ranges::count(PinsOf(post, user::ObjectPinType::Post), post.id);
}

// The author's latest choice, there is only one.
bool Feed::IsPinned(const Post& post, const Comment& comment) const {
  // An author's pins cover comments on various posts, so they are searched from the newest back
  // for the first that belongs to this one. With pins c1, c2 and c9, where c9 is on another post,
  // c2 is pinned and c1 no longer is.
  for (auto& id : std::views::reverse(PinsOf(post, user::ObjectPinType::Comment))) {
    if (std::ranges::any_of(post.comments, [&](auto& each) { return each.record["id"] == id; })) {
      return comment.record["id"] == id;
    }
  }
  // The mark from the file counts only while the author has chosen none on this post.
  return comment.record.value("is_pinned", false);
}

// Builds the record as this reader sees it, on a copy; the stored one has no author and no
// personal marks.
json Feed::RecordOf(const Account& me, const Post& post) const {
  const auto* author = _server.FindAccount(&Account::id, post.author);
  const int likes = post.record.value("num_likes", 0), saves = post.record.value("num_saves", 0);
  json record = post.record;
  record["author"] = {{"user", PersonOf(post.author)},
                      {"is_following", me.follows.contains(post.author)},
                      {"is_follower", author && author->follows.contains(me.id)}};
  record["liked"] = std::ranges::find(post.likedBy, me.id) != post.likedBy.end();
  // The number may be larger than the list, as the file need not name everybody it counts: 40
  // likes with 3 names stay 40. LikePostRequest changes both, so the two must not be added up
  // here.
  record["num_likes"] = std::max(likes, int(post.likedBy.size()));
  // Has to follow num_likes, from which it is derived: 40 likes make 280 views. A number in the
  // record goes first.
  if (!record.contains("num_views")) record["num_views"] = 7 * record["num_likes"].get<int>();  // more look than like
  record["num_comments"] = post.comments.size();
  record["is_saved"] = post.savedBy.contains(me.id);
  // Unlike likes, a save does not touch the number in the record, so here the two are added.
  record["num_saves"] = saves + int(post.savedBy.size());
  record["is_pinned"] = IsPinned(post);
  return record;
}

// Null if the id is unknown. A deleted post is still found, and its state tells so.
json Feed::NowOf(const Account& reader, const std::string& postId) const {
  const auto post = std::ranges::find(_posts, postId, &Post::id);
  return post == _posts.end() ? json() : RecordOf(reader, *post);
}

flatbuffers::Offset<fbs::feed::Post> Feed::Write(Call& call, const Post& post) {
  return call.Embed<fbs::feed::Post>(_tables.Write("fbs.feed.Post", RecordOf(*call.account, post)));
}

flatbuffers::Offset<fbs::feed::Comment> Feed::Write(Call& call, const Post& post, const Comment& comment) {
  json record = comment.record;
  record["is_pinned"] = IsPinned(post, comment);
  record["liked"] = comment.likedBy.contains(call.account->id);
  // Liking a comment changes only the set, so the number from the file is the base and the set
  // comes on top.
  record["num_likes"] = comment.record.value("num_likes", 0) + int(comment.likedBy.size());
  return call.Embed<fbs::feed::Comment>(_tables.Write("fbs.feed.Comment", record));
}

// Pages go by the last post the client has, not by number, so new posts in front do not shift
// them. Skipped posts do not use up places: the page fills up as long as there are some that fit.
// An unknown id gives an empty page, and an empty filter lets through whatever the reader sees.
Feed::Posts Feed::WritePage(Call& call, const flatbuffers::String* last, const Filter& isWanted) {
  const auto lastId = GetString(last);
  auto next = _posts.begin();
  if (!lastId.empty()) {
    next = std::ranges::find(_posts, lastId, &Post::id);
    if (next != _posts.end()) ++next;
  }
  Posts page;
  for (; next != _posts.end() && page.size() < PostsPerPage; ++next) {
    if (Sees(*call.account, *next) && (!isWanted || isWanted(*next))) page.push_back(Write(call, *next));
  }
  return page;
}

// Counts only what the reader sees and wants, so page 2 skips 20 such posts, not 20 of the list.
// Unlike WritePage it needs a filter.
Feed::Posts Feed::WriteNumberedPage(Call& call, int page, const Filter& isWanted) {
  Posts written;
  size_t skipped = 0;
  for (auto& post : _posts) {
    if (!Sees(*call.account, post) || !isWanted(post)) continue;
    if (skipped++ < size_t(page) * PostsPerPage) continue;
    written.push_back(Write(call, post));
    if (written.size() == PostsPerPage) break;
  }
  return written;
}

// The texts in the order they were written down; none for an unknown post.
std::deque<std::string> Feed::SaidAbout(std::string_view postId) const {
  std::deque<std::string> said;
  const auto post = std::ranges::find(_posts, postId, &Post::id);
  if (post == _posts.end()) return said;
  for (auto& comment : post->comments) said.push_back(comment.record.value("content", ""));
  return said;
}

// Looks for the oldest plain text by one of the town's people that fits, and gives its author,
// words and colour. Reviews, posts that are not public and those with comments turned off do not
// count.
Feed::Words Feed::Recall(const std::function<bool(const std::string& author)>& isWanted) const {
  const Post* oldest = nullptr;
  std::set<std::string> known;  // some have been said again
  for (auto& post : _posts) {
    const bool isOfTown = _people.contains(post.author) && post.Type() == PostType::Text && !post.record.contains("world_review");
    if (post.record.value("state", "Public") != "Public" || post.record.value("hide_comments", false)) continue;
    // New posts are in front, so the last hit is the oldest. Of equal texts only the one nearest
    // the front counts, as the insert fails for the others. The insert must stand last, or a post
    // that does not fit would make its text known.
    if (isOfTown && isWanted(post.author) && known.insert(post.record.value("text", "")).second) oldest = &post;
  }
  const auto today = Clock::Current().UtcNow() - std::chrono::hours(24);
  // The time is read out of the id. If even the oldest is less than a day old, there is nothing to
  // recall.
  if (!oldest || ObjectId::FromText(oldest->id).CreationTime() > today) return {};
  return {oldest->author, oldest->record.value("text", ""), oldest->record.value("bg_color", 0)};
}

// At most three, and only what the caller may see, as the page below checks it.
Feed::Posts Feed::WriteLatestOf(Call& call, const std::string& author) {
  auto posts = WriteNumberedPage(call, 0, [&](auto& post) { return post.author == author; });
  if (posts.size() > 3) posts.resize(3);
  return posts;
}

// --- Reviews

Feed::Posts Feed::WriteReviews(Call& call, const std::string& worldId) {
  Posts reviews;
  for (auto& post : _posts) {
    // The world's id is read only after world_review has been found, so a review's record must
    // also have the world in it.
    const bool isReview = post.record.contains("world_review") && post.record["world"]["room_address"]["id"] == worldId;
    if (isReview && MayRead(*call.account, post)) reviews.push_back(Write(call, post));
  }
  return reviews;
}

// The record has to bring world and world_review along, as WriteReviews looks for both; id, type
// and language are set here. The id returned is the one ChangeReview needs.
std::string Feed::AddReview(const Account& author, json record, bool isForAll) {
  Post post{.record = std::move(record), .id = ObjectId::GenerateNewId().ToString(), .author = author.id};
  post.record.update({{"id", post.id}, {"type", "Text"}, {"language", "en"}});
  post.isReviewAlone = !isForAll;
  _posts.push_front(std::move(post));
  return _posts.front().id;
}

// Somebody else's review is refused in the same words as an unknown id. The rest of world_review
// stays as it was.
void Feed::ChangeReview(const Account& author, const std::string& id, const std::string& text, int likeStatus) {
  const auto post = std::ranges::find(_posts, id, &Post::id);
  if (post == _posts.end() || post->author != author.id) throw Refusal{"There is no such post"};
  post->record.update({{"text", text}, {"edited", true}});
  post->record["world_review"]["like_status"] = likeStatus;
}

// --- Lists

void Feed::AnswerLists() {
  auto isLook = [](const Post& post) { return post.Type() == PostType::Look; };
  _server.Answer([this](Call& call, const feed::GetTimelineRequest& request) {
    auto page = WritePage(call, request.last_post_id(), [&](const Post& post) {
      return post.author == call.account->id || call.account->follows.contains(post.author);
    });
    // Only on the first page, and only if there are more than three posts: the recommendation then
    // takes the fourth place.
    if (GetString(request.last_post_id()).empty() && page.size() > 3) {  // the client asks whom to follow
      const auto id = call.Text("65f1aa010000000000000001");
      page.insert(page.begin() + 3, fbs::feed::CreatePost(call.out, id, PostType::FollowRecommendation));
    }
    // FlatBuffers cannot begin a table while another is being built, so vectors and texts are
    // written before the response that refers to them.
    const auto posts = call.out.CreateVector(page);
    flatbuffers::Offset<fbs::feed::announcements::AnnouncementBar> bar;
    if (!_announcements.empty()) {
      const auto* latest = flatbuffers::GetRoot<fbs::feed::announcements::Announcement>(_announcements[0].data());
      // Nothing is unread for somebody who has opened the list once; until then the marks from the
      // file decide. The title is that of the first entry.
      const auto unread = std::ranges::count_if(_announcements, [&](auto& each) {
        return !_knowAnnouncements.contains(call.account->id) &&
               flatbuffers::GetRoot<fbs::feed::announcements::Announcement>(each.data())->is_unread();
      });
      bar = fbs::feed::announcements::CreateAnnouncementBar(call.out, latest->type(),
                                                            call.Text(GetString(latest->title())), int(unread));
    }
    return feed::CreateGetTimelineResponse(call.out, posts, bar);
  });
  _server.Answer([this, isLook](Call& call, const feed::GetExplorePostsRequest& request) {
    return feed::CreateGetExplorePostsResponse(call.out,
                                               call.out.CreateVector(WritePage(call, request.last_post_id(), isLook)));
  });
  _server.Answer([this, isLook](Call& call, const feed::GetCuratedPostsRequest& request) {
    // Either way the page begins behind the post named, so that one is not among the answer.
    auto* last = request.last_seen_post_id() ? request.last_seen_post_id() : request.starting_post_id();
    return feed::CreateGetCuratedPostsResponse(call.out, call.out.CreateVector(WritePage(call, last, isLook)));
  });
  _server.Answer([this](Call& call, const feed::GetPostsRequest& request) {
    const auto userId = GetString(request.user_id()), world = GetString(request.world_id());
    const auto* author = _server.FindAccount(&Account::id, userId);
    // Posts of a private account go to the account itself and to those who follow it. Authors
    // without an account are shown to everybody.
    const bool isShown =
        !author || !author->isPrivate || author == call.account || call.account->follows.contains(userId);
    // Pins belong to a profile, so they play no part when the posts of a world are asked for.
    const auto isPinned = [&](const Post& post) {  // these come first
      return world.empty() && IsPinned(post);
    };
    const auto isWanted = [&](const Post& post) {
      if (request.filter() && request.filter()->use_type_filter() && request.filter()->type() != post.Type()) {
        return false;
      }
      if (world.empty()) return post.author == userId && isShown;
      // Reviews name their world, too, but are not listed among its posts.
      return post.record.contains("world") && !post.record.contains("world_review") &&
             post.record["world"]["room_address"].value("id", "") == world;
    };
    // Pinned posts are kept out of the ordinary pages, or they would appear twice.
    auto page = WritePage(call, request.last_post_id(), [&](auto& post) { return isWanted(post) && !isPinned(post); });
    // Measured before the pinned ones go in: 8 ordinary posts and 2 pinned make 10 but are no full
    // page. With exactly 10 left it is true as well, and the page after that is empty.
    const bool hasMore = page.size() == PostsPerPage;
    if (!request.last_post_id()) {
      const auto pinned = WritePage(call, nullptr, [&](auto& post) { return isWanted(post) && isPinned(post); });
      page.insert(page.begin(), pinned.begin(), pinned.end());
    }
    return feed::CreateGetPostsResponse(call.out, call.out.CreateVector(page), hasMore);
  });
  _server.Answer([this](Call& call, const feed::GetSavedPostsRequest& request) {
    const auto page = WritePage(call, request.last_post_id(),
                                [&](const Post& post) { return post.savedBy.contains(call.account->id); });
    return feed::CreateGetSavedPostsResponse(call.out, call.out.CreateVector(page), page.size() == PostsPerPage);
  });
  _server.Answer([this](Call& call, const feed::GetPostsWithItemRequest& request) {
    // The look is searched as text. It is dumped without spaces, so this is how an id stands in
    // it; as the opening quote is left out, keys that merely end in id fit as well. The closing
    // quote keeps "shirt" from matching "shirt_2". An empty id is turned away below, since it
    // would match empty ones.
    const auto id = GetString(request.item()->id()), item = "id\":\"" + id + '"';  // of clothes, and of what is behind them
    const auto page = WritePage(call, request.last_post_id(), [&](const Post& post) {
      return !id.empty() && post.record.contains("look") && post.record["look"].dump().contains(item);
    });
    return feed::CreateGetPostsWithItemResponse(call.out, call.out.CreateVector(page), page.size() == PostsPerPage);
  });
  _server.Answer([this](Call& call, const feed::GetTaggedPostsRequest& request) {
    const auto tag = GetString(request.tag());
    auto isWanted = [&](const Post& post) {
      const bool fits =
          !request.filter() || !request.filter()->use_type_filter() || request.filter()->type() == post.Type();
      return fits && HasTag(post, tag);
    };
    const auto recent = WriteNumberedPage(call, request.page(), isWanted);
    Posts top;
    // The two with the most likes go on top of the first page only. They may also stand among the
    // recent ones, which are chosen without regard to this.
    if (request.page() == 0) {
      std::vector<const Post*> best;
      for (auto& post : _posts) {
        if (Sees(*call.account, post) && isWanted(post)) best.push_back(&post);
      }
      std::ranges::sort(best, std::greater(), [](auto* post) { return post->record.value("num_likes", 0); });
      for (auto* post : best | std::views::take(2)) top.push_back(Write(call, *post));
    }
    return feed::CreateGetTaggedPostsResponse(call.out, call.out.CreateVector(top), call.out.CreateVector(recent));
  });
  _server.Answer([this](Call& call, const feed::GetPostRequest& request) {
    return feed::CreateGetPostResponse(call.out, Write(call, FindFor(*call.account, request.post_id())));
  });
  _server.Answer([this](Call& call, const feed::GetAnnouncementListRequest&) {
    // True only the first time an account opens the list. From then on the timeline counts nothing
    // as unread for it.
    call.lasts = _knowAnnouncements.insert(call.account->id).second;
    std::vector<flatbuffers::Offset<fbs::feed::announcements::Announcement>> all;
    for (auto& each : _announcements) all.push_back(call.Embed<fbs::feed::announcements::Announcement>(each));
    return feed::CreateGetAnnouncementListResponse(call.out, call.out.CreateVector(all));
  });
}

// --- Writing and changing posts

void Feed::AnswerChanges() {
  _server.Answer([this](Call& call, const feed::CreateUploadLinksRequest& request) {
    std::vector<flatbuffers::Offset<feed::UploadLink>> links;
    for (auto* wanted : *request.requests()) {
      // The key is new for each file and comes back in file_keys when the post is made. What is
      // not a video gets the ending webp.
      const auto key = fmt::format("{}.{}", ObjectId::GenerateNewId().ToString(),
                                   GetString(wanted->media_type()).starts_with("video/") ? "mp4" : "webp");
      const auto url = call.Text(_server.Address(fmt::format("{}{}", Uploads, key)));
      // CreatePostRequestV2 and UpdatePostRequest put this address together again from the key, so
      // the ending must be the same there.
      const auto thumbnail = call.Text(_server.Address(fmt::format("{}{}.small", Uploads, key)));
      links.push_back(feed::CreateUploadLink(call.out, url, call.Text(key), thumbnail));
    }
    return feed::CreateCreateUploadLinksResponse(call.out, call.out.CreateVector(links));
  });
  _server.Answer([this](Call& call, const feed::CreatePostRequestV2& request) {
    const auto caption = GetString(request.caption());
    call.ObeyWord(caption);
    Post post{.id = ObjectId::GenerateNewId().ToString(), .author = call.account->id};
    auto& record = post.record;
    record = {{"id", post.id}, {"type", EnumNamePostType(request.type())}, {"language", "en"}};
    record[request.type() == PostType::Text ? "text" : "caption"] = caption;
    if (request.bg_color()) record["bg_color"] = request.bg_color();
    const auto pose = _tables.Read(request.pose(), "fbs.user.Pose");
    const auto clothes = _tables.Read(request.clothes(), "fbs.clothing.ClothingEntityList");
    const auto pet = _tables.Read(request.pet(), "fbs.character.CharacterEntity");
    const auto background = _tables.Read(request.profile_background(), "fbs.profileBackground.ProfileBackground");
    if (!pose.is_null()) record["pose"] = pose;
    if (!pet.is_null()) record["pet"] = pet;
    // If no clothes are sent, those the author wears now are copied into the post, so changing
    // later does not change it.
    record["clothes"] =
        (clothes.is_null() ? PersonOf(call.account->id)["outfit"] : clothes).value("entities", json::array());
    // A look carries clothes, pose and pet a second time inside it, together with the background.
    if (request.type() == PostType::Look) {
      record["look"] = {
          {"id", post.id}, {"outfit", {{"entities", record["clothes"]}}}, {"profile_background", background}};
      if (!pose.is_null()) record["look"]["pose"] = pose;
      if (!pet.is_null()) record["look"]["pet"] = pet;
    }
    record["is_ootd_post"] = request.is_ootd();
    if (request.hide_from_profile_posts()) record["state"] = "HiddenFromProfile";
    for (size_t i = 0; request.file_keys() && i < request.file_keys()->size(); ++i) {
      const auto address = _server.Address(fmt::format("{}{}", Uploads, request.file_keys()->Get(unsigned(i))->str()));
      // The first file is the main picture and has a thumbnail; the others form the carousel. Of
      // three keys, one goes to media_url and two to the list, which the first push_back creates.
      if (i > 0) {
        record["carousel_media_urls"].push_back(address);
      } else {
        record["media_url"] = address;
        record["thumbnail_url"] = address + ".small";
      }
    }
    // The post is moved away here and record with it, so what follows uses the one in the list.
    _posts.push_front(std::move(post));
    TellMentioned(*call.account, _posts.front(), nullptr, caption);
    // The answer below writes the front post again, so hearPost must not put another before it.
    _neighbours.hearPost(*call.account, _posts.front().id);
    return feed::CreateCreatePostResponse(call.out, Write(call, _posts.front()));
  });
  _server.Answer([this](Call& call, const feed::UpdatePostRequest& request) {
    auto& post = FindOwn(call, request.post_id());
    // Set by each request, even one without an edit, which then changes nothing else.
    post.record["hide_comments"] = request.hide_comments();
    if (auto* edit = request.edit()) {
      // A missing caption leaves the words alone, while an empty one clears them.
      if (edit->caption()) {
        call.ObeyWord(edit->caption()->str());
        post.record[post.Type() == PostType::Text ? "text" : "caption"] = edit->caption()->str();
      }
      if (post.Type() == PostType::Text) post.record["bg_color"] = edit->bg_color();
      const bool isLook = post.Type() == PostType::Look;
      if (edit->pose()) {
        (isLook ? post.record["look"] : post.record)["pose"] = _tables.Read(edit->pose(), "fbs.user.Pose");
      }
      if (edit->background() && isLook) {
        post.record["look"]["profile_background"] =
            _tables.Read(edit->background(), "fbs.profileBackground.ProfileBackground");
      }
      // An edit replaces the main picture and its thumbnail with the first file; without files
      // both stay.
      if (edit->file_keys() && edit->file_keys()->size()) {
        post.record["media_url"] = _server.Address(fmt::format("{}{}", Uploads, edit->file_keys()->Get(0)->str()));
        post.record["thumbnail_url"] = post.record["media_url"].get<std::string>() + ".small";
      }
      post.record["edited"] = true;
    }
    return feed::CreateUpdatePostResponse(call.out, Write(call, post));
  });
  _server.Answer([this](Call& call, const feed::DeletePostRequest& request) {
    auto& post = FindOwn(call, request.post_id());
    // The post stays in the list, so a client whose last post this was still gets the next page.
    // MayRead and FindThere keep it from readers.
    post.record["state"] = "Deleted";
    return feed::CreateDeletePostResponse(call.out);
  });
  _server.Answer([this](Call& call, const feed::HidePostFromProfileRequest& request) {
    FindOwn(call, request.post_id()).record["state"] = request.hide() ? "HiddenFromProfile" : "Public";
    return feed::CreateHidePostFromProfileResponse(call.out);
  });
  _server.Answer([](Call& call, const feed::PromotePostRequest&) { return feed::CreatePromotePostResponse(call.out); });
}

void Feed::AnswerReaders() {
  _server.Answer([this](Call& call, const feed::LikePostRequest& request) {
    auto& post = FindThere(*call.account, request.post_id());
    const int others = post.record.value("num_likes", 0);
    const auto liker = std::ranges::find(post.likedBy, call.account->id);
    // A second like or a second withdrawal does nothing, so the number stays right and the author
    // hears of it once. A like takes 40 to 41 and puts the account in front of the list; taking it
    // back leads to 40 again.
    if (request.liked() && liker == post.likedBy.end()) {
      post.likedBy.insert(post.likedBy.begin(), call.account->id);
      post.record["num_likes"] = others + 1;
      Tell(post.author, *call.account, post, nullptr, FeedNotificationType::PostLike);
    } else if (!request.liked() && liker != post.likedBy.end()) {
      post.likedBy.erase(liker);
      post.record["num_likes"] = std::max(others - 1, 0);
    }
    return feed::CreateLikePostResponse(call.out);
  });
  _server.Answer([this](Call& call, const feed::SavePostRequest& request) {
    // Does not ask whether the post still stands, so a saved one can be given up after it was
    // deleted.
    auto& savedBy = Find(request.post_id()).savedBy;
    if (request.save()) savedBy.insert(call.account->id);
    else savedBy.erase(call.account->id);
    return feed::CreateSavePostResponse(call.out);
  });
  _server.Answer([this](Call& call, const feed::NotInterestedInPostRequest& request) {
    Find(request.post_id()).hiddenFrom.insert(call.account->id);
    return feed::CreateNotInterestedInPostResponse(call.out);
  });
  _server.Answer([](Call& call, const feed::LogLookImpressionRequest&) {
    return feed::CreateLogLookImpressionResponse(call.out);
  });
  _server.Answer([](Call& call, const ootd::CheckOOTDRequest& request) {
    return ootd::CreateCheckOOTDResponse(call.out, request.type() == ootd::OOTDType::Daily);
  });
  _server.Answer([](Call& call, const ootd::SubmitOOTDRequest&) { return ootd::CreateSubmitOOTDResponse(call.out); });
}

// --- Comments

void Feed::AnswerComments() {
  _server.Answer([this](Call& call, const feed::GetCommentsRequest& request) {
    auto& post = FindThere(*call.account, request.post_id());
    std::vector<const Comment*> all;
    // Two rounds: first what is pinned, then the rest. Newest first turns each round by itself, so
    // the pinned one stays on top: c1 to c4 with c2 pinned become c2, c4, c3, c1.
    for (const bool isPinned : {true, false}) {
      const auto begin = all.size();
      for (auto& comment : post.comments) {
        const bool isShown = !AreApart(*call.account, comment.record["author_id"]);
        if (isShown && IsPinned(post, comment) == isPinned) all.push_back(&comment);
      }
      if (request.newest_first()) std::reverse(all.begin() + int(begin), all.end());
    }
    const auto last = GetString(request.last_comment_id());
    // The last comment is looked for in this order, so a client has to keep to the same one from
    // page to page. An unknown id gives an empty page.
    auto next =
        last.empty() ? all.begin() : std::ranges::find_if(all, [&](auto* each) { return each->record["id"] == last; });
    if (!last.empty() && next != all.end()) ++next;
    std::vector<flatbuffers::Offset<fbs::feed::Comment>> comments;
    std::vector<flatbuffers::Offset<fbs::user::User>> members;
    for (; next != all.end() && comments.size() < 2 * PostsPerPage; ++next) {
      comments.push_back(Write(call, post, **next));
      // One member for each comment at the same place, even if an author appears several times.
      members.push_back(
          call.Embed<fbs::user::User>(_tables.Write("fbs.user.User", PersonOf((*next)->record["author_id"]))));
    }
    return feed::CreateGetCommentsResponse(call.out, call.out.CreateVector(comments), call.out.CreateVector(members), 0,
                                           next != all.end());
  });
  _server.Answer([this](Call& call, const feed::CreateCommentRequest& request) {
    auto& post = FindThere(*call.account, request.post_id());
    if (post.record.value("hide_comments", false)) throw Refusal{"Comments on this post are turned off"};
    call.ObeyWord(request.content()->str());
    // Stored first, because the notices below point to the comment in the list.
    post.comments.push_back({json{{"id", ObjectId::GenerateNewId().ToString()},
                                  {"content", request.content()->str()},
                                  {"author_id", call.account->id},
                                  {"author_name", call.account->username},
                                  {"language", "en"}}, {}});
    // The author of the post hears of it here; TellMentioned leaves them out, so a mention does
    // not bring a second notice.
    Tell(post.author, *call.account, post, &post.comments.back(), FeedNotificationType::Comment);
    TellMentioned(*call.account, post, &post.comments.back(), GetString(request.content()));
    _neighbours.hearComment(*call.account, post.author, post.id, request.content()->str());
    return feed::CreateCreateCommentResponse(call.out, Write(call, post, post.comments.back()));
  });
  _server.Answer([this](Call& call, const feed::DeleteCommentRequest& request) {
    auto& post = Find(request.post_id());
    auto& comment = FindComment(post, request.comment_id());
    // Whoever wrote the comment may remove it, and so may the author of the post.
    const bool isTheirs = comment.record["author_id"] == call.account->id || post.author == call.account->id;
    if (!isTheirs) throw Refusal{"That is somebody else's comment"};
    // The comments lie in one row in memory, so the distance from the first is the index that
    // erase needs.
    post.comments.erase(post.comments.begin() + (&comment - post.comments.data()));
    return feed::CreateDeleteCommentResponse(call.out);
  });
  _server.Answer([this](Call& call, const feed::LikeCommentRequest& request) {
    auto& post = Find(request.post_id());
    auto& comment = FindComment(post, request.comment_id());
    if (request.liked()) comment.likedBy.insert(call.account->id);
    else comment.likedBy.erase(call.account->id);
    return feed::CreateLikeCommentResponse(call.out);
  });
  _server.Answer([this](Call& call, const feed::GetLikesRequest& request) {
    auto& post = Find(request.post_id());
    auto likers = post.likedBy;
    if (request.comment_id()) {
      const auto& comment = FindComment(post, request.comment_id());
      const int others = comment.record.value("num_likes", 0);  // nobody has written down who: some who like the post
      // The reader is taken out, as they would know that they have not liked it; if they have, the
      // comment's own set brings them back. Cutting comes before adding, so that those who are
      // known stay: 5 from the file and 2 known make 7, if enough people like the post.
      std::erase(likers, call.account->id);
      likers.resize(std::min(likers.size(), size_t(others)));
      likers.insert(likers.begin(), comment.likedBy.begin(), comment.likedBy.end());
    }
    auto next = request.last_user_id() ? std::ranges::find(likers, request.last_user_id()->str()) : likers.begin();
    // Goes on behind the last one the client has; if that one is no longer there, the page is
    // empty.
    if (request.last_user_id() && next != likers.end()) ++next;
    std::vector<flatbuffers::Offset<fbs::user::UserStatus>> page;
    for (; next != likers.end() && page.size() < PostsPerPage; ++next) {
      const json status{{"user", PersonOf(*next)}, {"is_following", call.account->follows.contains(*next)}};
      page.push_back(call.Embed<fbs::user::UserStatus>(_tables.Write("fbs.user.UserStatus", status)));
    }
    return feed::CreateGetLikesResponse(call.out, call.out.CreateVector(page));
  });
}

void Feed::Tell(const std::string& readerId, const Account& doer, const Post& post, const Comment* comment,
                FeedNotificationType type) {
  auto* reader = _server.FindAccount(&Account::id, readerId);
  // Nobody is told about themselves, and people without an account cannot be told. The comparison
  // is by address, so doer must be the server's own account and not a copy.
  if (!reader || reader == &doer || reader->IsApartFrom(doer)) return;
  const bool isMention = type == FeedNotificationType::PostMention || type == FeedNotificationType::CommentMention;
  const std::string done = isMention ? "Mentioned" : comment ? "Commented" : "Liked";
  // The type is put together from two parts: a like gives "LikedPost", a comment "CommentedPost",
  // a mention "MentionedPost" or "MentionedComment". User and post are kept by id only, but the
  // comment whole, so the news still has its text if it is deleted later.
  json news{{"id", ObjectId::GenerateNewId().ToString()},
            {"user", {{"id", doer.id}}},
            {"post", {{"id", post.id}}},
            {"type", done + (isMention && comment ? "Comment" : "Post")}};
  if (comment) news["comment"] = comment->record;
  reader->news.insert(reader->news.begin(), std::move(news));
  _server.PushTo(*reader, [&](Call& call) {
    const auto sender = call.User(doer);
    const auto about = Write(call, post);
    // An offset of 0 leaves the field out of the event.
    const auto said = comment ? Write(call, post, *comment) : 0;
    return feed::CreateNewFeedNotificationEvent(call.out, type, sender, about, said, true);
  });
}

void Feed::LetLikeComment(Account& reader, const Account& doer, bool isShown) {
  // Takes the last comment of the first post that has some; without one, nothing happens. Only the
  // news and the push are made: the comment's own likes do not change.
  const auto post = std::ranges::find_if(_posts, [](auto& each) { return !each.comments.empty(); });
  if (post == _posts.end()) return;
  const auto& comment = post->comments.back();
  json news{{"id", ObjectId::GenerateNewId().ToString()}, {"user", {{"id", doer.id}}}, {"type", "LikedComment"},
            {"post", {{"id", post->id}}}, {"comment", comment.record}};
  reader.news.insert(reader.news.begin(), std::move(news));
  _server.PushTo(reader, [&](Call& call) {
    const auto sender = call.User(doer);
    const auto about = Write(call, *post);
    const auto said = Write(call, *post, comment);
    return feed::CreateNewFeedNotificationEvent(call.out, FeedNotificationType::CommentLike, sender, about, said, isShown);
  });
}

void Feed::TellMentioned(const Account& doer, const Post& post, const Comment* comment, const std::string& text) {
  for (auto& name : WordsBehind('@', text)) {
    const auto* reader = _server.FindAccount(&Account::username, name);
    // Somebody who cannot see the post must not learn of it through a mention.
    if (!reader || !Sees(*reader, post) || (comment && reader->id == post.author)) continue;  // who hears of it anyway
    Tell(reader->id, doer, post, comment,
         comment ? FeedNotificationType::CommentMention : FeedNotificationType::PostMention);
  }
}

// What somebody was warned or suspended for is gone for the others.
void Feed::HearModerators() {
  // The id may be that of a post or of a comment, so both are searched. A post stays and is shown
  // to its author alone, as MayRead has it; a comment is erased for its author, too.
  _server.LetHappen(HideDeed, [this](auto& id) {
    for (auto& post : _posts) {
      if (post.id == id) post.record["state"] = "Hidden";
      std::erase_if(post.comments, [&](auto& comment) { return comment.record["id"] == id; });
    }
  });
  _server.Watch([this](Call&, const fbs::networking::socket::user::ModerateUserRequest& request) {
    // A request may name a post, a comment, both or neither; each one named is a deed of its own.
    for (auto* id : {request.post_id(), request.comment_id()}) {
      if (id) _server.Happen(HideDeed, id->str());
    }
  });
}

// --- Search

void Feed::AnswerSearch() {
  _server.Answer([this](Call& call, const feed::SearchTagsRequest& request) {
    struct Tag {
      int count = 0;
      std::string picture;
    };
    std::map<std::string, Tag> all;
    for (auto& post : _posts) {
      if (!Sees(*call.account, post)) continue;
      for (auto& name : WordsBehind('#', post.Words())) {
        auto& tag = all[name];
        ++tag.count;
        // The list is read from the front, so the picture is that of the first post with this tag
        // that has one, and the thumbnail is preferred.
        if (tag.picture.empty()) tag.picture = post.record.value("thumbnail_url", post.record.value("media_url", ""));
      }
    }
    std::vector<std::pair<std::string, Tag>> tags(all.begin(), all.end());
    std::ranges::sort(tags, std::greater(), [](auto& each) { return each.second.count; });
    auto write = [&](const std::string& text) {
      std::vector<flatbuffers::Offset<fbs::feed::SearchTagResult>> results;
      for (auto& [name, tag] : tags) {
        // An empty text is contained in each name, which is how the same function also gives the
        // most used tags. There is only one page, of up to 20.
        if (!name.contains(text) || request.page() > 0 || results.size() == 2 * PostsPerPage) continue;
        const auto word = call.Text(name), picture = tag.picture.empty() ? 0 : call.Text(tag.picture);
        results.push_back(fbs::feed::CreateSearchTagResult(call.out, word, tag.count, picture));
      }
      return call.out.CreateVector(results);
    };
    std::string text = GetString(request.text());
    // Tags are kept in small letters, so what is searched for has to be, too.
    for (auto& letter : text) letter = char(std::tolower(uint8_t(letter)));
    // Without a text there are no results, just the list of the most used tags.
    const auto found = text.empty() ? 0 : write(text);
    return feed::CreateSearchTagsResponse(call.out, found, 0, write(""));
  });
}

}  // namespace Vaziza::Loopback
