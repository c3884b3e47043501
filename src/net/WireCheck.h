// What FlatBuffers asserts is checked in every build: a required field that was left out, an index past the end. Its
// headers include this one, by the compile definitions that all targets have.
#pragma once

namespace Vaziza {

[[noreturn]] void FailWireCheck(const char* condition, const char* where);

}  // namespace Vaziza

#define WIRE_CHECK(condition) ((condition) ? void() : ::Vaziza::FailWireCheck(#condition, __PRETTY_FUNCTION__))
