/*
 * Binds views, navigation pages and the factory for visual trees, and defines how elements are
 * disposed of for the other bindings. Display events reach a world's function only for views that
 * the world has. Disposal goes down the tree: views get their own Dispose, other elements are
 * handled by kind in DisposeElement. Closing looks up the tree first, to see whether the view
 * stands in a page that isn't the world's.
 */
#include <ranges>

#include "bindings/widgets/Disposal.h"
#include "engine/MissingArgument.h"
#include "screens/worlds/UIService.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualTreeFactory.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigator.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UIOutlinedLabel.h"

namespace Vaziza::Lua {

namespace {

using Engine::VisualElement;
using UI::UINavigationView;
using UI::UINavigator;
using UI::UINavigatorPage;
using UI::UIView;

// One function for each world, which hears of its own views only.
struct Hook {
  Fn<void(UIView*)> call;
  Connection connection;
};
// Two types, so that the world keeps one part for the beginning and another for the end.
struct BeginHook : Hook {};
struct EndHook : Hook {};

template <class H, auto event>
void SetHook(Fn<void(UIView*)> call) {
  auto& world = ScriptWorld::Here();
  auto& hook = world.Part<H>();
  hook.call = call;
  // The event tells of views of the whole program, so each one is checked against the world.
  // Setting nil replaces the connection with an empty one. The connection is held by a part of the
  // same world that the function refers to.
  hook.connection = call ? (*event).Add([call, &world](UIView& view) {
    if (world.Has(view)) call(&view);
  })
                         : Connection();
}
OrNil<bool> Refuse() { throw Error("functions can be set, but not read"); }

void DisposeChildren(VisualElement& element) {
  // A copy with references of its own: disposing may change the list of children, and each child
  // has to live until its turn is over.
  const std::vector<Ref<VisualElement>> children(element.Children().begin(), element.Children().end());
  for (auto& child : std::views::reverse(children)) {
    if (auto* view = dynamic_cast<UIView*>(child.get())) {
      // A view answers for what is inside it, so the walk doesn't go further down here.
      view->Dispose();
    } else {
      // The depths come first, so an element is handled after everything below it.
      DisposeChildren(*child);
      DisposeElement(*child);
    }
  }
}

// Only what the world itself has opened: its interface may stand in a page of the app, where it has pages of its own.
bool Close(UIView& view, std::optional<bool> animated) {
  auto& world = ScriptWorld::Here();
  // Starts with the view itself. For a view in a page of the world which stands in a page of the
  // app, the first page is passed over and the second one found, so that only navigation goes back
  // and no popup is closed.
  for (VisualElement* above = &view; above; above = above->PhysicalParent()) {
    if (dynamic_cast<UINavigationView*>(above) && !world.Has(*above)) {
      return UI::NavigateBack(view, animated.value_or(true));
    }
  }
  return UI::ClosePopupOrNavigateBack(view, animated.value_or(true));
}

const Bound view = Bind<UIView, VisualElement>("UIView")
    .New<[] { return WorldElements::Here().Make<UIView>(); }>()
    .StaticProperty<"displayBegin", &Refuse, &SetHook<BeginHook, &UIView::LuaDisplayBegin>>()
    .StaticProperty<"displayEnd", &Refuse, &SetHook<EndHook, &UIView::LuaDisplayEnd>>()
    .Static<"BindHierarchy", [](VisualElement* element) { UIView::BindHierarchy(element); }>()
    .Static<"DisposeChildren", &DisposeChildren>()
    .Static<"ClearAndDisposeChildren", [](VisualElement& element) {
      // Has to come before Clear, which would leave no children to dispose of.
      DisposeChildren(element);
      element.Clear();
    }>()
    .Getter<"isDisplayed", &UIView::IsDisplayed>()
    .Method<"ClosePopupOrNavigateBack", &Close>()
    .Method<"Dispose", &UIView::Dispose>().Method<"Reset", &UIView::Reset>()
    .Method<"RegisterBackCallback", [](UIView& view, Fn<bool()> handler) {
      if (!handler) throw Error("the back key needs a function");
      WorldElements::Here().Keep(view, handler);
      view.RegisterBackCallback([handler = std::move(handler), &world = ScriptWorld::Here()] {
        // The order matters: without a Lua state the handler counts as gone, and neither the world
        // nor the function is touched. Whenever one of the conditions fails, the answer is false.
        return handler.GetState() && world.Part<UI::UIService>().MayAnswerBack() && handler();
      });
    }>()
    .Method<"UnregisterBackCallback", &UIView::UnregisterBackCallback>();

const Bound navigationView = Bind<UINavigationView, UIView>("UINavigationView")
    .Property<"closeOverride", [](UINavigationView&) { return Refuse(); },
              [](UINavigationView& page, Fn<void()> close) {
      // Must happen before the function is moved away in the next line.
      if (close) WorldElements::Here().Keep(page, close);
      page.CloseOverride = close ? std::function<void()>(std::move(close)) : nullptr;
    }>()
    .Method<"DuplicatesView", [](UINavigationView& page, UINavigationView* other) {
      return other && page.DuplicatesView(*other);
    }>();

const Bound navigator = Bind<UINavigator, UIView>("UINavigator")
    .StaticProperty<"ussNavigator", [] { return "ui-navigator"; }>()
    .Method<"Push", [](UINavigator& navigator, Ref<UIView> page) {
      if (!page) throw Engine::MissingArgument("page");
      // A push that the navigator turns down becomes an error in the script instead of passing
      // silently.
      if (!navigator.Push(page)) throw NullUse();
    }>();

const Bound navigatorPage = Bind<UINavigatorPage, UINavigationView>("UINavigatorPage")
    .StaticProperty<"ussNavigatorPage", [] { return "ui-navigator-page"; }>()
    .Method<"SetCloseButton", &UINavigatorPage::SetCloseButton>()
    .Method<"SetPrelocalizedTitle", [](UINavigatorPage& page, std::string title) {
      page.SetPrelocalizedTitle(std::move(title));
    }>();

// Nobody hears of what fails here: there is nothing, then.
int Instantiate(State* state) {
  using UI::VisualElementFactory;
  Ref<VisualElement> made;
  // The result is pushed outside of this block, so the script gets one even after a failure. It is
  // nil if no tree was made.
  Guarded([&] {
    if (auto* factory = Convert<VisualElementFactory*>::Get(state, 1)) {
      made = factory->Instantiate(VisualElement::StaticClass());
    }
    if (made) WorldElements::Here().TakeOver(*made);
  });
  return Convert<Ref<VisualElement>>::Push(state, made);
}

const Bound factory =
    Bind<UI::VisualElementFactory>("VisualElementFactory").Raw<&Instantiate>(TypeEntry::StaticMethods, "new");

}  // namespace

// Stops what an element still has under way, such as loads, fetches or animations. The first kind
// that fits decides, and derived classes count as their base. Elements of other kinds need nothing
// and are left as they are.
void DisposeElement(VisualElement& element) {
  if (auto* image = dynamic_cast<UI::UIImage*>(&element)) {
    image->Unload();
    image->ShowLoadingIndicator(false);
  } else if (auto* label = dynamic_cast<UI::UILabel*>(&element)) {
    label->CancelPendingDecoratedLinksFetch();
    label->SetOnLinkPress(nullptr);
  } else if (auto* outlined = dynamic_cast<UI::UIOutlinedLabel*>(&element)) {
    outlined->Clear();
  } else if (auto* field = dynamic_cast<UI::UITextField*>(&element)) {
    field->CancelPendingMentionsFetch();
    field->Blur();
  } else if (auto* list = dynamic_cast<UI::UIScrollView*>(&element)) {
    // Children are disposed of while they are still in the list, which Clear then empties.
    DisposeChildren(*list);
    list->Clear();
    list->CancelAnimation();
  }
}

}  // namespace Vaziza::Lua
