#pragma once

namespace Vaziza::UI::Tools {

// What can't be read or reached on the screen as it is now, a line for each. What a list or a drawer can bring there, and
// what belongs to people in a room and goes where they go, is no fault. Pictures that cover a text, and colours, aren't
// seen.
std::vector<std::string> FindFaults();

}  // namespace Vaziza::UI::Tools
