/*
 * Turns event properties into one compact JSON object that keeps their order; bytes that aren't
 * valid UTF-8 are replaced, where dump would otherwise throw.
 */
#include "analytics/AnalyticsEvent.h"

#include <nlohmann/json.hpp>

namespace Vaziza::Analytics {

std::string WriteJson(const Properties& properties) {
  auto object = nlohmann::ordered_json::object();
  for (auto& [name, value] : properties) {
    std::visit([&](auto& known) { object.emplace(name, known); }, value);  // what comes twice keeps the first
  }
  return object.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

}  // namespace Vaziza::Analytics
