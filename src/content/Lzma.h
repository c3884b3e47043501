#pragma once

namespace Vaziza {

// Unpacks what the content service names ".xz": a bare LZMA stream behind a short header whose size field says nothing.
class LzmaDecoder {
 public:
  using Output = std::function<void(std::string_view bytes)>;

  explicit LzmaDecoder(Output output);
  ~LzmaDecoder();

  void Write(std::string_view packed);  // throws for damaged data
  void Finish() const;                  // throws if the end did not come

 private:
  struct Stream;
  std::unique_ptr<Stream> _stream;
};

}  // namespace Vaziza
