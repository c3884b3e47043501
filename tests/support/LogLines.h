#pragma once
#include "engine/EngineLog.h"

namespace Vaziza {

// What the log says for as long as this lives. For tests of one thread.
class LogLines {
 public:
  bool Contain(std::string_view text) const {
    return std::ranges::any_of(_lines, [&](auto& line) { return line.contains(text); });
  }

 private:
  std::vector<std::string> _lines;
  Connection _listening =
      Engine::ListenToLog([this](Engine::LogKind, std::string_view line) { _lines.emplace_back(line); });
};

}  // namespace Vaziza
