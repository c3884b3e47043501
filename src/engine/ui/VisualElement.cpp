/*
 * Keeps the tree of interface elements and tells style, layout and panel of changes in it. A child
 * has two parents: the physical one, whose vector holds it, and the logical one on which Add was
 * called, which differs when an element nests its content in a container. Insertion, removal and
 * reordering end in Place, Take and Move, which bring child vector, layout nodes and style
 * subjects in step before panel events run callbacks. Classes, name and states are copied into the
 * style subject and marked there for restyling. Seldom used data lives in a block made on demand.
 */
#include "engine/ui/VisualElement.h"

#include "engine/MissingArgument.h"
#include "engine/ui/ElementInternals.h"
#include "engine/ui/EventDispatcher.h"
#include "engine/ui/PanelPointers.h"
#include "engine/ui/PanelWork.h"

namespace Vaziza::Engine {

// Adds to the classes already there; an empty piece, as two spaces in a row may give, is ignored
// by AddToClassList.
static bool AddClasses(VisualElement& element, std::string_view text) {
  for (auto name : Split(text, ' ')) element.AddToClassList(name);
  return true;
}

static ElementClass s_class{"VisualElement",
                            nullptr,
                            [] { return Make<VisualElement>(); },
                            {{"name", &VisualElement::SetName},
                             {"class", AddClasses},
                             {"tooltip", &VisualElement::SetTooltip},
                             {"picking-mode", &VisualElement::SetPicking},
                             {"focusable", &VisualElement::SetFocusable},
                             {"tab-index", &VisualElement::SetTabIndex}}};
ElementClass& VisualElement::StaticClass() { return s_class; }

VisualElement::VisualElement() : _internals(std::make_unique<ElementInternals>(*this)) {}

VisualElement::~VisualElement() {
  // Children may outlive this element through other references, so their bare pointers to it are
  // cleared and their layout nodes unhooked while this node still exists.
  for (auto child = _children.rbegin(); child != _children.rend(); ++child) {
    _internals->node.RemoveChild((*child)->_internals->node);
    (*child)->_physicalParent = (*child)->_parent = nullptr;
    (*child)->_internals->subject.parent = nullptr;
  }
}

void VisualElement::SetName(std::string name) {
  if (_name == name) return;
  _name = std::move(name);
  auto& subject = _internals->subject;
  // Rules that ask for the old or the new name may begin or cease to match, so both are marked,
  // once the subject already carries the new one.
  const StyleName before = std::exchange(subject.name, StyleName(_name));
  if (before) _internals->MarkStyle(StyleFeature::Name(before));
  if (subject.name) _internals->MarkStyle(StyleFeature::Name(subject.name));
}

const std::string& VisualElement::Tooltip() const {
  static const std::string none;
  return _internals->rare ? _internals->rare->tooltip : none;
}

void VisualElement::SetTooltip(std::string tooltip) {
  if (tooltip != Tooltip()) _internals->GetRare().tooltip = std::move(tooltip);
}

std::string VisualElement::ToString() const {
  return _name.empty() ? std::string(Class().Name()) : fmt::format("{} {}", Class().Name(), _name);
}

// --- Tree

namespace {

// Follows ContentContainer until an element names itself, so that children added to an outer
// element land in the deepest container.
VisualElement& InnermostContainer(const VisualElement& element) {
  auto* container = const_cast<VisualElement*>(&element);
  while (true) {
    auto* next = &container->ContentContainer();
    if (next == container) return *container;
    container = next;
  }
}

[[noreturn]] void ThrowNoSuchChild(int index) { throw Error(fmt::format("there is no child {}", index)); }

}  // namespace

std::span<const Ref<VisualElement>> VisualElement::Children() const { return InnermostContainer(*this)._children; }

const Ref<VisualElement>& VisualElement::ElementAt(int index) const {
  auto children = Children();
  if (index < 0 || index >= static_cast<int>(children.size())) ThrowNoSuchChild(index);
  return children[index];
}

int VisualElement::IndexOf(const VisualElement* child) const {
  auto children = Children();
  auto found = std::ranges::find(children, child, &Ref<VisualElement>::get);
  return found == children.end() ? -1 : static_cast<int>(found - children.begin());
}

void VisualElement::Add(Ref<VisualElement> child) { Insert(ChildCount(), std::move(child)); }

void VisualElement::Insert(int index, Ref<VisualElement> child) {
  // The vector is the container's, but the logical parent is this element.
  InnermostContainer(*this)._internals->Place(index, std::move(child), *this);
}

void VisualElement::InsertPhysical(int index, Ref<VisualElement> child) {
  _internals->Place(index, std::move(child), *this);
}

void VisualElement::Remove(const Ref<VisualElement>& child) {
  if (!child) throw MissingArgument("element");
  if (IndexOf(child.get()) < 0) throw Error(fmt::format("{} is no child of {}", child->ToString(), ToString()));
  child->RemoveFromHierarchy();
}

// The copy keeps the element alive and does not refer into the vector that is about to lose its
// entry.
void VisualElement::RemoveAt(int index) { Ref(ElementAt(index))->RemoveFromHierarchy(); }

// Takes the last child each time and asks for the count anew, so children added by detach
// callbacks go too.
void VisualElement::Clear() {
  while (ChildCount() > 0) RemoveAt(ChildCount() - 1);
}

void VisualElement::RemoveFromHierarchy() {
  if (_physicalParent) _physicalParent->_internals->Take(Share(), nullptr);
}

void VisualElement::BringToFront() {
  if (!_physicalParent) return;
  _physicalParent->_internals->Move(*this, static_cast<int>(_physicalParent->_children.size()) - 1);
}

void VisualElement::SendToBack() {
  if (_physicalParent) _physicalParent->_internals->Move(*this, 0);
}

void VisualElement::PlaceBehind(VisualElement& sibling) { PlaceBeside(sibling, 0); }
void VisualElement::PlaceInFront(VisualElement& sibling) { PlaceBeside(sibling, 1); }

void VisualElement::PlaceBeside(VisualElement& sibling, int offset) {
  if (!_physicalParent || sibling._physicalParent != _physicalParent || &sibling == this) return;
  // The target is counted with this element still in the list, and taking it out shifts what
  // follows by one. In a b c d, putting a in front of c gives 3, then 2: b c a d. Putting d behind
  // b gives 1 and stays 1: a d b c.
  const int at = _physicalParent->IndexOfPhysical(sibling) + offset;
  _physicalParent->_internals->Move(*this, _physicalParent->IndexOfPhysical(*this) < at ? at - 1 : at);
}

// An element that is not there gives the number of children, not -1, so callers make sure of the
// parent first.
int VisualElement::IndexOfPhysical(const VisualElement& child) const {
  return static_cast<int>(std::ranges::find(_children, &child, &Ref<VisualElement>::get) - _children.begin());
}

namespace {

// Scripts compare as they like, so this must end and lose nothing whatever they answer: merging does.
using Compare = std::function<int(VisualElement&, VisualElement&)>;
std::vector<Ref<VisualElement>> Sorted(std::span<const Ref<VisualElement>> elements, const Compare& compare) {
  if (elements.size() < 2) return {elements.begin(), elements.end()};
  const auto first = Sorted(elements.first(elements.size() / 2), compare);
  const auto second = Sorted(elements.subspan(first.size()), compare);
  std::vector<Ref<VisualElement>> merged;
  // The later half wins only when strictly less, so equal elements keep their order.
  auto a = first.begin(), b = second.begin();
  while (a != first.end() && b != second.end()) merged.push_back(compare(**b, **a) < 0 ? *b++ : *a++);
  merged.insert(merged.end(), a, first.end());
  merged.insert(merged.end(), b, second.end());
  return merged;
}

}  // namespace

void VisualElement::Sort(const Compare& compare) {
  auto& container = InnermostContainer(*this);
  // Works on a copy, as a comparison may change the tree. Each child goes to the end in sorted
  // order: c a b becomes c b a, then c a b, and at last a b c. Those that left the container
  // meanwhile are skipped.
  for (auto& child : Sorted(std::vector(container._children), compare)) {
    if (child->_physicalParent == &container) child->BringToFront();
  }
}

// An element contains itself; IsChildOf excludes that case. Both follow physical parents to any
// depth.
bool VisualElement::Contains(const VisualElement* other) const {
  while (other && other != this) other = other->_physicalParent;
  return other != nullptr;
}

bool VisualElement::IsChildOf(const VisualElement* ancestor) const {
  return ancestor && ancestor != this && ancestor->Contains(this);
}

// Climbs from this element, which is itself a candidate; the result is null when the two are in
// separate trees.
VisualElement* VisualElement::FindCommonAncestor(const VisualElement* other) const {
  if (!other) throw MissingArgument("other");
  auto* element = const_cast<VisualElement*>(this);
  while (element && !element->Contains(other)) element = element->_physicalParent;
  return element;
}

void VisualElement::ForEachInHierarchy(const std::function<void(VisualElement&)>& action) {
  action(*this);
  auto children = Children();
  // Children are read after the action on their parent, and the copied references then let the
  // action add or remove elements during the loop.
  for (auto& child : std::vector(children.begin(), children.end())) child->ForEachInHierarchy(action);
}

void ElementInternals::Place(int index, Ref<VisualElement> child, VisualElement& parent) {
  if (!child) throw MissingArgument("child");
  auto& children = element._children;
  if (index < 0 || index > static_cast<int>(children.size())) ThrowNoSuchChild(index);
  // Contains is true for the element itself too, so this stops both self-insertion and cycles,
  // which would make the walks up the parents endless.
  if (child->Contains(&element)) throw Error(fmt::format("{} cannot be inside itself", child->ToString()));
  if (child->_physicalParent == &element) {
    child->_parent = &parent;
    // Add on a child that is already here asks for one past the end: with 3 children, 3 becomes 2,
    // the last place. Staying under the same physical parent sends no panel events.
    Move(*child, std::min(index, static_cast<int>(children.size()) - 1));
    return;
  }
  Panel* origin = Of(*child).panel;
  if (child->_physicalParent) {
    Of(*child->_physicalParent).Take(child, panel);
    if (child->_physicalParent) return;  // somebody took it meanwhile
  }
  // Detach callbacks in Take may have removed children here, so the index accepted above is
  // limited to the present size.
  index = std::min(index, static_cast<int>(children.size()));
  children.insert(children.begin() + index, child);
  child->_physicalParent = &element;
  child->_parent = &parent;
  auto& inner = Of(*child);
  inner.subject.parent = &subject;
  node.InsertChild(index, inner.node);
  // New ancestors can change what is inherited and which rules match, for the child and for what
  // is below it.
  inner.MarkStyle(Inherited | Match | MatchBelow);
  inner.UpdateEnabled();
  MarkBounds();
  MarkRepaint();
  // Comes last because it runs callbacks, which must find vector, nodes, style parent and enabled
  // state complete.
  if (panel) inner.JoinPanel(*panel, origin);
}

// Expects the child to be in this element's vector. The argument must not itself be an entry of
// that vector, since it is still read after the erase.
void ElementInternals::Take(const Ref<VisualElement>& child, Panel* destination) {
  auto& children = element._children;
  auto& inner = Of(*child);
  node.RemoveChild(inner.node);
  const Ref<VisualElement> kept = child;  // the parent's may have been the last reference
  // Searches from the end, where Clear removes; next and base turn the reverse hit into a forward
  // iterator to the same entry.
  children.erase(std::next(std::ranges::find(children.rbegin(), children.rend(), child)).base());
  child->_physicalParent = child->_parent = nullptr;
  inner.subject.parent = nullptr;
  inner.MarkStyle(Inherited | Match | MatchBelow);
  inner.UpdateEnabled();
  MarkBounds();
  MarkRepaint();
  if (panel) inner.LeavePanel(destination);
}

// The index is the child's place in the finished list, counted after it has been taken out.
void ElementInternals::Move(VisualElement& child, int index) {
  auto& children = element._children;
  const int from = element.IndexOfPhysical(child);
  if (index == from) return;
  auto kept = children[from];
  children.erase(children.begin() + from);
  children.insert(children.begin() + index, kept);
  node.RemoveChild(Of(child).node);
  node.InsertChild(index, Of(child).node);
  MarkRepaint();
}

namespace {

// Ancestors first.
void Collect(VisualElement& element, std::vector<Ref<VisualElement>>& all) {
  all.push_back(element.Share());
  for (auto& child : element.PhysicalChildren()) Collect(*child, all);
}

// To those that are on the panel where the whole subtree went. Everybody hears of it, whatever one handler throws.
template <class E>
void SendPanelEvents(std::span<const Ref<VisualElement>> targets, Panel* now, Panel* origin, Panel* destination) {
  std::exception_ptr thrown;
  for (auto& target : targets) {
    // Handlers of earlier targets may have moved this one to another panel or taken it off again;
    // it is skipped then.
    if (ElementInternals::Of(*target).panel != now) continue;
    auto event = E::GetPooled();
    if (origin) event->originPanel = origin->weak_from_this();
    if (destination) event->destinationPanel = destination->weak_from_this();
    try {
      EventDispatcher::Send(*event, *target);
    } catch (...) {
      if (!thrown) thrown = std::current_exception();
    }
  }
  if (thrown) std::rethrow_exception(thrown);
}

}  // namespace

void ElementInternals::JoinPanel(Panel& joined, Panel* origin) {
  // The whole subtree gets the panel before the first event, so a handler finds it fully attached;
  // the list keeps the elements alive should a handler drop some.
  std::vector<Ref<VisualElement>> all;
  Collect(element, all);
  for (auto& each : all) {
    auto& internals = Of(*each);
    internals.panel = &joined;
    if (internals.rare) {
      for (auto& action : internals.rare->schedule) joined.GetWork().Start(action);
    }
  }
  SendPanelEvents<AttachToPanelEvent>(all, &joined, origin, &joined);
}

void ElementInternals::LeavePanel(Panel* destination) {
  // Held because this element's pointer is cleared below and callbacks may let go of the panel.
  const Ref<Panel> left = panel->shared_from_this();
  std::vector<Ref<VisualElement>> all;
  Collect(element, all);
  for (auto& each : all) {
    auto& internals = Of(*each);
    internals.panel = nullptr;
    internals.isShown = false;
    if (internals.rare) {
      // Transitions stop here, and the element takes on the values they were heading for.
      if (std::exchange(internals.rare->transitions, {}).IsRunning()) internals.ShowStyle(internals.target);
      for (auto& action : internals.rare->schedule) left->GetWork().Pause(*action);
    }
  }
  left->GetPointers().ForgetAbsent();
  SendPanelEvents<DetachFromPanelEvent>(all, nullptr, left.get(), destination);
  left->Focus().ForgetAbsent();
}

// --- Classes and states

bool VisualElement::ClassListContains(std::string_view name) const {
  return std::ranges::find(_classes, name) != _classes.end();
}

void VisualElement::AddToClassList(std::string_view name) {
  if (name.empty() || ClassListContains(name)) return;
  _classes.emplace_back(name);
  const StyleName added = _internals->subject.classes.emplace_back(name);
  _internals->MarkStyle(StyleFeature::Class(added));
}

void VisualElement::RemoveFromClassList(std::string_view name) {
  if (!std::erase(_classes, name)) return;
  const StyleName removed(name);
  std::erase(_internals->subject.classes, removed);
  _internals->MarkStyle(StyleFeature::Class(removed));
}

void VisualElement::EnableInClassList(std::string_view name, bool enable) {
  if (enable) AddToClassList(name);
  else RemoveFromClassList(name);
}

void VisualElement::ClearClassList() {
  _classes.clear();
  for (auto removed : std::exchange(_internals->subject.classes, {})) {
    _internals->MarkStyle(StyleFeature::Class(removed));
  }
}

void VisualElement::SetPseudoState(PseudoState state, bool set) {
  if (HasPseudoState(state) == set) return;
  // Flips the bit, which is right only because the check above found it different: clearing 4 in 5
  // gives 1, setting it in 1 gives 5.
  _pseudoStates ^= static_cast<uint8_t>(state);
  _internals->subject.states = _pseudoStates;
  _internals->MarkStyle(StyleFeature::State(static_cast<uint8_t>(state)));
}

void VisualElement::SetEnabled(bool enabled) {
  if (_isEnabled == enabled) return;
  _isEnabled = enabled;
  // The class follows this element's own flag; the Disabled state, set by UpdateEnabled, also
  // follows its ancestors.
  EnableInClassList(DisabledUssClassName, !enabled);
  _internals->UpdateEnabled();
}

void ElementInternals::UpdateEnabled() {
  const bool enabled = element._isEnabled &&
                       (!element._physicalParent || element._physicalParent->_isEnabledInHierarchy);
  // What is below depends on this result and on its own flags, so an unchanged result ends the
  // walk. A child disabled on its own stays so when its parent is enabled again.
  if (element._isEnabledInHierarchy == enabled) return;
  element._isEnabledInHierarchy = enabled;
  element.SetPseudoState(PseudoState::Disabled, !enabled);
  for (auto& child : element._children) Of(*child).UpdateEnabled();
}

std::span<const Ref<StyleSheet>> VisualElement::StyleSheets() const { return _internals->subject.sheets; }

void VisualElement::AddStyleSheet(Ref<StyleSheet> sheet) {
  auto& sheets = _internals->subject.sheets;
  if (!sheet || std::ranges::find(sheets, sheet) != sheets.end()) return;
  sheets.push_back(std::move(sheet));
  _internals->MarkStyle(ElementInternals::Match | ElementInternals::MatchBelow);
}

void VisualElement::RemoveStyleSheet(const Ref<StyleSheet>& sheet) {
  if (std::erase(_internals->subject.sheets, sheet)) {
    _internals->MarkStyle(ElementInternals::Match | ElementInternals::MatchBelow);
  }
}

bool VisualElement::IsDisplayed() const { return _style.Display().Value() != DisplayStyle::None; }

void VisualElement::SetDisplay(bool display) { _style.SetDisplay(display ? DisplayStyle::Flex : DisplayStyle::None); }

bool VisualElement::IsHierarchyDisplayed() const {
  for (auto* element = this; element; element = element->_physicalParent) {
    if (element->_internals->style.layout->display == DisplayStyle::None) return false;
  }
  return true;
}

bool VisualElement::IsVisible() const { return ResolvedStyle().Text().visibility != Visibility::Hidden; }

void VisualElement::SetVisible(bool visible) {
  _style.SetVisibility(visible ? Visibility::Visible : Visibility::Hidden);
}

// --- Pointers, focus, events

void VisualElement::SendEvent(EventBase& event) { EventDispatcher::Send(event, *this); }

void VisualElement::ForgetCallbacks() {
  Focusable::ForgetCallbacks();
  if (!_internals->rare) return;
  for (auto& action : std::exchange(_internals->rare->schedule, {})) action->element = nullptr;
  // Destroyed on return, after the map is empty, since a property may call back as it goes.
  auto forgotten = std::exchange(_internals->rare->properties, {});
}

void VisualElement::CapturePointer(int pointerId) {
  if (_internals->panel) _internals->panel->GetPointers().Capture(pointerId, this);
}

void VisualElement::ReleasePointer(int pointerId) {
  // Checked so that one element does not release a pointer that another has captured.
  if (HasPointerCapture(pointerId)) _internals->panel->GetPointers().Capture(pointerId, nullptr);
}

bool VisualElement::HasPointerCapture(int pointerId) const {
  return _internals->panel && _internals->panel->CapturingElement(pointerId) == this;
}

bool VisualElement::CanGrabFocus() const {
  return IsFocusable() && _isEnabledInHierarchy && _internals->panel && IsVisible() && IsHierarchyDisplayed();
}

void VisualElement::Focus() {
  if (!CanGrabFocus()) return;
  if (DelegatesFocus()) {
    // The first focusable element in tree order takes the focus, parents before their children,
    // and may pass it on in turn. If there is none, this element takes it itself.
    for (auto& child : _children) {
      auto* found = FirstFocusable(*child);
      if (!found) continue;
      found->Focus();
      return;
    }
  }
  _internals->panel->Focus().Focus(Share());
}

VisualElement* VisualElement::FirstFocusable(VisualElement& element) {
  if (element.CanGrabFocus()) return &element;
  for (auto& child : element._children) {
    if (auto* found = FirstFocusable(*child)) return found;
  }
  return nullptr;
}

void VisualElement::Blur() {
  if (HasFocus(false)) _internals->panel->Blur(true);
}

bool VisualElement::HasFocus(bool includeChildren) const {
  auto focused = _internals->panel ? _internals->panel->Focus().FocusedElement() : nullptr;
  return focused && (includeChildren ? Contains(focused.get()) : focused.get() == this);
}

// --- Panel, time, properties

Ref<Panel> VisualElement::GetPanel() const {
  return _internals->panel ? _internals->panel->shared_from_this() : nullptr;
}

float VisualElement::ScaledPixelsPerPoint() const {
  return _internals->panel ? _internals->panel->ScaledPixelsPerPoint() : 1;
}

Connection VisualElement::Schedule(std::function<void()> action, Timing timing) {
  auto& schedule = _internals->GetRare().schedule;
  // Drops entries whose connection was closed, which would otherwise pile up here until
  // ForgetCallbacks.
  std::erase_if(schedule, [](auto& each) { return !each->element; });
  const double delay = timing.delay;
  auto scheduled = std::make_shared<ScheduledAction>(this, std::move(action), std::move(timing), delay);
  schedule.push_back(scheduled);
  if (_internals->panel) _internals->panel->GetWork().Start(scheduled);
  return Connection([scheduled] { scheduled->element = nullptr; });
}

const void* VisualElement::Mark() const {
  for (auto* element = this; element; element = element->_physicalParent) {
    if (element->_mark) return element->_mark;
  }
  return nullptr;
}

const std::any* VisualElement::GetUserProperty(std::string_view key) const {
  if (!_internals->rare) return nullptr;
  auto found = _internals->rare->properties.find(key);
  return found == _internals->rare->properties.end() ? nullptr : &found->second;
}

void VisualElement::SetUserProperty(std::string_view key, std::any value) {
  // An empty value means removal, and with no rare data there is nothing to remove.
  if (!value.has_value() && !_internals->rare) return;
  auto& properties = _internals->GetRare().properties;
  auto found = properties.find(key);
  if (found == properties.end()) {
    if (value.has_value()) properties.emplace(key, std::move(value));
    return;
  }
  std::swap(found->second, value);  // the old one goes last: it may call back
  if (!found->second.has_value()) properties.erase(found);
}

const Ref<const VisualTreeAsset>& VisualElement::VisualTreeAssetSource() const { return _internals->source; }

}  // namespace Vaziza::Engine
