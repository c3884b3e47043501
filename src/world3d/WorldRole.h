#pragma once

namespace Vaziza {

// What a world's server lets somebody do there.
struct WorldRole {
  std::string Id, Name;
  std::vector<fbs::game::WorldPermission> SystemPermissions;
  std::vector<std::string> CustomPermissions;  // the world's own
  int Order = 0;                               // those with a lower one stand above the others

  static WorldRole Read(const fbs::game::WorldRole& table);
};

}  // namespace Vaziza
