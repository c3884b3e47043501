#pragma once
#include "ui/UIView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza {

namespace Shop {
class Gacha;
}

namespace UI {

// What is special about a machine now: spins that cost nothing, its beginning, its end, whether things can be swapped.
class UIGachaBadges : public UIView {
  ELEMENT(UIGachaBadges)

 public:
  void Update(const Ref<const Shop::Gacha>& gacha);

 private:
  UILabel& Add(std::string_view style, std::string_view icon);
  void AddTime(std::string_view style, Countdown::Options time);
  void AddFilms(const Shop::Gacha& gacha);
  void AddExpiry(const Shop::Gacha& gacha);

  std::vector<std::unique_ptr<Countdown>> _countdowns;
};

}  // namespace UI

}  // namespace Vaziza
