#pragma once

namespace Vaziza {

// What a program was started with, option by option:
//
//   for (Arguments arguments(count, texts); auto name = arguments.Next();) {
//     if (name == "--scale") scale = arguments.Number<float>();
//     else arguments.Refuse();
//   }
class Arguments {
 public:
  Arguments(int count, char** texts) : _rest(texts + std::min(count, 1), texts + count) {}

  bool AreLeft() const { return !_rest.empty(); }
  std::optional<std::string_view> Next() {
    if (_rest.empty()) return std::nullopt;
    _name = _rest.front();
    _rest = _rest.subspan(1);
    return _name;
  }
  std::string Value() {  // of the option that came last
    if (_rest.empty()) throw Error(fmt::format("{} needs a value", _name));
    std::string value = _rest.front();
    _rest = _rest.subspan(1);
    return value;
  }
  template <class N>
  N Number() {  // above 0
    return ToNumber<N>(Value());
  }
  Vector2Int Size() {
    const std::string size = Value();
    const auto sides = Split(size, 'x');
    if (sides.size() != 2) throw Error(fmt::format("{} is given as WIDTHxHEIGHT", _name));
    return {ToNumber<int>(sides[0]), ToNumber<int>(sides[1])};
  }
  // All that are left, each an option with a value, for programs that need no more.
  std::map<std::string, std::string> Values(std::initializer_list<std::string_view> known) {
    std::map<std::string, std::string> values;
    while (auto name = Next()) {
      if (std::ranges::find(known, *name) == known.end()) Refuse();
      values[std::string(*name)] = Value();
    }
    return values;
  }
  [[noreturn]] void Refuse() const { throw Error(fmt::format("{} is unknown", _name)); }

 private:
  template <class N>
  N ToNumber(std::string_view text) const {
    auto number = Parse<N>(text);
    if (!number || !(*number > 0)) throw Error(fmt::format("{}: '{}' is no positive number", _name, text));
    return *number;
  }

  std::span<char*> _rest;
  std::string_view _name;
};

}  // namespace Vaziza
