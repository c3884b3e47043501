/*
 * Shows the story and daily requests of a season, claims what they bring and sends the user to
 * where open ones are done. Lists arrive through Load or with a SeasonRequestsUpdated signal, and
 * both ways end in Take, which keeps the list, builds the cells anew with Show and uncovers the
 * page with Reveal when it was the first. Cells aren't changed in place: they are made for one
 * state of a quest and disposed of when the next list is shown. The season itself isn't kept, only
 * its id, so CurrentSeason is asked again wherever it is needed, and may then have none.
 */
#include "screens/season/UISeasonRequests.h"

#include "commands/DeepLink.h"
#include "commands/Places.h"
#include "commands/Toasts.h"
#include "core/Dates.h"
#include "core/tween/TweenStyle.h"
#include "device/audio/PlaySound.h"
#include "items/GameItem.h"
#include "items/WhenInventoryIsLoaded.h"
#include "l10n/strings/screens/season.h"
#include "net/Envelope.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/RoomInfo.h"
#include "screens/season/CurrentSeason.h"
#include "screens/season/Percent.h"
#include "screens/season/PhoneIntroduction.h"
#include "screens/season/UIStoryPointsAnimation.h"
#include "social/UnseenIndicators.h"
#include "ui/QuickPresses.h"
#include "ui/UIAnimation.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/ItemImages.h"
#include "ui/images/RadialProgress.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UISeasonQuestsSectionHeader, UIView)
VIEW_CLASS(UISeasonQuestCell, UIView)
VIEW_CLASS(UISeasonRepeatableQuest, UIView)
VIEW_CLASS(UISeasonQuestsSkeletons, UIView)
VIEW_CLASS(UISeasonRequests, UIView)

using Engine::Length;

// --- A group

namespace {

// Compares the world a quest's link leads to with the room the user is in. Whatever is missing on
// the way (a link, a command of the right kind, the rooms module, a room, its info) makes it
// false, so that NextQuest still offers the quest.
bool IsInWorldOf(const SeasonQuest& quest) {
  const auto link = DeepLinkParser::Parse(quest.Deeplink);
  if (!link) return false;
  const auto command = DeepLinkProcessor::ParseCommand(*link);
  const auto* world = command.As<RouteToWorldProfile>();
  const auto* rooms = world ? Module::TryGet<ICurrentRoom>() : nullptr;
  const auto* here = rooms && rooms->Room() ? rooms->Room()->Info().get() : nullptr;
  return here && here->Address.Value == world->WorldId;
}

// A tap goes where it is done.
bool Leads(const SeasonQuest& quest) { return !quest.IsCollected && DeepLinkParser::Parse(quest.Deeplink); }

// The list is built anew when the claim is answered: the cell has gone by then.
void Claim(UIView& cell, Ref<const SeasonQuest> quest, SeasonQuestType type, std::function<void()> celebrate) {
  // The block is handed on to the closure below, so it outlasts this call and keeps further taps
  // out while the claim is on its way. It is shared because copies of the closure must hold the
  // same connection.
  auto block = std::make_shared<Connection>(UIView::BlockInput(false, std::static_pointer_cast<UIView>(cell.Share())));
  Async::Run([=, block = std::move(block)]() -> Task<> {
    // If this throws, neither the sound nor the stars follow. From here on the cell isn't touched;
    // quest, type and celebrate are copies.
    co_await Module::Get<SeasonPassManager>().ClaimSeasonQuestAsync(quest, type);
    if (quest->Rewards.empty()) PlaySound("season/Done");  // notices of rewards have their own
    celebrate();
  });
}

// Whoever taps twice on one that they claim doesn't mean the next, which stands there then.
std::function<void()> GoWhereItIsDone(Ref<const SeasonQuest> quest) {
  return OnceSeen([quest = std::move(quest)] { SeasonPassManager::Instance()->OpenQuestDeeplink(*quest); });
}

}  // namespace

void UISeasonQuestsSectionHeader::Bind() {
  // The quest is looked up at the tap, not taken from SetUp: the user may have entered its world
  // since then.
  BindPress(*_nextQuestButton, [this] {
    if (const auto quest = NextQuest()) Module::Get<SeasonPassManager>().OpenQuestDeeplink(*quest);
  });
  // The rest of the header tells how long it takes until new ones come. Before SetUp there is no
  // group, which counts as no time left.
  BindPress(*this, [this] {
    const int left = _group ? SecondsUntil(_group->ResetsAt) : 0;
    if (left == 0) return;
    const auto text = _type == SeasonQuestType::Story ? Strings::new_story_request_available_in
                                                      : Strings::new_daily_requests_available_in;
    ScheduleCommand(ShowIconTextToast{text.Format(LocalizedValue::TimeLeft(left)), "icon-clock"});
  }, {.effect = PressEffect::NONE});
}

// Takes the first quest with progress still to make: one at 3/3 is passed over, even if unclaimed,
// and one at 1/3 is taken. Only that first one counts. If the user is already in its world the
// answer is none, though a later quest might lead elsewhere.
Ref<const SeasonQuest> UISeasonQuestsSectionHeader::NextQuest() const {
  if (!_group || !_canLead) return nullptr;
  const auto open = std::ranges::find_if(_group->Quests, [](auto& quest) { return quest->ProgressAt < quest->ProgressMax; });
  return open == _group->Quests.end() || IsInWorldOf(**open) ? nullptr : *open;
}

void UISeasonQuestsSectionHeader::SetUp(Ref<const SeasonQuestGroup> group, SeasonQuestType type, bool canLead,
                                        std::function<void()> onReset) {
  _group = std::move(group);
  _type = type;
  _canLead = canLead;
  const bool isStory = type == SeasonQuestType::Story;
  // These classes are added and not taken away again, so a header has to keep the type it was
  // first given. Show does so: one header for story, one for daily.
  _title->AddToClassList(isStory ? "season-requests-section-title--0" : "season-requests-section-title--1");
  _title->SetEmojiPrelocalizedText(_group->Name);
  _icon->AddToClassList(isStory ? "icon-sp-book" : "icon-sp-calendar");
  // NextQuest reads _group and _canLead, so both must be set before. The button and the time left
  // share a place, and the button wins.
  const bool leads = NextQuest() != nullptr;
  _nextQuestButton->SetDisplay(leads);
  const bool isResetDue = SecondsUntil(_group->ResetsAt) > 0;  // some stay as they are
  _timeleftContainer->SetDisplay(!leads && isResetDue);
  // onReset is handed over only if the reset is still ahead. It calls Load, which comes back here
  // through Take and Show, so a time that has already passed must not set off one load after
  // another.
  _timeLeft.Start(*_timeleftLabel, {.End = _group->ResetsAt, .OnEnd = isResetDue ? std::move(onReset) : nullptr});
}

// --- One that is done once

Ref<UISeasonQuestCell> UISeasonQuestCell::Instantiate(const SeasonQuestDisplayItem& item, const Season& season) {
  auto cell = UIView::Instantiate<UISeasonQuestCell>();
  const auto& quest = *item.Quest;
  // Somebody has to explain the first one.
  const bool isClaimable = quest.IsClaimable() && (item.QuestType == SeasonQuestType::Story || season.IsUserOnboarded());
  cell->EnableInClassList("season-quest-cell--claimable", isClaimable);
  cell->EnableInClassList("season-quest-cell--collected", quest.IsCollected);
  // Only marks the cell as leading somewhere when the tap isn't needed for claiming.
  cell->EnableInClassList("season-quest-cell--leads", !isClaimable && Leads(quest));
  cell->_titleLabel->SetEmojiPrelocalizedText(quest.Text);
  cell->_progressFill->Style().SetWidth(Length::Percent(Percent(quest.ProgressAt, quest.ProgressMax)));
  cell->_progressFill->Style().SetBackgroundColor(season.Color);
  if (quest.IsCollected) cell->_progressLabel->SetText(Strings::completed_quest);
  else cell->_progressLabel->SetPrelocalizedText(fmt::format("{}/{}", quest.ProgressAt, quest.ProgressMax));
  cell->_storyPointIcon->Load(season.StoryPointIconUrl);
  cell->_xpLabel->SetText(Strings::x_amount, quest.XpReward);
  // Only the first reward has a picture here, however many the quest brings.
  cell->_rewardItemContainer->SetDisplay(!quest.Rewards.empty());
  if (!quest.Rewards.empty()) {
    LoadItemImage(*cell->_rewardImage, *quest.Rewards.front());
    cell->_rewardAmountLabel->SetText(Strings::x_amount, quest.Rewards.front()->Amount);
  }
  cell->_claimButton->SetDisplay(isClaimable);
  cell->_rewardContainer->SetDisplay(!isClaimable);
  // The handler is bound to the cell itself, so it holds a bare pointer: a Ref would let the cell
  // keep itself alive. PrepareStoryPoints runs at the tap, while the button still has its place on
  // the screen; the function it returns runs after the answer, when the cell may be gone.
  const auto claim = [cell = cell.get(), item, iconUrl = season.StoryPointIconUrl] {
    Claim(*cell, item.Quest, item.QuestType, PrepareStoryPoints(*cell->_claimButton, iconUrl));
  };
  BindPress(*cell, isClaimable ? claim : GoWhereItIsDone(item.Quest));
  return cell;
}

// --- One for ever

Ref<UISeasonRepeatableQuest> UISeasonRepeatableQuest::Instantiate(Ref<const SeasonQuest> quest, const Season& season) {
  auto view = UIView::Instantiate<UISeasonRepeatableQuest>();
  // Kept for OnDisplayBegin, which decides by it whether to bounce.
  view->_quest = quest;
  view->_notReachedContainer->SetDisplay(!quest);
  view->_reachedContainer->SetDisplay(quest != nullptr);
  // Without a quest only the placeholder is shown, and no press is bound.
  if (!quest) return view;
  const bool isClaimable = quest->IsClaimable();
  view->EnableInClassList("season-quest-cell--claimable", isClaimable);
  view->EnableInClassList("season-quest-cell--leads", !isClaimable && Leads(*quest));
  view->_questNameLabel->SetEmojiPrelocalizedText(quest->Text);
  view->_progress->SetProgressColor(season.Color);
  // A round that waits to be claimed fills the ring, whatever the numbers in the label below say.
  view->_progress->SetProgress(isClaimable ? 100 : Percent(quest->ProgressAt, quest->ProgressMax));
  view->_progressLabel->SetPrelocalizedText(fmt::format("{}/{}", quest->ProgressAt, quest->ProgressMax));
  view->_xpGainIcon->Load(season.StoryPointIconUrl);
  view->_xpGainLabel->SetText(Strings::x_amount, quest->XpReward);
  view->_xpGainIcon->Parent()->SetDisplay(!isClaimable);
  view->_claimContainer->SetDisplay(isClaimable);
  // With 3 rounds to claim this ends in "(x3)". It is set even when the container is hidden.
  view->_claimLabel->SetPrelocalizedText(fmt::format("{} (x{})", std::string(Strings::claim), quest->NumOfRepeatableToClaim));
  const auto claim = [view = view.get(), quest, iconUrl = season.StoryPointIconUrl] {
    Claim(*view, quest, SeasonQuestType::Repeat, PrepareStoryPoints(*view->_claimContainer, iconUrl));
  };
  BindPress(*view, isClaimable ? claim : GoWhereItIsDone(quest));
  return view;
}

void UISeasonRepeatableQuest::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // The bounce starts here and not in Instantiate, so it runs only while the view is displayed;
  // OnDisplayEnd stops it.
  if (_quest && _quest->IsClaimable()) _bouncing = UIAnimation::ClaimIndicatorBounce(*_claimContainer).Play();
}
void UISeasonRepeatableQuest::OnDisplayEnd() {
  _bouncing.Stop(false);
  UIView::OnDisplayEnd();
}

// --- All of them

void UISeasonQuestsSkeletons::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  _animator.StartAnimationOnAnimatable({Share()});
}
void UISeasonQuestsSkeletons::OnDisplayEnd() {
  _animator.StopAnimation();
  UIView::OnDisplayEnd();
}

void UISeasonRequests::Bind() {
  // The list stays hidden until Reveal. Up to then either the skeletons or the failed cell stand
  // in its place.
  _scrollView->SetDisplay(false);
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  _failed->SetDisplay(false);
}

void UISeasonRequests::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(UseDrawer(*this, {.ScrollView = _scrollView.Get()}));
  // What an answer to a claim says is newer than any list that is still on its way.
  ListenWhileDisplayed<Signals::SeasonRequestsUpdated>([this](auto& update) {
    _loading.Cancel();
    Take(update.Requests);
  });
  ListenWhileDisplayed<ServerMessage<fbs::networking::socket::user::season::SeasonQuestUpdatedEvent>>(
      [this](auto&) { Load(); });
  // Several of these sources can call Load shortly after one another; _loading sees to it that
  // only the newest turn is taken.
  WhileDisplayed(WhenInventoryIsLoaded([this] { Load(); }));
  ListenWhileDisplayed<Signals::SeasonUpdated>([this](auto&) {
    const auto season = CurrentSeason();
    // The season also changes in ways that don't concern the requests, so only another id is a
    // reason to load.
    if (season && season->Id != _seasonId) Load();
  });
  Load();
}

void UISeasonRequests::OnDispose() { _revealing.Stop(false); }

void UISeasonRequests::Load() {
  const auto season = CurrentSeason();
  if (!season) return;
  _failed->SetDisplay(false);
  // Skeletons are for the first load only. Later the old list stays visible until the new one
  // replaces it.
  _skeletons->SetDisplay(!_requests);
  // Set before the request goes out, so a SeasonUpdated for the same season in the meantime
  // doesn't start another.
  _seasonId = season->Id;
  _loading.Run(UIFailedCell::Explaining(*_failed, [this, id = season->Id](Newest::Turn turn) -> Task<> {
    // Whether there is a list decides what is left on the screen: if a later load fails, the old
    // list stays and no failure is shown. The guard is made before the await, so it also covers a
    // request that throws.
    const auto end = turn.AtEnd([this] {
      _failed->SetDisplay(!_requests);
      if (!_requests) _skeletons->SetDisplay(false);
    });
    auto requests = co_await Async::Wait(Module::Get<SeasonPassManager>().GetSeasonRequestsAsync(id));
    // A turn that has been overtaken drops its result, or an older list could replace a newer one.
    if (turn.IsNewest()) Take(std::make_shared<SeasonRequests>(std::move(requests)));
  }));
}

void UISeasonRequests::Take(Ref<const SeasonRequests> requests) {
  // The exchange stores the new list and gives back the old one; an empty old one means this is
  // the first. The cells are built before Reveal, so the content is there when the animation
  // starts.
  const bool isFirst = !std::exchange(_requests, std::move(requests));
  Show();
  if (isFirst) Reveal();
}

// What is new comes from below, one group after the other.
void UISeasonRequests::Reveal() {
  _skeletons->SetDisplay(false);
  _failed->SetDisplay(false);
  _scrollView->SetDisplay(true);
  if (!_requests->HasNew) {
    _revealing = UIAnimation::FadeIn(*_content, 0.1f).Play();
    return;
  }
  // Story runs from 0 to 0.2 seconds, daily from 0.3 to 0.5. Both are made transparent beforehand,
  // or the daily group would stand there during its delay and then vanish.
  _revealing = Tween::Group(Share());
  float delay = 0;
  for (auto* section : {&*_storyContainer, &*_dailyContainer}) {
    section->Style().SetOpacity(0);
    _revealing.Element(TweenOpacity(*section, 0, 1).Delay(delay).Duration(0.2f))
        .Element(TweenTranslate(*section, Vector3{0, 50, 0}, Vector3{}).Delay(delay).Duration(0.2f).EaseOutCubic());
    delay += 0.3f;
  }
  _revealing.Play();
}

void UISeasonRequests::Show() {
  const auto season = CurrentSeason();
  if (!season) return;
  ShowGroup(*_storyContainer, *_storyHeader, *_storyContentContainer, _requests->StoryQuests, SeasonQuestType::Story, *season);
  ShowGroup(*_dailyContainer, *_dailyHeader, *_dailyContentContainer, _requests->DailyQuests, SeasonQuestType::Daily, *season);
  const auto hasClaimable = [](auto& group) {
    return group && std::ranges::any_of(group->Quests, [](auto& quest) { return quest->IsClaimable(); });
  };
  // Only ever clears the mark, and only once nothing in either group can be claimed; a missing
  // group counts as nothing. Setting it is left to others.
  if (!hasClaimable(_requests->StoryQuests) && !hasClaimable(_requests->DailyQuests)) {
    Indicators::Update([](auto& unseen) { unseen.HasUnseenSeasonRequestItems = false; });
  }
}

void UISeasonRequests::ShowGroup(VisualElement& section, UISeasonQuestsSectionHeader& header, VisualElement& cells,
                                 const Ref<const SeasonQuestGroup>& group, SeasonQuestType type, const Season& season) {
  // Comes before the early return, so a group that has gone leaves no old cells behind.
  ClearAndDisposeChildren(cells);
  const auto rows = group ? SeasonQuestRows(*group, type) : std::vector<SeasonQuestDisplayItem>();
  // A group without rows still gets its section if it can have a repeatable quest. Past the return
  // below, group can't be null: rows come only from a group, and the other condition asks for one.
  const bool isThere = !rows.empty() || (group && group->CanHaveRepeatable);
  section.SetDisplay(isThere);
  if (!isThere) return;
  header.SetUp(group, type, type == SeasonQuestType::Story && !PhoneIntroduction::IsRunning(), [this] { Load(); });
  for (auto& row : rows) cells.Add(UISeasonQuestCell::Instantiate(row, season));
  if (!group->CanHaveRepeatable) return;
  // If none has been reached yet, nullptr makes the cell show its placeholder.
  const auto repeatable = std::ranges::find_if(group->Quests, [](auto& quest) { return quest->IsRepeatable; });
  cells.Add(UISeasonRepeatableQuest::Instantiate(repeatable == group->Quests.end() ? nullptr : *repeatable, season));
}

}  // namespace Vaziza::UI
