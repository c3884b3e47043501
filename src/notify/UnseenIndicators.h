/*
 * Describes what the user has not seen yet and how changes to it are announced.
 * UnseenIndicatorsUpdated carries the complete state together with a set of flags, so that a
 * listener can test the flags that concern it and then read the values from the same signal. The
 * manager interface loads the state on request.
 */
#pragma once
#include "base/Flags.h"

namespace Vaziza::Indicators {

// One bit for each property, so that several fit into one value. All is 2^31 - 1, which sets every
// bit but the sign, including those that have no name here.
enum class UnseenIndicatorsProperty : int32_t {
  Conversations = 1, Gifts = 2, Activities = 4, MarketplaceListings = 8, FeaturedShop = 16, LuckyWheel = 32,
  DailyGifts = 64, ShopItems = 128, GiftShop = 256, DailyQuests = 512, HasNewPaymentCard = 1024,
  HasClaimablePaymentCard = 2048, HasClaimableReferralRewards = 4096, HasUnseenSeasonRequestItems = 8192,
  HasUnseenSeasonItems = 16384, HasUnseenShopOffers = 32768, All = 2147483647,
};
FLAGS(UnseenIndicatorsProperty)

// What the user has not seen yet, for the badges.
struct UnseenIndicators {
  int UnreadConversations = 0;
  int UnopenedGifts = 0;
  bool HasUnseenActivities = false;
  int UnseenMyMarketplaceListings = 0;
  bool NewLuckyWheel = false, NewDailyGifts = false;  // since they were last reset
  bool HasNewPaymentCard = false, HasClaimablePaymentCard = false;

  bool HasPaymentCardActivity() const { return HasNewPaymentCard || HasClaimablePaymentCard; }
};

struct UnseenIndicatorsUpdated {
  UnseenIndicators Indicators;
  UnseenIndicatorsProperty Properties;  // what changed

  bool ConversationsChanged() const { return Has(Properties, UnseenIndicatorsProperty::Conversations); }
  bool GiftsChanged() const { return Has(Properties, UnseenIndicatorsProperty::Gifts); }
  bool ActivitiesChanged() const { return Has(Properties, UnseenIndicatorsProperty::Activities); }
  bool MarketplaceListingsChanged() const { return Has(Properties, UnseenIndicatorsProperty::MarketplaceListings); }
  bool LuckyWheelChanged() const { return Has(Properties, UnseenIndicatorsProperty::LuckyWheel); }
  bool DailyGiftsChanged() const { return Has(Properties, UnseenIndicatorsProperty::DailyGifts); }
  bool ShopItemsChanged() const { return Has(Properties, UnseenIndicatorsProperty::ShopItems); }
  // The two card flags stand for one badge, so either is enough.
  bool PaymentCardChanged() const {
    return Has(Properties, UnseenIndicatorsProperty::HasNewPaymentCard) ||
           Has(Properties, UnseenIndicatorsProperty::HasClaimablePaymentCard);
  }
  bool ReferralRewardChanged() const {
    return Has(Properties, UnseenIndicatorsProperty::HasClaimableReferralRewards);
  }
  // 0xF8 is 8 + 16 + 32 + 64 + 128: MarketplaceListings, FeaturedShop, LuckyWheel, DailyGifts and
  // ShopItems. A new flag isn't covered unless its bit is added to the mask.
  bool ShopChanged() const { return (static_cast<int32_t>(Properties) & 0xF8) != 0; }
};

class IUnseenIndicatorsManager {
 public:
  virtual ~IUnseenIndicatorsManager() = default;
  virtual Task<UnseenIndicators> LoadUnseenIndicatorsAsync() = 0;
};

}  // namespace Vaziza::Indicators
