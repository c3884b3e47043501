#include "ui/LoadWhileThere.h"

#include "core/Newest.h"
#include "net/InBackground.h"
#include "ui/UIView.h"
#include "ui/UIViewExtensions.h"

namespace Vaziza::UI {

// The view is held while an answer is under way, and not in between.
void LoadWhileThere(UIView& view, const std::string& what, std::function<Task<>()> load) {
  const auto loading = std::make_shared<Newest>();
  loading->Run([there = Watch(view), what, load = std::move(load)] {
    return KeepAsking(what, [&]() -> Task<> {
      if (const auto held = there()) co_await load();
    });
  });
  view.SetUserProperty(what, loading);  // where the one before ends
}

}  // namespace Vaziza::UI
