#pragma once

namespace Vaziza {

// The parts of an address with a host. Addresses that programs read in different ways, which is how a foreign host is
// made to look like ours, are none: with a user name, a backslash, a blank or letters beyond ASCII before the path.
struct Uri {
  std::string Scheme, Host;   // in lower case
  std::string Path;           // as it stands: "/a%20b"
  std::string Query;          // without its "?"

  static std::optional<Uri> Parse(std::string_view text);

  // By key in lower case, unescaped; several values of one key are joined by commas.
  using Parameters = std::map<std::string, std::string>;
  Parameters ParseQuery() const;

  // What may be written to a log or told to others: the query loses all that could be a code, a password or words of a
  // user.
  static std::string WithoutSecrets(std::string_view text);
};

}  // namespace Vaziza
