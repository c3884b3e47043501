#pragma once
#include <string_view>

namespace Vaziza::Loopback {

// The username of whoever has deleted the account. Nobody else can have it: names have no blanks.
constexpr std::string_view DeletedName = "deleted account";

}  // namespace Vaziza::Loopback
