#include "engine/device/Device.h"

#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/EngineLog.h"
#include "engine/device/Preferences.h"

namespace Vaziza::Engine {

ScreenFacts ScreenFacts::Read(const std::filesystem::path& file) {
  std::ifstream in(file);
  if (!in) return {};
  try {
    auto json = nlohmann::json::parse(in);
    ScreenFacts facts;
    if (json.contains("density")) facts.density = json["density"].get<float>();
    if (json.contains("dpi")) facts.dpi = json["dpi"].get<float>();
    facts.refreshRate = json.value("refreshRate", facts.refreshRate);
    facts.statusBar = json.value("statusBar", facts.statusBar);
    facts.bottomInset = json.value("bottomInset", facts.bottomInset);
    facts.isLandscape = json.value("isLandscape", facts.isLandscape);
    facts.isTablet = json.value("isTablet", facts.isTablet);
    return facts;
  } catch (const nlohmann::json::exception& error) {
    LogWarning(fmt::format("{}: {}", file.string(), error.what()));
    return {};
  }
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
    if (machine.empty()) {
      std::array<char, 16> random;
      RAND_bytes(reinterpret_cast<unsigned char*>(random.data()), random.size());
      machine = ToHex({random.data(), random.size()});
      preferences.Set(Key, machine);
    }
  }
  std::array<char, EVP_MAX_MD_SIZE> digest;
  HMAC(EVP_sha256(), machine.data(), static_cast<int>(machine.size()),
       reinterpret_cast<const unsigned char*>(application.data()), application.size(),
       reinterpret_cast<unsigned char*>(digest.data()), nullptr);
  return ToHex({digest.data(), 16});
}

}  // namespace Vaziza::Engine
