#pragma once
#include "core/AsyncContext.h"
#include "engine/ui/VisualElement.h"

// The base of every screen, cell and widget:
//
//   class UIProfileHeader : public UIView {              // UIProfileHeader.h, beside UIProfileHeader.xml and .css
//     VIEW(UIProfileHeader)
//
//    public:
//     void SetUser(Ref<User> user);
//
//    protected:
//     void Bind() override;            // once, when all bound elements and modules are there
//     void OnDisplayBegin() override;  // UIView::OnDisplayBegin(); ListenWhileDisplayed<UserUpdated>(...)
//
//    private:
//     INJECT(IUserManager, _userManager);
//     BIND(UILabel, _nameLabel);       // the element of that name in the markup
//   };
//   VIEW_CLASS(UIProfileHeader, UIView)                  // UIProfileHeader.cpp
//
// VIEW only declares, so that headers may forward-declare what they bind.
namespace Vaziza::UI {

class UIView;

class BoundField {
 public:
  virtual ~BoundField() = default;

 protected:
  BoundField(UIView& view, std::string_view type, std::string_view name, bool isOptional);

 private:
  friend class UIView;
  virtual bool Fill(const Ref<Engine::VisualElement>& element) = 0;  // false if it is of another type
  std::string_view _type, _name;
  bool _isOptional;
};

template <class T>
class Bound final : public BoundField {
 public:
  Bound(UIView& view, std::string_view type, std::string_view name, bool isOptional = false)
      : BoundField(view, type, name, isOptional) {}
  T* operator->() const { return _element.get(); }
  T& operator*() const { return *_element; }
  explicit operator bool() const { return _element != nullptr; }
  const Ref<T>& Get() const { return _element; }

 private:
  bool Fill(const Ref<Engine::VisualElement>& element) override {
    auto typed = std::dynamic_pointer_cast<T>(element);
    if (!typed) return false;
    _element = std::move(typed);
    return true;
  }
  Ref<T> _element;
};

#define BIND(Type, name) ::Vaziza::UI::Bound<Type> name{*this, #Type, #name}
#define BIND_OPTIONAL(Type, name) ::Vaziza::UI::Bound<Type> name{*this, #Type, #name, true}

#define VIEW(Name)         \
  ELEMENT(Name)            \
 public:                   \
  Name();                  \
  ~Name() override;        \
                           \
 private:
#define VIEW_CLASS(Name, Base, ...)                                              \
  ELEMENT_CLASS(Name, Base __VA_OPT__(, ) __VA_ARGS__)                           \
  static const ::Vaziza::UI::ViewTemplate s_template##Name(#Name, __FILE__);     \
  Name::Name() = default;                                                        \
  Name::~Name() = default;

// Tells where the markup of a view class would be: beside its source.
struct ViewTemplate {
  ViewTemplate(std::string_view className, std::string_view sourceFile);
};

// A view has been displayed or hidden. Reaches the view alone, and those who registered on it.
struct DisplayChangedEvent : Engine::EventOf<DisplayChangedEvent> {
  static constexpr std::string_view Name = "DisplayChangedEvent";
  DisplayChangedEvent() : EventOf(Path::Target) {}
  bool IsDisplayed = false;
};

// Who wants to answer the system's back key. The latest is asked first; one that returns true has answered.
class BackPressDispatcher {
 public:
  static Connection AddCallback(std::function<bool()> callback);
  static bool Press();  // asks them; whether one has answered
};

class UIView : public Engine::VisualElement, public Injectable {
  ELEMENT(UIView)

 public:
  static constexpr double StaleDataThreshold = 300;

  // From the markup of that class, bound and ready to be added.
  template <class T>
  static Ref<T> Instantiate() {
    return std::dynamic_pointer_cast<T>(InstantiateClass(T::StaticClass()));
  }
  static void BindHierarchy(Engine::VisualElement* element);  // the view, or all views below; each only once
  static void DisposeElement(Engine::VisualElement& element);  // with all views below
  static void DisposeChildren(Engine::VisualElement& element);
  static void ClearAndDisposeChildren(Engine::VisualElement& element);

  UIView();
  ~UIView() override;
  std::string_view ClassName() const override { return Class().Name(); }

  // Looks for the elements that are bound to members, and tells which are missing or of another type. Binding does it.
  std::vector<std::string> FindBoundElements();

  bool IsBound() const { return _isBound; }
  bool IsDisplayed() const { return _isDisplayed; }  // really on the screen, with all views around it
  bool IsDisposed() const { return _isDisposed; }
  virtual int SortOrder() const { return 0; }  // among the children of the application's root
  virtual void Reset();                        // back to the first state, for views that are used again

  // The end of a view: callbacks, listeners and running work are gone afterwards, the memory with the last reference.
  void Dispose();

  bool IsStale() const;  // has not loaded for some minutes, or a signal said that its data changed

  struct AsyncOptions {
    bool modal = true;    // nothing on the screen takes input meanwhile
    bool disable = true;  // this view is disabled meanwhile
    bool cancel = true;   // ends what still runs, and waits for it; otherwise that is an error
    std::function<void()> callback = {};  // after the end, whatever it was
  };
  // One operation at a time. The view lives as long as the operation runs; look at IsDisposed after each wait.
  Ref<AsyncContext> RunAsync(std::function<Task<>(Ref<AsyncContext>)> run, AsyncOptions options);
  Ref<AsyncContext> RunAsync(std::function<Task<>(Ref<AsyncContext>)> run) { return RunAsync(std::move(run), {}); }
  bool IsRunningAsync() const { return _runContext != nullptr; }

  // Meanwhile nothing on the screen takes input, if `all`, nor does the disabled view. A question that somebody asks
  // meanwhile has to let the user answer: AllowInput lifts what is blocked then.
  static Connection BlockInput(bool all, Ref<UIView> disabled = nullptr);
  static Connection AllowInput();

  void RegisterBackCallback(std::function<bool()> handler);  // asked while this view is displayed; one at a time
  void UnregisterBackCallback();

  static inline Event<UIView&> DisplayEnd;  // of any view: the keyboard's focus leaves it
  static inline Event<UIView&> LuaDisplayBegin, LuaDisplayEnd;

 protected:
  virtual void Bind() {}
  virtual void OnDisplayBegin();  // call the base's as well
  virtual void OnDisplayEnd();
  virtual void OnWillDispose() {}  // the children are still there
  virtual void OnDispose() {}
  virtual void OnGeometryChanged(Engine::GeometryChangedEvent& event);
  void ExecuteDefaultAction(Engine::EventBase& event) override;

  template <class S>
  void ListenWhileDisplayed(std::function<void(const S&)> listener) {  // in OnDisplayBegin
    WhileDisplayed(Signal::AddListener<S>(std::move(listener)));
  }
  void WhileDisplayed(Connection connection) { _whileDisplayed.push_back(std::move(connection)); }

  void BeginLoading();
  void EndLoading();
  template <class S>
  void AddStaleListener(std::function<bool(const S&)> predicate = nullptr) {
    _staleListeners.push_back(Signal::AddListener<S>([this, predicate = std::move(predicate)](const S& signal) {
      if (!predicate || predicate(signal)) MarkStale();
    }));
  }
  void MarkStale();
  void CancelAsync();
  void SetReportToAnalytics(bool reports) { _reportsToAnalytics = reports; }

 private:
  friend class BoundField;
  struct InputBlock;
  static Ref<Engine::VisualElement> InstantiateClass(const Engine::ElementClass& elementClass);
  Ref<UIView> ShareView() { return std::static_pointer_cast<UIView>(Share()); }
  void BindInternal();
  void UpdateDisplay(bool isOnPanel);
  void Disable(int change);

  std::vector<BoundField*> _fields;
  UIView* _parentView = nullptr;
  Connection _listeningToParent, _backPress;
  std::vector<Connection> _whileDisplayed, _staleListeners;
  std::function<bool()> _backPressHandler;
  Ref<AsyncContext> _runContext;
  double _lastLoad = std::numeric_limits<double>::lowest();
  int _disabling = 0;  // operations that want it disabled
  bool _isBound = false, _isDisplayed = false, _isDisposed = false, _hasGeometry = false, _reportsToAnalytics = false;
};

}  // namespace Vaziza::UI
