#pragma once

namespace Vaziza::Lua {

// A file of a world that its scripts read.
class TextAsset {
 public:
  TextAsset(std::string name, std::string data) : _name(std::move(name)), _data(std::move(data)) {}
  const std::string& Name() const { return _name; }
  const std::string& Data() const { return _data; }
  const std::string& Text() const { return _data; }

 private:
  std::string _name, _data;
};

}  // namespace Vaziza::Lua
