/*
 * Writes an account into a user table for the given reader, then reads that back as JSON; an
 * unknown id gives only the id.
 */
#include "loopback/Person.h"

#include "loopback/JsonTables.h"

namespace Vaziza::Loopback {

nlohmann::json PersonOf(Server& server, const std::string& id, Account* reader) {
  const auto* account = server.FindAccount(&Account::id, id);
  if (!account) return {{"id", id}};
  Call call{server, reader};
  call.out.Finish(call.User(*account));
  return JsonTables().Read(flatbuffers::GetRoot<fbs::user::User>(call.out.GetBufferPointer()), "fbs.user.User");
}

}  // namespace Vaziza::Loopback
