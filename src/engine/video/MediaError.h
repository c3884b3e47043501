#pragma once

namespace Vaziza::Engine {

// Sound or pictures that cannot be read or written.
class MediaError : public Error {
 public:
  using Error::Error;
};

}  // namespace Vaziza::Engine
