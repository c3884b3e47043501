#pragma once
#include "analytics/RoomEvents.h"

namespace Vaziza {

// What the user does in rooms, for the report on their visit.
namespace Analytics {

struct EmoteSelected {
  std::string EmoteId;
};
enum class RoomScreenshotAction { Open, Share, Save, Post };
struct SocialLinkOpened {  // on a profile
  fbs::user::SocialLinkType Type;
};
struct MessageSent {};  // in a conversation

}  // namespace Analytics

class RoomVisitTracker final : public ModuleOf<RoomVisitTracker> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  struct Visit {
    double Begin;
    Analytics::VwFinishedVisit Event;
    std::map<std::string, int> Emotes{};
  };
  void End();

  double _loadingSince = 0;
  std::optional<Visit> _visit;
};

}  // namespace Vaziza
