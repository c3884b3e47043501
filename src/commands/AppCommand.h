#pragma once
#include <typeindex>

namespace Vaziza {

namespace Engine {
class VisualElement;
}
namespace UI {
class UIView;
}

// A record that opens a popup, and may have to wait until others have closed.
template <class Record>
concept PopupRoute = requires(Record record, Ref<Engine::VisualElement> element) {
  { record.ShouldBeQueued } -> std::convertible_to<bool>;
  record.ParentView = element;
};

// What somebody asks the program to open or do: a small record, of a type for each kind, seen without its type. A
// screen never opens another one by itself:
//
//   struct RouteToPost { std::string PostId; };
//   ScheduleCommand(RouteToPost{.PostId = id});
//
// Copies share the record, which never changes.
class AppCommand {
 public:
  AppCommand() = default;  // none
  template <class Record>
    requires std::is_aggregate_v<Record>
  AppCommand(Record record) : _record(std::make_shared<const Record>(std::move(record))), _kind(&KindOf<Record>) {}

  explicit operator bool() const { return _kind != nullptr; }
  std::type_index Type() const { return _kind ? *_kind->type : typeid(void); }
  std::string Name() const;  // "RouteToPost"
  template <class Record>
  const Record* As() const {  // none if it is of another kind
    return Type() == typeid(Record) ? static_cast<const Record*>(_record.get()) : nullptr;
  }

  bool IsImmediate() const { return _kind && _kind->isImmediate; }  // links carry it out without waiting for a session
  bool IsPopupRoute() const { return _kind && _kind->withParent; }
  bool ShouldBeQueued() const { return IsPopupRoute() && _kind->shouldBeQueued(_record.get()); }
  bool OpensPopup() const { return IsPopupRoute() || (_kind && _kind->opensPopup); }
  Ref<UI::UIView> View() const { return _kind && _kind->view ? _kind->view(_record.get()) : nullptr; }  // that it opens
  // The same popup route in another place. The others stay as they are.
  AppCommand WithParent(const Ref<Engine::VisualElement>& parent) const {
    return IsPopupRoute() ? _kind->withParent(_record.get(), parent) : *this;
  }

 private:
  struct Kind {
    const std::type_info* type;
    bool isImmediate = false, opensPopup = false;
    bool (*shouldBeQueued)(const void* record) = nullptr;
    Ref<UI::UIView> (*view)(const void* record) = nullptr;
    AppCommand (*withParent)(const void* record, const Ref<Engine::VisualElement>& parent) = nullptr;
  };
  template <class Record>
  static constexpr Kind Describe() {
    Kind kind{&typeid(Record), requires { Record::IsImmediate; }, requires { Record::OpensPopup; }};
    if constexpr (PopupRoute<Record>) {
      kind.shouldBeQueued = [](const void* record) -> bool {
        return static_cast<const Record*>(record)->ShouldBeQueued;
      };
      kind.withParent = [](const void* record, const Ref<Engine::VisualElement>& parent) -> AppCommand {
        Record copy = *static_cast<const Record*>(record);
        copy.ParentView = parent;
        return copy;
      };
    }
    if constexpr (requires(Record record) { { record.View } -> std::same_as<Ref<UI::UIView>&>; }) {
      kind.view = [](const void* record) { return static_cast<const Record*>(record)->View; };
    }
    return kind;
  }
  template <class Record>
  static constexpr Kind KindOf = Describe<Record>();

  Ref<const void> _record;
  const Kind* _kind = nullptr;
};

class IAppCommandScheduler {
 public:
  virtual ~IAppCommandScheduler() = default;
  virtual void Schedule(AppCommand command) = 0;  // for when the main screen is there and the user signed in
  virtual bool IsInitialized() const = 0;         // it can execute
  virtual Ref<UI::UIView> Execute(const AppCommand& command) = 0;  // now; the view that it opened, if it did
};

class IAppCommandExecutor {
 public:
  virtual ~IAppCommandExecutor() = default;
  virtual Ref<UI::UIView> Execute(const AppCommand& command) = 0;
  // Without waiting. A route that should be queued still makes others wait until it is closed.
  virtual Ref<UI::UIView> OpenPopupRoute(const AppCommand& route) = 0;
};

void ScheduleCommand(AppCommand command);                   // nothing while there is no scheduler
Ref<UI::UIView> ExecuteCommand(const AppCommand& command);  // now; nothing while there is no executor

// The next popup that waits opens, if none is in its way.
struct ClosePopup {};
// Those that wait never open.
struct ClearPopupQueue {};

}  // namespace Vaziza
