#pragma once
#include "core/ObjectId.h"

namespace Vaziza {

// The text of which an id was made, whatever it looks like: that is what servers know it by.
std::string SpellId(const ObjectId& id);

}  // namespace Vaziza
