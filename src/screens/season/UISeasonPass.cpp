/*
 * Lays the current season's tiers out as a scrolling list, with one claim button for all rewards
 * and a pinned copy of the last tier. Show() turns the season into _rows, and the list, the pinned
 * cell and the button's count are all filled from that vector. Presses end in a claim, an item
 * popup or a reward popup. A claim doesn't touch _rows itself: the page changes when SeasonUpdated
 * leads back to Show().
 */
#include "screens/season/UISeasonPass.h"

#include "commands/PopupCommands.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/season.h"
#include "screens/season/CurrentSeason.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionProvider.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISeasonPass, UIView)

using ClaimingState = SeasonTierDisplayItem::TierClaimingState;

// ShowChase() and ScrollToCurrentTier() reckon with RowHeight too, so a new height in the style
// sheet must be repeated here.
constexpr float RowHeight = 100, LastRowHeight = 316;  // as in the style sheet

class UISeasonPass::TiersProvider final : public UICollectionProvider {
 public:
  explicit TiersProvider(UISeasonPass& page) : _page(page) {}

 private:
  void Bind() override { AddCells(int(_page._rows.size())); }
  bool IsLast(int index) const { return _page._rows[index].IsLast(); }
  // Type 1 is the closing cell, 0 an ordinary tier.
  int TypeForIndex(int index) override { return IsLast(index); }
  float EstimatedSizeForIndex(int index) override { return IsLast(index) ? LastRowHeight : RowHeight; }
  Ref<UIView> CellForIndex(int index) override {
    if (IsLast(index)) return UIView::Instantiate<UISeasonTierLastCell>();
    return UIView::Instantiate<UISeasonPassTierCell>();
  }
  void BindCell(UIView& cell, int index) override {
    // Captures the page rather than the provider, since Show() may replace the provider.
    const auto press = [page = &_page](const SeasonTierDisplayItem& item, bool isPremium) { page->Press(item, isPremium); };
    if (auto* last = dynamic_cast<UISeasonTierLastCell*>(&cell)) last->BindTier(_page._rows[index], press);
    else dynamic_cast<UISeasonPassTierCell&>(cell).BindTier(_page._rows[index], press);
  }

  UISeasonPass& _page;
};

void UISeasonPass::Bind() {
  _chaseCell->SetDetached(true);
  _chaseCell->SetDisplay(false);
  _claimAllButton->SetDisplay(false);
  BindPress(*_claimAllButton, [this] {
    RunAsync([](Ref<AsyncContext>) { return Module::Get<SeasonPassManager>().ClaimAllTiersAsync(); }, {.modal = false});
  });
  _tiers->Collection()->ScrollView()->RegisterValueChangedCallback([this](auto&) { ShowChase(); }).Keep();
}

void UISeasonPass::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _tiers->Collection()->ScrollView()}));
  ListenWhileDisplayed<Signals::SeasonUpdated>([this](auto& update) {
    Show(update.ForceUpdate);
    if (update.ForceUpdate) ScrollToCurrentTier();
  });
  // Read before Show() fills _rows. Only the first display that finds no rows jumps to the current
  // tier, later ones keep the place one had scrolled to.
  const bool isFirst = _rows.empty();
  Show(false);
  if (isFirst) ScrollToCurrentTier();
}

void UISeasonPass::Show(bool isAnew) {
  const auto season = CurrentSeason();
  if (!season) return;  // the telephone says so
  _sectionBackground->Load(season->PremiumbgUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  auto rows = SeasonTrack(*season);
  // Rows are compared by index further down, which makes sense only within one season and with an
  // equal number of rows. Otherwise the list gets a new provider.
  const bool isSame = !isAnew && _provider && season->Id == _seasonId && rows.size() == _rows.size();
  // The new rows must be in place before the provider is made or updated, because it reads _rows
  // through the page. The old ones are kept to find what changed.
  const auto before = std::exchange(_rows, std::move(rows));
  _seasonId = season->Id;
  if (!isSame) {
    _provider = std::make_shared<TiersProvider>(*this);
    _tiers->SetProvider(_provider);
  } else {
    _provider->PerformUpdates([&] {
      for (size_t i = 0; i < _rows.size(); ++i) {
        if (_rows[i].IsLast() || !(_rows[i] == before[i])) _provider->UpdateCell(int(i));
      }
    });
  }
  // With 31 rows the pinned tier is index 29, just before the closing row. With fewer than two
  // rows the unsigned subtraction would wrap around.
  if (_rows.size() > 1) {
    _chaseCell->BindTier(_rows[_rows.size() - 2], [this](auto& item, bool isPremium) { Press(item, isPremium); });
  }
  ShowChase();

  int claimable = 0;
  // A row counts twice if both its basic and its premium reward can be claimed.
  for (auto& row : _rows) {
    claimable += row.BasicClaimingState() == ClaimingState::Claimable;
    claimable += row.PremiumClaimingState() == ClaimingState::Claimable;
  }
  _claimAllButton->SetDisplay(claimable > 0);
  _claimAllLabel->SetText(Strings::claim_all_rewards, claimable);
}

void UISeasonPass::ShowChase() {
  const auto& scroll = *_tiers->Collection()->ScrollView();
  // 31 rows give an end of 3000. In a viewport of 800 the pinned cell hides from a scroll value of
  // 2100 on, when the lower edge reaches 2900, the top of the real last tier.
  const float end = float(_rows.size() - 1) * RowHeight;
  const float height = scroll.ViewportSize();
  _chaseCell->SetDisplay(_rows.size() > 1 && height > 3 * RowHeight && scroll.Value() + height + RowHeight < end);
}

void UISeasonPass::ScrollToCurrentTier() {
  const auto season = CurrentSeason();
  const int number = season ? season->CurrentTier().Number : 0;
  // Tier 12 has index 11. Zero, which also stands for no season, leaves the list where it is.
  if (number > 0) _tiers->ScrollTo(number - 1, RowHeight);  // with the one before it
}

void UISeasonPass::Press(const SeasonTierDisplayItem& item, bool isPremium) {
  const auto state = isPremium ? item.PremiumClaimingState() : item.BasicClaimingState();
  // A row without a tier stands for the final reward and goes to Claim() whatever its state, so
  // item.Tier is set in all that follows.
  if (!item.Tier || state == ClaimingState::Claimable) return Claim(item);
  const auto season = CurrentSeason();
  const auto& rewards = isPremium ? item.Tier->PremiumRewards : item.Tier->BasicRewards;
  if (!season || rewards.empty()) return;
  if (!season->TierPurchaseCost) return ShowItemInfo({.Item = rewards.front()});
  ScheduleCommand(OpenPopup{.View = UISeasonTierRewardInfo::Instantiate(item, rewards.front(), isPremium),
                            .Config = PopupConfig::ActionSheet()});
}

void UISeasonPass::Claim(const SeasonTierDisplayItem& item) {
  auto* phone = ISeasonPhone::Around(*this);
  // No tier means the final reward. The task holds the tier and the input block, but not the page.
  Async::Run([tier = item.Tier, block = std::make_shared<Connection>(phone ? phone->Disable() : Connection())]() -> Task<> {
    auto* seasons = SeasonPassManager::Instance();
    co_await (tier ? seasons->ClaimSeasonTierAsync(tier) : seasons->ClaimFinalRewardAsync());
  });
}

}  // namespace Vaziza::UI
