/*
 * Turns the server's accounts, pets, wallets and suspensions into FlatBuffers tables for one
 * caller, and finds the accounts that a request names. Everything is written into the same
 * builder, out, so strings and inner tables have to be finished before the builder of the table
 * around them begins. What was already written elsewhere is copied in by EmbedBytes. Metadata puts
 * the larger parts together for a session, and Status wraps User with how two users stand to each
 * other. What is shown often depends on call.account, the reader, which some methods allow to be
 * null.
 */
#include <ranges>

#include "base/SearchText.h"
#include "core/Dates.h"
#include "loopback/server/Deleted.h"
#include "loopback/server/JsonTables.h"
#include "loopback/server/Languages.h"
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// Users see all of their own. Being apart comes next and outweighs even Everyone. Without a
// reader, only what is open to Everyone shows.
bool Account::Shows(fbs::user::PrivacySetting to, const Account* reader) const {
  using enum fbs::user::PrivacySetting;
  if (reader == this) return true;
  if (reader && IsApartFrom(*reader)) return false;
  return to == Everyone || (to == Friends && reader && IsFriendOf(*reader));
}

// Whoever rewrites a message finds every number in it.
flatbuffers::FlatBufferBuilder Call::MakeBuilder() {
  flatbuffers::FlatBufferBuilder builder;
  // FlatBuffers otherwise leaves out numbers that equal their default, and a field that was left
  // out can't be changed in place later.
  builder.ForceDefaults(true);
  return builder;
}

// Copies a finished buffer as it is, which works because the offsets inside it are relative. The
// builder grows from the back, so a place is its distance from the end. With 40 bytes written, a
// buffer of 64 and its root at 16, the size becomes 104 and the root lies at 104 - 16 = 88.
flatbuffers::uoffset_t Call::EmbedBytes(std::string_view buffer) {
  // Pads first, so that the buffer begins at a multiple of 8 and 8-byte numbers in it stay
  // aligned.
  out.ForceVectorAlignment(buffer.size(), 1, 8);
  out.PushBytes(reinterpret_cast<const uint8_t*>(buffer.data()), buffer.size());
  // Places count from the end of the message, and from the beginning of a buffer.
  return out.GetSize() - flatbuffers::ReadScalar<flatbuffers::uoffset_t>(buffer.data());
}

flatbuffers::Offset<fbs::clothing::ClothingEntityList> Call::Outfit(const std::vector<Worn>& outfit) {
  std::vector<flatbuffers::Offset<fbs::clothing::ClothingEntity>> pieces;
  for (auto& [item, color, style, set, isBound] : outfit) {
    // Only pieces with a set get metadata; for the others the null offset leaves the field out.
    const auto metadata =
        set.empty() ? 0 : fbs::item::CreateItemMetadata(out, 0, 0, 0, 0, 0, 0, fbs::item::CreateSetMetadata(out, Text(set)));
    pieces.push_back(fbs::clothing::CreateClothingEntity(out, Text(item), 0, color, isBound, metadata, style));
  }
  return fbs::clothing::CreateClothingEntityList(out, out.CreateVector(pieces));
}

nlohmann::json Call::ToldOfPet(const Goods& pet) const {
  auto info = pet.about.value("pet_info", nlohmann::json::object());
  // A pet that can't be renamed any more bears a name that somebody gave it, which is told as it
  // is. Otherwise, or if can_rename is missing, the name is put into the reader's language. That
  // happens in a copy, so the stack keeps the original.
  const bool isNamed = !info.value("can_rename", true);
  if (!isNamed && account) info["name"] = server.InLanguageOf(*account, info.value("name", ""));
  return info;
}

flatbuffers::Offset<fbs::character::CharacterEntity> Call::Pet(const Goods& pet) {
  return Embed<fbs::character::CharacterEntity>(
      JsonTables().Write("fbs.character.CharacterEntity", {{"descriptor_id", pet.id},
                                                           {"account_bound", pet.isBound},
                                                           {"behavior_type", "FollowOwnerBehavior"},
                                                           {"behavior", nlohmann::json::object()},
                                                           {"character_info", ToldOfPet(pet)}}));
}

// The account holds only the stack id of its pet. If no stack with that id has anything on it, the
// user is shown without a pet.
flatbuffers::Offset<fbs::character::CharacterEntity> Call::PetOf(const Account& user) {
  if (user.pet.empty()) return 0;
  const nlohmann::json::json_pointer id("/pet_info/stack_id");
  for (auto& stack : user.owns | std::views::values) {
    if (stack.goods.amount > 0 && stack.goods.about.value(id, "") == user.pet) return Pet(stack.goods);
  }
  return 0;
}

flatbuffers::Offset<fbs::user::User> Call::User(const Account& user) {
  if (!user.record.empty()) {
    // A copy, since it is changed below and the account's own record has to stay as it is.
    auto record = user.record;
    auto* table = flatbuffers::GetMutableRoot<flatbuffers::Table>(record.data());
    const auto activeIn = user.room.empty() ? -int32_t(SecondsSince(user.lastSeen)) : 0;  // whom one can meet is there
    constexpr auto field = fbs::user::User::VT_LAST_ACTIVE_IN;
    // Times of activity are negative seconds, so the greater one is the more recent. With -86400
    // in the record and the user last seen 600 seconds ago, -600 is written; for a user in a room
    // it is 0. A record without the field reads as 0, and nothing is written.
    if (activeIn > table->GetField<int32_t>(field, 0)) table->SetField<int32_t>(field, activeIn, 0);
    return Embed<fbs::user::User>(record);
  }
  const bool isDeleted = user.username == DeletedName;  // nobody whom one could meet
  const auto name = isDeleted && account ? server.InLanguageOf(*account, DeletedName) : user.username;
  // Strings, outfit, pet and background all come before UserBuilder, as FlatBuffers can't begin
  // one table inside another.
  auto id = Text(user.id), username = Text(name), displayName = Text(user.displayName);
  auto outfit = user.outfit.empty() || isDeleted ? 0 : Outfit(user.outfit);
  auto pet = isDeleted ? 0 : PetOf(user);
  auto background = user.background.empty() ? 0 : Embed<fbs::profileBackground::ProfileBackground>(user.background);
  fbs::user::UserBuilder table(out);
  table.add_profile_background(background);
  table.add_outfit(outfit);
  table.add_pet(pet);
  table.add_id(id);
  table.add_username(username);
  table.add_display_name(displayName);
  table.add_is_age_verified_above_18(user.IsAdult());
  table.add_gender(user.gender);
  table.add_privilege(user.privilege);
  table.add_is_subscriber(!isDeleted);  // those who try the client out may use all of it
  // Deleted users always seem to have been away for a day. Otherwise the time is either hidden by
  // the privacy setting or told, and readers themselves and connected users get neither field.
  if (isDeleted) table.add_last_active_in(-24 * 3600);
  else if (!user.Shows(user.onlinePrivacy, account)) table.add_hide_online_status(true);
  else if (&user != account && !server.IsConnected(user)) {
    constexpr int64_t hour = 3600;
    const auto ago = SecondsSince(user.lastSeen);
    // Exact within the first hour, then cut down to whole hours: 1800 seconds give -1800, and 5000
    // give -3600.
    table.add_last_active_in(-int32_t(ago < hour ? ago : ago / hour * hour));
  }
  return table.Finish();
}

flatbuffers::Offset<fbs::user::Wallet> Call::Wallet() {
  using enum Goods::Type;
  auto balance = [&](Goods::Type type) {
    // The amount isn't part of the key, so 0 does. A currency that was never owned has no stack
    // and counts as 0.
    const auto found = account->owns.find(Goods(type, 0).Key());
    return uint32_t(found == account->owns.end() ? 0 : std::min<int64_t>(found->second.goods.amount, UINT32_MAX));
  };
  std::vector<flatbuffers::Offset<fbs::item::CustomCurrency>> others;
  for (auto& stack : account->owns | std::views::values) {
    if (stack.goods.type != CustomCurrency) continue;
    // The books count in 64 bits and the table in fewer, so a larger amount shows as the greatest
    // that fits instead of wrapping around.
    const auto amount = int32_t(std::min<int64_t>(stack.goods.amount, INT32_MAX));
    others.push_back(fbs::item::CreateCustomCurrency(out, Text(stack.goods.id), amount));
  }
  const auto custom = out.CreateVector(others);
  return fbs::user::CreateWallet(out, balance(Bubbles), balance(Gold), balance(Grab), balance(PromoTokens),
                                 balance(RoomBoostTokens), balance(RoomVoiceTokens), balance(QuillCoins), balance(Cash),
                                 custom);
}

bool Call::IsCalled(const nlohmann::json& item, std::string_view query) const {
  // Searches the text as the reader sees it, in their language. Both sides go through
  // ToSearchText, so they are compared in the same form.
  return ToSearchText(server.InLanguageOf(*account, item.value("text", ""))).contains(ToSearchText(query));
}

flatbuffers::Offset<flatbuffers::String> Call::Quote(std::string_view text) {
  const auto written = Text(text);
  // The place is counted from the end of the buffer, so it stays right while more is written in
  // front.
  quotes.push_back(written.o);
  return written;
}

// The whole text has to match: "fail now" does nothing. Only "fail" throws; the other two just set
// the delay, for "silent" to infinity.
void Call::ObeyWord(std::string_view text) {
  if (text == "fail") throw Refusal{"The server was told to refuse that"};
  if (text == "slow") delay = 5;
  if (text == "silent") delay = std::numeric_limits<double>::infinity();
}

Account& Call::Find(const flatbuffers::String* value, std::string Account::*by) {
  // A missing string reads as an empty one. Callers get a reference and needn't check for null,
  // since nobody found means a Refusal.
  auto* found = server.FindAccount(by, flatbuffers::GetString(value));
  if (!found) throw Refusal{"There is no such user"};
  return *found;
}

Account& Call::Reach(const flatbuffers::String* id) {
  auto& found = Find(id);
  const bool isThere = found.username != DeletedName && !found.blocks.contains(account->id);
  // A deleted user, or one who has blocked the caller, is refused in the same words as an unknown
  // id, so the answer doesn't tell these apart.
  return isThere ? found : throw Refusal{"There is no such user"};
}

flatbuffers::Offset<fbs::user::UserStatus> Call::Status(const Account& user) {
  const auto& me = *account;
  const bool isKnown = !user.room.empty() && user.Shows(user.roomPrivacy, account);
  const auto room = isKnown ? Embed<fbs::room::RoomAddress>(user.room) : 0;
  return fbs::user::CreateUserStatus(out, User(user), room, user.follows.contains(me.id), me.follows.contains(user.id),
                                     me.blocks.contains(user.id), me.requests.contains(user.id));
}

flatbuffers::Offset<fbs::networking::ErrorResponse> Call::Write(const Suspension& suspension) {
  const auto reason = Text(suspension.reason);
  // The greatest time stands for a suspension without an end, which is told as 0 seconds.
  const bool ends = suspension.until < Clock::Utc::max();
  const auto error = fbs::networking::CreateSuspensionError(out, suspension.type, reason,
                                                            ends ? uint32_t(SecondsUntil(suspension.until)) : 0);
  fbs::networking::ErrorResponseBuilder response(out);
  // The same string serves both tables, as an offset may be used more than once.
  response.add_message(reason);
  response.add_suspension_error(error);
  return response.Finish();
}

flatbuffers::Offset<fbs::user::RegistrationStatus> Call::Registration() {
  auto email = account->email.empty() ? 0 : Text(account->email);
  auto phoneNumber = account->phoneNumber.empty() ? 0 : Text(account->phoneNumber);
  fbs::user::RegistrationStatusBuilder status(out);
  status.add_email(email);
  status.add_phone_number(phoneNumber);
  status.add_has_password(!account->password.empty());
  status.add_is_email_verified(account->isEmailVerified);
  status.add_marketing_opted_in(account->wantsNews);
  // True only if there is neither a password nor a telephone; an email address alone doesn't
  // change it.
  status.add_prompt_registration(account->password.empty() && account->phoneNumber.empty());
  return status.Finish();
}

flatbuffers::Offset<fbs::user::UserSessionMetadata> Call::Metadata() {
  std::vector<flatbuffers::Offset<flatbuffers::String>> languages;
  for (auto language : RoomLanguages) languages.push_back(Text(language));
  auto offered = out.CreateVector(languages);
  auto local = User(*account);
  auto registration = Registration();
  auto wallet = Wallet();
  std::vector<flatbuffers::Offset<fbs::user::FeatureFlag>> experiments;
  // These features are on for everybody, whatever the account.
  for (auto name : {"looks", "email-verification", "directory-v5"}) {
    const auto nameText = Text(name);
    experiments.push_back(fbs::user::CreateFeatureFlag(out, nameText, Text("on")));
  }
  auto flags = out.CreateVector(experiments);
  // Begins only now that every string, vector and table it refers to is finished.
  fbs::user::UserSessionMetadataBuilder metadata(out);
  metadata.add_feature_flags(flags);
  metadata.add_wallet(wallet);
  metadata.add_local_user(local);
  metadata.add_available_content_languages(offered);
  metadata.add_registration_status(registration);
  metadata.add_is_adult(true);
  metadata.add_pin_enabled(!account->pin.empty());
  return metadata.Finish();
}

}  // namespace Vaziza::Loopback
