#pragma once

namespace Vaziza::Engine {

// Whoever asks for what was copied may have gone before the answer: X calls that an error, and would end the program.
void LiveWithXErrors();

}  // namespace Vaziza::Engine
