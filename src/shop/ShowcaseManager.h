#pragma once
#include <unordered_set>

#include "items/ItemKey.h"
#include "net/Changes.h"

namespace Vaziza {

class GameItem;

// Behind shop/Showcase.h. Knows what the local user displays once somebody has looked at it.
class ShowcaseManager final : public ModuleOf<ShowcaseManager> {
 public:
  Task<std::vector<Ref<GameItem>>> GetShowcaseAsync(std::string userId);
  Task<> Change(Ref<const GameItem> item, bool isShown);
  bool IsInShowcase(const GameItem& item) const;

  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  struct Wish {
    Ref<const GameItem> Item;
    bool IsShown = false;
    bool operator==(const Wish& other) const { return IsShown == other.IsShown; }
  };
  Task<> Send(Wish wish);

  std::unordered_set<ItemKey> _shown;
  Wishes<Wish> _wishes{[this](const std::string&, Wish wish) { return Send(std::move(wish)); }};
};

}  // namespace Vaziza
