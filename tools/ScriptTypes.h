#pragma once
#include <string>

namespace Vaziza {

// What scripts of worlds can use, for those who write them.
std::string ListTypes();                            // a line each
std::string DescribeType(const std::string& name);  // its members and those of its bases; throws if there is none

}  // namespace Vaziza
