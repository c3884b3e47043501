#pragma once
#include "base/Flags.h"
#include "commands/AppCommand.h"

namespace Vaziza {

// How a link to a room, a world or an item appears.
enum class EntityUrlDecorationOption : int32_t {
  Text = 1, Styles = 2, TappableUrl = 4,  // its name; bold and in colour; it can be tapped
  StyledText = 3, All = 2147483647,
};
FLAGS(EntityUrlDecorationOption)

enum class UrlDecorationMode { None, InternalUrls, ExternalUrls };  // which other links can be tapped
enum class UrlDecorationOrigin { Generic, Admin };                  // who wrote the text

struct UrlDecorationConfiguration {
  EntityUrlDecorationOption EntityOptions{};
  UrlDecorationMode UrlMode = UrlDecorationMode::None;
  UrlDecorationOrigin Origin = UrlDecorationOrigin::Generic;
};

struct UrlDecorationResult {
  std::string SyncValue;                            // to show now
  std::function<Task<std::string>()> AsyncValue{};  // to show once the names are there; none if nothing is missing
  bool IsTappable = false;
};

// Recognises one kind of link.
class UrlUnitDecorator {
 public:
  virtual ~UrlUnitDecorator() = default;
  // None for links of other kinds. The command is what the link would do, if it is an app link.
  virtual std::optional<UrlDecorationResult> TryDecorate(const std::string& url, const AppCommand& command,
                                                         const UrlDecorationConfiguration& configuration) = 0;
};

// Finds the web links in what people write, and makes them tappable, or shows what they lead to:
//
//   auto decorated = UrlDecorator::Decorate(text, {EntityUrlDecorationOption::All, UrlDecorationMode::InternalUrls});
//   SetValue(decorated.SyncValue);
//   if (decorated.AsyncValue) SetValue(co_await decorated.AsyncValue());
//
// The main screen adds the decorators: the first that knows a link has it. Main thread.
class UrlDecorator {
 public:
  static void AddDecorators(std::vector<std::unique_ptr<UrlUnitDecorator>> decorators);
  static void RemoveDecorators();
  static UrlDecorationResult Decorate(std::string_view text, const UrlDecorationConfiguration& configuration);
};

// What a link leads to, if that has a name.
struct LinkedEntity {
  std::string Name;             // as its owner wrote it
  std::optional<Color> Tint{};  // of an item: that of its rarity
};

// Links to what has a name. It is asked for once for each key and remembered, also that there is none, until the
// session ends.
class EntityUrlDecorator final : public UrlUnitDecorator {
 public:
  struct Key {
    std::string Id, Other{};
    friend auto operator<=>(const Key&, const Key&) = default;
  };
  using Find = std::function<Task<std::optional<LinkedEntity>>(Key key)>;

  static std::unique_ptr<UrlUnitDecorator> Items(Find find);   // by id
  static std::unique_ptr<UrlUnitDecorator> Worlds(Find find);  // by their ids, and those of rooms in them
  static std::unique_ptr<UrlUnitDecorator> Rooms(Find find);   // by id, or by code name: then that is the other

  EntityUrlDecorator(std::optional<Key> (*getKey)(const AppCommand& command), Find find);
  std::optional<UrlDecorationResult> TryDecorate(const std::string& url, const AppCommand& command,
                                                 const UrlDecorationConfiguration& configuration) override;

 private:
  struct Entities {
    std::map<Key, std::optional<LinkedEntity>> known;
    std::map<Key, Ref<AsyncContext>> finding;
    std::array<Ref<AsyncContext>, 16> last;  // each waits for the one so many before it: a text may have thousands
    size_t count = 0;
    Find find;
  };
  static Task<> FindAsync(Ref<Entities> entities, Key key);
  static Task<std::string> Mention(Ref<Entities> entities, Key key, std::string url, EntityUrlDecorationOption options);

  std::optional<Key> (*_getKey)(const AppCommand& command);
  Ref<Entities> _entities;
  Connection _listening;
};

// Links by which administrators offer to block somebody.
class BlockUserUrlDecorator final : public UrlUnitDecorator {
 public:
  std::optional<UrlDecorationResult> TryDecorate(const std::string& url, const AppCommand& command,
                                                 const UrlDecorationConfiguration& configuration) override;
};

// All others, shown as they are: ours, or any if the text may lead out of the program.
class GenericUrlDecorator final : public UrlUnitDecorator {
 public:
  std::optional<UrlDecorationResult> TryDecorate(const std::string& url, const AppCommand& command,
                                                 const UrlDecorationConfiguration& configuration) override;
};

}  // namespace Vaziza
