#include "engine/device/Device.h"

#include <fstream>

namespace Vaziza::Engine {

void ScreenFacts::ReadFields(DataReader& fields) {
  FIELDS(density, dpi, refreshRate, statusBar, bottomInset, isLandscape, isTablet);
}

MemoryFacts MemoryFacts::Read() {
  MemoryFacts facts;
  std::string word;
  uint64_t value = 0;
  for (std::ifstream in("/proc/meminfo"); in >> word >> value; in.ignore(100, '\n')) {  // "MemTotal:  16303452 kB"
    if (word == "MemTotal:") facts.total = value * 1024;
    if (word == "MemAvailable:") facts.available = value * 1024;
  }
  // Where the kernel begins to take memory back, in pages, for each of its zones.
  std::ifstream zones("/proc/zoneinfo");
  while (zones >> word) {
    if (word == "low" && zones >> value) facts.threshold += value * 4096;
  }
  return facts;
}

}  // namespace Vaziza::Engine
