#pragma once

namespace Vaziza::Engine {

// The name of an element, a class, a type or a custom property, as a number: selectors compare many of them. Main
// thread only.
class StyleName {
 public:
  constexpr StyleName() = default;  // none
  explicit StyleName(std::string_view text);

  const std::string& Text() const;
  constexpr uint32_t Number() const { return _number; }
  constexpr explicit operator bool() const { return _number != 0; }
  friend constexpr auto operator<=>(StyleName, StyleName) = default;

 private:
  uint32_t _number = 0;
};

}  // namespace Vaziza::Engine
