#pragma once

// What the servers answer about the feed, besides posts.
namespace Vaziza {

class Comment;
class GameItem;
class Post;
class User;

using fbs::feed::announcements::AnnouncementType;

// A page as it was sent. What nobody can show is left out of the posts, but counts for the rest.
struct PostPage {
  std::vector<Ref<Post>> Posts{};
  bool HasMore = false;
  std::string LastId{};  // the next page begins there
};

struct Timeline : PostPage {
  AnnouncementType LatestType = AnnouncementType::None;  // of the announcements
  std::string LatestTitle{};
  int32_t UnreadCount = 0;
};

struct HashtagPosts {
  std::vector<Ref<Post>> TopPosts{};
  PostPage RecentPosts{};
};

struct CommentPage {
  std::vector<Ref<Comment>> Comments{};
  bool HasMore = false;
  std::string LastId{};
};

struct HashtagInfo {
  std::string Name{};
  int32_t Count = 0;  // of its posts
  std::string ThumbnailUrl{};

  static HashtagInfo Read(const fbs::feed::SearchTagResult& result);
};

struct HashtagSearchResult {
  std::vector<HashtagInfo> SearchResult{}, Suggested{};
  bool HasMore = false;
};

struct MarketAdListing {
  std::string Id{};
  Ref<User> Seller{};
  Ref<GameItem> Item{};
  Clock::Utc ExpirationTime{};

  static MarketAdListing Read(const fbs::feed::MarketAdListing& listing);
};

struct Announcement {
  AnnouncementType Type = AnnouncementType::None;
  std::string ContentId{};  // of the post, event or contest
  std::string Title{}, ThumbnailUrl{};
  Clock::Utc StartTime{};
  std::optional<Clock::Utc> ExpirationTime{};
  bool IsUnread = false;

  static Announcement Read(const fbs::feed::announcements::Announcement& announcement);
  bool HasEnded() const { return ExpirationTime && *ExpirationTime < Clock::Current().UtcNow(); }
};

// Where the servers want a file, and how later requests name it.
struct UploadLink {
  std::string Url{}, FileKey{}, ThumbnailUrl{};

  static UploadLink Read(const fbs::networking::socket::feed::UploadLink& link);
};

}  // namespace Vaziza
