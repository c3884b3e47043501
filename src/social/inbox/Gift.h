#pragma once

namespace Vaziza {

class GameItem;
class User;

namespace Inbox {

// Something for the user, from the service or somebody else, until it is opened.
struct Gift {
  explicit Gift(const fbs::inbox::Gift& record);

  std::string Id, Title, Subtitle, IconUrl, IconOpenedUrl, WrappingPaperUrl;
  Ref<User> Sender;                        // may be none
  std::optional<Clock::Utc> ExpiresAt;
  std::vector<Ref<GameItem>> Rewards;
  bool IsRedeemed;

  bool IsGiftable() const { return !WrappingPaperUrl.empty(); }  // it came wrapped, and can be passed on
};

// The rewards of wrapped gifts by the gifts' ids, in the order in which they came.
using Giftables = std::vector<std::pair<std::string, std::vector<Ref<GameItem>>>>;

struct RedeemAllGiftsResult {
  struct RedeemedGift {
    std::string Id;
    std::vector<Ref<GameItem>> Rewards;
    bool WasWrapped;
  };
  std::vector<RedeemedGift> RedeemedGifts;
  Giftables GiftablesMap;
};

}  // namespace Inbox

// What two people offer each other.
struct Trade {
  using TraderState = fbs::inbox::TraderState;

  struct Side {
    std::string Id;  // of the user
    std::vector<Ref<GameItem>> Offers;
    TraderState State;
  };

  explicit Trade(const fbs::inbox::Trade& record);

  Side TraderOne, TraderTwo;

  const Side& SideOf(const std::string& partnerId) const { return TraderOne.Id == partnerId ? TraderOne : TraderTwo; }
  const Side& LocalSide(const std::string& partnerId) const {
    return TraderOne.Id == partnerId ? TraderTwo : TraderOne;
  }
};

}  // namespace Vaziza
