#pragma once
#include <nlohmann/json.hpp>

namespace Vaziza::Loopback {

// What will be in so many seconds, as somebody hears of it who asks so much later.
inline void Age(nlohmann::json& value, int64_t age) {
  if (!value.is_structured()) return;
  for (auto& [name, each] : value.items()) {
    auto& seconds = each.is_object() && each.contains("value") ? each["value"] : each;
    if (name.ends_with("_in") && seconds.is_number()) seconds = std::max<int64_t>(seconds.get<int64_t>() - age, 0);
    else Age(each, age);
  }
}

}  // namespace Vaziza::Loopback
