/*
 * Reads a timed event with its themes and answers which theme runs, which one to show and when
 * that changes. The servers send times as seconds from now, and reading turns them into points in
 * time, so a table has to be read when it comes. After that the questions about themes depend only
 * on the stored times and the clock, and are answered anew at each call.
 */
#include "events/TimedEvent.h"

#include "avatar/Outfit.h"
#include "events/EventWallet.h"
#include "net/WireRead.h"
#include "shop/ShopPageLink.h"

namespace Vaziza::Events {

namespace {

// Whatever time passes between the answer and this call moves the result later by as much.
// Negative seconds give a time in the past.
Clock::Utc After(int32_t seconds) { return Clock::Current().UtcNow() + std::chrono::seconds(seconds); }

StyleTheme ReadStyle(const fbs::events::style::StyleTheme& table) {
  std::vector<ClothingEntity> clothing;
  for (auto* piece : Entries(table.submission())) clothing.push_back(ClothingEntity::Read(*piece));
  // Submission is set even if no clothes came, so a look that is there doesn't mean that the user
  // has submitted one. SubmittedOutfit tells the two apart.
  return {.AvatarBackgroundUrl = flatbuffers::GetString(table.avatar_bg_image_url()),
          .HasEntryTiers = table.has_entry_tiers(),
          .ItemBoostsForJudging = table.item_boosts_for_judging(),
          .Submission = std::make_shared<const Outfit>(std::move(clothing)),
          .EntryLtb = LuckyTokenBoost::Read(table.entry_ltb())};
}

Ref<EventTheme> ReadTheme(const fbs::events::Theme& table, int index) {
  auto theme = std::make_shared<EventTheme>();
  theme->Index = index;
  theme->Title = flatbuffers::GetString(table.title());
  theme->ImageUrl = flatbuffers::GetString(table.image_url());
  theme->Description = flatbuffers::GetString(table.description());
  theme->Type = table.type_theme_type();
  theme->StartsAt = After(table.starts_in());
  theme->EndsAt = After(table.ends_in());
  theme->FeaturedGachas = Shop::ShopPageLink::Read(table.featured_gachas());
  theme->FeaturedItemCollections = Shop::ShopPageLink::Read(table.featured_item_collections());
  theme->HasParticipationTiers = table.has_participation_tiers();
  theme->HasUserTiers = table.has_user_tiers();
  theme->HasCrewTiers = table.has_crew_tiers();
  for (auto* boost : Entries(table.item_boosts())) {
    theme->ItemBoosts.push_back({flatbuffers::GetString(boost->item_id()), boost->boost()});
  }
  theme->Ltb = LuckyTokenBoost::Read(table.ltb());
  theme->MaxParticipationTierTickets = table.max_participation_tier_tickets();
  // The accessor gives null for themes of another type, and Style stays empty for them.
  if (auto* style = table.type_theme_as_style_StyleTheme()) theme->Style = ReadStyle(*style);
  return theme;
}

}  // namespace

// Both ends are left out: a theme from 10:00 to 12:00 doesn't run at exactly 10:00 or 12:00. Where
// one theme ends as the next begins, neither runs at that very moment.
bool EventTheme::IsRunning() const {
  const auto now = Clock::Current().UtcNow();
  return now > StartsAt && now < EndsAt;
}

Ref<const Outfit> EventTheme::SubmittedOutfit() const {
  const bool isThere = Style && Style->Submission && !Style->Submission->Clothing().empty();
  return isThere ? Style->Submission : nullptr;
}

Ref<TimedEvent> TimedEvent::Read(const fbs::events::Event* table) {
  if (!table) return nullptr;
  auto event = std::make_shared<TimedEvent>();
  event->EventId = flatbuffers::GetString(table->event_id());
  event->Title = flatbuffers::GetString(table->title());
  event->HudImageUrl = flatbuffers::GetString(table->hud_image_url());
  event->ItemCollectionId = flatbuffers::GetString(table->item_collection_id());
  event->RoomCodename = OptionalText(table->room_codename());
  event->WorldId = OptionalText(table->world_id());
  event->Type = table->content_type();
  event->StartsAt = After(table->starts_in());
  event->EndsAt = After(table->ends_in());
  // An event without a wallet can't be read at all, so Wallet is not null in an event that comes
  // from here.
  event->Wallet = EventWallet::Read(Needed(table->event_wallet()));
  event->PartyTimeLeft = std::chrono::seconds(table->party_time_seconds_remaining());
  event->PartyTimeBonus = table->party_time_bonus();
  event->Collectibles = ReadAll(table->collectibles(), [](auto& item) { return CollectibleItem::Read(item); });
  const auto lucky = Texts(table->lucky_gacha_item_ids());
  event->LuckyGachaItemIds = {lucky.begin(), lucky.end()};
  event->EventItemIds = Texts(table->event_item_ids());
  for (auto* theme : Entries(table->themes())) {
    // The size before adding is the place that the theme will have: the first gets 0, the second
    // 1. Index matches the place in Themes as long as nobody reorders them.
    event->Themes.push_back(ReadTheme(*theme, int(event->Themes.size())));
  }
  if (auto* prank = table->content_as_prank_PrankEvent()) {
    event->Streak = {prank->current_streak(), prank->current_streak_bonus()};
  }
  return event;
}

bool TimedEvent::IsIndividual() const {
  using enum fbs::events::AnyEvent;
  return Type == donate_DonateEvent || Type == prank_PrankEvent || Type == studio_StudioEvent;
}

// The code name goes before the world if both are there. The pointer leads into this event, so it
// must not outlive it or a change of these fields.
const std::string* TimedEvent::RoomKey() const {
  if (RoomCodename) return &*RoomCodename;
  return WorldId ? &*WorldId : nullptr;
}

// If several run at once, the first in the order of the servers is taken.
Ref<EventTheme> TimedEvent::RunningTheme() const {
  const auto found = std::ranges::find_if(Themes, [](auto& theme) { return theme->IsRunning(); });
  return found == Themes.end() ? nullptr : *found;
}

// At 12:00, with themes from 8 to 10, 14 to 16 and 18 to 20, it is the second; after 20:00 it is
// the third. It is null only if the event has no themes.
Ref<EventTheme> TimedEvent::ThemeToShow() const {
  if (auto running = RunningTheme()) return running;
  const auto now = Clock::Current().UtcNow();
  Ref<EventTheme> next, last;
  for (auto& theme : Themes) {
    // A theme that starts right now isn't running yet by IsRunning, so it has to count as the next
    // one here.
    if (theme->StartsAt >= now && (!next || theme->StartsAt < next->StartsAt)) next = theme;
    if (!last || theme->EndsAt > last->EndsAt) last = theme;
  }
  return next ? next : last;
}

std::optional<Clock::Utc> TimedEvent::NextThemeChange() const {
  const auto now = Clock::Current().UtcNow();
  std::optional<Clock::Utc> next;
  for (auto& theme : Themes) {
    for (auto time : {theme->StartsAt, theme->EndsAt}) {
      // Starts and ends compete alike, and the earliest that isn't over wins: at 12:00, themes
      // from 10 to 13 and from 14 to 16 give 13:00. Once all have ended there is none.
      if (time >= now) next = std::min(next.value_or(time), time);
    }
  }
  return next;
}

}  // namespace Vaziza::Events
