#pragma once
#include <stop_token>

#include "engine/net/Http.h"

struct AVIOContext;

namespace Vaziza::Engine {

// What FFmpeg reads of an address, by our own HTTP: a redirect leads where pictures may lead, too, and never into the
// user's own network. For the thread that reads, which waits here.
class HttpInput {
 public:
  // An interruption ends whatever it waits for. Throws if nobody answers, or with a refusal.
  HttpInput(std::string address, std::function<bool()> isInterrupted);

  const std::string& Address() const { return _address; }  // where redirects have led
  AVIOContext* MakeContext();                              // it reads from here, and must not outlive it

 private:
  void Open(int64_t position);
  void Wait(const std::function<Task<>()>& work);
  int Read(uint8_t* buffer, int size);
  int64_t Seek(int64_t offset, int whence);

  std::string _address;
  const std::function<bool()> _isInterrupted;
  std::stop_source _stop;
  std::optional<HttpStream> _stream;
  std::string _piece;
  size_t _used = 0;             // of the piece
  int64_t _position = 0, _size = -1;  // -1: it is not known
  bool _hasParts = false;       // it may be read from anywhere
};

}  // namespace Vaziza::Engine
