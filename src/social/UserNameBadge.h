/*
 * Names the badges that can follow a user name and builds the rich text that draws them and the
 * gap beside them.
 */
#pragma once
#include "base/EnumNames.h"

namespace Vaziza {

// What is drawn behind a user's name.
enum class UserNameBadge : int32_t { None, Bot, Owner, Staff, DEZuro, Moderator, NPC };
ENUM_NAMES(UserNameBadge, None, Bot, Owner, Staff, DEZuro, Moderator, NPC)

struct UserNameBadgeExtensions {
  static std::string Sprite(UserNameBadge badge) {
    // The enumerator's name becomes part of the sprite's name, so Bot asks for UserNameBadge-Bot;
    // renaming an enumerator needs a sprite renamed with it.
    return fmt::format(R"(<sprite="UserNameBadge-{}" name="badge">)", NameOf(badge));
  }
  static std::string VerboseSprite(UserNameBadge badge) {  // for the history of a chat
    if (badge == UserNameBadge::DEZuro) return "UserNameBadge-DEZuro";
    return fmt::format(R"(<sprite="UserNameBadge-Verbose-{}" name="badge">)", NameOf(badge));
  }
  static std::string_view Spacing(UserNameBadge badge) {
    return badge == UserNameBadge::Moderator || badge == UserNameBadge::Owner ? "<space=3px>" : "<space=6px>";
  }
};

}  // namespace Vaziza
