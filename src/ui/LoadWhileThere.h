#pragma once

namespace Vaziza::UI {

class UIView;

// For what a view shows besides, and nobody misses for a moment: it is asked for again, less and less often, until it
// has come or the view has gone. The latest of a name counts.
//
//   LoadWhileThere(*this, "UITipJar.Load", [this]() -> Task<> { Show(co_await ...); });
void LoadWhileThere(UIView& view, const std::string& what, std::function<Task<>()> load);

}  // namespace Vaziza::UI
