/*
 * Answers questions about the device from uname and from files of a Linux system. One Device
 * object is current at a time, and DeviceUtility asks whichever that is. The identifier is derived
 * from the machine's id and the user's number, with an id kept in the settings where the machine
 * has none.
 */
#include "device/DeviceUtility.h"

#include <openssl/sha.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "base/Guid.h"
#include "device/AppInfo.h"
#include "device/SettingsStore.h"

namespace Vaziza {

namespace {

// Made on first use, so it is there even for calls during static initialization. The pointer is
// never null.
std::unique_ptr<Device>& TheDevice() {
  static std::unique_ptr<Device> device = std::make_unique<Device>();
  return device;
}

std::string FirstLine(const std::filesystem::path& file) {
  // A file that cannot be opened gives an empty line, which callers take as the sign to use
  // something else.
  std::ifstream stream(file);
  std::string line;
  std::getline(stream, line);
  return std::string(Trim(line));
}

utsname System() {
  // Zeroed, so that the texts are empty if uname fails.
  utsname system{};
  uname(&system);
  return system;
}

// For containers, whose own is empty.
std::string MadeUpMachineId() {
  constexpr auto key = "Vaziza.MachineId";
  auto& settings = SettingsStore::Current().Values;
  auto id = settings.Get<std::string>(key).value_or("");
  // Stored at once, so that later calls return the same id.
  if (id.empty()) settings.Set(key, id = Guid::New().ToString());
  return id;
}

}  // namespace

Device& Device::Current() { return *TheDevice(); }
void Device::SetCurrent(std::unique_ptr<Device> device) {
  // The old object is destroyed here, so references from an earlier Current() must not be used
  // afterwards.
  TheDevice() = device ? std::move(device) : std::make_unique<Device>();
}

std::string Device::OperatingSystem() { return fmt::format("{} {}", System().sysname, System().release); }

std::string Device::Model() {
  auto model = FirstLine("/sys/devices/virtual/dmi/id/product_name");
  return model.empty() ? System().machine : model;
}

std::string Device::Name() { return System().nodename; }

// The machine's own id stays on the machine: a digest goes out. Each user of it is a device of their own, since servers
// tell accounts apart by it.
std::string Device::UniqueIdentifier() {
  auto machine = FirstLine("/etc/machine-id");
  if (machine.empty()) machine = MadeUpMachineId();
  // Any change to this text gives every installation a new identifier.
  auto text = fmt::format("Vaziza {} {}", machine, getuid());
  std::array<char, SHA256_DIGEST_LENGTH> digest;
  SHA256(reinterpret_cast<const uint8_t*>(text.data()), text.size(), reinterpret_cast<uint8_t*>(digest.data()));
  // The first 16 of the digest's 32 bytes, which make 32 hexadecimal digits.
  return ToHex(std::string_view(digest.data(), 16));
}

Task<Device::Text> Device::GetAdId() { co_return std::nullopt; }
Task<Device::Text> Device::GetAppSetId() { co_return std::nullopt; }

Task<Device::Text> DeviceUtility::GetGAID() {
  auto id = co_await Device::Current().GetAdId();
  if (id == "00000000-0000-0000-0000-000000000000") id.reset();
  co_return id;
}

std::string DeviceUtility::GetAID() {
  auto& device = Device::Current();
  // The argument of value_or is worked out even if there is an Android id. AppInfo::Current calls
  // this while it builds its object, so nothing here may ask AppInfo.
  return device.GetAndroidId().value_or(device.UniqueIdentifier());
}

std::string DeviceUtility::GetDeviceId() { return AppInfo::Current().VendorId; }

}  // namespace Vaziza
