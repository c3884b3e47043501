#pragma once

namespace Vaziza::Engine {

// Closes texts so that only the password opens them again, each only under the name that it was closed for.
class Seal {
 public:
  explicit Seal(std::string_view password);  // one that nobody can guess: it is not made any stronger
  std::string Close(std::string_view name, std::string_view text) const;  // letters and digits
  std::optional<std::string> Open(std::string_view name, std::string_view closed) const;

 private:
  std::array<unsigned char, 32> _key;
};

}  // namespace Vaziza::Engine
