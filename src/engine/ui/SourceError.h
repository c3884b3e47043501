#pragma once

namespace Vaziza::Engine {

// A mistake in a file of markup or styles: "src/screens/UIProfile.xml:12: ...".
struct SourceError {
  std::string file;
  int line = 0;
  std::string message;
  std::string ToString() const { return fmt::format("{}:{}: {}", file, line, message); }
};

}  // namespace Vaziza::Engine
