#pragma once
#include "core/Newest.h"

namespace Vaziza {

class WorldInfo;
struct RoomAddress;

// Asks the user what a world is like, once there has been time to see it.
class WorldReviewScheduler final : public ModuleOf<WorldReviewScheduler> {
 public:
  // Of the world that the user is about to enter, without an opinion yet.
  void SetPendingReview(Ref<const WorldInfo> world, std::chrono::seconds timeSpent) { _pending = {world, timeSpent}; }

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { _waiting.Cancel(); }

 private:
  struct PendingWorldReview {
    Ref<const WorldInfo> world;
    std::chrono::seconds timeSpent{};  // there, before this visit
  };

  Task<> WaitAndAsk();
  bool IsIn(const RoomAddress& address) const;

  PendingWorldReview _pending;
  Newest _waiting;
};

}  // namespace Vaziza
