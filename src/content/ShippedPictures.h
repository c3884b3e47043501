#pragma once

namespace Vaziza {

namespace Engine {
class Texture;
}

// Pictures that come with the program: "Gold" is assets/pictures/Gold.svg, in the size of its page, or a .png or .webp.
// Whoever asks for the same one gets the same texture. Main thread.
class ShippedPictures {
 public:
  static Ref<Engine::Texture> Find(const std::string& name);          // at once; none if there is none
  static Task<Ref<Engine::Texture>> FindAsync(std::string name);  // leaves the decoding to a worker
};

}  // namespace Vaziza
