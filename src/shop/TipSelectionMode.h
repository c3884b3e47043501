#pragma once

namespace Vaziza {

enum class TipSelectionMode { Inbox, VW, TipJar };  // where somebody gives it

}  // namespace Vaziza
