#include "engine/device/Device.h"

#include <openssl/hmac.h>

#include <fstream>

#include "base/Guid.h"
#include "engine/device/Preferences.h"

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

std::string DeviceId(std::string_view application, Preferences& preferences) {
  std::string machine;
  std::ifstream("/etc/machine-id") >> machine;
  if (machine.empty()) {  // a container's may be: then one of our own stands for it
    constexpr auto Key = "Engine.MachineId";
    machine = preferences.Get<std::string>(Key).value_or("");
    if (machine.empty()) preferences.Set(Key, machine = Guid::New().ToString());
  }
  std::array<char, EVP_MAX_MD_SIZE> digest;
  HMAC(EVP_sha256(), machine.data(), static_cast<int>(machine.size()),
       reinterpret_cast<const unsigned char*>(application.data()), application.size(),
       reinterpret_cast<unsigned char*>(digest.data()), nullptr);
  return ToHex({digest.data(), 16});
}

}  // namespace Vaziza::Engine
