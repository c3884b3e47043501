#pragma once

namespace Vaziza {

enum class OwnedRoomAccessPolicy;

// What records say, in the user's language.
std::string ToDisplayName(fbs::room::AccessPolicy policy);
std::string ToDisplayName(OwnedRoomAccessPolicy policy);
std::string WithBetaBadge(std::string_view text);

// The name of what an avatar does; empty for reactions that are only a picture.
std::string_view ToAnimationName(fbs::networking::socket::room::ReactionType reaction);

}  // namespace Vaziza
