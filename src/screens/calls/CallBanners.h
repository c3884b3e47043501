#pragma once

namespace Vaziza::UI {

// Whoever is called can answer where that is told, as long as the connection is held.
Connection ShowCallBanners();

}  // namespace Vaziza::UI
