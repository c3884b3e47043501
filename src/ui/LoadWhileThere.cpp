#include "ui/LoadWhileThere.h"

#include "core/Newest.h"
#include "net/InBackground.h"
#include "ui/UIView.h"
#include "ui/UIViewExtensions.h"

namespace Vaziza::UI {

// The view is held while an answer is under way, and not in between.
void LoadWhileThere(UIView& view, const std::string& what, std::function<Task<>()> load) {
  using Loads = std::map<std::string, Newest>;  // they end with the view
  constexpr auto key = "LoadWhileThere";
  const auto* known = view.GetUserProperty(key);
  const auto loads = known ? std::any_cast<Ref<Loads>>(*known) : std::make_shared<Loads>();
  if (!known) view.SetUserProperty(key, loads);
  (*loads)[what].Run([there = Watch(view), what, load = std::move(load)] {
    return KeepAsking(what, [&]() -> Task<> {
      if (const auto held = there()) co_await load();
    });
  });
}

}  // namespace Vaziza::UI
