/*
 * Shows places that are open for a limited time as looping pages that move on by themselves, with
 * a marker for each. SetEntries chooses the entries and the first page; the pager then gets its
 * slides from ViewForPage and reports changes to OnPage, which remembers the place as seen.
 * StartOrStop sets the markers and the clock from the current state, so it is called after each
 * change to page, entries or visibility. _entries and the pager's pages must match index for
 * index. Each slide keeps its own time and buttons up to date.
 */
#include "screens/places/directory/UIDirectoryCarousel.h"

#include "commands/Toasts.h"
#include "core/tween/TweenStyle.h"
#include "l10n/strings/screens/places/directory.h"
#include "rooms/ILocationInfo.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "screens/places/Settings.h"
#include "screens/places/directory/DirectoryHelper.h"
#include "screens/places/directory/UIActiveFriendsIndicator.h"
#include "screens/settings/Notifications.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"

namespace Vaziza::UI {

using Engine::Length;
using Engine::StyleKeyword;
using Engine::VisualElement;

VIEW_CLASS(UIDirectoryCarouselSlide, UIView)
VIEW_CLASS(UIDirectoryCarousel, UIView)

namespace {

constexpr float SecondsPerPlace = 5;

// Negative for a time that has passed, which Refresh cuts off at 0.
int32_t SecondsUntil(Clock::Utc time) {
  return Saturate<int32_t>(std::chrono::duration<double>(time - Clock::Current().UtcNow()).count());
}

}  // namespace

// --- One place

Ref<UIDirectoryCarouselSlide> UIDirectoryCarouselSlide::Instantiate(const DirectoryEntry& entry) {
  auto slide = UIView::Instantiate<UIDirectoryCarouselSlide>();
  slide->_entry = entry;
  // Must be set. SetEntries lets in only entries that have one.
  const auto& open = *entry.ExpiringLocation;
  slide->_image->Load(open.ImageUrl, {.resizeMode = ImageResizeMode::ScaleToFill, .allowPreload = true});
  slide->_titleLabel->SetEmojiPrelocalizedText(open.Title);
  slide->_captionLabel->SetEmojiPrelocalizedText(open.Caption);
  const auto location = entry.Location();
  slide->_eventBadge->SetDisplay(location && location->IsEventRoom());
  slide->_activeFriendsIndicator->BindActiveFriends(location ? location->ActiveFriendsCount : 0,
                                                    location ? location->TopActiveFriends : std::vector<Ref<User>>());
  // Fills in the time and the buttons at once, as the regular refresh begins only with the
  // display.
  slide->Refresh();
  return slide;
}

void UIDirectoryCarouselSlide::Bind() {
  BindPress(*_notifyMeButton, [this] {
    // The place may have opened since the last refresh, so the button can be out of date by up to
    // half a second.
    if (_entry.ExpiringLocation->IsActive()) return;
    CheckPermissionAndExecute(WhileThere(*this, [this](bool isWanted) {
      if (isWanted) SetNotification(true);
    }));
  });
  BindPress(*_unsubscribeButton, [this] { SetNotification(false); });
  BindPress(*_enterNowButton, [this] { DirectoryHelper::OpenLocation(_entry.Location()); });
}

void UIDirectoryCarouselSlide::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { Refresh(); }, {.every = 0.5}));
}

void UIDirectoryCarouselSlide::Refresh() {
  // The entry has no place until Instantiate has assigned one.
  if (!_entry.ExpiringLocation) return;
  const auto& open = *_entry.ExpiringLocation;
  // An expired place still counts as started, so until it is removed its slide keeps the enter
  // button, disabled, and the time doesn't fall below 0.
  const bool hasStarted = open.IsActive() || open.IsExpired();
  const auto location = _entry.Location();
  _notifyMeButton->SetDisplay(!hasStarted && !open.IsNotificationSet);
  _unsubscribeButton->SetDisplay(!hasStarted && open.IsNotificationSet);
  _enterNowButton->SetDisplay(hasStarted);
  _enterNowButton->SetEnabled(open.IsActive());
  _visitorsIcon->EnableInClassList("icon-visitors", hasStarted);
  _visitorsIcon->EnableInClassList("icon-following", !hasStarted);
  const int32_t seconds = std::max(0, SecondsUntil(hasStarted ? open.ExpiresAt : open.StartsAt));
  _timeLabel->SetText(hasStarted ? Strings::live_till : Strings::starts_in_caps, LocalizedValue::TimeLeft(seconds));
  // The number goes with the icon: people inside once it has started, before that those who have
  // subscribed. Without a location there is nobody to count, hence 0.
  const int count = hasStarted ? (location ? location->ActiveUsersCount : 0) : open.SubscriberCount;
  _playersCountLabel->SetPrelocalizedText(fmt::to_string(count));
}

void UIDirectoryCarouselSlide::SetNotification(bool enable) {
  // Checked here as well, because the place may have opened while the permission was asked for,
  // and the unsubscribe button comes here directly.
  if (_entry.ExpiringLocation->IsActive()) return;
  RunAsync(
      [this, enable](Ref<AsyncContext>) -> Task<> {
        co_await RoomDirectoryManager::SetNotificationAsync(_entry, enable);
        if (enable) ScheduleCommand(ShowConfirmationToast{.Message = Strings::event_notification_confirmation});
      },
      {.modal = false, .callback = [this] { Refresh(); }});
}

// --- All of them

void UIDirectoryCarousel::Bind() {
  _pages->IsLoopingEnabled = true;
  _pages->IsNextPagePreloadEnabled = true;
  _pages->IsSettingPageDeferred = true;
  _pages->SetProvider(this);
  _pages->RegisterCallback<PageChanged>([this](PageChanged& event) { OnPage(event.NewPage); }).Keep();
}

void UIDirectoryCarousel::SetEntries(const std::vector<DirectoryEntry>& entries) {
  // Remembered by id, since the same index may mean another place once the entries are replaced.
  const std::string shown = _entries.empty() || _pages->PageIndex() < 0 ? "" : _entries[_pages->PageIndex()].Id;
  _entries.clear();
  for (auto& entry : entries) {
    if (entry.ExpiringLocation && !entry.ExpiringLocation->IsExpired()) _entries.push_back(entry);
  }
  // Looked up before any page counts as seen
  int first = FirstUnseen();
  // An unseen place goes first, then the one shown before, then the first. If all are seen and B
  // was shown, A, B, C gives 1. If only A and C are left, find ends at 2, which is the size, and
  // becomes 0.
  if (first < 0) first = static_cast<int>(std::ranges::find(_entries, shown, &DirectoryEntry::Id) - _entries.begin());
  if (first == std::ssize(_entries)) first = 0;
  _pages->PerformUpdates([&] {
    _pages->RemoveAllPages();
    _pages->AddPages(static_cast<int>(_entries.size()));
  });
  UpdateIndicator();
  _pages->SetPage(first, false);
  // The markers have just been made anew, so the current one has to be checked and its progress
  // started.
  StartOrStop();
}

float UIDirectoryCarousel::WordsTop() const {
  const auto slide = _pages->Page();
  const auto words = slide ? slide->Q("_words")->Layout() : Rect();
  // Without a slide, or before its words are laid out, the bottom edge of the carousel stands in
  // for them.
  return words.height > 0 ? words.y : Layout().height;
}

Ref<UIView> UIDirectoryCarousel::ViewForPage(int pageIndex) {
  return UIDirectoryCarouselSlide::Instantiate(_entries[pageIndex]);
}

int UIDirectoryCarousel::FirstUnseen() const {
  const auto seen = Settings::LastSeenDirectoryCarouselEntryIds.Get();
  const auto found =
      std::ranges::find_if(_entries, [&](auto& entry) { return std::ranges::count(seen, entry.Id) == 0; });
  return found == _entries.end() ? -1 : static_cast<int>(found - _entries.begin());
}

void UIDirectoryCarousel::OnPage(int index) {
  constexpr size_t MostRemembered = 20;
  if (index < 0 || index >= std::ssize(_entries)) return;
  auto seen = Settings::LastSeenDirectoryCarouselEntryIds.Get();
  if (std::ranges::count(seen, _entries[index].Id) == 0) {
    seen.push_back(_entries[index].Id);
    // The oldest id makes room: the 21st pushes out the first. Seeing a place again doesn't move
    // its id to the end.
    if (seen.size() > MostRemembered) seen.erase(seen.begin());
    Settings::LastSeenDirectoryCarouselEntryIds.Set(seen);
  }
  // Gives the new page its full time, whether the clock or a finger has turned to it.
  StartOrStop();
}

// --- Its clock. The tween only draws it: a room that is left ends all tweens.

void UIDirectoryCarousel::SetRunning(bool isRunning) {
  // Repeating the same value changes nothing, so the directory may call this on each draw without
  // restarting the clock.
  if (std::exchange(_isRunning, isRunning) == isRunning) return;
  // Coming back leads to the first place not seen yet; if all have been seen, the page stays.
  if (const int unseen = isRunning ? FirstUnseen() : -1; unseen >= 0) _pages->SetPage(unseen);
  StartOrStop();
}

void UIDirectoryCarousel::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  _expiry = Schedule([this] { RemoveExpired(); }, {.every = 0.5});
  StartOrStop();
}
void UIDirectoryCarousel::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  _expiry.Close();
  StartOrStop();
}

void UIDirectoryCarousel::StartOrStop() {
  const int page = _pages->PageIndex();
  const bool runs = _isRunning && IsDisplayed() && _entries.size() > 1;
  for (int i = 0; i < _indicator->ChildCount(); ++i) {
    auto& progress = *_indicator->ElementAt(i)->ElementAt(0);
    // Each marker is first put back, whatever its state, so that no earlier page keeps its tween
    // or width. Only the current one is then filled.
    Tween::Stop(StyleOf(progress), 0, false);
    _indicator->ElementAt(i)->SetCheckedPseudoState(i == page);
    progress.Style().SetWidth(StyleKeyword::Null);
    if (i != page || !runs) continue;
    TweenStyle<Engine::StyleProperty::Width>(progress, Length::Percent(0), Length::Percent(100))
        .Duration(SecondsPerPlace)
        .Play();
  }
  // Replacing the connection drops the wait that was pending, so at most one ShowNext is due. It
  // fires once; the page change it causes comes back here through OnPage.
  _clock = runs ? Schedule([this] { ShowNext(); }, {.delay = SecondsPerPlace}) : Connection();
}

// Goes past the last page on purpose and relies on the looping set in Bind: with 3 pages, 2 + 1
// leads to the first.
void UIDirectoryCarousel::ShowNext() { _pages->SetPage(_pages->PageIndex() + 1); }

void UIDirectoryCarousel::UpdateIndicator() {
  _indicator->Clear();
  _indicator->SetDisplay(_entries.size() > 1);
  for (auto& entry : _entries) {
    auto marker = Engine::Make<VisualElement>();
    marker->AddToClassList("carousel-marker");
    marker->EnableInClassList("carousel-marker--live", entry.ExpiringLocation->IsActive());
    // The inner element is the progress that StartOrStop reaches as ElementAt(0).
    marker->Add(Engine::Make<VisualElement>());
    _indicator->Add(marker);
  }
}

void UIDirectoryCarousel::RemoveExpired() {
  // Runs from the end, so that removing one doesn't shift those still to be checked. If 1 and 3 of
  // four have expired, 3 goes first and 1 is still at 1.
  for (int i = static_cast<int>(_entries.size()); i-- > 0;) {
    if (!_entries[i].ExpiringLocation->IsExpired()) continue;
    _entries.erase(_entries.begin() + i);
    _pages->PerformUpdates([&] { _pages->RemovePage(i); });
    // Removing the current page can leave none selected, and StartOrStop needs one to mark.
    if (_pages->PageIndex() < 0) _pages->SetPage(0, false);
    UpdateIndicator();
    StartOrStop();
  }
  if (!_entries.empty()) return;
  // Closed before the callback, so that OnEmpty isn't called again every half second. The next
  // display starts the check anew.
  _expiry.Close();
  if (OnEmpty) OnEmpty();
}

void UIDirectoryCarousel::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnEmpty = nullptr;
}
void UIDirectoryCarousel::OnDispose() {
  _clock.Close();
  _expiry.Close();
  // The pager was given this carousel as its provider in Bind and must not ask it for pages any
  // more.
  _pages->SetProvider(nullptr);
}

}  // namespace Vaziza::UI
