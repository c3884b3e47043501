#pragma once
#include "l10n/LocalizedString.h"

namespace Vaziza::UI {

// The text that markup names by its key. None if nobody knows the key, or while no texts are loaded.
std::optional<LocalizedString> FindText(std::string_view key);

}  // namespace Vaziza::UI
