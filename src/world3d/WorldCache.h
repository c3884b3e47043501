#pragma once
#include <filesystem>

// The files of worlds that this device keeps.
namespace Vaziza::WorldCache {

constexpr uint64_t MostBytes = 2'000'000'000;

void MarkUsed(const std::filesystem::path& file);
// Those that nobody has used for longest go, until the others fit. From any thread.
void Trim(const std::filesystem::path& folder, uint64_t mostBytes = MostBytes);

}  // namespace Vaziza::WorldCache
