/*
 * Lists the spins of one machine, fetched page by page. Instantiate hands the grab's id to a
 * SpinsProvider, which fetches the records, makes the cells and binds each with its own record and
 * the one before it. The cell compares the two to decide whether a day heading is due.
 */
#include "screens/gacha/grab/UIUserGrabHistory.h"

#include "commands/People.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/CustomaryDate.h"
#include "l10n/strings/screens/gacha/grab.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIUserGrabHistoryItemCell, UIRecyclableCell)
VIEW_CLASS(UIUserGrabHistory, UINavigationView)

namespace {

// The text doubles as the key by which Show groups spins, so the format needs the year: without
// it, May 3 of two different years would count as one day.
std::string DayOf(const UserGrabSpinRecord& record) {
  return Localization::CustomaryDate(record.SpunAt, "MMMM d, yyyy");
}

class SpinsProvider final : public UICollectionAsyncProvider<Ref<const UserGrabSpinRecord>> {
 public:
  explicit SpinsProvider(std::string grabId) : _grabId(std::move(grabId)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    // The id of the last record already fetched tells the manager where to go on; the first page
    // has no such record.
    co_return PrefetchResult(co_await Module::Get<IUserGrabManager>().GetUserGrabSpinHistoryAsync(
        _grabId, page.Last ? page.Last->SpinId : ""));
  }
  std::string IdOf(const Ref<const UserGrabSpinRecord>& record) const override { return record->SpinId; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIUserGrabHistoryItemCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    // The cast holds because AsyncCellForIndex makes no other kind of cell. The first record has
    // none before it and gets null, which makes its day show.
    static_cast<UIUserGrabHistoryItemCell&>(cell).Show(Items()[size_t(index)],
                                                       index > 0 ? Items()[size_t(index) - 1].get() : nullptr);
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::grab_not_used); }

  const std::string _grabId;
};

}  // namespace

void UIUserGrabHistoryItemCell::Show(const Ref<const UserGrabSpinRecord>& record, const UserGrabSpinRecord* before) {
  const auto day = DayOf(*record);
  _day->SetDisplay(!before || DayOf(*before) != day);
  _dateLabel->SetPrelocalizedText(day);
  if (record->User) _user->Load(record->User);
  _user->SetUserClickListener([](auto& user) { ScheduleCommand(RouteToUserProfile{.User = user}); });
  const bool hasWon = !record->ItemsWon.empty();
  // Set both ways, since a recycled cell may have been left hidden by a spin that won nothing.
  _won->SetDisplay(hasWon);
  _userWonLabel->SetDisplay(hasWon);
  _spinCostAndTime->SetDisplay(hasWon);
  // What follows needs an item: front() on an empty list is undefined.
  if (!hasWon) return;
  const auto& item = record->ItemsWon.front();
  SetRarityClass(*this, item->Rarity);
  LoadItemImage(*_itemWon, *item);
  BindPress(*_won, [item] { ShowItemInfo({.Item = item}); });
  _userWonLabel->SetEmojiPrelocalizedText(
      Strings::user_won_item.Format(record->User ? record->User->ShownName() : "", item->RichTextDisplayName()),
      {.isTrusted = true});
  // A cost without a known currency falls back to the bare amount.
  const auto cost = FindCurrency(record->Cost);
  _spinCostAndTime->SetText(Strings::user_grab_spin_cost_and_time,
                            cost ? cost->DisplayName(true) : fmt::to_string(record->Cost.Amount),
                            Localization::CustomaryDate(record->SpunAt, "h:mm a"));
}

Ref<UIUserGrabHistory> UIUserGrabHistory::Instantiate(const std::string& grabId) {
  auto page = UIView::Instantiate<UIUserGrabHistory>();
  LogInstantiation(*page, {grabId});
  page->_itemCells->SetProvider(std::make_shared<SpinsProvider>(grabId));
  return page;
}

void UIUserGrabHistory::Bind() { NavigationItem().SetTitle(Strings::grab_history); }

}  // namespace Vaziza::UI
