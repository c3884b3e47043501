#pragma once

namespace Vaziza::Engine {

// Sound or pictures that cannot be read or written.
class MediaError : public Error {
 public:
  using Error::Error;
  std::string_view Name() const override { return "MediaError"; }
};

}  // namespace Vaziza::Engine
