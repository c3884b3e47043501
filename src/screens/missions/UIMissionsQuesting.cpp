/*
 * Shows a mission under way: its chapters, the quests of the selected one and the time left. Show
 * takes in a campaign, settles which chapter is selected and goes on to ShowQuests, which rebuilds
 * chapters and quests and ends in ShowNote. Campaign updates come back in through Show, while a
 * chapter that opens goes straight to ShowQuests. Press claims a quest or follows its link; it
 * leaves the shown campaign as it is, so progress appears with the next update.
 */
#include "screens/missions/UIMissionsQuesting.h"

#include "commands/DeepLink.h"
#include "commands/PopupCommands.h"
#include "core/Log.h"
#include "core/tween/TweenStyle.h"
#include "device/Platform.h"
#include "events/missions/MissionsManager.h"
#include "l10n/strings/screens/missions.h"
#include "notify/PushNotificationManager.h"
#include "screens/missions/MissionsRewards.h"
#include "screens/missions/UIMissionsOutfits.h"
#include "screens/season/Percent.h"
#include "screens/settings/Notifications.h"
#include "social/User.h"
#include "ui/QuickPresses.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMissionsQuestCell, UIView)
VIEW_CLASS(UIMissionsChapterCell, UIView)
VIEW_CLASS(UIMissionsQuesting, UINavigationView)

constexpr const char* Reminder = "daily-quests/reminder";  // among the notification settings

const std::string Exp = R"(<sprite="MissionsExpThumb" name="badge">)";

// --- A quest, and a chapter

static AppCommand WayTo(const QuestV2& quest) {
  // A link that can't be parsed gives an empty command. The cell tests this to decide whether it
  // looks like a way somewhere, and Press tests it before it closes the page.
  const auto link = DeepLinkParser::Parse(quest.DeepLink);
  return link ? DeepLinkProcessor::ParseCommand(*link) : AppCommand();
}

Ref<UIMissionsQuestCell> UIMissionsQuestCell::Instantiate(const QuestV2& quest, std::function<void()> onPress) {
  auto cell = UIView::Instantiate<UIMissionsQuestCell>();
  const bool isClaimable = quest.State() == QuestV2State::Completed;
  cell->EnableInClassList("season-quest-cell--claimable", isClaimable);
  cell->EnableInClassList("season-quest-cell--collected", quest.IsCollected);
  cell->EnableInClassList("season-quest-cell--leads", quest.State() == QuestV2State::InProgress && WayTo(quest));
  cell->EnableInClassList("missions-quest--pictured", !quest.ImageUrl.empty());
  cell->_image->Load(quest.ImageUrl);
  cell->_text->SetEmojiPrelocalizedText(quest.Text);
  cell->_progressBar->Style().SetWidth(Engine::Length::Percent(Percent(quest.ProgressAt, quest.ProgressMax)));
  cell->_progress->SetPrelocalizedText(fmt::format("{} / {}", quest.ProgressAt, quest.ProgressMax));
  cell->_exp->SetText(Strings::x_amount, quest.ExpReward);
  cell->_rewardContainer->SetDisplay(!isClaimable);
  cell->_claimButton->SetDisplay(isClaimable);
  // Whoever taps twice on one that they claim doesn't mean the next, which stands there then.
  BindPress(*cell, isClaimable ? std::move(onPress) : OnceSeen(std::move(onPress)));
  return cell;
}

Ref<UIMissionsChapterCell> UIMissionsChapterCell::Instantiate(const Chapter& chapter, bool isSelected) {
  auto cell = UIView::Instantiate<UIMissionsChapterCell>();
  cell->EnableInClassList("missions-chapter--selected", isSelected);
  // Indices count from zero, so the chapter with index 0 is shown as 1.
  cell->_day->SetPrelocalizedText(fmt::to_string(chapter.Index + 1));
  cell->_lockedIndicator->SetDisplay(chapter.IsLocked());
  const auto waiting =
      std::ranges::count_if(chapter.Quests, [](auto& quest) { return quest.State() == QuestV2State::Completed; });
  // Completed quests are the ones still to be claimed. In a locked chapter they aren't announced,
  // whatever their number.
  cell->_uncollectedQuestsIndicator->SetDisplay(waiting > 0 && !chapter.IsLocked());
  cell->_uncollectedQuestsIndicator->SetPrelocalizedText(fmt::to_string(waiting));
  return cell;
}

// --- The mission

Ref<UIMissionsQuesting> UIMissionsQuesting::Instantiate(Ref<const CampaignV2> campaign) {
  auto page = UIView::Instantiate<UIMissionsQuesting>();
  page->Show(std::move(campaign));
  return page;
}

void UIMissionsQuesting::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  // Both stay hidden until ShowNote has found a reason for them.
  _noMoreQuestsLabel->SetDisplay(false);
  _remindMeButton->SetDisplay(false);
  _caption->SetText(Strings::earn_exp_to_fill_bar, Exp);
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_outfitsButton, [this] {
    if (_campaign) ScheduleCommand(OpenFullscreen{.View = UIMissionsOutfits::Instantiate(_campaign->Id)});
  });
  BindPress(*_remindMeButton, [this] {
    const auto* notifications = PushNotificationManager::Instance();
    const bool isSwitchedOff = notifications && notifications->IsPermissionGranted();  // by the user, for these alone
    // If the permission is there, asking for it again would change nothing, so the settings open
    // at the reminder instead. Otherwise the permission is asked for, and ShowNote then checks
    // afresh, which is why the callback ignores its bool.
    if (isSwitchedOff) ScheduleCommand(OpenFullscreen{.View = UINotificationSettings::Instantiate(Reminder)});
    else CheckPermissionAndExecute(WhileThere(*this, [this](bool) { ShowNote(); }));
  });
}

void UIMissionsQuesting::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::CampaignV2Updated>([this](auto& update) {
    // Updates of other campaigns pass by; the page stays with the id it was opened for.
    if (_campaign && update.Campaign->Id == _campaign->Id) Show(update.Campaign);
  });
  if (!_campaign) return;
  const auto& known = Module::Get<MissionsManager>().Campaigns();
  const auto newest = std::ranges::find(known, _campaign->Id, &CampaignV2::Id);
  // Catches what changed while nobody listened. The references are compared, not the contents:
  // another object with the same id counts as newer.
  if (newest != known.end() && *newest != _campaign) Show(*newest);
  // Chapters open while one looks.
  WhileDisplayed(Schedule([this, open = -1]() mutable {
    // The count starts at -1, so the first run redraws in any case. With 2 chapters open it goes
    // from -1 to 2, later runs find 2 again and do nothing, and a third that opens causes one more
    // redraw. The selected chapter stays the same.
    const auto now = int(std::ranges::count_if(_campaign->Chapters, [](auto& chapter) { return !chapter.IsLocked(); }));
    if (std::exchange(open, now) != now) ShowQuests(false);
  }, {.every = 1}));
  if (!User::Local()) return;
  // The user appears as they are now, so that the place isn't empty while the outfit is being put
  // together.
  _me->Load(User::Local());
  _dressing.Run([this](Newest::Turn turn) -> Task<> {
    const auto dressed = co_await Async::Wait(UserInOutfit(_campaign->Rewards));
    // A superseded turn, or one that finds nothing to wear, leaves the figure as it is.
    if (turn.IsNewest() && dressed) _me->Load(dressed);
  });
}

void UIMissionsQuesting::OnDispose() {
  // The tween works on quest cells, so it is stopped before the base class disposes of the page.
  _coming.Stop(false);
  UINavigationView::OnDispose();
}

const Chapter* UIMissionsQuesting::Selected() const {
  // Looks for the chapter's index, not its position. The result points into the held campaign, so
  // don't keep it beyond the next Show.
  const auto found = std::ranges::find(_campaign->Chapters, _chapter, &Chapter::Index);
  return found == _campaign->Chapters.end() ? nullptr : &*found;
}

void UIMissionsQuesting::Show(Ref<const CampaignV2> campaign) {
  // The exchange returns the campaign held before, which is null just the first time. That is when
  // the quests fade in; later updates replace them without it.
  const bool isFirst = !std::exchange(_campaign, std::move(campaign));
  if (!Selected()) {  // the latest that is open
    // Starts from the first chapter in case all are locked; then each open one overwrites the
    // choice. With 0 and 1 open and 2 locked, 1 remains. A chapter that the user has picked
    // survives updates as long as the new campaign still has it.
    _chapter = _campaign->Chapters.empty() ? -1 : _campaign->Chapters.front().Index;
    for (auto& chapter : _campaign->Chapters) {
      if (!chapter.IsLocked()) _chapter = chapter.Index;
    }
  }
  _background->Load(_campaign->ImageUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  _exp->SetPrelocalizedText(Exp + " " + std::string(LocalizedValue::Numeric(_campaign->ExpCollected)));
  _progressComponent->Show(*_campaign);
  // The end is counted from the start of the mission: a cycle of 7 days ends 168 hours after it.
  _timeLeft.Start(*_timerLabel, {.End = _campaign->StartedAt + std::chrono::days(_campaign->CycleInDays),
                                 .Text = [](int seconds) {
                                   return Strings::amount_of_time_remaining.Format(LocalizedValue::TimeLeft(seconds));
                                 }});
  ShowQuests(isFirst);
}

void UIMissionsQuesting::SelectChapter(int32_t index) {
  // A tap on the chapter already selected changes nothing, so its quests aren't rebuilt and don't
  // fade in again.
  if (std::exchange(_chapter, index) != index) ShowQuests(true);
}

void UIMissionsQuesting::ShowQuests(bool isNew) {
  ClearAndDisposeChildren(*_chapters);
  for (auto& chapter : _campaign->Chapters) {
    auto cell = UIMissionsChapterCell::Instantiate(chapter, chapter.Index == _chapter);
    BindPress(*cell, [this, index = chapter.Index] { SelectChapter(index); });
    _chapters->Add(cell);
  }
  ClearAndDisposeChildren(*_questsContainer);
  // The fade may still refer to the cells just removed, so it must not run on.
  _coming.Stop(false);
  const auto* chapter = Selected();
  if (!chapter) return;
  _questsContainer->SetEnabled(!chapter->IsLocked());
  // A copy, since the campaign is const and its own order must stay. Equal states keep the order
  // they have in the chapter, so a redraw doesn't shuffle them.
  auto quests = chapter->Quests;
  std::ranges::stable_sort(quests, {}, &QuestV2::State);
  if (isNew) _coming = Tween::Group(Share());
  for (size_t i = 0; i < quests.size(); ++i) {
    // The handler takes its own copy of the quest, because the sorted list ends with this method.
    auto cell = UIMissionsQuestCell::Instantiate(quests[i], [this, quest = quests[i]] { Press(quest); });
    // One after the other: the delays are 0, 0.05, 0.1 and so on.
    if (isNew) _coming.Element(UIAnimation::FadeIn(*cell, 0.1f).Delay(0.05f * float(i)));
    _questsContainer->Add(cell);
  }
  if (isNew) _coming.Play();
  ShowNote();
}

// Once all is done, one may want to be told when there is more.
void UIMissionsQuesting::ShowNote() {
  // Needs a selected chapter; ShowQuests returns before it calls this if there is none.
  const auto* chapter = Selected();
  _noMoreQuestsLabel->SetDisplay(false);
  _remindMeButton->SetDisplay(false);
  // An answer still on its way belongs to what was shown before and must not set the label or the
  // button now.
  _asking.Cancel();
  if (chapter->IsLocked() || !std::ranges::all_of(chapter->Quests, &QuestV2::IsCollected)) return;
  // On chapter 1 the note may appear while chapter 2 is locked or doesn't exist. Once 2 is open
  // there is more to do, and 1 stays without a note.
  const auto next = std::ranges::find(_campaign->Chapters, chapter->Index + 1, &Chapter::Index);
  if (next != _campaign->Chapters.end() && !next->IsLocked()) return;  // it isn't the latest
  _asking.Run([this, isCompleted = _campaign->IsCompleted()](Newest::Turn turn) -> Task<> {
    auto* notifications = PushNotificationManager::Instance();
    const bool canBeTold = notifications && Platform::Current().SupportsPushNotifications;
    // Without a manager or support for notifications nothing is asked and this stays false, so no
    // reminder is offered.
    const bool isDenied =
        canBeTold && !co_await Async::Wait(notifications->CheckPushNotificationPermission(Reminder));
    // During the wait another chapter may have been selected, whose note this turn would
    // overwrite.
    if (!turn.IsNewest()) co_return;
    _noMoreQuestsLabel->SetDisplay(isDenied || !isCompleted);
    _noMoreQuestsLabel->SetText(isCompleted ? Strings::do_you_want_reminders_daily_quests
                                            : Strings::you_have_completed_all_missions);
    _remindMeButton->SetDisplay(isDenied);
  });
}

void UIMissionsQuesting::Press(const QuestV2& quest) {
  if (quest.State() == QuestV2State::Completed) {
    // One claim at a time: further taps are dropped until the running one has ended.
    if (IsRunningAsync()) return;
    // The ids are copied, so the claim keeps its target even if the page shows another chapter
    // meanwhile.
    RunAsync([id = _campaign->UserCampaignId, chapter = _chapter, index = quest.Index](Ref<AsyncContext>) {
      return Module::Get<MissionsManager>().ClaimQuestAsync(id, chapter, index);
    }, {.disable = false});
  } else if (quest.State() == QuestV2State::InProgress && !quest.DeepLink.empty()) {
    // The command is made before the page closes: a link that leads nowhere is logged and the page
    // stays open. After closing, the quest isn't read any more, since it lives in the handler of a
    // cell that may be gone.
    auto command = WayTo(quest);
    if (!command) return Log::Warning("A quest leads nowhere: {}", quest.DeepLink);
    ClosePopupOrNavigateBack(*this);
    DeepLinkProcessor::ExecuteCommand(std::move(command));
  }
}

}  // namespace Vaziza::UI
