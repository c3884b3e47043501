#include "social/AccountDeletion.h"

#include "items/AskServer.h"

namespace Vaziza {

namespace user = fbs::networking::socket::user;

namespace {

std::optional<AccountDeletion> Read(const fbs::user::AccountDeletion* deletion) {
  if (!deletion) return std::nullopt;
  const std::chrono::seconds left(std::min<uint64_t>(deletion->deleted_in(), 100ull * 366 * 24 * 3600));
  return AccountDeletion{
      .Id = flatbuffers::GetString(deletion->id()),
      .Current = deletion->state(),
      .DeletedAt = left.count() > 0 ? std::optional(Clock::Current().UtcNow() + left) : std::nullopt,
  };
}

AccountDeletion ReadRequired(const fbs::user::AccountDeletion* deletion) {
  auto read = Read(deletion);
  if (!read) throw Error("The servers tell nothing of the account's deletion");
  return *std::move(read);
}

}  // namespace

Task<std::optional<AccountDeletion>> GetAccountDeletionAsync() {
  WireBuilder builder;
  auto request = user::CreateGetAccountDeletionRequest(builder);
  co_return Read((co_await AskServer<user::GetAccountDeletionResponse>(std::move(builder), request))->deletion());
}

Task<AccountDeletion> CreateAccountDeletionAsync() {
  WireBuilder builder;
  auto request = user::CreateCreateAccountDeletionRequest(builder);
  co_return ReadRequired(
      (co_await AskServer<user::CreateAccountDeletionResponse>(std::move(builder), request))->deletion());
}

Task<AccountDeletion> UpdateAccountDeletionAsync(std::string id, AccountDeletion::State state,
                                                 std::optional<LoginCredentials> credentials) {
  WireBuilder builder;
  const auto idText = builder.Text(id);
  const auto type = credentials ? credentials->LoginType : fbs::networking::http::AnyLoginType::NONE;
  const auto shown = credentials ? credentials->Serialize(builder, "") : 0;
  auto request = user::CreateUpdateAccountDeletionRequest(builder, idText, state, type, shown);
  co_return ReadRequired(
      (co_await AskServer<user::UpdateAccountDeletionResponse>(std::move(builder), request))->deletion());
}

}  // namespace Vaziza
