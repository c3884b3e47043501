#pragma once
#include <string>

namespace Vaziza {

// What scripts of worlds can use, for those who write them.
std::string ListTypes();                            // a line each
std::string DescribeType(const std::string& name);  // its members and those of its bases; throws if there is none
// What it takes, a line for each way: "Character:MoveTo(Vector3, number?)", where the question mark may be left out.
std::string DescribeMember(const std::string& type, const std::string& name);

}  // namespace Vaziza
