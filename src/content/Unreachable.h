#pragma once

namespace Vaziza {

// Whether the way to a picture or another file failed, and not what was asked for: a moment later it may be had.
bool IsUnreachable(const std::exception_ptr& error);

}  // namespace Vaziza
