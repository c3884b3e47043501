/*
 * Copies a role from the server's table into a WorldRole that owns its texts; a missing id or name
 * becomes an empty text, and system permissions are cast as they come.
 */
#include "world3d/WorldRole.h"

#include "net/WireRead.h"

namespace Vaziza {

WorldRole WorldRole::Read(const fbs::game::WorldRole& table) {
  WorldRole role{.Id = flatbuffers::GetString(table.id()),
                 .Name = flatbuffers::GetString(table.name()),
                 .SystemPermissions = {},
                 .CustomPermissions = Texts(table.custom_permissions()),
                 .Order = table.order()};
  for (auto permission : Entries(table.system_permissions())) {
    role.SystemPermissions.push_back(fbs::game::WorldPermission(permission));
  }
  return role;
}

}  // namespace Vaziza
