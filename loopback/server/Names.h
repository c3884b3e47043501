#pragma once
#include "base/Pattern.h"

namespace Vaziza::Loopback {

// Others can mention whoever is called so.
inline bool IsGoodUsername(const std::string& name) {
  static const Pattern mentioned("^[\\w.]+$");
  return !name.contains("rude") && mentioned.Matches(name);
}

}  // namespace Vaziza::Loopback
