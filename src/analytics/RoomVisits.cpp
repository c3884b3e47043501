/*
 * Gathers what the local user does between entering a room and leaving it, and logs it as one
 * event. RoomLoading notes the time, RoomLoaded opens a visit with the facts about the room, and
 * the other listeners raise its counters. RoomUnloaded closes the visit and sends it. Whatever
 * happens while no visit is open is ignored, so the listeners test _visit first.
 */
#include "analytics/RoomVisits.h"

#include <ranges>

#include "analytics/IAnalyticsManager.h"
#include "content/IDownloadManager.h"
#include "core/signals/RoomSignals.h"
#include "l10n/Settings.h"
#include "rooms/RoomInfo.h"
#include "world/ChatEvent.h"
#include "world/IPlayer.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza {

MODULE_CLASS(RoomVisitTracker)

Task<> RoomVisitTracker::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::RoomLoading>([this](auto&) { _loadingSince = Clock::Current().Seconds(); });
  ListenWhileLoaded<Signals::RoomLoaded>([this](auto& loaded) {
    const auto& languages = Settings::SelectedContentLanguages;
    const auto info = loaded.Room->Info();
    const double now = Clock::Current().Seconds();
    // The facts about the room are copied now, as the report is written only after the room has
    // been unloaded. The load time runs from the latest RoomLoading.
    _visit = {.Begin = now,
              .Event = {.vw_type = loaded.Room->Is3D() ? "world" : "room",
                        .vw_id = loaded.Room->Id(),
                        .vw_name = info ? info->Name : "",
                        .content_language = languages.empty() ? std::nullopt : std::optional(languages.front()),
                        .load_time = now - _loadingSince,
                        .num_furniture = int(loaded.Room->Entities().template OfType<VirtualWorld::Furniture>().size()),
                        .is_home_room = info && info->IsHome}};
  });
  ListenWhileLoaded<Signals::RoomUnloaded>([this](auto&) { End(); });
  ListenWhileLoaded<VirtualWorld::ChatEvent>([this](auto& chat) {
    // Messages of other people and those without a sender don't count.
    if (!_visit || !chat.From || !chat.From->IsLocal()) return;
    ++(chat.IsWhisper ? _visit->Event.whispers_sent : _visit->Event.vw_messages_sent);
  });
  ListenWhileLoaded<Analytics::EmoteSelected>([this](auto& emote) {
    if (_visit) ++_visit->Emotes[emote.EmoteId];
  });
  ListenWhileLoaded<Analytics::RoomScreenshotAction>([this](auto& action) {
    if (!_visit) return;
    auto& event = _visit->Event;
    // The order must match RoomScreenshotAction, whose value is the index: Save is 2 and raises
    // room_camera_image_save_taps. A new action needs its counter here.
    int* const counts[] = {&event.room_camera_taps, &event.room_camera_image_share_taps,
                           &event.room_camera_image_save_taps, &event.room_camera_image_post_taps};
    ++*counts[size_t(action)];
  });
  ListenWhileLoaded<Analytics::SocialLinkOpened>([this](auto& link) {
    if (!_visit) return;
    using enum fbs::user::SocialLinkType;
    auto& event = _visit->Event;
    if (link.Type == Twitter) ++event.social_x_taps;
    else if (link.Type == TikTok) ++event.social_tiktok_taps;
    else if (link.Type == Snapchat) ++event.social_snapchat_taps;
    else if (link.Type == Instagram) ++event.social_instagram_taps;
  });
  ListenWhileLoaded<Analytics::MessageSent>([this](auto&) {
    if (_visit) ++_visit->Event.inbox_messages_sent;
  });
  co_return;
}

void RoomVisitTracker::End() {
  // Takes the visit out before reporting, so that a second call finds nothing to send.
  auto visit = std::exchange(_visit, std::nullopt);
  if (!visit) return;
  auto* downloads = Module::TryGet<IDownloadManager>();
  visit->Event.time_spent_minutes = (Clock::Current().Seconds() - visit->Begin) / 60;
  visit->Event.num_bytes_downloaded = downloads ? downloads->TrackedBytes() : 0;
  std::vector<std::pair<int, std::string>> emotes;
  // The negative count makes an ascending sort put the highest first: 3 waves and 1 dance become
  // -3 and -1. Emotes with equal counts go by their text.
  for (auto& [id, count] : visit->Emotes) emotes.emplace_back(-count, fmt::format("\"{}\"::{}", id, count));
  std::ranges::sort(emotes);  // the favourite first
  visit->Event.emotes_usage_dictionary = fmt::format("[{}]", fmt::join(emotes | std::views::values, ","));
  Analytics::Log(visit->Event);
}

}  // namespace Vaziza
