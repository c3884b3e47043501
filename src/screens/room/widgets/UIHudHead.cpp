/*
 * Draws a widget as a head and turns a press on it into navigation. Instantiate stores the widget
 * before SetUp, which reads it for all that stays fixed. Update redraws what moves with time: the
 * status and the label, where title and time left may take turns. The second class is independent
 * of this: it catches presses and reports its layout whenever the geometry changes.
 */
#include "screens/room/widgets/UIHudHead.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/SessionEvents.h"
#include "analytics/ShopTracking.h"
#include "commands/AppCommand.h"
#include "commands/Shop.h"
#include "events/missions/MissionsManager.h"
#include "l10n/Culture.h"
#include "screens/room/WhereTheyStand.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/popups/UICoachMark.h"
#include "ui/texts/InternalLinkProcessor.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIHudHead, UIView)
VIEW_CLASS(UIExpandedHudHead, UIView)

Ref<UIHudHead> UIHudHead::Instantiate(HudWidget widget) {
  auto head = UIView::Instantiate<UIHudHead>();
  head->_widget = std::move(widget);
  head->SetUp();
  return head;
}

void UIHudHead::SetUp() {
  const bool hasAdditional = _widget.Status || !_widget.AdditionalText.empty();
  // With something below it, or without a title, the label shows the time from the start. A title
  // with nothing below comes first, and Update brings in the time later.
  _isTimeShown = _widget.EndsAt && (hasAdditional || _widget.Title.empty());
  _lastChange = Clock::Current().Seconds();
  _headerImage->SetDisplay(!_widget.HeaderImageUrl.empty());
  _headerImage->Load(_widget.HeaderImageUrl);
  _content->Style().SetBackgroundColor(_widget.BackgroundColor);
  _gradient->SetDisplay(_widget.GradientColor.has_value());
  _gradient->SetTintColor(_widget.GradientColor.value_or(Color::Clear()));
  _icon->Load(_widget.ImageUrl);
  _additional->SetDisplay(hasAdditional);
  _additionalIcon->SetDisplay(_widget.IsEvent || !_widget.AdditionalIconUrl.empty());
  // An event's icon comes from the class, that of other widgets from their link.
  _additionalIcon->EnableInClassList("icon-energy", _widget.IsEvent);
  _additionalIcon->Load(_widget.AdditionalIconUrl);
  _additionalTextLabel->SetEmojiPrelocalizedText(_widget.AdditionalText);
  ShowNews();
  Update();
  BindPress(*this, [this] { OnPress(); });
  if (_widget.CoachMarkText.empty()) return;
  _coachMark = UICoachMark::AttachToView(*this, {.Text = _widget.CoachMarkText, .Position = UICoachMark::Position::Right});
}

void UIHudHead::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (_widget.EndsAt) WhileDisplayed(Schedule([this] { Update(); }, {.every = 1}));
  // The mark is held weakly and may be gone by now.
  if (const auto mark = _coachMark.lock()) WhileDisplayed(KeepWordsOff(*mark));
  ShowNews();  // what was behind it may have been collected meanwhile
  ListenWhileDisplayed<Signals::MissionsUpdated>([this](auto&) { ShowNews(); });
}

void UIHudHead::Update() {
  if (_widget.Status) _additionalTextLabel->SetPrelocalizedText(_widget.Status());
  using namespace std::chrono;
  constexpr double titleTime = 10, countdownTime = 4;
  const auto left = _widget.EndsAt ? *_widget.EndsAt - Clock::Current().UtcNow() : Clock::Utc::duration();
  const double now = Clock::Current().Seconds();
  const bool takesTurns = _widget.EndsAt && !_widget.Title.empty() && _widget.AdditionalText.empty();
  // The title stays for 10 seconds, then the time for 4. With 30 hours left the title is not
  // replaced, as the time comes in only below 24; a time already shown still gives way. After the
  // end the title stays.
  if (takesTurns && left <= seconds(0)) {
    _isTimeShown = false;
  } else if (takesTurns && now - _lastChange >= (_isTimeShown ? countdownTime : titleTime) && (_isTimeShown || left < hours(24))) {
    _isTimeShown = !_isTimeShown;
    _lastChange = now;
  }
  // A label that does not take turns stops at zero after the end instead of counting below it.
  const auto secondsLeft = std::max<int64_t>(duration_cast<seconds>(left).count(), 0);
  _label->SetPrelocalizedText(_isTimeShown ? LocalizedValue::TimeLeft(Saturate<int32_t>(secondsLeft)).Value
                                           : Localization::Culture::Current().ToUpper(_widget.Title));
  _label->SetDisplay(_isTimeShown || !_widget.Title.empty());
}

// An empty function must not be called, so it is tested first; without one there is no news.
void UIHudHead::ShowNews() { _unreadIndicator->SetDisplay(_widget.HasNews && _widget.HasNews()); }

void UIHudHead::OnPress() {
  constexpr double pause = 1;
  const double now = Clock::Current().Seconds();
  // Keeps a double tap from navigating twice: after a press at 5.0 the next one counts from 6.0.
  if (now < _ignorePressUntil) return;
  _ignorePressUntil = now + pause;
  Signal::Dispatch(HudHeadPressed{_widget.Id});
  if (!_widget.CoachMarkText.empty()) Analytics::Log(Analytics::NujIntentTapped{"dailyquests"});
  const auto command = _widget.Command();
  // A sale is scheduled as a new command so that the head is named as its source. Other widgets go
  // by their link.
  if (auto* sale = command.As<RouteToSale>()) {
    return ScheduleCommand(RouteToSale{sale->SaleId, ShopTracking::IapSaleSource::HUDHead});
  }
  ProcessDeepLink(_widget.DeeplinkUrl);
}

void UIExpandedHudHead::Bind() {
  BindPress(*this, [] {});  // the room below isn't tapped
}

void UIExpandedHudHead::OnGeometryChanged(Engine::GeometryChangedEvent& event) {
  UIView::OnGeometryChanged(event);
  if (OnSizeChanged) OnSizeChanged(Layout());
}

void UIExpandedHudHead::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // Lets go of whatever the function captured, along with the callbacks of the base.
  OnSizeChanged = nullptr;
}

}  // namespace Vaziza::UI
