#pragma once
#include "commands/Posts.h"

namespace Vaziza {

// The page on which moderators warn or ban who is named, or who wrote the post or comment.
Ref<UI::UIView> MakeModeration(const Moderate& about);

}  // namespace Vaziza
