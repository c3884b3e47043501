#pragma once

namespace Vaziza {

// A message was built wrongly, or what was received is none.
class WireError : public Error {
 public:
  using Error::Error;
};

// The builder of one message, on loan from a pool to which it returns by itself, also after an error.
//
//   WireBuilder builder;
//   auto request = feed::CreateGetPostRequest(builder, builder.Text(postId));
class WireBuilder {
 public:
  WireBuilder();

  operator flatbuffers::FlatBufferBuilder&() { return *_builder; }
  flatbuffers::FlatBufferBuilder* operator->() { return _builder.get(); }

  // An absent text leaves its field out; an empty one is written.
  flatbuffers::Offset<flatbuffers::String> Text(std::optional<std::string_view> text);
  flatbuffers::Offset<flatbuffers::Vector<uint8_t>> Bytes(std::string_view bytes);

  template <class T>
  std::string Finish(flatbuffers::Offset<T> root) && {
    _builder->Finish(root);
    return std::move(*this).TakeBytes();
  }

 private:
  struct Return {
    void operator()(flatbuffers::FlatBufferBuilder* builder) const;
  };

  std::string TakeBytes() &&;

  // Builders stay where they are: the pool of shared strings in one points into it.
  std::unique_ptr<flatbuffers::FlatBufferBuilder, Return> _builder;
};

}  // namespace Vaziza
