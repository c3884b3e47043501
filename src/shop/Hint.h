#pragma once
#include "l10n/LocalizedString.h"

namespace Vaziza::Shop {

// The line that explains something of the shop: a collection, a section, a gacha.
struct Hint {
  static constexpr std::string_view UssIconFire = "icon-fire", UssIconHint = "icon-hint-new",
                                    UssIconCrewHeart = "icon-crew-heart";

  std::optional<LocalizedString> Text{};
  std::string PrelocalizedText{};  // from the server; it wins
  std::string IconClass{};
  std::string IconUrl{};  // it wins
};

}  // namespace Vaziza::Shop
