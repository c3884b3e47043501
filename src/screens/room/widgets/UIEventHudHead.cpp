/*
 * Keeps the head of the running event current, on a schedule while it is displayed. Without an
 * event, without a local user or for a spectator it hides the head. Otherwise the head gets its
 * full content again only if the picture or the end has changed, while the energy text is set on
 * every pass.
 */
#include "screens/room/widgets/UIEventHudHead.h"

#include "l10n/Strings.h"
#include "progress/EventWallet.h"
#include "progress/IEventManager.h"
#include "screens/room/widgets/UIHudHead.h"
#include "social/User.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventHudHead, UIView)

static std::string DescribeEnergy(const Events::EventEnergy& energy) {
  constexpr int turn = 4;  // seconds for which each of the two texts is shown
  using namespace std::chrono;
  const auto left = duration_cast<seconds>(energy.NextIncrementAt() - Clock::Current().UtcNow()).count();
  // Seconds 0 to 3 divided by 4 give 0, which is even, and show the amount; 4 to 7 give 1 and show
  // the time. Full energy or an increment already due leaves just the amount.
  const bool tellsTime = energy.Amount() < energy.Max && left > 0 && int64_t(Clock::Current().Seconds()) / turn % 2 == 1;
  return tellsTime ? LocalizedValue::TimeLeft(Saturate<int32_t>(left)).Value
                   : std::string(Strings::num_out_of.Format(energy.Amount(), energy.Max));
}

void UIEventHudHead::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  Update();
  WhileDisplayed(Schedule([this] { Update(); }, {.every = 1}));
}

void UIEventHudHead::Update() {
  const auto* events = Module::TryGet<Events::IEventManager>();
  const auto event = events && User::Local() && !User::Local()->IsSpectator ? events->ActiveEvent() : std::nullopt;
  const auto wallet = event ? events->Wallet() : nullptr;
  _head->SetDisplay(event.has_value());
  if (!event) return;
  const auto energy = wallet && wallet->Energy ? DescribeEnergy(*wallet->Energy) : "";
  // Compared outside the condition below, whose || would skip it after a new picture and leave the
  // old end stored.
  const bool isOther = std::exchange(_shownEnd, event->EndsAt) != event->EndsAt;
  if (std::exchange(_shownPicture, event->HudImageUrl) != event->HudImageUrl || isOther) {
    _head->Show({.Id = "event", .ImageUrl = event->HudImageUrl, .DeeplinkUrl = "vaziza://event-info",
                 .AdditionalText = energy, .BackgroundColor = *ParseHexColor("#359BF9"),
                 .EndsAt = event->EndsAt});
    const auto icon = _head->Q("_additionalIcon");
    icon->AddToClassList("icon-energy");
    icon->SetDisplay(true);
  }
  _head->SetAdditionalText(energy);
}

}  // namespace Vaziza::UI
