#include "engine/MissingArgument.h"
#include "screens/worlds/UIService.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualTreeFactory.h"
#include "ui/pages/UINavigator.h"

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
struct BeginHook : Hook {};
struct EndHook : Hook {};

template <class H, auto event>
void SetHook(Fn<void(UIView*)> call) {
  auto& world = ScriptWorld::Here();
  auto& hook = world.Part<H>();
  hook.call = call;
  hook.connection = call ? (*event).Add([call, &world](UIView& view) {
    if (world.Has(view)) call(&view);
  })
                         : Connection();
}
OrNil<bool> Refuse() { throw Error("functions can be set, but not read"); }

// Disposes the views below, and leaves plain elements alone: they go on working.
void DisposeViews(VisualElement& element) {
  std::vector<Ref<VisualElement>> children(element.Children().begin(), element.Children().end());
  for (auto child = children.rbegin(); child != children.rend(); ++child) {
    if (auto* view = dynamic_cast<UIView*>(child->get())) view->Dispose();
    else DisposeViews(**child);
  }
}

// Only what the world itself has opened: its interface may stand in a page of the app.
bool Close(UIView& view, std::optional<bool> animated) {
  auto& world = ScriptWorld::Here();
  for (VisualElement* above = &view; above; above = above->PhysicalParent()) {
    if (dynamic_cast<UINavigationView*>(above) && !world.Has(*above)) return false;
  }
  return UI::ClosePopupOrNavigateBack(view, animated.value_or(true));
}

const Bound view = Bind<UIView, VisualElement>("UIView")
    .New<[] { return WorldElements::Here().Make<UIView>(); }>()
    .StaticProperty<"displayBegin", &Refuse, &SetHook<BeginHook, &UIView::LuaDisplayBegin>>()
    .StaticProperty<"displayEnd", &Refuse, &SetHook<EndHook, &UIView::LuaDisplayEnd>>()
    .Static<"BindHierarchy", [](VisualElement* element) { UIView::BindHierarchy(element); }>()
    .Static<"DisposeChildren", &DisposeViews>()
    .Static<"ClearAndDisposeChildren", [](VisualElement& element) {
      DisposeViews(element);
      element.Clear();
    }>()
    .Getter<"isDisplayed", &UIView::IsDisplayed>()
    .Method<"ClosePopupOrNavigateBack", &Close>()
    .Method<"Dispose", &UIView::Dispose>().Method<"Reset", &UIView::Reset>()
    .Method<"RegisterBackCallback", [](UIView& view, Fn<bool()> handler) {
      if (!handler) throw Error("the back key needs a function");
      WorldElements::Here().Keep(view, handler);
      view.RegisterBackCallback([handler = std::move(handler), &world = ScriptWorld::Here()] {
        return handler.GetState() && world.Part<UI::UIService>().MayAnswerBack() && handler();
      });
    }>()
    .Method<"UnregisterBackCallback", &UIView::UnregisterBackCallback>();

const Bound navigationView = Bind<UINavigationView, UIView>("UINavigationView")
    .Property<"closeOverride", [](UINavigationView&) { return Refuse(); },
              [](UINavigationView& page, Fn<void()> close) {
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
      navigator.Push(page);
    }>();

const Bound navigatorPage = Bind<UINavigatorPage, UINavigationView>("UINavigatorPage")
    .StaticProperty<"ussNavigatorPage", [] { return "ui-navigator-page"; }>()
    .Method<"SetCloseButton", &UINavigatorPage::SetCloseButton>()
    .Method<"SetPrelocalizedTitle", [](UINavigatorPage& page, std::string title) {
      RequireAtMost(double(title.size()), Limits::TextLength, "letters");
      page.SetPrelocalizedTitle(std::move(title));
    }>();

// Nobody hears of what fails here: there is nothing, then.
int Instantiate(State* state) {
  using UI::VisualElementFactory;
  Ref<VisualElement> made;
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

}  // namespace Vaziza::Lua
