/*
 * Builds gifts and trades from server records, copying the texts and reading the items into
 * objects of their own.
 */
#include "social/inbox/Gift.h"

#include "core/Dates.h"
#include "items/GameItem.h"
#include "social/User.h"

namespace Vaziza {

using flatbuffers::GetString;

namespace Inbox {

// Without an icon for the opened state, the ordinary icon serves for both.
Gift::Gift(const fbs::inbox::Gift& record)
    : Id(GetString(record.id())),
      Title(GetString(record.title())),
      Subtitle(GetString(record.subtitle())),
      IconUrl(GetString(record.icon_url())),
      IconOpenedUrl(GetString(record.icon_opened_url() ? record.icon_opened_url() : record.icon_url())),
      WrappingPaperUrl(GetString(record.wrapping_paper_url())),
      Sender(User::Get(record.sender())),
      Rewards(GameItem::Read(record.rewards())),
      IsRedeemed(record.redeemed()) {
  // The record gives the time left, which is turned into a point in time here. Without an
  // expiration ExpiresAt stays empty.
  if (record.has_expiration()) ExpiresAt = ToDateTimeRelative(record.expires_in());
}

}  // namespace Inbox

// The sides keep the record's order, so either may be the local user. SideOf and LocalSide tell
// them apart by the partner's id.
Trade::Trade(const fbs::inbox::Trade& record)
    : TraderOne{GetString(record.trader_one_id()), GameItem::Read(record.trader_one_offers()),
                record.trader_one_state()},
      TraderTwo{GetString(record.trader_two_id()), GameItem::Read(record.trader_two_offers()),
                record.trader_two_state()} {}

}  // namespace Vaziza
