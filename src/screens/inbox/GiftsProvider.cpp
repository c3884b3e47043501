/*
 * Loads gifts page by page from two server lists, the unopened ones first, and draws each in a
 * cell. BindGift stores the gift and redraws the whole cell from it; the Show methods and press
 * handlers then read the stored gift. A claim leaves the cell through OnClaim, either straight
 * from the button or, for a wrapped gift, by way of a menu. ShowExpiration schedules its own next
 * run while a deadline lies ahead.
 */
#include "screens/inbox/GiftsProvider.h"

#include "commands/People.h"
#include "core/RichText.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/inbox.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Inbox::Gift;

VIEW_CLASS(UIGiftCell, UIRecyclableCell)
VIEW_CLASS(UIGiftSkeletonCell, UIView)

// The cursor says in which of the two lists the next page lies.
Task<GiftsProvider::Result> GiftsProvider::FetchPageAsync(PageRequest page) {
  // A cursor with this prefix belongs to the opened list: "opened 42" asks that list with "42",
  // and "opened " alone asks it from its start. A cursor without the prefix goes to the unopened
  // list as it is.
  constexpr std::string_view opened = "opened ";
  auto& gifts = Module::Get<Inbox::IGifts>();
  bool isOpened = page.Cursor.starts_with(opened);
  auto found = co_await gifts.GetGiftsAsync(isOpened ? page.Cursor.substr(opened.size()) : page.Cursor, !isOpened);
  // With nothing unopened to show, the opened list is asked within the same call, so the change of
  // lists doesn't produce an empty page.
  if (!isOpened && found.Gifts.empty()) {
    found = co_await gifts.GetGiftsAsync("", false);
    isOpened = true;
  }
  // An empty page counts as the end, since it has no last gift to take the next cursor from.
  const bool isEnd = found.IsEnd || found.Gifts.empty();
  std::string next = isEnd ? "" : found.Gifts.back()->Id;
  // If the unopened list ends, the next cursor is just "opened ", the start of the other list.
  // Within the opened list, a page that ends with gift 42 gives "opened 42".
  if (isOpened || isEnd) next.insert(0, opened);
  // The end of the unopened list is not the end of everything; only the end of the opened one is.
  co_return PrefetchResult(std::move(found.Gifts), !isOpened || !isEnd, std::move(next));
}

bool GiftsProvider::HasUnopenedGifts() const {
  // Looks only at the gifts loaded so far, and is false while there are none.
  return std::ranges::any_of(Items(), [](auto& gift) { return !gift->IsRedeemed; });
}

Ref<UIView> GiftsProvider::AsyncCellForIndex(int) {
  auto cell = UIView::Instantiate<UIGiftCell>();
  cell->OnClaim = _onClaim;
  return cell;
}
void GiftsProvider::Bind(UIView& cell, int index) { static_cast<UIGiftCell&>(cell).BindGift(Items()[index]); }
Ref<UIView> GiftsProvider::SkeletonCell() { return UIView::Instantiate<UIGiftSkeletonCell>(); }
Ref<UIView> GiftsProvider::EmptyCell() { return UIEmptyState::Instantiate(Strings::empty_gifts_screen); }

// --- One of them

void UIGiftCell::Bind() {
  BindPress(*_claimButton, [this] { if (OnClaim) OnClaim(*_gift); });
  BindPress(*_titleLabel, [this] {
    if (_gift->Sender) ScheduleCommand(RouteToUserProfile{.User = _gift->Sender});
  });
}

void UIGiftCell::BindGift(const Ref<const Gift>& gift) {
  _gift = gift;
  // With no rewards this is the end of the list, which must not be dereferenced, hence the check
  // below.
  const auto rarest = std::ranges::max_element(gift->Rewards, {}, [](auto& item) { return int(item->Rarity); });
  SetRarityClass(*this, rarest == gift->Rewards.end() ? ItemRarity::None : (*rarest)->Rarity);
  _boxImage->Load(gift->IsRedeemed ? gift->IconOpenedUrl : gift->IconUrl);
  _claimButton->SetDisplay(!gift->IsRedeemed);
  _claimedLabel->SetDisplay(gift->IsRedeemed);
  ShowTitle();
  ShowItems();
  ShowExpiration();
}

void UIGiftCell::ShowTitle() {
  // Tags are removed before the title is made bold, so the only markup left is what is added here.
  const auto title = Boldened(RichTextUtils::RemoveAllTags(_gift->Title));
  if (_gift->Sender) {
    _titleLabel->SetEmojiPrelocalizedText(
        Strings::gift_from_user.Format(title, Boldened(_gift->Sender->ShownName())));
  } else if (_gift->Subtitle.empty()) {
    _titleLabel->SetEmojiPrelocalizedText(title);
  } else {
    _titleLabel->SetEmojiPrelocalizedText(fmt::format("{} ({})", title, RichTextUtils::RemoveAllTags(_gift->Subtitle)));
  }
}

void UIGiftCell::ShowItems() {
  ClearAndDisposeChildren(*_items);
  // A wrapped gift returns before its rewards are listed, so the cell doesn't give away what is
  // inside.
  if (!_gift->IsRedeemed && _gift->IsGiftable()) {
    auto parcel = Engine::Make<UIImage>();
    parcel->AddToClassList("gift-cell__parcel");
    parcel->Load(_gift->WrappingPaperUrl);
    BindPress(*parcel, [this] { AskToClaim(); });
    return _items->Add(std::move(parcel));
  }
  for (auto& item : _gift->Rewards) {
    auto card = UIView::Instantiate<UITinyItemCard>();
    card->BindItem(*item, UITinyItemCardOptions::Quantity | UITinyItemCardOptions::NoRarityStars);
    BindPress(*card, [item] { ShowItemInfo({.Item = item}); });
    _items->Add(std::move(card));
  }
}

void UIGiftCell::ShowExpiration() {
  using namespace std::chrono;
  const bool expires = _gift->ExpiresAt && !_gift->IsRedeemed;
  // The cast cuts towards zero: half a second past the deadline still gives 0, which is not yet
  // expired, and a full second past gives -1, which is.
  const auto left = expires ? duration_cast<seconds>(*_gift->ExpiresAt - Clock::Current().UtcNow()) : seconds(0);
  const bool isExpired = expires && left < seconds(0);
  _expiredLabel->SetDisplay(expires);
  _claimButton->SetEnabled(!isExpired);
  _claimButtonLabel->SetText(isExpired ? Strings::expired : Strings::claim);
  EnableInClassList("gift-cell--expired", isExpired);
  EnableInClassList("gift-cell--soon", expires && !isExpired && left < days(1));
  // Under a day the pause is short, as the time left is shown. Otherwise the turn to "soon" can
  // come up to a pause late: 86,430 seconds left become 86,370 at the next run.
  const float pause = left < days(1) ? 1 : 60;  // what is looked at runs out, too
  // Set before the return below, so that a cell bound anew to a gift without a deadline, or to a
  // redeemed one, doesn't keep the former gift's timer.
  _ticking = expires && !isExpired ? Schedule([this] { ShowExpiration(); }, {.delay = pause}) : Connection();
  if (!expires) return;
  const auto date = LocalizedValue::DayAndMonth(*_gift->ExpiresAt);
  // Exactly 24 hours left already reads as tomorrow, and so do exactly 48; one second more shows
  // the date.
  if (isExpired) _expiredLabel->SetText(Strings::expired_on, date);
  else if (left < days(1)) _expiredLabel->SetText(Strings::expires_in, LocalizedValue::TimeLeft(int32_t(left.count())));
  else if (left <= days(2)) _expiredLabel->SetText(Strings::expires_tomorrow);
  else _expiredLabel->SetText(Strings::expires_on, date);
}

void UIGiftCell::AskToClaim() {
  // The callback holds its own copies of the handler and the gift, so the menu claims the gift it
  // was opened for even if the cell is bound to another meanwhile.
  UIGenericMenu::Open({.Title = Strings::whats_inside_claim_the_gift,
                       .Icon = UIGenericMenu::IconType::Url,
                       .IconUrl = _gift->WrappingPaperUrl,
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::claim_gift,
                                    .Callback = [claim = OnClaim, gift = _gift] { if (claim) claim(*gift); }},
                                   {.Type = UIGenericMenu::ButtonType::PrimaryTextNoOutline, .Text = Strings::later}}});
}

void UIGiftCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  OnClaim = nullptr;
}

}  // namespace Vaziza::UI
