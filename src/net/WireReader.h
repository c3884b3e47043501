#pragma once
#include "net/WireBuilder.h"

namespace Vaziza {

// A table read in place, together with the received bytes that it lies in. To keep a part of one:
// Received<User>(answer, answer->user()).
template <class T>
using Received = Ref<const T>;

// Copies a buffer to aligned memory and checks that its root is a T. Buffers that lie inside others are read this way
// too, since nothing aligns them there: not with the generated nested_root().
template <class T>
Received<T> ReadBuffer(std::string_view buffer) {
  auto bytes = std::make_shared<const std::string>(buffer);
  flatbuffers::Verifier verifier(reinterpret_cast<const uint8_t*>(bytes->data()), bytes->size());
  if (!verifier.VerifyBuffer<T>()) throw WireError(std::string("Not a valid ") + T::GetFullyQualifiedName());
  return Received<T>(bytes, flatbuffers::GetRoot<T>(bytes->data()));
}
template <class T>
Received<T> ReadBuffer(const flatbuffers::Vector<uint8_t>* buffer) {
  if (!buffer) throw WireError(std::string("No ") + T::GetFullyQualifiedName());
  return ReadBuffer<T>(std::string_view(reinterpret_cast<const char*>(buffer->data()), buffer->size()));
}

}  // namespace Vaziza
