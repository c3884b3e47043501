/*
 * Gives the standard library's shared and weak pointers shorter names.
 */
#pragma once
#include <memory>

namespace Vaziza {

template <class T>
using Ref = std::shared_ptr<T>;
template <class T>
using Weak = std::weak_ptr<T>;

}  // namespace Vaziza
