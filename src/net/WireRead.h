#pragma once

// What tables leave out, as the rest of the program has it. A text that must be there is flatbuffers::GetString.
namespace Vaziza {

template <class Vector>
struct WireEntries {
  typename Vector::const_iterator first, last;
  auto begin() const { return first; }
  auto end() const { return last; }
};
// An absent vector has no entries: for (auto* item : Entries(response.items())).
template <class T>
WireEntries<flatbuffers::Vector<T>> Entries(const flatbuffers::Vector<T>* vector) {
  if (!vector) return {};
  return {vector->begin(), vector->end()};
}

inline std::optional<std::string> OptionalText(const flatbuffers::String* text) {
  return text ? std::optional(text->str()) : std::nullopt;
}
inline std::vector<std::string> Texts(const flatbuffers::Vector<flatbuffers::Offset<flatbuffers::String>>* texts) {
  std::vector<std::string> all;
  for (auto* text : Entries(texts)) all.push_back(text->str());
  return all;
}

}  // namespace Vaziza
