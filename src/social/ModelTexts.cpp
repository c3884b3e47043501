/*
 * Turns enum values into texts for the user or names of animations, and appends a badge to a text.
 * The lookups are plain switches in which a value without a case gets a fallback, so a new value
 * needs a case of its own to be shown properly.
 */
#include "social/ModelTexts.h"

#include "l10n/RightToLeft.h"
#include "l10n/strings/social.h"
#include "rooms/OwnedRoomAccess.h"

namespace Vaziza {

std::string ToDisplayName(fbs::room::AccessPolicy policy) {
  using enum fbs::room::AccessPolicy;
  switch (policy) {
    case Everyone: return Strings::everyone;
    case OnlyMe: return Strings::only_me;
    case CrewOnly: return Strings::only_my_crew;
    case VipOnly: return Strings::only_vips;
    case MyTeleportsOnly: return Strings::only_my_teleports;
    case CrewTeleportsOnly: return Strings::only_crew_teleports;
    case ModsAndDesignersOnly: return Strings::only_room_mods_and_designers;
    case MandatoryOutfit: return Strings::mandatory_outfit;
    case InviteOnly: return Strings::only_by_invitation;
    // The policy comes from the wire schema, so values without a text here still get a readable
    // answer.
    default: return Strings::not_available;
  }
}

std::string ToDisplayName(OwnedRoomAccessPolicy policy) {
  switch (policy) {
    case OwnedRoomAccessPolicy::Everyone: return Strings::everyone;
    case OwnedRoomAccessPolicy::Friends: return Strings::friends;
    case OwnedRoomAccessPolicy::Followers: return Strings::followers;
    case OwnedRoomAccessPolicy::MyCrew: return Strings::only_my_crew;
  }
  return Strings::not_available;
}

std::string WithBetaBadge(std::string_view text) {
  // The gap is 4 pixels, negated for right-to-left scripts; the text itself stays in front of the
  // badge in the string either way.
  const int space = Localization::RightToLeft::IsEnabled() ? -4 : 4;
  return fmt::format(R"({}<space={}px><sprite="BetaBadge" name="badge">)", text, space);
}

// The views point to string literals, so callers may keep them.
std::string_view ToAnimationName(fbs::networking::socket::room::ReactionType reaction) {
  using enum fbs::networking::socket::room::ReactionType;
  switch (reaction) {
    case Clap: return "reaction-clap";
    case Heart: return "reaction-heart";
    case Thumbs: return "reaction-thumbs";
    case Wave: return "reaction-wave";
    case Wink: return "reaction-wink";
    default: return "";
  }
}

}  // namespace Vaziza
