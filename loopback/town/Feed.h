#pragma once
#include "loopback/server/JsonTables.h"
#include "loopback/server/Rooms.h"
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// What the town writes, and what users add to it. Likes, comments and new posts stay, and everybody sees them.
class Feed {
 public:
  using Posts = std::vector<flatbuffers::Offset<fbs::feed::Post>>;
  struct Neighbours {  // hears what users do
    std::function<void(const Account& author, const std::string& postId)> hearPost;
    std::function<void(const Account& by, const std::string& authorId, const std::string& postId, const std::string& text)>
        hearComment;
  };
  Feed(Server& server, const Rooms& rooms, Neighbours neighbours);
  ~Feed();
  std::string Newest() const { return _posts.front().id; }
  void LetLikeComment(Account& reader, const Account& doer, bool isShown);  // the newest, whoever has written it
  // What somebody here has said, and nobody has said for longest; nothing if that was today.
  struct Words {
    std::string authorId, text;
    int32_t color = 0;
  };
  Words Recall(const std::function<bool(const std::string& author)>& isWanted) const;
  nlohmann::json NowOf(const Account& reader, const std::string& postId) const;  // null: it isn't here
  std::deque<std::string> SaidAbout(std::string_view postId) const;  // in the comments
  Posts WriteLatestOf(Call& call, const std::string& author);  // a few

  // What people say of worlds are posts, which may stand on the world's page alone.
  Posts WriteReviews(Call& call, const std::string& worldId);
  std::string AddReview(const Account& author, nlohmann::json record, bool isForAll);
  void ChangeReview(const Account& author, const std::string& id, const std::string& text, int likeStatus);

 private:
  using json = nlohmann::json;
  using Ids = std::set<std::string>;
  struct Comment {
    json record = {};
    Ids likedBy = {};
  };
  struct Post {
    json record = {};  // without its comments and author
    std::string id, author;
    std::vector<Comment> comments = {};         // the oldest first
    std::vector<std::string> likedBy = {};      // those who are known
    Ids savedBy = {}, hiddenFrom = {};
    bool isReviewAlone = false;
    fbs::feed::PostType Type() const;
    std::string Words() const;
  };
  using Filter = std::function<bool(const Post& post)>;

  void Read(const Rooms& rooms);
  void AddGeneratedComments(const json& rule);
  void AnswerLists();
  void AnswerChanges();
  void AnswerReaders();  // what they do with posts
  void AnswerComments();
  void AnswerSearch();
  void HearModerators();

  Post& Find(const flatbuffers::String* id);
  Post& FindOwn(const Call& call, const flatbuffers::String* id);  // refuses those of others
  Post& FindFor(const Account& reader, const flatbuffers::String* id);   // refuses those whom the author has blocked
  Post& FindThere(const Account& reader, const flatbuffers::String* id);  // and what was deleted
  Comment& FindComment(Post& post, const flatbuffers::String* id);
  json PersonOf(const std::string& id) const;
  bool MayRead(const Account& reader, const Post& post) const;
  bool Sees(const Account& reader, const Post& post) const { return !post.isReviewAlone && MayRead(reader, post); }
  bool AreApart(const Account& reader, const std::string& author) const;  // one has blocked the other
  json RecordOf(const Account& reader, const Post& post) const;
  flatbuffers::Offset<fbs::feed::Post> Write(Call& call, const Post& post);
  flatbuffers::Offset<fbs::feed::Comment> Write(Call& call, const Post& post, const Comment& comment);
  std::vector<std::string> PinsOf(const Post& post, fbs::networking::socket::user::ObjectPinType type) const;
  bool IsPinned(const Post& post) const;
  bool IsPinned(const Post& post, const Comment& comment) const;
  // Those after the last one, as many as a page holds.
  Posts WritePage(Call& call, const flatbuffers::String* last, const Filter& isWanted = nullptr);
  Posts WriteNumberedPage(Call& call, int page, const Filter& isWanted);
  void Tell(const std::string& readerId, const Account& doer, const Post& post, const Comment* comment,
            fbs::networking::socket::feed::FeedNotificationType type);
  void TellMentioned(const Account& doer, const Post& post, const Comment* comment, const std::string& text);

  Server& _server;
  const Neighbours _neighbours;
  JsonTables _tables;
  std::map<std::string, json> _people;  // by their ids
  std::deque<Post> _posts;              // the newest first
  std::vector<std::string> _announcements;  // finished tables
  Ids _knowAnnouncements;                   // who has opened their list
};

}  // namespace Vaziza::Loopback
