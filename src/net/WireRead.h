#pragma once
#include "net/WireBuilder.h"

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

// What a record cannot do without.
template <class T>
const T& Needed(const T* table) {
  if (!table) throw WireError(std::string("No ") + T::GetFullyQualifiedName());
  return *table;
}

// What `read` makes of each table. One that lacks what it needs is logged and left out: it must not take the others
// with it.
void LogSkipped(std::string_view type, const Error& error);
template <class T, class F>
auto ReadAll(const flatbuffers::Vector<flatbuffers::Offset<T>>* tables, F read) {
  std::vector<std::decay_t<std::invoke_result_t<F&, const T&>>> records;
  if (tables) records.reserve(tables->size());
  for (const T* table : Entries(tables)) {
    try {
      records.push_back(read(*table));
    } catch (const Error& error) {
      LogSkipped(T::GetFullyQualifiedName(), error);
    }
  }
  return records;
}
template <class Record, class T>
std::vector<Ref<Record>> ReadAll(const flatbuffers::Vector<flatbuffers::Offset<T>>* tables) {
  return ReadAll(tables, [](const T& table) { return std::make_shared<Record>(table); });
}

}  // namespace Vaziza
