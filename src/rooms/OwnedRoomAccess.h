/*
 * Reduces the access rules of an owned room, from a server message or from a list of selected
 * policies, to four independent flags that can be compared.
 */
#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

enum class OwnedRoomAccessPolicy { Everyone, Friends, Followers, MyCrew };
ENUM_NAMES(OwnedRoomAccessPolicy, Everyone, Friends, Followers, MyCrew)

// Who may enter somebody's room in a world.
struct OwnedRoomAccess {
  bool All = false, Friends = false, Followers = false, Crew = false;

  static OwnedRoomAccess Read(const fbs::world::OwnedRoomAccess& access) {
    return {access.all(), access.friends(), access.followers(), access.crew()};
  }
  // Order and duplicates in the selection make no difference. Friends with MyCrew gives false,
  // true, false, true; an empty selection gives four times false.
  static OwnedRoomAccess Of(std::span<const OwnedRoomAccessPolicy> selected) {
    auto has = [&](OwnedRoomAccessPolicy policy) { return std::ranges::find(selected, policy) != selected.end(); };
    using enum OwnedRoomAccessPolicy;
    return {has(Everyone), has(OwnedRoomAccessPolicy::Friends), has(OwnedRoomAccessPolicy::Followers), has(MyCrew)};
  }
  friend bool operator==(const OwnedRoomAccess&, const OwnedRoomAccess&) = default;
};

}  // namespace Vaziza
