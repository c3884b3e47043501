#pragma once
#include "base/ByteReader.h"
#include "base/Json.h"

namespace Vaziza::Lua {

// Values of scripts as bytes, a tag before each: nil, numbers, texts, tables within tables, plain values, objects by
// their number. What ends within a value is an error.
Json ReadSerializedValue(ByteReader& reader);
Json ReadSerializedArguments(std::span<const uint8_t> bytes);  // one after the other: an array

}  // namespace Vaziza::Lua
