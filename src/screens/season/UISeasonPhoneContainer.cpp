/*
 * Keeps a stack of pages in a frame with a clock, the level, a header and a back bar, and displays
 * only the page on top. Pushing and popping hide the old top, change _views and show the new one,
 * then Update() fits the frame to the season and the top page. SeasonUpdated leads to Update()
 * too, which trades the whole stack for the apps page once the season is gone.
 */
#include "screens/season/UISeasonPhoneContainer.h"

#include "commands/PopupCommands.h"
#include "core/Dates.h"
#include "l10n/strings/screens/season.h"
#include "screens/season/CurrentSeason.h"
#include "screens/season/PhoneIntroduction.h"
#include "screens/season/UISeasonApps.h"
#include "screens/season/UISeasonCurrentLevel.h"
#include "screens/season/UISeasonPass.h"
#include "screens/season/UISeasonPremiumPass.h"
#include "screens/season/UISeasonRequests.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/popups/PopupKeys.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISeasonPhoneContainer, UIView)

using Page = UISeasonPhoneContainer::Page;

namespace {

// Told by class alone, so anything that is neither of the two, null included, counts as Apps.
Page PageOf(const UIView* view) {
  if (dynamic_cast<const UISeasonPass*>(view)) return Page::Rewards;
  return dynamic_cast<const UISeasonRequests*>(view) ? Page::Requests : Page::Apps;
}

// Without a season there are only the apps, which say so.
Ref<UIView> MakePage(Page page) {
  if (!CurrentSeason()) page = Page::Apps;
  switch (page) {
    case Page::Rewards: return UIView::Instantiate<UISeasonPass>();
    case Page::Requests: return UIView::Instantiate<UISeasonRequests>();
    default: return UIView::Instantiate<UISeasonApps>();
  }
}

// OnClose replaces the usual way of closing. The cast to void gives both branches one type.
void Close(UISeasonPhoneContainer& phone) { phone.OnClose ? phone.OnClose() : void(ClosePopupOrNavigateBack(phone)); }

}  // namespace

// The page is pushed before the phone is displayed, so OnDisplayBegin() finds the stack filled and
// adds no apps page beneath it.
Ref<UISeasonPhoneContainer> UISeasonPhoneContainer::Instantiate(Page page) {
  auto phone = UIView::Instantiate<UISeasonPhoneContainer>();
  phone->PushPageIfNeeded(page);
  return phone;
}

void UISeasonPhoneContainer::ForgetCallbacks() {
  OnClose = nullptr;
  UIView::ForgetCallbacks();
}

void UISeasonPhoneContainer::Bind() {
  BindPress(*_back, [this] { Pop(); });
  BindPress(*_infoButton, [this] { ShowInfo(); });
  BindPress(*_currentLevel, [this] { PushPageIfNeeded(Page::Rewards); });
  BindPress(*_closeButton, [this] { Close(*this); });
  BindPress(*_activateContainer, [] { UISeasonPremiumPass::Open(); });
  BindPress(*this, [] {}, {.effect = PressEffect::NONE, .sound = false});  // nothing behind it is meant
}

void UISeasonPhoneContainer::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::SeasonUpdated>([this](auto&) { Update(); });
  WhileDisplayed(Schedule([this] {
    // Whole minutes since local midnight: 14:05:59 gives 845, which is written as 14:05.
    const auto now = std::chrono::floor<std::chrono::minutes>(ToLocalTime(Clock::Current().UtcNow()));
    const auto minutes = (now - std::chrono::floor<std::chrono::days>(now)).count();
    _timeLabel->SetPrelocalizedText(fmt::format("{:02}:{:02}", minutes / 60, minutes % 60));
  }, {.every = 10}));
  WhileDisplayed(BackPressDispatcher::AddCallback([this] {
    // The phone leaves the press alone while the introduction runs or a dialog lies over it.
    // Otherwise one page goes, or the phone closes if it is the last.
    if (PhoneIntroduction::IsRunning() || DialogOver(*this)) return false;
    _views.size() > 1 ? Pop() : Close(*this);
    return true;
  }));
  if (_views.empty()) Push(MakePage(Page::Apps));
  Update();
  Signal::Dispatch(Signals::SeasonPassUIOpened());
}

void UISeasonPhoneContainer::OnDisplayEnd() {
  Signal::Dispatch(Signals::SeasonPassUIClosed());
  UIView::OnDisplayEnd();
}

Connection UISeasonPhoneContainer::Disable() {
  return BlockInput(false, std::static_pointer_cast<UIView>(Share()));
}

// --- Pages

void UISeasonPhoneContainer::PushPageIfNeeded(Page page) {
  // Looks at the top page only. With apps, rewards and requests on the stack, asking for rewards
  // puts a second rewards page on top.
  if (_views.empty() || PageOf(_views.back().get()) != page) Push(MakePage(page));
}

void UISeasonPhoneContainer::Push(Ref<UIView> page) {
  // Show() acts on the last of _views, so the old page must be hidden before the new one is added.
  // Hiding first also matters for two pages with the same class, which would otherwise end up
  // switched off.
  Show(false);
  _content->Add(page);
  _views.push_back(std::move(page));
  Show(true);
  Update();
}

void UISeasonPhoneContainer::Pop() {
  // The lowest page stays, so the phone is never left empty by going back.
  if (_views.size() < 2) return;
  RemoveTop();
  Show(true);
  Update();
}

void UISeasonPhoneContainer::ResetStack() {
  while (_views.size() > 1) Pop();
}

void UISeasonPhoneContainer::RemoveTop() {
  // The page has to be the top one still, or its class would stay on the phone. What lies beneath
  // isn't shown here, that is up to the caller.
  Show(false);
  const auto page = _views.back();
  _views.pop_back();
  page->Dispose();
  page->RemoveFromHierarchy();
}

void UISeasonPhoneContainer::Show(bool isShown) {
  if (_views.empty()) return;
  _views.back()->SetDisplay(isShown);
  auto* page = dynamic_cast<ISeasonPhonePage*>(_views.back().get());
  if (page) EnableInClassList(page->SeasonPhoneClass(), isShown);
}

// A season that ends while one looks at it leaves nothing but the page that says so.
void UISeasonPhoneContainer::Update() {
  const auto season = CurrentSeason();
  // Push() calls Update() again. By then the apps page is the only one, this condition fails, and
  // the recursion ends.
  if (!season && !_views.empty() && (_views.size() > 1 || !dynamic_cast<UISeasonApps*>(_views.back().get()))) {
    while (!_views.empty()) RemoveTop();
    return Push(MakePage(Page::Apps));
  }
  _currentLevel->SetVisible(season != nullptr);
  if (season) _currentLevel->BindSeason(*season);
  _infoButton->SetVisible(season != nullptr);
  _bottomBar->SetDisplay(_views.size() > 1);

  // True only with a season, which is why the lines after the early return can use it unchecked.
  const bool isPass = season && dynamic_cast<UISeasonPass*>(CurrentView().get());
  _seasonPassHeader->SetDisplay(isPass);
  if (!isPass) return _timeLeft.Stop();
  _titleLabel->SetEmojiPrelocalizedText(season->Title);
  // The button stays after the upgrade, with another text and class. It is hidden only if the
  // season has no premium pass.
  _activateContainer->SetDisplay(season->PremiumPass != nullptr);
  _activateLabel->SetText(season->HasPremium ? Strings::upgraded : Strings::upgrade);
  _activateContainer->EnableInClassList("season-pass--premium-activated", season->HasPremium);
  _timeLeft.Start(*_timerLabel, {.End = season->ExpiresAt, .Text = [](int seconds) {
    return Strings::ends_in.Format(LocalizedValue::TimeLeft(seconds));
  }});
}

void UISeasonPhoneContainer::ShowInfo() {
  ScheduleCommand(OpenPopup{.View = UIView::Instantiate<UISeasonInfo>(),
                            .DimBackground = false,
                            .Animation = PopupAnimation::SlideInBottom,
                            .Config = PopupConfig::ActionSheet()});
}

}  // namespace Vaziza::UI
