// pack-world FOLDER OUTPUT
//
// Packs a world for those who serve it: tools/content/World.h.
#include <iostream>

#include "content/World.h"

int main(int count, char** arguments) {
  if (count != 3) {
    std::cerr << "usage: pack-world FOLDER OUTPUT\n";
    return 2;
  }
  try {
    Vaziza::Content::PackWorld(arguments[1], arguments[2]);
    return 0;
  } catch (const Vaziza::Error& error) {
    std::cerr << "pack-world: " << error.Message() << '\n';
  } catch (const std::exception& error) {
    std::cerr << "pack-world: " << error.what() << '\n';
  }
  return 1;
}
