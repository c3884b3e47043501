/*
 * Lets the user choose one outfit from an offer in three steps: reveal, select, confirm. Go
 * decides what is visible in a step, and Choose keeps the chosen track and redraws levels,
 * pictures and figures to match. Go drops the choice in every step but the last, so confirming
 * relies on a choice made while selecting. Activate then starts the campaign and leads to the
 * running mission.
 */
#include "screens/missions/UIMissionsSelect.h"

#include "commands/Events.h"
#include "commands/PopupCommands.h"
#include "events/missions/MissionsManager.h"
#include "l10n/strings/screens/missions.h"
#include "net/NetworkExceptions.h"
#include "screens/missions/MissionsRewards.h"
#include "screens/missions/Settings.h"
#include "screens/missions/UIMissionsOutfits.h"
#include "social/INewUserJourneyManager.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMissionsTrackCell, UIView)
VIEW_CLASS(UIMissionsSelect, UINavigationView)

// --- An outfit

Ref<UIMissionsTrackCell> UIMissionsTrackCell::Instantiate(Ref<const CampaignRewards> track) {
  auto cell = UIView::Instantiate<UIMissionsTrackCell>();
  // Must be set before the cell is displayed, as OnDisplayBegin loads no figure without a track.
  cell->_track = std::move(track);
  cell->EnableInClassList("missions-track--completed", cell->_track->IsCompleted());
  return cell;
}

// Until the outfit is known the user stands there as now.
void UIMissionsTrackCell::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_track || !User::Local()) return;
  _figure->Load(User::Local());
  _dressing.Run([this](Newest::Turn turn) -> Task<> {
    const auto dressed = co_await Async::Wait(UserInOutfit(_track));
    // A superseded turn or an empty result leaves the user as they stand.
    if (turn.IsNewest() && dressed) _figure->Load(dressed);
  });
}

// --- All that there are

Ref<UIMissionsSelect> UIMissionsSelect::Instantiate(Ref<const CampaignSelection> offer, bool isClosingDisabled) {
  auto view = UIView::Instantiate<UIMissionsSelect>();
  view->_offer = std::move(offer);
  view->_closeButton->SetDisplay(!isClosingDisabled);
  // Each track adds one cell and one picture in the same pass. Choose relies on this: the cell and
  // the picture at one index belong together.
  for (auto& track : view->_offer->Tracks) {
    auto cell = UIMissionsTrackCell::Instantiate(track);
    // A plain pointer, because the view holds the cell: a Ref in the cell's handler would keep the
    // view alive through itself.
    BindPress(*cell, [view = view.get(), track] { view->Choose(track); });
    view->_tracks->Add(cell);
    auto picture = Engine::Make<UIImage>();
    picture->Load(track->ImageUrl, {.resizeMode = ImageResizeMode::ScaleToFit});
    view->_pictures->Add(picture);
  }
  const bool isRevealed = Settings::LastRevealedCampaignId.Get() == view->_offer->CampaignId;
  // Comes after the tracks are in place, since Go reads the offer and Choose walks through the
  // cells.
  view->Go(isRevealed ? Step::Select : Step::Reveal);
  return view;
}

void UIMissionsSelect::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_outfitsButton, [this] {
    if (_offer) ScheduleCommand(OpenFullscreen{.View = UIMissionsOutfits::Instantiate(_offer->CampaignId)});
  });
  BindPress(*_revealButton, [this] {
    // Remembered at the press, so whoever leaves now and returns to the same offer begins at the
    // selection.
    Settings::LastRevealedCampaignId.Set(_offer->CampaignId);
    Go(Step::Select);
  });
  BindPress(*_selectButton, [this] { Go(Step::Confirm); });
  BindPress(*_backButton, [this] { Go(Step::Select); });
  BindPress(*_confirmButton, [this] { Activate(); });
}

void UIMissionsSelect::Go(Step step) {
  const bool isSelecting = step == Step::Select, isConfirming = step == Step::Confirm;
  EnableInClassList("missions--hidden", step == Step::Reveal);
  EnableInClassList("missions-select-confirmation", isConfirming);
  // Going back from the confirmation drops the choice, which also hides the select button. When
  // confirming it is kept, as its name is read below.
  if (!isConfirming) Choose(nullptr);
  _tracks->SetEnabled(isSelecting);
  _revealButton->SetDisplay(step == Step::Reveal);
  _backButton->SetDisplay(isConfirming);
  _confirmButton->SetDisplay(isConfirming);
  // Choose has shown this button and isn't called in this step, so it is hidden here.
  if (isConfirming) _selectButton->SetDisplay(false);
  const auto days = Strings::num_days.FormatPlural(_offer->CycleInDays);
  if (step == Step::Reveal) _description->SetText(Strings::reveal_three_outfits);
  if (isSelecting) _description->SetText(Strings::select_reward_you_want_to_work_towards, days);
  if (isConfirming) _description->SetText(Strings::selection_cannot_be_changed, days, Boldened(_chosen->Name));
}

void UIMissionsSelect::Choose(Ref<const CampaignRewards> track) {
  _chosen = std::move(track);
  _selectButton->SetDisplay(_chosen != nullptr);
  ClearAndDisposeChildren(*_levels);
  // The test for a choice comes first, so null clears the levels and adds none. The comparison
  // takes the signs into account; with 2 replaced, the levels at 0 and 1 are collected.
  for (size_t i = 0; _chosen && i < _chosen->Rewards.size(); ++i) {
    _levels->Add(UIMissionsLevel::Instantiate(_chosen->Rewards[i], std::cmp_less(i, _chosen->RewardsReplaced)));
  }
  for (int i = 0; i < _tracks->ChildCount(); ++i) {
    // The cast to a reference throws if anything but track cells is put among the tracks.
    auto& cell = dynamic_cast<UIMissionsTrackCell&>(*_tracks->ElementAt(i));
    const bool isChosen = _chosen && cell.Track() == _chosen;
    _pictures->ElementAt(i)->EnableInClassList("missions-picture--chosen", isChosen);
    cell.EnableInClassList("stand--lit", isChosen);
    cell.EnableInClassList("missions-track--chosen", isChosen);
  }
}

void UIMissionsSelect::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UINavigationView::OnGeometryChanged(event);
  // A height of 739 counts as low, 740 doesn't.
  EnableInClassList("missions--low", Layout().height < 740);
}

// It is begun, whether somebody still looks or not.
void UIMissionsSelect::Activate() {
  // A second tap must not begin the campaign twice.
  if (IsRunningAsync()) return;
  // The offer and the track are copied into the task, so a choice changed or dropped during the
  // wait doesn't affect it.
  RunAsync([this, offer = _offer, track = _chosen](Ref<AsyncContext>) -> Task<> {
    const auto campaign = co_await Module::Get<MissionsManager>().ActivateCampaignAsync(offer->CampaignId, track->Id);
    // An empty answer is turned into an error, so that the steps below, up to the route to the
    // mission, don't happen.
    if (!campaign) throw Error(Strings::unknown_error);
    if (auto* journey = Module::TryGet<INewUserJourneyManager>()) journey->UpdateDailyQuestsOutfitChosen();
    Settings::LastRevealedCampaignId.Set("");
    _confirmButton->SetEnabled(false);
    // Just the closing depends on the page; the route goes out even if it has been left meanwhile.
    if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
    ScheduleCommand(RouteToActiveMission{campaign->UserCampaignId});
  });
}

}  // namespace Vaziza::UI
