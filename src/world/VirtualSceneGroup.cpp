/*
 * Hands out numbers per group name from one static map that all callers share. A group's counter
 * grows only when none of its numbers is free.
 */
#include "world/VirtualSceneGroup.h"

#include "engine/EngineLog.h"

namespace Vaziza {

namespace {

struct VirtualSceneGroupKeys {
  int CurrentId = 0;
  std::vector<int> RecycledIds;
};

auto& Groups() {
  static std::map<std::string, VirtualSceneGroupKeys, std::less<>> groups;
  return groups;
}

}  // namespace

int VirtualSceneGroupIdStore::GetId(const std::string& groupName) {
  auto& keys = Groups()[groupName];
  // After 1, 2 and 3 are given out and 1, then 3 come back, the next are 3, 1 and 4.
  if (keys.RecycledIds.empty()) return ++keys.CurrentId;
  const int id = keys.RecycledIds.back();
  keys.RecycledIds.pop_back();
  return id;
}

// Give each number back once only: a duplicate in the list would put two scenes in the same place.
void VirtualSceneGroupIdStore::RecycleId(const std::string& groupName, int id) {
  auto found = Groups().find(groupName);
  if (found == Groups().end()) {
    Engine::LogError("VirtualSceneGroupIdStore: RecycleId called for non-existing group " + groupName);
  } else {
    found->second.RecycledIds.push_back(id);
  }
}

void VirtualSceneGroupIdStore::Reset() { Groups().clear(); }

}  // namespace Vaziza
