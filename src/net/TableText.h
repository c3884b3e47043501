#pragma once
#include <flatbuffers/idl.h>

namespace Vaziza {

// As JSON. Later versions of FlatBuffers call it otherwise, and tell what went wrong.
inline std::string TextOfTable(const flatbuffers::Parser& schema, const void* table, const std::string& type) {
  std::string text;
#if FLATBUFFERS_VERSION_MAJOR < 23
  const bool isShown = flatbuffers::GenerateTextFromTable(schema, table, type, &text);
#else
  const bool isShown = !flatbuffers::GenTextFromTable(schema, table, type, &text);
#endif
  if (!isShown) throw Error(fmt::format("{} can't be shown", type));
  return text;
}

}  // namespace Vaziza
