/*
 * Builds the row of badges that tell what is special about a machine now. Update discards the old
 * row and derives a new one from the machine; Add makes one badge and returns its label for the
 * caller to fill, and AddTime attaches a countdown to such a label. The countdowns are kept in
 * _countdowns until the next Update.
 */
#include "screens/gacha/UIGachaBadges.h"

#include "l10n/strings/screens/gacha.h"
#include "screens/gacha/SwappableRewards.h"
#include "shop/Gacha.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIGachaBadges, UIView)

void UIGachaBadges::Update(const Ref<const Shop::Gacha>& gacha) {
  // The countdowns were started on labels in these children, so they go first.
  _countdowns.clear();
  ClearAndDisposeChildren(*this);
  if (gacha->NumFreeSpins > 0) Add("gacha-badge--free", "").SetText(Strings::num_free, gacha->NumFreeSpins);
  if (!gacha->HasStarted()) {
    AddTime("", {.End = gacha->StartsAt, .Text = [](int seconds) {
      return seconds == 0 ? std::string(Strings::available) : Strings::releases_in.Format(LocalizedValue::TimeLeft(seconds));
    }});
  }
  // Where a machine has film spins, their badge takes the place of the one for its end.
  if (gacha->AdSpin) AddFilms(*gacha);
  else if (gacha->HasStarted()) AddExpiry(*gacha);
  if (gacha->IsSwappable()) {
    auto& label = Add("gacha-badge--swap", "icon-change");
    label.SetText(Strings::swappable);
    if (HasWonAnySwappableRewards(*gacha)) BindPress(*label.Parent(), [gacha] { OpenSwapping(gacha); });
  }
  SetDisplay(ChildCount() > 0);
}

UILabel& UIGachaBadges::Add(std::string_view style, std::string_view icon) {
  auto badge = Engine::Make<VisualElement>();
  badge->AddToClassList("left");
  badge->AddToClassList(style);
  if (!icon.empty()) {
    auto picture = Engine::Make<VisualElement>();
    picture->AddToClassList("icon");
    picture->AddToClassList(icon);
    badge->Add(picture);
  }
  auto label = Engine::Make<UILabel>();
  badge->Add(label);
  // Qualified because the two-string Add of this class hides the inherited one.
  VisualElement::Add(badge);
  return *label;
}

void UIGachaBadges::AddTime(std::string_view style, Countdown::Options time) {
  _countdowns.emplace_back(std::make_unique<Countdown>())->Start(Add(style, "icon-clock"), std::move(time));
}

void UIGachaBadges::AddFilms(const Shop::Gacha& gacha) {
  const auto& films = *gacha.AdSpin;
  // With 2 of 3 spins used the draw is still free; with 3 of 3 the badge counts down to the
  // renewal.
  if (films.UsedSpinsInPeriod < films.MaxSpinsInPeriod) return Add("gacha-badge--free", "icon-play-video").SetText(Strings::free_draw);
  AddTime("", {.End = films.RenewsAt, .Text = [](int seconds) {
    return seconds == 0 ? std::string(Strings::free_draw) : Strings::free_draw_in.Format(LocalizedValue::TimeLeft(seconds));
  }});
}

void UIGachaBadges::AddExpiry(const Shop::Gacha& gacha) {
  if (!gacha.ExpirationTime || Shop::HasBadge(gacha.Badges, Shop::ShopBadge::LimitedTime)) return;
  // Taken before AddTime adds the badge, so the count is the index this badge will get: 1 if one
  // badge is there already. Exactly seven days left is not yet urgent.
  AddTime("", {.End = gacha.ExpirationTime, .Text = [this, index = ChildCount()](int seconds) {
    Children()[size_t(index)]->EnableInClassList("urgent", seconds < 7 * 86400);
    return seconds == 0 ? std::string(Strings::expired) : Strings::amount_of_time_remaining.Format(LocalizedValue::TimeLeft(seconds));
  }});
}

}  // namespace Vaziza::UI
