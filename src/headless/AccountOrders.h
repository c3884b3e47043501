#pragma once
#include "headless/Orders.h"
#include "net/Changes.h"

namespace Vaziza {

class Post;
class UserPost;

// Those that can be given anywhere: clothes, people, messages and posts.
class AccountOrders final : public Orders {
 public:
  AccountOrders();

 private:
  static Task<> Wear(std::vector<std::string> items);
  Task<> WriteTo(std::string userId, std::string text);
  Task<> ReadConversation(std::string userId);
  static Task<Ref<UserPost>> FindPost(std::string id);

  static std::string KnowMe();
  static Task<std::string> KnowItems();
  static Task<std::string> KnowUser(std::string id);
  Task<std::string> KnowInbox();
  static Task<std::string> KnowConversation(std::string userId);
  Task<std::string> KnowFeed();

  Changes _conversations, _publishing, _following;
  std::vector<Ref<Post>> _feed;                  // as it was seen last
  std::map<std::string, std::string> _lastRead;  // the newest message of each conversation that was read
  Connection _listening;
};

}  // namespace Vaziza
