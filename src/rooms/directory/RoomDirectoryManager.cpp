/*
 * Asks the server for directories, sections, room lists and searches, and keeps the last travel
 * directory for reuse. Directories and lists come back as records, while the two searches hand
 * back the answer as received. The kept directory is filled by a preload when a session begins and
 * by GetDirectoryAsync, and dropped by Forget when the user leaves or a refresh is signalled. The
 * other requests go to the server on each call.
 */
#include "rooms/directory/RoomDirectoryManager.h"

#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "items/AskServer.h"
#include "l10n/Settings.h"
#include "net/InBackground.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldInfo.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(RoomDirectoryManager)

namespace iso = fbs::networking::socket::room::iso;
namespace room = fbs::networking::socket::room;

namespace {

std::vector<std::string> SelectedLanguages() { return Settings::SelectedContentLanguages; }

// None is as good as empty.
bool IsSameQuery(const DirectoryQuery& a, const DirectoryQuery& b) {
  // Filters are compared in order, so the same ones in another order count as a different query.
  return a.Placement == b.Placement && a.PlacementId.value_or("") == b.PlacementId.value_or("") &&
         a.Filters == b.Filters && a.SearchQuery.value_or("") == b.SearchQuery.value_or("");
}

// The arguments are taken by value because the coroutine can outlive the caller's own.
Task<Ref<const DirectoryResponse>> Fetch(DirectoryQuery query, std::vector<std::string> languages) {
  WireBuilder builder;
  const auto placement = builder.Text(query.PlacementId), search = builder.Text(query.SearchQuery);
  const auto codes = builder->CreateVectorOfStrings(languages);
  const auto filters = builder->CreateVectorOfStrings(query.Filters);
  auto request = room::CreateGetDirectoryRequest(builder, query.Placement, placement, codes, filters, search);
  co_return DirectoryResponse::Read(*co_await AskServer<room::GetDirectoryResponse>(std::move(builder), request));
}

}  // namespace

// The last answer for the travel page.
struct RoomDirectoryManager::Kept {
  DirectoryQuery query;
  std::vector<std::string> languages;
  Ref<const DirectoryResponse> directory;
  // Set when the answer is stored, not when it was requested, so its age leaves out the wait.
  Clock::Utc time = Clock::Current().UtcNow();

  // All three must hold. An answer kept for the languages en and de doesn't serve a request for en
  // alone, and one exactly GoodFor old is already too old.
  bool Answers(const DirectoryQuery& other, const std::vector<std::string>& otherLanguages) const {
    return IsSameQuery(query, other) && languages == otherLanguages && Clock::Current().UtcNow() - time < GoodFor;
  }
};

Task<> RoomDirectoryManager::LoadAsync(Ref<AsyncContext>) {
  // A session may begin again with the answer still there, since ends other than the user leaving
  // keep it; then nothing is preloaded.
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) {
    if (!_kept) Preload();
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    if (end.UserLeft()) Forget();
  });
  ListenWhileLoaded<Signals::RefreshDirectory>([this](auto&) { Forget(); });
  co_return;
}

void RoomDirectoryManager::Forget() {
  // A preload still on its way must be cancelled too, or it would store its answer after the
  // clearing.
  AsyncContext::Cancel(_preloading);
  _kept = nullptr;
}

void RoomDirectoryManager::Preload() {
  AsyncContext::Cancel(_preloading);
  _preloading = Async::Run([this](Ref<AsyncContext> context) -> Task<> {
    // Captures by reference, which holds because the enclosing coroutine awaits it to the end
    // before its locals go.
    const auto load = [&]() -> Task<> {
      const auto languages = SelectedLanguages();
      auto directory = co_await Fetch({}, languages);
      context->ThrowIfCancelled();  // somebody else may have signed in meanwhile
      // Kept under a default query, so it answers only calls whose query equals that one.
      _kept = std::make_shared<Kept>(Kept{{}, languages, std::move(directory)});
    };
    co_await InBackground("RoomDirectoryManager.Preload", load());
  });
}

Task<Ref<const DirectoryResponse>> RoomDirectoryManager::GetDirectoryAsync(DirectoryQuery query, bool forceRefresh) {
  const bool isKept = query.Placement == RoomDirectoryPlacement::Travel;
  // Waiting for the preload avoids sending the same request twice. It may leave nothing behind, in
  // which case the checks below go on to the server.
  if (isKept && _preloading) co_await Async::Wait(_preloading->WhenCompleted());
  const auto languages = SelectedLanguages();
  if (isKept && !forceRefresh && _kept && _kept->Answers(query, languages)) co_return _kept->directory;
  // If another user signs in during the request, the caller still gets the answer, but it isn't
  // kept for the new user. A forced refresh skips the lookup above yet replaces what is kept.
  const auto before = User::Local();
  auto directory = co_await Fetch(query, languages);
  if (isKept && before == User::Local()) _kept = std::make_shared<Kept>(Kept{query, languages, directory});
  co_return directory;
}

Task<DirectorySectionPage> RoomDirectoryManager::GetDirectorySectionAsync(Text sectionId, OptionalText pageId,
                                                                          OptionalText searchQuery,
                                                                          std::vector<Text> filters,
                                                                          std::vector<Text> languages) {
  WireBuilder builder;
  const auto section = builder.Text(sectionId), page = builder.Text(pageId), search = builder.Text(searchQuery);
  // A zero offset leaves the field out of the request, so an empty list counts as not given. The
  // languages come from the caller here, not from the settings.
  const auto filterIds = filters.empty() ? 0 : builder->CreateVectorOfStrings(filters);
  const auto codes = languages.empty() ? 0 : builder->CreateVectorOfStrings(languages);
  auto request = room::CreateGetDirectorySectionRequest(builder, section, page, search, filterIds, codes);
  auto answer = co_await AskServer<room::GetDirectorySectionResponse>(std::move(builder), request);
  // Qualified because OptionalText alone names the type used for this method's parameters.
  co_return DirectorySectionPage{ReadAll(answer->entries(), DirectoryEntry::Read),
                                 Vaziza::OptionalText(answer->next_page_id())};
}

Task<> RoomDirectoryManager::SetNotificationAsync(DirectoryEntry entry, bool enable) {
  namespace user = fbs::networking::socket::user;
  WireBuilder builder;
  auto request = user::CreateSetContentNotificationRequest(builder, user::ContentNotificationType::Event,
                                                           builder.Text(entry.Id), enable);
  co_await AskServer<user::SetContentNotificationResponse>(std::move(builder), request);
  // Reached only once the server has answered, so a request that throws leaves the flag as it was.
  // The entry is a copy, but its ExpiringLocation is shared, so whoever else holds it sees the
  // change.
  entry.ExpiringLocation->IsNotificationSet = enable;
}

Task<RoomDirectory> RoomDirectoryManager::GetRoomDirectoryAsync(int page, std::optional<DirectoryRoomCategory> category,
                                                                std::optional<DirectoryRoomFeature> feature) {
  WireBuilder builder;
  const auto languages = builder->CreateVectorOfStrings(SelectedLanguages());
  flatbuffers::Offset<fbs::room::directory::DirectoryRoomFilter> filter;
  // Without category and feature there is no filter at all. If just one is given, the other is
  // filled in: Games alone goes out with the feature NONE.
  if (category || feature) {
    filter = fbs::room::directory::CreateDirectoryRoomFilter(
        builder, category.value_or(DirectoryRoomCategory::Chat), feature.value_or(DirectoryRoomFeature::NONE));
  }
  auto request = iso::CreateGetRoomDirectoryRequestV4(builder, languages, uint32_t(page), filter);
  auto answer = co_await AskServer<iso::GetRoomDirectoryResponseV4>(std::move(builder), request);
  auto readBanner = [](const fbs::room::directory::DirectoryRoomBanner& banner) { return DirectoryRoomBanner(banner); };
  co_return RoomDirectory{.Rooms = ReadAll<RoomInfo>(answer->rooms()),
                          .PublicRooms = ReadAll(answer->public_rooms(), readBanner),
                          .EventBanner = answer->event_banner() ? std::optional(readBanner(*answer->event_banner()))
                                                                : std::nullopt,
                          .ContinuePlayingRooms = ReadAll<RoomInfo>(answer->continue_playing()),
                          .FriendsRooms = ReadAll<RoomInfo>(answer->friends_rooms())};
}

Task<RoomDirectoryManager::RoomList> RoomDirectoryManager::GetRoomListAsync(OptionalText userId, OptionalText crewId,
                                                                            int page) {
  WireBuilder builder;
  const auto user = builder.Text(userId), crew = builder.Text(crewId);
  auto request = iso::CreateGetRoomListRequest(builder, user, crew, {}, page);
  auto answer = co_await AskServer<iso::GetRoomListResponse>(std::move(builder), request);
  co_return RoomList{ReadAll<RoomInfo>(answer->result()), answer->total_rooms(), answer->has_more()};
}

Task<RoomDirectoryManager::UserRooms> RoomDirectoryManager::GetUserRoomsAsync(Text userId, int page) {
  WireBuilder builder;
  auto request = iso::CreateGetUserRoomsRequest(builder, builder.Text(userId), uint32_t(page));
  auto answer = co_await AskServer<iso::GetUserRoomsResponse>(std::move(builder), request);
  // There is no page id here: has_more tells the caller whether to ask for the page after this
  // one.
  co_return UserRooms{ReadAll<WorldInfo>(answer->worlds()), answer->has_more()};
}

Task<RoomDirectoryManager::UserRooms> RoomDirectoryManager::GetCrewRoomsAsync(Text crewId, int page) {
  WireBuilder builder;
  auto request = iso::CreateGetCrewRoomsRequestV2(builder, builder.Text(crewId), uint32_t(page));
  auto answer = co_await AskServer<iso::GetCrewRoomsResponseV2>(std::move(builder), request);
  co_return UserRooms{ReadAll<WorldInfo>(answer->worlds()), answer->has_more()};
}

// Not a coroutine: the request is built during the call itself, then the task of AskServer is
// returned. The offset stays valid because its builder moves along with it.
Task<Received<iso::SearchRoomsResponseV3>> RoomDirectoryManager::SearchRoomsAsync(Text query, int page) {
  WireBuilder builder;
  const auto text = builder.Text(query);
  const auto languages = builder->CreateVectorOfStrings(SelectedLanguages());
  auto request = iso::CreateSearchRoomsRequestV3(builder, text, uint32_t(page), languages);
  return AskServer<iso::SearchRoomsResponseV3>(std::move(builder), request);
}

// Takes the same path as SearchRoomsAsync but sends the V2 message, so the two answers differ in
// type and can't be swapped.
Task<Received<iso::SearchRoomsResponseV2>> RoomDirectoryManager::SearchLegacyRoomsAsync(Text search, int page) {
  WireBuilder builder;
  const auto text = builder.Text(search);
  const auto languages = builder->CreateVectorOfStrings(SelectedLanguages());
  auto request = iso::CreateSearchRoomsRequestV2(builder, text, page, languages);
  return AskServer<iso::SearchRoomsResponseV2>(std::move(builder), request);
}

Task<std::vector<RoomCategoriesMapping>> RoomDirectoryManager::GetRoomCategoriesMappingsAsync() {
  WireBuilder builder;
  auto request = iso::CreateGetRoomDirectoryCategoriesRequest(builder);
  auto answer = co_await AskServer<iso::GetRoomDirectoryCategoriesResponse>(std::move(builder), request);
  co_return ReadAll(answer->mappings(), RoomCategoriesMapping::Read);
}

}  // namespace Vaziza
