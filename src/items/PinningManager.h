#pragma once
#include "net/Changes.h"
#include "net/ISession.h"

namespace Vaziza {

// What the user has pinned: rooms, posts, emotes.
class IPinningManager {
 public:
  using ObjectPinType = fbs::networking::socket::user::ObjectPinType;

  virtual ~IPinningManager() = default;
  // `parentId`: the post of a comment.
  virtual Task<> PinObjectAsync(std::string objectId, ObjectPinType type, bool unpin,
                                std::optional<std::string> parentId = {}) = 0;
  virtual Task<std::vector<std::string>> GetPinnedObjectsAsync(ObjectPinType type) = 0;
};

class PinningManager final : public ModuleOf<PinningManager, IPinningManager> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  Task<> PinObjectAsync(std::string objectId, ObjectPinType type, bool unpin,
                        std::optional<std::string> parentId) override;
  Task<std::vector<std::string>> GetPinnedObjectsAsync(ObjectPinType type) override;

 private:
  struct Pins {
    std::optional<std::vector<std::string>> ids;  // none: not fetched in this session
    Ref<AsyncContext> loading;
    std::vector<std::pair<std::string, bool>> changes;  // made meanwhile, and whether each is an unpinning
  };
  Task<> Fetch(Ref<AsyncContext> context, ObjectPinType type);
  void Forget();

  std::map<ObjectPinType, Pins> _pins;
  Changes _changes;
  INJECT(ISession, _session);
};

}  // namespace Vaziza
