#pragma once

namespace Vaziza {

// A random name that nobody else gives.
struct Guid {
  // As files store it: the first field, the second and the third begin with their lowest byte.
  std::array<uint8_t, 16> bytes{};

  static Guid New();
  std::string ToString() const;  // "6f9619ff-8b86-4011-b42d-00cf4fc964ff"
  friend bool operator==(const Guid&, const Guid&) = default;
};

}  // namespace Vaziza
