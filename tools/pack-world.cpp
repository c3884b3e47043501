// pack-world FOLDER OUTPUT
//
// Packs a world for those who serve it: tools/content/World.h.
#include <iostream>

#include "content/World.h"

int main(int count, char** arguments) {
  // The program's own name counts as one, so a folder and an output make 3. Wrong usage exits with
  // 2, a failed run with 1.
  if (count != 3) {
    std::cerr << "usage: pack-world FOLDER OUTPUT\n";
    return 2;
  }
  try {
    const Vaziza::Content::Path folder = arguments[1];
    // A file left out is named but doesn't fail the run: the program goes on and still exits with
    // 0.
    for (auto& file : Vaziza::Content::PackWorld(folder, arguments[2])) {
      std::cerr << fmt::format("pack-world: {} isn't there for the client: a file may have 4 MB, a sound 2\n", file);
    }
    for (auto& place : Vaziza::Content::FindOldPictures(folder)) {
      // canonical() makes a path such as "worlds/harbour/" or "." end in a real folder name;
      // filename() alone would give nothing or a dot. It throws if the folder is missing, which
      // ends in the handlers below.
      const auto world = canonical(folder).filename().string();
      std::cerr << fmt::format("pack-world: {1}/scene.json has changed since its scene.glb was made, and people see what stood "
                               "there before. ./draw --make {0}/{1} makes it anew\n", world, place);
    }
    return 0;
  } catch (const Vaziza::Error& error) {
    std::cerr << "pack-world: " << error.Message() << '\n';
  } catch (const std::exception& error) {
    std::cerr << "pack-world: " << error.what() << '\n';
  }
  return 1;
}
