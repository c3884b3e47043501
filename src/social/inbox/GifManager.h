#pragma once
#include "core/Module.h"
#include "social/inbox/Gif.h"

namespace Vaziza {

// A GIF in two sizes.
struct GifMedia {
  Inbox::Gif Tiny, Medium;
};

struct GifPage {
  std::vector<GifMedia> Results;
  std::string Next;  // where the next page begins; empty: there is none
};

// Finds GIFs in a service on the web. The environment says where it is, and has the key to it.
class GifManager final : public ModuleOf<GifManager> {
 public:
  // Those that are popular now if nothing is searched for. Without a connection there are none.
  Task<GifPage> SearchAsync(std::string text, std::string position = "");

  static GifPage Read(std::string_view answer);
};

}  // namespace Vaziza
