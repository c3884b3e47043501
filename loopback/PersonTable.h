/*
 * Puts an account into JSON by hand, with the username in place of an empty display name.
 */
#pragma once
#include <nlohmann/json.hpp>

#include "loopback/Server.h"

namespace Vaziza::Loopback {

// Somebody as others see them: a fbs.user.User.
inline nlohmann::json PersonTable(const Account& account) {
  // Made an array at once, so that an account wearing nothing gives an empty list and not null.
  auto outfit = nlohmann::json::array();
  for (auto& piece : account.outfit) {
    outfit.push_back({{"descriptor_id", piece.item}, {"active_palette", piece.color}, {"selected_style", piece.style}});
  }
  return {{"id", account.id}, {"username", account.username},
          {"display_name", account.displayName.empty() ? account.username : account.displayName},
          {"outfit", {{"entities", outfit}}}};
}

}  // namespace Vaziza::Loopback
