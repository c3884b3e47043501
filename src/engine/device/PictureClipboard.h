#pragma once
#include <thread>

struct xcb_connection_t;

namespace Vaziza::Engine {

// The desktop's clipboard, for pictures; texts are the window's. Desktops leave what was copied with the program that
// has it: a thread hands it to whoever pastes, until somebody copies something else.
class PictureClipboard {
 public:
  PictureClipboard() = default;
  PictureClipboard(const PictureClipboard&) = delete;
  ~PictureClipboard() { Clear(); }

  bool Set(std::string png);  // false if this desktop has no clipboard for it

 private:
  void Clear();

  xcb_connection_t* _desktop = nullptr;
  uint32_t _window = 0;  // never seen: what is copied belongs to a window
  std::thread _handing;
};

}  // namespace Vaziza::Engine
