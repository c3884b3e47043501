#pragma once
#include "social/Activities.h"

namespace Vaziza {

// What the list of activities says in one line, whatever it is about.
struct ActivityLine {
  std::string Title, Comment{};
  std::optional<Clock::Utc> Time{}, ExpiresAt{};

  // At its start: one of them
  Ref<Vaziza::User> User{};
  std::string ImageUrl{}, FurnitureId{};
  Ref<const GameItem> Item{};

  // At its end
  Ref<Vaziza::Post> Post{};
  std::string PlaceUrl{};
  bool IsNew = false;

  std::function<void()> OnPress{};

  static ActivityLine Of(const Activity& activity);
  static ActivityLine Of(const PinnedActivity& activity);
};

}  // namespace Vaziza
