/*
 * Finds the web links in a text and lets the first decorator that accepts a link put its own text
 * in that place. Decorate cuts the text into pieces and joins them into SyncValue at once; a piece
 * whose name must be looked up also carries a task, and AsyncValue awaits these and joins the text
 * again. The order of the shared list matters: with ExternalUrls, GenericUrlDecorator accepts any
 * link, so decorators added after it would not be asked. An EntityUrlDecorator keeps the names it
 * has found, so a repeated link can do with one lookup.
 */
#include "ui/texts/UrlDecorator.h"

#include "base/Pattern.h"
#include "commands/DeepLink.h"
#include "commands/Items.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "core/Async.h"
#include "core/RichText.h"
#include "core/signals/AppSignals.h"
#include "net/LinkSettings.h"
#include "net/NetworkExceptions.h"
#include "rooms/RoomAddress.h"
#include "social/SocialParser.h"

namespace Vaziza {

namespace {

std::vector<std::unique_ptr<UrlUnitDecorator>> s_decorators;

// Nothing in a link may end the tag that holds it.
std::string ToTagValue(std::string_view url) {
  return Replace(Replace(Replace(url, "\"", "%22"), "<", "%3C"), ">", "%3E");
}

// A run of the text, or a link in it.
struct Piece {
  std::string text;
  std::function<Task<std::string>()> find;  // what takes its place
};

std::string Join(const std::vector<Piece>& pieces) {
  std::string text;
  for (auto& piece : pieces) text += piece.text;
  return text;
}

// Takes the pieces by value: they are overwritten here, and the pointers to them have to hold
// across the awaits. Every find is called before the first result is awaited.
Task<std::string> FindAll(std::vector<Piece> pieces) {
  std::vector<std::pair<Piece*, Task<std::string>>> tasks;
  for (auto& piece : pieces) {
    if (piece.find) tasks.emplace_back(&piece, piece.find());
  }
  // Joined before the loop below overwrites the pieces, so that a cancelled caller gets the text
  // of SyncValue again.
  auto placeholder = Join(pieces);
  for (auto& [piece, task] : tasks) piece->text = co_await std::move(task);
  auto context = AsyncContext::CurrentOrNone();
  co_return context && context->IsCancelled() ? placeholder : Join(pieces);
}

}  // namespace

void UrlDecorator::AddDecorators(std::vector<std::unique_ptr<UrlUnitDecorator>> decorators) {
  std::ranges::move(decorators, std::back_inserter(s_decorators));
}

void UrlDecorator::RemoveDecorators() { s_decorators.clear(); }

UrlDecorationResult UrlDecorator::Decorate(std::string_view text, const UrlDecorationConfiguration& configuration) {
  static const Pattern links(R"((?:https?://|www\.)[^\s/$.?#].[^\s<]*(?<!,))");
  std::vector<Piece> pieces;
  UrlDecorationResult result;
  size_t end = 0;
  for (auto& match : links.FindAll(text)) {
    const std::string url(match[0]);
    auto link = DeepLinkParser::Parse(url);
    auto command = link ? DeepLinkProcessor::ParseCommand(*link) : AppCommand();
    for (auto& decorator : s_decorators) {
      auto decorated = decorator->TryDecorate(url, command, configuration);
      if (!decorated) continue;
      const size_t begin = match[0].data() - text.data();
      pieces.push_back({std::string(text.substr(end, begin - end)), {}});
      pieces.push_back({std::move(decorated->SyncValue), std::move(decorated->AsyncValue)});
      result.IsTappable |= decorated->IsTappable;
      end = begin + url.size();
      break;
    }
  }
  pieces.push_back({std::string(text.substr(end)), {}});
  result.SyncValue = Join(pieces);
  if (std::ranges::any_of(pieces, [](auto& piece) { return bool(piece.find); })) {
    // FindAll receives a copy, so the function can be called more than once. SyncValue has to be
    // joined before this line, which moves the pieces away.
    result.AsyncValue = [pieces = std::move(pieces)] { return FindAll(pieces); };
  }
  return result;
}

std::unique_ptr<UrlUnitDecorator> EntityUrlDecorator::Items(Find find) {
  auto getKey = [](const AppCommand& command) -> std::optional<Key> {
    auto* item = command.As<RouteToItemDeepLink>();
    return item ? std::optional(Key{item->ItemId}) : std::nullopt;
  };
  return std::make_unique<EntityUrlDecorator>(getKey, std::move(find));
}

std::unique_ptr<UrlUnitDecorator> EntityUrlDecorator::Worlds(Find find) {
  auto getKey = [](const AppCommand& command) -> std::optional<Key> {
    if (auto* world = command.As<RouteToWorldProfile>()) return Key{world->WorldId};
    // With the world's id alone as the key of the world, the second id tells its rooms apart.
    if (auto* room = command.As<RouteToRoomInfoSlideUp>()) return Key{room->WorldId, room->OwnedRoomId};
    return std::nullopt;
  };
  return std::make_unique<EntityUrlDecorator>(getKey, std::move(find));
}

// The place of the value in the key keeps ids and code names apart: the id "abc" gives {"abc",
// ""}, the code name "abc" gives {"", "abc"}. Addresses of worlds and users are left to other
// decorators.
std::unique_ptr<UrlUnitDecorator> EntityUrlDecorator::Rooms(Find find) {
  auto getKey = [](const AppCommand& command) -> std::optional<Key> {
    auto* room = command.As<RouteToRoom>();
    if (!room || room->Address->IsWorld() || room->Address->IsUserId()) return std::nullopt;
    return room->Address->IsCodeName() ? Key{"", room->Address->Value} : Key{room->Address->Value};
  };
  return std::make_unique<EntityUrlDecorator>(getKey, std::move(find));
}

// getKey is a plain function pointer, so the lambdas passed for it cannot capture anything. What
// lookups need lives in the shared Entities, which a running one keeps alive.
EntityUrlDecorator::EntityUrlDecorator(std::optional<Key> (*getKey)(const AppCommand& command), Find find)
    : _getKey(getKey), _entities(std::make_shared<Entities>()) {
  _entities->find = std::move(find);
  _listening = Signal::AddListener<Signals::SessionEnd>([this](auto&) { _entities->known.clear(); });
}

std::optional<UrlDecorationResult> EntityUrlDecorator::TryDecorate(const std::string& url, const AppCommand& command,
                                                                   const UrlDecorationConfiguration& configuration) {
  auto options = configuration.EntityOptions;
  // Without entity options the link is not claimed, and the decorators after this one may still
  // take it.
  auto key = options != EntityUrlDecorationOption() ? _getKey(command) : std::nullopt;
  if (!key) return std::nullopt;
  // Until the name is there the bare url is shown. The function holds the shared entities and not
  // the decorator, so it can still be called after RemoveDecorators.
  return UrlDecorationResult{.SyncValue = url,
                             .AsyncValue = [=, entities = _entities] { return Mention(entities, *key, url, options); },
                             .IsTappable = Has(options, EntityUrlDecorationOption::TappableUrl)};
}

// Leaves one of three outcomes: an entity in "known", an empty entry if the lookup failed in some
// other way, or no entry after a cancellation or a missing answer, which lets a later Mention try
// again.
Task<> EntityUrlDecorator::FindAsync(Ref<Entities> entities, Key key) {
  std::optional<LinkedEntity> entity;
  try {
    entity = co_await entities->find(key);
  } catch (const OperationCancelled&) {
    throw;
  } catch (const NoAnswerException&) {
    co_return;  // the next text may get one
  } catch (const std::exception&) {
    // There is none, as far as we know.
  }
  entities->known[key] = std::move(entity);
}

Task<std::string> EntityUrlDecorator::Mention(Ref<Entities> entities, Key key, std::string url,
                                              EntityUrlDecorationOption options) {
  if (!entities->known.contains(key)) {
    auto& finding = entities->finding[key];  // a text may repeat a link, and others show the same text
    // A completed lookup whose key is still not in "known" brought no answer, or its result was
    // cleared with the session; it is started anew.
    if (!finding || finding->IsCompleted()) {
      // The slots form 16 queues, so at most 16 lookups run at once. The 17th has count 16, takes
      // slot 0 and waits for the first. "before" gets the old content of the slot, as the right
      // side is evaluated before the assignment.
      auto& last = entities->last[entities->count++ % entities->last.size()];
      finding = last = Async::Run([=, before = last]() -> Task<> {
        if (before) co_await Async::Wait(before->WhenCompleted());
        co_await FindAsync(entities, key);
      });
    }
    // Waits on its own reference, because another text may replace the map entry in the meantime.
    co_await AsyncContext::Wait(Ref(finding));
  }
  const auto known = entities->known.find(key);
  // The exception also leaves FindAll, so no text with only some of its names is returned.
  if (known == entities->known.end()) throw AsyncCancelException();  // that says nothing of the link
  if (!known->second) co_return url;
  const LinkedEntity entity = *known->second;
  auto mention = Has(options, EntityUrlDecorationOption::Text) ? RichTextUtils::RemoveAllTags(entity.Name) : "";
  if (Has(options, EntityUrlDecorationOption::Styles)) {
    mention = fmt::format("<color=#{}><b>{}</b></color>", entity.Tint ? ToHex(ToColor32(*entity.Tint)) : "8561FF",
                          mention);
  }
  // Comes last so that the link encloses the colour and bold tags. The url is escaped for the tag,
  // while the name has already lost its own tags.
  if (Has(options, EntityUrlDecorationOption::TappableUrl)) {
    mention = fmt::format("<link=\"{}\">{}</link>", ToTagValue(url), mention);
  }
  co_return mention;
}

std::optional<UrlDecorationResult> BlockUserUrlDecorator::TryDecorate(const std::string& url, const AppCommand& command,
                                                                      const UrlDecorationConfiguration& configuration) {
  auto* block = command.As<ConfirmBlockingUser>();
  // From anybody but an administrator such a link is not offered as a block command; a later
  // decorator may still take it.
  if (!block || configuration.Origin != UrlDecorationOrigin::Admin) return std::nullopt;
  auto message = RichTextUtils::RemoveAllTags(block->Message);
  return UrlDecorationResult{
      .SyncValue = SocialParser::DecorateLinkWithMessage(ToTagValue(url), message.empty() ? "block user" : message),
      .IsTappable = true};
}

std::optional<UrlDecorationResult> GenericUrlDecorator::TryDecorate(const std::string& url, const AppCommand& command,
                                                                    const UrlDecorationConfiguration& configuration) {
  // Evaluated only for InternalUrls, as ExternalUrls accepts every link before it is asked.
  // Blocking links do not count as ours, so in that mode one that BlockUserUrlDecorator has
  // refused stays plain text.
  auto isOurs = [&] {
    auto uri = Uri::Parse(url);
    return uri && LinkSettings::Current().IsVazizaHost(uri->Host) && !command.As<ConfirmBlockingUser>();
  };
  bool isShown = configuration.UrlMode == UrlDecorationMode::ExternalUrls ||
                 (configuration.UrlMode == UrlDecorationMode::InternalUrls && isOurs());
  if (!isShown) return std::nullopt;
  return UrlDecorationResult{.SyncValue = SocialParser::DecorateLinkWithMessage(ToTagValue(url), url),
                             .IsTappable = true};
}

}  // namespace Vaziza
