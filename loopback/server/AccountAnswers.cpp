/*
 * Gives the server its answers to requests about the caller's own account: ways to sign in, the
 * pin, the user name, deletion and privacy. AddAccountAnswers is the way in and calls one Add
 * function for each of these, which hands lambdas to Server::Answer. The lambdas work on
 * call.account and build their responses in call.out; some turn a request down by throwing a
 * Refusal. Names and deletions need more than the account holds, so their lambdas share maps by
 * user id. A deletion also runs through named events and a timer, and so ends without a further
 * request.
 */
#include "base/Numbers.h"
#include "loopback/server/Deleted.h"
#include "loopback/server/Names.h"
#include "loopback/server/Pin.h"
#include "loopback/server/Server.h"

// What users change about their accounts: how they sign in, what they are called, who finds them.
namespace Vaziza::Loopback {

namespace user = fbs::networking::socket::user;
using flatbuffers::GetString;
using user::ChangeUsernameResponseCodeType;

namespace {

// In gold. Every change sets it as the price of the next one; until then a user's price is 0.
constexpr uint32_t NamePrice = 500;  // the first change is free

// A telephone may belong to one account.
user::AddRegistrationError Register(Call& call, const user::AddRegistrationRequest& request) {
  // The content is a union: content_as_... gives null for every kind but the one that was sent, so
  // at most one branch below runs.
  auto& account = *call.account;
  auto changeEmail = [&](const std::string& email) {
    // Has to come before the new address is stored, as it compares with the old one. Sending the
    // same address again keeps it verified, another one has to be verified anew.
    account.isEmailVerified = account.isEmailVerified && email == account.email;
    account.email = email;
  };
  if (auto* method = request.content_as_RegistrationEmailAndPassword()) {
    changeEmail(GetString(method->email()));
    account.password = Secret(GetString(method->password()));
  } else if (auto* method = request.content_as_RegistrationEmail()) {
    changeEmail(GetString(method->email()));
    account.wantsNews = method->marketing_opted_in();
  } else if (auto* method = request.content_as_RegistrationPassword()) {
    account.password = Secret(GetString(method->password()));
  } else if (auto* method = request.content_as_RegistrationPhoneNumber()) {
    const auto number = GetString(method->phone_number());
    const auto* owner = call.server.FindAccount(&Account::phoneNumber, number);
    // A number that ends in 11 is refused even if nobody has it, which lets a client see this
    // error at will. Sending one's own number again is fine, since the owner is then the caller.
    if (number.ends_with("11") || (owner && owner != &account)) {
      return user::AddRegistrationError::CANNOT_UNLINK_OTHER_ACCOUNT;
    }
    account.phoneNumber = number;
    account.wantsTexts = method->sms_opted_in();
  }
  return user::AddRegistrationError::NONE;
}

void AddRegistrations(Server& server) {
  server.Answer([](Call& call, const user::AddRegistrationRequest& request) {
    const auto error = Register(call, request);
    return user::CreateAddRegistrationResponse(call.out, call.Registration(), error);
  });
  // Only the telephone can be taken away. For other types nothing changes, and the answer is the
  // registration as it stands.
  server.Answer([](Call& call, const user::RemoveRegistrationRequest& request) {
    if (request.type() == fbs::user::RegistrationType::PhoneNumber) {
      call.account->phoneNumber.clear();
      call.account->wantsTexts = false;
    }
    return user::CreateRemoveRegistrationResponse(call.out, call.Registration());
  });
  server.Answer([](Call& call, const user::SetPasswordRequestV2& request) {
    // The refusal leaves by exception, so the old password stays when the current one doesn't
    // match.
    if (GetString(request.current_password()) != call.account->password) throw Refusal{"That is not your password"};
    call.account->password = Secret(GetString(request.new_password()));
    return user::CreateSetPasswordResponse(call.out);
  });
  server.Answer([](Call& call, const user::SendVerificationCodeRequest& request) {
    // Numbers that end in 99 count as invalid, so that this answer can be had on purpose. Nothing
    // about the number is stored here.
    const bool isWrong = GetString(request.phone_number()).ends_with("99");
    return user::CreateSendVerificationCodeResponse(
        call.out,
        isWrong ? user::SendVerificationCodeStatus::InvalidPhoneNumber : user::SendVerificationCodeStatus::Sent, 30);
  });
  server.Answer([](Call& call, const user::VerifyPhoneNumberRequest& request) {
    // One constant code is right for every number; deleting an account by telephone asks for the
    // same one.
    if (GetString(request.verification_code()) != VerificationCode) throw Refusal{"Wrong code"};
    return user::CreateVerifyPhoneNumberResponse(call.out, call.Text("access-token"));
  });
  server.Answer([](Call& call, const user::SendVerificationEmailRequest&) {  // whoever gets it reads it at once
    // The flag is set and its old value read in one step, so the event is pushed only when the
    // address wasn't verified yet. Asking again gives false and pushes nothing, until Register
    // stores another address.
    const bool isNew = !std::exchange(call.account->isEmailVerified, true);
    if (isNew) {
      call.server.PushTo(*call.account, [&](Call& push) {
        return user::CreateEmailVerifiedEvent(push.out, push.Text(call.account->email));
      });
    }
    return user::CreateSendVerificationEmailResponse(call.out, isNew);
  });
}

void AddPins(Server& server) {
  namespace pin = user::pin;
  // Shared by the requests that show a pin. An account without a pin accepts whatever is shown,
  // and success is noted in hasShownPin. A wrong pin leaves that flag as it was.
  auto check = [](Call& call, const flatbuffers::String* shown) {
    const auto& right = call.account->pin;
    if (!right.empty() && right != GetString(shown)) return pin::AuthPinResponseCodeType::Wrong;
    call.account->hasShownPin = true;
    return pin::AuthPinResponseCodeType::Success;
  };
  server.Answer([](Call& call, const pin::EnablePinRequest& request) {
    call.account->pin = Secret(GetString(request.pin()));
    // What was shown before was the old pin, so the new one has to be shown again.
    call.account->hasShownPin = false;
    return pin::CreateEnablePinResponse(call.out);
  });
  server.Answer([check](Call& call, const pin::DisablePinRequest& request) {
    const auto code = check(call, request.pin());
    // Only the right pin removes itself; after a wrong one the account keeps it and the client
    // gets the code.
    if (code == pin::AuthPinResponseCodeType::Success) call.account->pin.clear();
    return pin::CreateDisablePinResponse(call.out, code);
  });
  server.Answer([check](Call& call, const pin::AuthPinRequest& request) {
    return pin::CreateAuthPinResponse(call.out, check(call, request.pin()));
  });
  server.Answer([](Call& call, const pin::DisableLostPinRequest&) {  // whoever gets the email follows its link at once
    call.account->pin.clear();
    return pin::CreateDisableLostPinResponse(call.out);
  });
}

// Checking and changing a name use the same judge and price, so a client is told beforehand what
// the change will cost. Both are copied into the lambdas, and so is the pointer to the changes,
// which keeps the map alive after this function has returned.
void AddNames(Server& server) {
  struct Change {
    std::string before;
    uint32_t price = 0;  // of the next one
  };
  auto changes = std::make_shared<std::map<std::string, Change>>();  // by the user's id
  auto gold = [](Call& call, uint32_t amount) {
    return fbs::item::CreateCurrencyCost(call.out, int32_t(amount), fbs::item::CurrencyType::Gold);
  };
  // Form comes before ownership: a name that is both unacceptable and taken is reported as
  // unacceptable. Nothing is changed here.
  auto judge = [](Call& call, const std::string& name) {
    if (!IsGoodUsername(name)) return ChangeUsernameResponseCodeType::NameUnacceptable;
    return call.server.FindAccount(&Account::username, name) ? ChangeUsernameResponseCodeType::NameTaken
                                                             : ChangeUsernameResponseCodeType::Success;
  };
  // Going back to the name before the last change is free. Say ada becomes eve for 0: her entry is
  // then "ada" and 500. Back to ada costs 0, on to zoe costs 500.
  auto price = [changes](Call& call, const std::string& name) {
    // The brackets make an entry for a user who has none yet, with no earlier name and price 0:
    // that is how the first change comes to be free.
    const auto& last = (*changes)[call.account->id];
    return name == last.before ? 0 : last.price;
  };
  server.Answer([=](Call& call, const user::GetChangeUsernameInfoRequest&) {
    const auto& last = (*changes)[call.account->id];
    const auto before = last.before.empty() ? 0 : call.Text(last.before);
    const auto next = gold(call, last.price);
    return user::CreateGetChangeUsernameInfoResponse(call.out, before, 0, next, gold(call, NamePrice));
  });
  server.Answer([=](Call& call, const user::CheckChangeUsernameRequest& request) {
    const auto name = GetString(request.new_username());
    return user::CreateCheckChangeUsernameResponse(call.out, judge(call, name), gold(call, price(call, name)));
  });
  server.Answer([=](Call& call, const user::ChangeUsernameRequest& request) {
    // Stands before everything else, so that if it throws, neither the name nor the gold has
    // changed.
    RequirePin(call);
    const auto name = GetString(request.new_username());
    const auto verdict = judge(call, name);
    if (verdict == ChangeUsernameResponseCodeType::Success) {
      // Worked out before the entry is overwritten below, because it depends on the former name
      // and price.
      const auto cost = price(call, name);
      // Pays before the name changes: without enough gold Exchange throws, and name and entry stay
      // as they were. A cost of 0 passes even without any gold, and still leaves an entry in the
      // books.
      Exchange(*call.account, "changed the user name", {.pays = {{Goods::Type::Gold, cost}}});
      (*changes)[call.account->id] = {std::exchange(call.account->username, name), NamePrice};
    }
    return user::CreateChangeUsernameResponse(call.out, verdict, call.Wallet());
  });
}

// How far one user's deletion has come: NotStarted when it is created, CredentialsVerified once
// the user has proved who they are, then Started, with endsAt in seconds, or Cancelled.
struct Deletion {
  fbs::user::AccountDeletionState state{};
  int64_t endsAt = 0;
  Connection end{};  // until then the user may think better of it
};

// A request goes through the plan event, which writes the entry, and then endInTime, which sets
// the timer. When the timer fires, the deed event empties the account. Both events carry plain
// text, so their handlers need nothing from the request.
void AddDeletions(Server& server) {
  using State = fbs::user::AccountDeletionState;
  constexpr int64_t wait = 120;  // seconds, so that the end can be seen
  constexpr auto deed = "an account is deleted", plan = "an account will be deleted";  // its id, and when; 0: it won't
  server.LetHappen(deed, [&server](auto& id) {
    auto* account = server.FindAccount(&Account::id, id);
    if (!account) return;
    // The account isn't removed but keeps its id, so it can still be found by it. Call::User and
    // Call::Reach tell a deleted account by this name.
    account->username = DeletedName;
    account->displayName = account->phoneNumber = account->email = account->bio = "";
    account->about = {};
    account->password.clear();
    account->firstPassword = "none";  // no session outlasts it
  });
  auto deletions = std::make_shared<std::map<std::string, Deletion>>();  // by the user's id
  // Also for those who come back after the server was started anew.
  auto endInTime = [&server, deletions](Account& account) {
    const auto found = deletions->find(account.id);
    // Only a started deletion gets a timer. This also makes the call after a cancellation
    // harmless, and the one for users who come without any deletion.
    if (found == deletions->end() || found->second.state != State::Started) return;
    // Never negative, so an end that has passed meanwhile comes without further waiting. With
    // endsAt 1120, 20 seconds are left at 1100 and 0 at 1500.
    const auto left = double(std::max<int64_t>(found->second.endsAt - SecondsNow(), 0));
    // The timer holds a reference to the account, which therefore has to keep its address while
    // the timer waits. The connection is kept in the user's entry.
    found->second.end = Clock::Current().After(left, [&server, &account] {
      // The user is told first, and only then is the account emptied and let go.
      server.PushTo(account, [](Call& told) {
        fbs::networking::ErrorResponseBuilder error(told.out);
        error.add_account_deleted(true);
        return error.Finish();
      });
      server.Happen(deed, account.id);
      server.LetGo(account);
    });
  };
  // The plan event only writes an entry and sets no timer. For an entry that no request of this
  // run has made, the timer is set when its user comes.
  server.HearWhoComes(endInTime);
  server.LetHappen(plan, [deletions](auto& idAndTime) {
    // The text is the id, a space and the end, so an id can't contain a space. "u7 1120" starts a
    // deletion that ends at 1120, "u7 0" cancels it.
    const auto end = idAndTime.find(' ');
    const auto endsAt = Parse<int64_t>(idAndTime.substr(end + 1)).value_or(0);
    (*deletions)[idAndTime.substr(0, end)] = {endsAt > 0 ? State::Started : State::Cancelled, endsAt};
  });
  auto write = [deletions](Call& call) {
    const auto found = deletions->find(call.account->id);
    // Without an entry the offset is null, and the response simply has no deletion in it.
    if (found == deletions->end()) return flatbuffers::Offset<fbs::user::AccountDeletion>();
    const auto id = call.Text("deletion-of-" + call.account->id);
    // Clients get the seconds that are left, not the time of the end. The lower bound of 0
    // matters, as a negative number would become a huge one when cast to unsigned.
    const auto left = std::max<int64_t>(found->second.endsAt - SecondsNow(), 0);
    return fbs::user::CreateAccountDeletion(call.out, id, found->second.state, uint64_t(left));
  };
  server.Answer([=](Call& call, const user::GetAccountDeletionRequest&) {
    return user::CreateGetAccountDeletionResponse(call.out, write(call));
  });
  server.Answer([=](Call& call, const user::CreateAccountDeletionRequest&) {
    (*deletions)[call.account->id] = {State::NotStarted};
    return user::CreateCreateAccountDeletionResponse(call.out, write(call));
  });
  server.Answer([=](Call& call, const user::UpdateAccountDeletionRequest& request) {
    // Stays valid although the plan event writes to the same map: std::map doesn't move its
    // entries.
    auto& deletion = (*deletions)[call.account->id];
    if (request.state() == State::CredentialsVerified) {
      auto* password = request.credentials_as_LoginPassword();
      auto* phone = request.credentials_as_LoginPhoneNumber();
      // The credentials are a union, so at least one of the two pointers is null. A telephone
      // counts only with both its number and the code.
      const bool isRight = (password && GetString(password->password()) == call.account->password) ||
                           (phone && GetString(phone->phone_number()) == call.account->phoneNumber &&
                            GetString(phone->verification_code()) == VerificationCode);
      if (!isRight) throw Refusal{"That doesn't match your account"};
      deletion = {request.state()};
    } else {
      const bool isStarted = request.state() == State::Started;
      // Only the step right after the proof may start it, so a second Started is refused as well.
      // Any state other than these two cancels.
      if (isStarted && deletion.state != State::CredentialsVerified) throw Refusal{"Who are you?"};
      // Started at 1000, this writes 1120 as the end; a cancellation writes 0. The lines below
      // count on the entry having been changed by the time this returns.
      call.server.Happen(plan, fmt::format("{} {}", call.account->id, isStarted ? SecondsNow() + wait : 0));
      endInTime(*call.account);
    }
    return user::CreateUpdateAccountDeletionResponse(call.out, write(call));
  });
}

void AddPrivacy(Server& server) {
  auto write = [](Call& call) {
    const auto& account = *call.account;
    const auto contacts = fbs::user::CreateContactSyncState(call.out, account.syncsContacts, account.hasContacts);
    return fbs::user::CreatePrivacySettings(call.out, contacts, account.canBeFound);
  };
  server.Answer([=](Call& call, const user::GetPrivacySettingsRequest&) {
    return user::CreateGetPrivacySettingsResponse(call.out, write(call));
  });
  server.Answer([=](Call& call, const user::UpdatePrivacySettingsRequest& request) {
    // Only the listed fields are taken. A bool that wasn't sent reads as false, so taking both
    // each time would switch off a setting that the user never touched.
    for (auto field : *request.updated_fields()) {
      const bool isOfContacts = user::PrivacySettingsField(field) == user::PrivacySettingsField::ContactSyncEnabled;
      if (isOfContacts) call.account->syncsContacts = request.contact_sync_enabled();
      else call.account->canBeFound = request.friends_can_find_me();
    }
    return user::CreateUpdatePrivacySettingsResponse(call.out, write(call));
  });
  // The contacts that were sent aren't kept, only that there are some. Sending them also switches
  // the syncing on, and deleting them switches it off.
  server.Answer([=](Call& call, const user::UpdateContactsRequest&) {
    call.account->syncsContacts = call.account->hasContacts = true;
    return user::CreateUpdateContactsResponse(call.out, write(call));
  });
  server.Answer([=](Call& call, const user::DeleteContactsRequest&) {
    call.account->syncsContacts = call.account->hasContacts = false;
    return user::CreateDeleteContactsResponse(call.out, write(call));
  });
}

}  // namespace

void AddAccountAnswers(Server& server) {
  AddRegistrations(server);
  AddPins(server);
  AddNames(server);
  AddDeletions(server);
  AddPrivacy(server);
  // Nothing is stored; the client is just told that it worked.
  server.Answer([](Call& call, const user::SetAdIdentifiersRequest&) {
    return user::CreateSetAdIdentifiersResponse(call.out, true);
  });
  server.Answer([](Call& call, const user::UpdateGenderRequest& request) {
    call.account->gender = request.gender();
    return user::CreateUpdateGenderResponse(call.out);
  });
}

}  // namespace Vaziza::Loopback
