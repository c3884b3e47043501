/*
 * Shows the outfits of one campaign, with a bar and the levels of each. The page gets its campaign
 * id at creation and starts to load when it is displayed without cells. One answer from the
 * manager fills both the cells and the count in the title. The failure cell is put in place by
 * Bind, and its callback runs Load again.
 */
#include "screens/missions/UIMissionsOutfits.h"

#include "events/missions/MissionsManager.h"
#include "l10n/strings/screens/missions.h"
#include "screens/missions/MissionsRewards.h"
#include "screens/season/Percent.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMissionsOutfitCell, UIView)
VIEW_CLASS(UIMissionsOutfits, UINavigationView)

Ref<UIMissionsOutfitCell> UIMissionsOutfitCell::Instantiate(const CampaignRewards& track) {
  auto cell = UIView::Instantiate<UIMissionsOutfitCell>();
  // Levels are held from the front: with 2 of 5 replaced the text reads "2/5", and the levels at
  // index 0 and 1 are passed as collected.
  const int held = track.RewardsReplaced, count = static_cast<int>(track.Rewards.size());
  cell->_image->Load(track.ImageUrl);
  cell->_name->SetPrelocalizedText(track.Name);
  cell->_completedIndicator->SetDisplay(track.IsCompleted());
  cell->_progressBar->Parent()->Parent()->SetDisplay(!track.IsCompleted());
  cell->_progressBar->Style().SetWidth(Engine::Length::Percent(Percent(held, count)));
  cell->_progress->SetPrelocalizedText(fmt::format("{}/{}", held, count));
  for (int i = 0; i < count; ++i) cell->_itemsContainer->Add(UIMissionsLevel::Instantiate(track.Rewards[i], i < held));
  return cell;
}

Ref<UIMissionsOutfits> UIMissionsOutfits::Instantiate(std::string campaignId) {
  auto page = UIView::Instantiate<UIMissionsOutfits>();
  page->_campaignId = std::move(campaignId);
  return page;
}

void UIMissionsOutfits::Bind() {
  NavigationItem().SetTitle(Strings::outfits);
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  _failed->SetDisplay(false);
}

void UIMissionsOutfits::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (_cells->ChildCount() == 0 && !_campaignId.empty()) Load();
}

void UIMissionsOutfits::Load() {
  _failed->SetDisplay(false);
  _loading.Run(UIFailedCell::Explaining(*_failed, [this, id = _campaignId](Newest::Turn turn) -> Task<> {
    // What counts is whether cells are there, so an answer without tracks shows the failure cell
    // too. The old cells are cleared after the wait, so a request that throws leaves them alone.
    const auto end = turn.AtEnd([this] { _failed->SetDisplay(_cells->ChildCount() == 0); });
    const auto tracks = co_await Async::Wait(Module::Get<MissionsManager>().GetCampaignInfoAsync(id));
    ClearAndDisposeChildren(*_cells);
    const auto completed = std::ranges::count_if(tracks, [](auto& track) { return track->IsCompleted(); });
    NavigationItem().SetTitle(Strings::outfits_progress.Format(completed, tracks.size()));
    for (auto& track : tracks) _cells->Add(UIMissionsOutfitCell::Instantiate(*track));
  }));
}

}  // namespace Vaziza::UI
