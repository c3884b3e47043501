#pragma once
#include "base/Flags.h"

namespace Vaziza::Indicators {

enum class UnseenIndicatorsProperty : int32_t {
  None = 0, Conversations = 1, Gifts = 2, Activities = 4, MarketplaceListings = 8, FeaturedShop = 16, LuckyWheel = 32,
  DailyGifts = 64, ShopItems = 128, GiftShop = 256, DailyQuests = 512, HasNewPaymentCard = 1024,
  HasClaimablePaymentCard = 2048, HasClaimableReferralRewards = 4096, HasUnseenSeasonRequestItems = 8192,
  HasUnseenSeasonItems = 16384, HasUnseenShopOffers = 32768, All = 2147483647,
};
FLAGS(UnseenIndicatorsProperty)

struct ShopTab {
  std::string PageId, TabId;  // as servers name them: "gacha"
  auto operator<=>(const ShopTab&) const = default;
};

// What the user has not seen yet, for the badges.
struct UnseenIndicators {
  int UnreadConversations = 0;
  bool HasUnreadAlert = false;  // one of them is of the program itself
  int UnopenedGifts = 0;
  bool HasUnseenActivities = false;
  int UnseenMyMarketplaceListings = 0;
  bool NewLuckyWheel = false, NewDailyGifts = false;  // since they were last reset
  bool HasNewPaymentCard = false, HasClaimablePaymentCard = false;
  int UncollectedQuests = 0;  // of missions
  int UnclaimedReferralRewards = 0;
  bool HasSeenReferrals = false;
  bool HasUnseenSeasonRequestItems = false, HasUnseenSeasonItems = false;
  int UnseenShopOffers = 0;
  std::map<ShopTab, std::set<std::string>> ShopItems{};  // tabs with nothing new are not there

  bool HasPaymentCardActivity() const { return HasNewPaymentCard || HasClaimablePaymentCard; }
  bool HasClaimableReferralRewards() const { return !HasSeenReferrals || UnclaimedReferralRewards > 0; }
  bool HasNewInboxItems() const { return UnreadConversations > 0 || UnopenedGifts > 0 || HasUnseenActivities; }
  bool HasNewShopItems() const;
  bool HasNewHamburgerItems() const;
  bool HasNewItemsOnPage(std::string_view shopPageId) const;
  bool IsNewItem(const ShopTab& tab, const std::string& id) const;
  int CountNewItems(const ShopTab& tab) const;

  void SeeItem(const ShopTab& tab, const std::string& id);
  void ReadConversation(bool isAlert);
  void ReadAlert();  // if it is unread

  friend bool operator==(const UnseenIndicators&, const UnseenIndicators&) = default;
};

struct UnseenIndicatorsUpdated {
  UnseenIndicators Indicators;
  UnseenIndicatorsProperty Properties;  // what changed
};

class IUnseenIndicatorsManager {
 public:
  virtual ~IUnseenIndicatorsManager() = default;
  virtual const UnseenIndicators& Unseen() const = 0;
  virtual void Update(const std::function<void(UnseenIndicators&)>& change) = 0;
  virtual void SeeShopItem(ShopTab tab, std::string id) = 0;  // the server hears of it
};

// What is known now, and whatever comes later.
[[nodiscard]] inline Connection Follow(std::function<void(const UnseenIndicators&)> show) {
  auto* manager = Module::TryGet<IUnseenIndicatorsManager>();
  show(manager ? manager->Unseen() : UnseenIndicators());
  return Signal::AddListener<UnseenIndicatorsUpdated>([show](auto& signal) { show(signal.Indicators); });
}

// The user has seen something:
//
//   Indicators::Update([](auto& unseen) { unseen.HasUnseenActivities = false; });
inline void Update(const std::function<void(UnseenIndicators&)>& change) {
  if (auto* manager = Module::TryGet<IUnseenIndicatorsManager>()) manager->Update(change);
}

}  // namespace Vaziza::Indicators
