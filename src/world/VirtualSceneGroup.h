#pragma once
#include "engine/DataAsset.h"

namespace Vaziza {

// Numbers for the scenes of each group, by its name: free ones are given out again, the latest first.
class VirtualSceneGroupIdStore {
 public:
  static int GetId(const std::string& groupName);  // from 1 on
  static void RecycleId(const std::string& groupName, int id);
  static void Reset();
};

// Where scenes of a kind stand: each has a place of its own, one step from the next.
class VirtualSceneGroup final : public Engine::DataAsset {
 public:
  Vector3 origin, grow{5, 0, 0};

  int AllocId() const { return VirtualSceneGroupIdStore::GetId(Name()); }
  void ReleaseId(int id) const { VirtualSceneGroupIdStore::RecycleId(Name(), id); }
  Vector3 GetOrigin(int id) const { return origin + grow * static_cast<float>(id - 1); }

 protected:
  void ReadFields(Engine::DataReader& fields) override { FIELDS(origin, grow); }
};

}  // namespace Vaziza
