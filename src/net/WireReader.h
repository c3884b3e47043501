#pragma once
#include "net/WireBuilder.h"

namespace Vaziza {

// A table read in place, together with the received bytes that it lies in. To keep a part of one:
// Received<User>(answer, answer->user()).
template <class T>
using Received = Ref<const T>;

// Copies a buffer to aligned memory and checks that its root is a T. Buffers that lie inside of others are read this way
// too: nothing aligns them.
template <class T>
Received<T> ReadBuffer(std::span<const uint8_t> buffer) {
  auto bytes = std::make_shared<const std::vector<uint8_t>>(buffer.begin(), buffer.end());
  flatbuffers::Verifier verifier(bytes->data(), bytes->size());
  if (!verifier.VerifyBuffer<T>()) throw WireError(std::string("Not a valid ") + T::GetFullyQualifiedName());
  return Received<T>(bytes, flatbuffers::GetRoot<T>(bytes->data()));
}
template <class T>
Received<T> ReadBuffer(const flatbuffers::Vector<uint8_t>* buffer) {
  return ReadBuffer<T>(buffer ? std::span(buffer->data(), buffer->size()) : std::span<const uint8_t>());
}

}  // namespace Vaziza
