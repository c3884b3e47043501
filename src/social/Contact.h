#pragma once

namespace Vaziza {

namespace Inbox {

// An entry of the phone book.
struct Contact {
  std::string Identifier, Name;
  std::vector<std::string> PhoneNumbers;  // as they were entered
  friend bool operator==(const Contact&, const Contact&) = default;
};

}  // namespace Inbox

// The user does not let the client read the phone book.
class ContactsPermissionDeniedException : public Error {
 public:
  using Error::Error;
};

}  // namespace Vaziza
