/*
 * Lends FlatBuffers builders from a pool shared by all threads, so that their memory is used
 * again. The constructor takes an idle builder or makes one, and the deleter of `_builder` brings
 * it back. Finish ends the loan early, once the bytes are copied out.
 */
#include "net/WireBuilder.h"

namespace Vaziza {

namespace {

struct Pool {
  std::mutex lock;
  std::vector<std::unique_ptr<flatbuffers::FlatBufferBuilder>> idle;
};

Pool& IdleBuilders() {
  static auto& pool = *new Pool;  // never destroyed: builders may come back while the program ends
  return pool;
}

}  // namespace

void FailWireCheck(const char* condition, const char* where) {
  throw WireError(fmt::format("{} does not hold in {}", condition, where));
}

WireBuilder::WireBuilder() {
  auto& pool = IdleBuilders();
  std::lock_guard guard(pool.lock);
  if (pool.idle.empty()) {
    _builder.reset(new flatbuffers::FlatBufferBuilder);
  } else {
    _builder.reset(pool.idle.back().release());
    pool.idle.pop_back();
  }
}

void WireBuilder::Return::operator()(flatbuffers::FlatBufferBuilder* builder) const {
  // Cleared before it is in the pool, since the next borrower takes it as it is. Clearing keeps
  // the allocated memory.
  builder->Clear();
  auto& pool = IdleBuilders();
  std::lock_guard guard(pool.lock);
  pool.idle.emplace_back(builder);
}

flatbuffers::Offset<flatbuffers::String> WireBuilder::Text(std::optional<std::string_view> text) {
  return text ? _builder->CreateString(*text) : 0;
}

flatbuffers::Offset<flatbuffers::Vector<uint8_t>> WireBuilder::Bytes(std::string_view bytes) {
  return _builder->CreateVector(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
}

std::string WireBuilder::TakeBytes() && {
  // The copy must come before the reset, which clears the buffer. Afterwards this WireBuilder has
  // no builder and can't be used again.
  std::string bytes(reinterpret_cast<const char*>(_builder->GetBufferPointer()), _builder->GetSize());
  _builder.reset();
  return bytes;
}

}  // namespace Vaziza
