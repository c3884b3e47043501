#pragma once
#include "base/Error.h"

namespace Vaziza::Engine {

// Thrown where a caller passed nothing for something that is needed. World scripts are told the parameter's name.
class MissingArgument final : public Error {
 public:
  explicit MissingArgument(std::string parameter)
      : Error("The argument '" + parameter + "' is missing"), _parameter(std::move(parameter)) {}
  const std::string& Parameter() const { return _parameter; }

 private:
  std::string _parameter;
};

}  // namespace Vaziza::Engine
