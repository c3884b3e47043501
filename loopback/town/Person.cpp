/*
 * Turns an account into JSON by writing its user into a buffer and reading that back, and puts
 * such records in place of older ones anywhere inside a JSON value.
 */
#include "loopback/town/Person.h"

#include "loopback/server/JsonTables.h"

namespace Vaziza::Loopback {

nlohmann::json PersonOf(Server& server, const std::string& id, Account* reader) {
  const auto* account = server.FindAccount(&Account::id, id);
  if (!account) return {{"id", id}};
  Call call{server, reader};
  call.out.Finish(call.User(*account));
  return JsonTables().Read(flatbuffers::GetRoot<fbs::user::User>(call.out.GetBufferPointer()), "fbs.user.User");
}

void RefreshPeople(Server& server, nlohmann::json& entry) {
  if (entry.is_object() && entry.contains("username")) {
    const auto* account = server.FindAccount(&Account::id, entry.value("id", ""));
    // An account with a `record` leaves the entry as written.
    if (account && account->record.empty()) entry = PersonOf(server, account->id);
  } else if (entry.is_structured()) {
    for (auto& part : entry) RefreshPeople(server, part);
  }
}

}  // namespace Vaziza::Loopback
