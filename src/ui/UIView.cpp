/*
 * Carries a view from binding through display and asynchronous work to disposal. BindInternal
 * binds the child views first, fills the BoundFields and calls Bind if nothing is missing.
 * UpdateDisplay reduces panel, layout and hierarchy changes to one _isDisplayed flag, and the back
 * handler and display-time listeners come and go with it. RunAsync keeps the view's operation in
 * _runContext and blocks input through an InputBlock, whose ModalView cover shows a sign and later
 * a cancel button; AllowInput lifts the blocks for a question. Back presses go through one list
 * shared by all views.
 */
#include "ui/UIView.h"

#include "core/Async.h"
#include "core/CrashManager.h"
#include "core/signals/AppSignals.h"
#include "core/tween/TweenStyle.h"
#include "device/Screen.h"
#include "engine/EngineLog.h"
#include "engine/ui/Panel.h"
#include "l10n/strings/ui.h"
#include "ui/VisualElementExtensions.h"
#include "ui/VisualTreeFactory.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/LoadingIndicator.h"
#include "ui/lists/UILoadingCell.h"

namespace Vaziza::UI {

using Engine::VisualElement;

namespace {

// The list is never freed, so a Connection that closes while the program shuts down can still
// erase from it. Entries are shared pointers because std::function objects cannot be compared with
// each other; the pointer gives each one an identity.
auto& BackPresses() {
  static auto* callbacks = new std::vector<std::shared_ptr<const std::function<bool()>>>;
  return *callbacks;
}

// Closures inside a view refer to it. What outlives it, held by a tween or by somebody's hand, must not call it back.
void ForgetSurvivors(VisualElement& element, bool isHeld) {
  for (auto& child : element.PhysicalChildren()) {
    // The parent's list holds one reference, so a count above 1 means that somebody else owns the
    // child too. Below a survivor everything survives with it, even at a count of 1.
    const bool survives = isHeld || child.use_count() > 1;
    if (survives) {
      Tween::Stop(child, 0, false);
      Tween::Stop(StyleOf(*child), 0, false);
      child->ForgetCallbacks();
    }
    // A view that goes now looks after its own.
    if (survives || !dynamic_cast<UIView*>(child.get())) ForgetSurvivors(*child, survives);
  }
}

bool IsLoadingShown(const VisualElement& element) {
  const auto* sign = dynamic_cast<const LoadingIndicator*>(&element);
  if (sign && sign->IsTurning()) return true;
  return std::ranges::any_of(element.PhysicalChildren(), [](auto& child) { return IsLoadingShown(*child); });
}

// Covers the screen and takes all touches, and the back key. After a second the disabled view says that something goes on,
// unless it has a sign of its own; when it takes long the user may go without it.
class ModalView final : public UIView {
  ELEMENT(ModalView)

 public:
  Weak<UIView> Disabled;
  std::function<void()> Cancel;

  // BlockInput appends the cover as the last child of the root. The highest order makes
  // AddToScreen put ordinary views that arrive later beneath it.
  int SortOrder() const override { return std::numeric_limits<int>::max(); }

 protected:
  void OnCreated() override {
    Style().Overlay();
    Schedule([this] { Tick(); }, {.every = 0.25}).Keep();
    // Returning true even without a cancel button swallows the key, so that handlers registered
    // earlier are not asked while the cover is displayed.
    RegisterBackCallback([this] {
      if (_wayOut) Cancel();
      return true;
    });
  }

 private:
  void Tick() {
    // Counted in ticks of 0.25 seconds: 4 make one second until the sign, 40 make ten until the
    // cancel button.
    constexpr int patience = 4, muchPatience = 40;
    // Asks for the element's own display state, which InputBlock::Apply switches, and not for
    // UIView's flag of the same name. After a question the count starts again from 1, so the user
    // gets the full patience once more.
    _moments = VisualElement::IsDisplayed() ? _moments + 1 : 0;  // while a question is open it isn't
    if (_moments == 0) Clear();
    const auto view = Disabled.lock();
    if (_moments < patience || !view || IsWayOutShown()) return;
    // Centres on the part of the view that lies under the cover, or on the cover itself when the
    // view is hidden or wholly outside.
    const auto seen = view->IsDisplayed() ? Intersection(view->WorldBound(), WorldBound()) : Rect();
    const Vector2 middle = (seen.width > 0 ? seen : WorldBound()).Center();
    if (!_sign && !IsLoadingShown(*view)) ShowSign(middle);
    // Cancel reaches the view's _runContext and nothing else, so a block without a running
    // operation on that view gets no button.
    if (!_wayOut && _moments >= muchPatience && view->IsRunningAsync()) OfferWayOut(middle);
  }

  void Clear() {
    if (_sign) std::exchange(_sign, nullptr)->RemoveFromHierarchy();
    if (_wayOut) std::exchange(_wayOut, nullptr)->RemoveFromHierarchy();
  }

  void ShowSign(Vector2 middle) {
    constexpr float size = 64;
    _sign = UILoadingCell::LoadingOverlay();
    _sign->Style().SetLeft(middle.x - size / 2);
    _sign->Style().SetTop(middle.y - size / 2);
    _sign->Style().SetWidth(size);
    _sign->Style().SetHeight(size);
    Add(_sign);
  }

  void OfferWayOut(Vector2 middle) {
    constexpr float width = 160, below = 40;
    _wayOut = Engine::Make<UIButton>(Strings::cancel);
    BindPress(*_wayOut, Cancel);
    BindHierarchy(_wayOut.get());
    _wayOut->Style().SetPosition(Engine::Position::Absolute);
    _wayOut->Style().SetLeft(middle.x - width / 2);
    _wayOut->Style().SetTop(middle.y + below);
    _wayOut->Style().SetWidth(width);
    Add(_wayOut);
  }

  bool IsWayOutShown() const {  // by whoever knows more about it
    return std::ranges::any_of(PhysicalParent()->PhysicalChildren(),
                               [](auto& each) { return each->ClassListContains("loading-cell--cancellable"); });
  }

  Ref<UILoadingCell> _sign;
  Ref<UIButton> _wayOut;
  int _moments = 0;
};

}  // namespace

ELEMENT_CLASS(UIView, VisualElement)
ELEMENT_CLASS(ModalView, UIView)

// What takes no input while an operation runs. A question that the operation asks lifts that for as long as it is open.
struct UIView::InputBlock {
  Ref<VisualElement> cover{};  // over everything
  Ref<UIView> disabled;
  int lifted = 0;

  // Must be called in turns, true then false, because Disable counts: two calls with true would
  // need two with false before the view is enabled again.
  void Apply(bool blocks) const {
    if (cover) cover->SetDisplay(blocks);
    if (disabled) disabled->Disable(blocks ? +1 : -1);
  }
  // Only the steps from 0 to 1 and from 1 to 0 change anything. With two questions open, lifted is
  // 2; closing one leaves 1 and input stays free, closing the other gives 0 and blocks again.
  void Lift(int change) {
    const bool blocked = lifted == 0;
    lifted += change;
    if (blocked != (lifted == 0)) Apply(!blocked);
  }
  static std::vector<Ref<InputBlock>>& All() {
    static auto* blocks = new std::vector<Ref<InputBlock>>;
    return *blocks;
  }
};

Connection BackPressDispatcher::AddCallback(std::function<bool()> callback) {
  auto entry = std::make_shared<const std::function<bool()>>(std::move(callback));
  BackPresses().push_back(entry);
  return Connection([entry] { std::erase(BackPresses(), entry); });
}

// Each of them may take others away with it.
bool BackPressDispatcher::Press() {
  // Works on a copy, since a callback may add or erase entries. The copy also keeps a callback
  // alive that unregisters itself while it runs, and the lookup in the live list skips those that
  // an earlier callback has removed.
  const auto callbacks = BackPresses();
  return std::ranges::any_of(callbacks.rbegin(), callbacks.rend(), [](auto& callback) {
    return std::ranges::find(BackPresses(), callback) != BackPresses().end() && (*callback)();
  });
}

BoundField::BoundField(UIView& view, std::string_view type, std::string_view name, bool isOptional)
    : _type(type), _name(name), _isOptional(isOptional) {
  // Fields declared with BIND are members of a derived view: they are built after _fields and
  // destroyed before it. The raw pointers therefore hold for as long as the whole view exists, but
  // not in ~UIView.
  view._fields.push_back(this);
}

UIView::UIView() = default;
UIView::~UIView() { ForgetSurvivors(*this, false); }

Ref<VisualElement> UIView::InstantiateClass(const Engine::ElementClass& elementClass) {
  return VisualTreeFactory::Instance().Instantiate(elementClass);
}

// --- Binding

void UIView::BindHierarchy(VisualElement* element) {
  // Stops at the first view on each path; that view's BindInternal goes on with what lies below
  // it. The children are copied because a Bind may add or remove some.
  if (auto* view = dynamic_cast<UIView*>(element)) return view->BindInternal();
  if (!element) return;
  auto children = std::vector(element->Children().begin(), element->Children().end());
  for (auto& child : children) BindHierarchy(child.get());
}

// The flag is set first, so a second or nested call does nothing. Children come before the view's
// own fields, so Bind can already use bound child views, and injection comes before Bind for the
// same reason.
void UIView::BindInternal() {
  if (std::exchange(_isBound, true)) return;
  auto children = std::vector(Children().begin(), Children().end());
  for (auto& child : children) BindHierarchy(child.get());
  InjectFields();
  const auto mistakes = FindBoundElements();
  for (auto& mistake : mistakes) Engine::LogError(mistake);
  if (mistakes.empty()) Bind();  // which counts on them; worlds can make views without their markup
  // Being bound is one of the conditions for display, so a view that was put on a panel and laid
  // out before is displayed from here.
  UpdateDisplay(GetPanel() != nullptr);
}

// An element of the wrong type is a mistake even for an optional field; an absent one is a mistake
// only for a required field. Fields that match are filled even if others fail.
std::vector<std::string> UIView::FindBoundElements() {
  std::vector<std::string> mistakes;
  for (auto* field : _fields) {
    auto element = Q(field->_name);
    if (element && !field->Fill(element)) {
      mistakes.push_back(fmt::format("{}: type mismatch of element '{}' for field '{}.{}'", ClassName(), field->_name,
                                     ClassName(), field->_name));
    } else if (!element && !field->_isOptional) {
      mistakes.push_back(fmt::format("{}: missing named element '{}.{}' for field '{}.{}'", ClassName(), Name(),
                                     field->_name, ClassName(), field->_name));
    }
  }
  return mistakes;
}

// --- Display

void UIView::ExecuteDefaultAction(Engine::EventBase& event) {
  VisualElement::ExecuteDefaultAction(event);
  auto type = event.EventTypeId();
  if (type == Engine::AttachToPanelEvent::TypeId()) {
    _parentView = GetFirstAncestor<UIView>();
    if (_parentView) {
      // DisplayChangedEvent does not travel down the tree, so each view listens to its nearest
      // ancestor view and checks itself again when that one changes.
      _listeningToParent =
          _parentView->RegisterCallback<DisplayChangedEvent>([this] { UpdateDisplay(GetPanel() != nullptr); });
    }
    UpdateDisplay(true);
    // What lies in something that is hidden now, but shown again before the next layout, hears nothing of that.
    if (!_isDisplayed && _hasGeometry) {
      // False on the first call and true from the second on, which lets the repeated check end by
      // itself. It is for views with geometry from an earlier time, whose size may stay the same
      // so that no GeometryChangedEvent follows.
      const auto isLaidOut = [passes = 0]() mutable { return ++passes > 1; };
      Schedule([this] { UpdateDisplay(GetPanel() != nullptr); }, {.every = 0, .until = isLaidOut}).Keep();
    }
  } else if (type == Engine::DetachFromPanelEvent::TypeId()) {
    _listeningToParent.Close();
    _parentView = nullptr;
    // A move to another panel names a living destination and does not count as leaving, which
    // spares the view a needless end and begin of its display.
    UpdateDisplay(!static_cast<Engine::DetachFromPanelEvent&>(event).destinationPanel.expired());
  } else if (type == Engine::GeometryChangedEvent::TypeId()) {
    OnGeometryChanged(static_cast<Engine::GeometryChangedEvent&>(event));
  } else if (type == DisplayChangedEvent::TypeId()) {
    // The event that UpdateDisplay sends arrives here as well. _isDisplayed is set before sending,
    // so this call returns at once unless a condition has changed meanwhile.
    UpdateDisplay(GetPanel() != nullptr);
  }
}

void UIView::OnGeometryChanged(Engine::GeometryChangedEvent&) {
  _hasGeometry = true;
  UpdateDisplay(GetPanel() != nullptr);
}

void UIView::UpdateDisplay(bool isOnPanel) {
  // All of these must hold, and they become true in varying order. Whoever changes one has to call
  // this method afterwards, as binding, attaching, layout and Dispose do.
  bool displayed = isOnPanel && !_isDisposed && _isBound && _hasGeometry && IsHierarchyDisplayed();
  if (displayed == _isDisplayed) return;
  _isDisplayed = displayed;
  auto self = ShareView();  // the hooks may take it out of the tree and let go of it
  auto event = DisplayChangedEvent::GetPooled();
  event->IsDisplayed = displayed;
  event->SetTarget(self);
  SendEvent(*event);
  if (displayed) {
    if (_reportsToAnalytics) {
      CrashManager::SetMetaData("ui_view", ClassName());
      Signal::Dispatch(Signals::DisplayedUIViewChanged{std::string(ClassName())});
    }
    LuaDisplayBegin.Send(*this);
    OnDisplayBegin();
  } else {
    DisplayEnd.Send(*this);
    LuaDisplayEnd.Send(*this);
    OnDisplayEnd();
  }
}

void UIView::OnDisplayBegin() {
  if (_backPressHandler) _backPress = BackPressDispatcher::AddCallback(_backPressHandler);
}

// An override has to call this one: otherwise the listeners from WhileDisplayed stay connected,
// and the next OnDisplayBegin adds a second set.
void UIView::OnDisplayEnd() {
  _backPress.Close();
  _whileDisplayed.clear();
}

void UIView::RegisterBackCallback(std::function<bool()> handler) {
  UnregisterBackCallback();
  _backPressHandler = std::move(handler);
  // A view already on display has passed OnDisplayBegin, so the handler is added here. In both
  // cases it becomes the latest and is asked first.
  if (_isDisplayed) _backPress = BackPressDispatcher::AddCallback(_backPressHandler);
}

void UIView::UnregisterBackCallback() {
  _backPress.Close();
  _backPressHandler = nullptr;
}

// --- Loading

bool UIView::IsStale() const { return Clock::Current().Seconds() - _lastLoad > StaleDataThreshold; }
void UIView::MarkStale() { _lastLoad = std::numeric_limits<double>::lowest(); }

void UIView::BeginLoading() {
  AddToClassList("view-loading");
  RemoveFromClassList("view-loaded");
}

void UIView::EndLoading() {
  _lastLoad = Clock::Current().Seconds();
  RemoveFromClassList("view-loading");
  AddToClassList("view-loaded");
}

// The block lasts as long as the returned Connection: dropping the result ends it at once. Without
// `all` there is no cover, and just the given view is disabled.
Connection UIView::BlockInput(bool all, Ref<UIView> disabled) {
  auto block = std::make_shared<InputBlock>(InputBlock{.disabled = std::move(disabled)});
  const auto screen = all ? Screen::Root() : nullptr;
  if (screen) {
    auto cover = Engine::Make<ModalView>();
    cover->Disabled = block->disabled;
    // A weak reference, so that the callback does not keep the view alive; with no view to
    // disable, it does nothing.
    cover->Cancel = [view = Weak<UIView>(block->disabled)] {
      if (const auto waiting = view.lock()) waiting->CancelAsync();
    };
    BindHierarchy(cover.get());
    screen->Add(block->cover = std::move(cover));
  } else if (all) {
    Engine::LogWarning("The screen has no root: modal views do not block input");
  }
  block->Apply(true);
  InputBlock::All().push_back(block);
  return Connection([block] {
    std::erase(InputBlock::All(), block);
    if (auto cover = std::exchange(block->cover, nullptr)) Guarded([&] { DisposeElement(*cover); });
    // While a question is open the view has already been enabled again, and a second -1 would
    // upset its count. The question's Connection still holds this block and will call Lift(-1)
    // later; with cover and view both cleared, that has no effect.
    if (block->lifted == 0) block->Apply(false);
    block->disabled = nullptr;
  });
}

Connection UIView::AllowInput() {
  auto lifted = InputBlock::All();  // those that begin later belong to the question itself
  for (auto& block : lifted) block->Lift(+1);
  // Uses the same copied list, so each +1 gets its -1 even if the block has ended or others have
  // begun in between.
  return Connection([lifted] {
    for (auto& block : lifted) block->Lift(-1);
  });
}

// Counts because several blocks may overlap: from 0 to 1 disables, 2 changes nothing, back at 1
// the view is still disabled, and 0 enables it.
void UIView::Disable(int change) {
  _disabling += change;
  SetEnabled(_disabling == 0);
}

Ref<AsyncContext> UIView::RunAsync(std::function<Task<>(Ref<AsyncContext>)> run, AsyncOptions options) {
  auto previous = options.cancel ? _runContext : nullptr;
  // With options.cancel off, a running operation makes the call throw right here, to the caller
  // and not inside the task.
  if (_runContext && !previous) {
    throw Error("RunAsync cannot be called if there is another async operation in progress");
  }
  return _runContext = Async::Run([self = ShareView(), run = std::move(run), options = std::move(options),
                                   previous](Ref<AsyncContext> context) -> Task<> {
    // The three connections are destroyed in reverse order, also after an error or a cancellation:
    // first _runContext is cleared, then input is freed, then the callback runs. The callback thus
    // finds the view idle and may call RunAsync again.
    const Connection end([&] {
      if (options.callback) options.callback();
    });
    const Connection blocking = BlockInput(options.modal, options.disable ? self : nullptr);
    const Connection forget([&] {
      // A newer RunAsync may have put its own context here while this one was ending; that one
      // must stay.
      if (self->_runContext == context) self->_runContext = nullptr;
    });
    if (previous) {
      previous->Cancel();
      co_await previous->WhenCompleted();  // even if this one is cancelled meanwhile: the two must not overlap
    }
    // If B waits for A and is itself replaced by C, B stops here without running its work. C waits
    // for B, which has waited for A, so the order holds through the chain.
    context->ThrowIfCancelled();
    co_await run(context);
  });
}

void UIView::CancelAsync() { AsyncContext::Cancel(_runContext); }

// --- Disposal

void UIView::Reset() { throw Error("Reset function has not been implemented for this view"); }

// A view also leaves the tree when disposed; a plain element only loses its callbacks and stays
// where it is.
void UIView::DisposeElement(VisualElement& element) {
  if (auto* view = dynamic_cast<UIView*>(&element)) return view->Dispose();
  DisposeChildren(element);
  element.ForgetCallbacks();
}

static void DisposeAll(std::span<const Ref<VisualElement>> elements) {
  // Dispose takes views out of the very list that the span refers to, so the loop needs its own
  // copy, whose references also keep the elements alive until the end.
  const std::vector held(elements.begin(), elements.end());
  for (size_t i = held.size(); i-- > 0;) UIView::DisposeElement(*held[i]);
}

void UIView::DisposeChildren(VisualElement& element) { DisposeAll(element.PhysicalChildren()); }

// A list keeps its own parts: it is about to show others.
void UIView::ClearAndDisposeChildren(VisualElement& element) {
  DisposeAll(element.Children());
  element.Clear();
}

// Every step runs, whatever another one throws; the first error is passed on.
void UIView::Dispose() {
  // Set before the first step, so that hooks which call Dispose again return here, and so that
  // UpdateDisplay below comes to false and ends the display.
  if (std::exchange(_isDisposed, true)) return;
  auto self = ShareView();
  std::exception_ptr error;
  auto guarded = [&](auto step) {
    try {
      step();
    } catch (...) {
      if (!error) error = std::current_exception();
    }
  };
  guarded([&] { OnWillDispose(); });
  guarded([&] { DisposeChildren(*this); });
  // Runs while the view is still in the tree and its callbacks are registered, so listeners hear
  // of the end. The child views are disposed by then; OnWillDispose is the hook that still finds
  // them intact.
  guarded([&] { UpdateDisplay(GetPanel() != nullptr); });
  guarded([&] { RemoveFromHierarchy(); });
  _staleListeners.clear();
  guarded([&] { OnDispose(); });
  Tween::Stop(self, 0, false);
  Tween::Stop(StyleOf(*this), 0, false);
  CancelAsync();
  UnregisterBackCallback();
  // Comes last among the callbacks' users: the display event has been sent by now, and actions
  // kept by WhenGone are let go here.
  ForgetCallbacks();
  if (error) std::rethrow_exception(error);
}

}  // namespace Vaziza::UI
