#pragma once
#include "social/CrewFlag.h"

namespace Vaziza {

// A group of users with a flag of its own. To change one, copy it.
struct Crew {
  std::string Id, Name;
  std::optional<CrewFlag> Flag{};
  int32_t MembersCount = 0, MaxMembers = 0;
  bool IsPublic = false;  // anybody may join

  static Ref<const Crew> Read(const fbs::crew::Crew* crew);  // may be none
};

}  // namespace Vaziza
