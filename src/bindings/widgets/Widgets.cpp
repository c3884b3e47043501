/*
 * Binds the smaller widgets: buttons, thumbstick, thumbnail, menu button, sliders, progress bar
 * and switch. Elements are either made by WorldElements or instantiated elsewhere and then taken
 * over by it. The thumbnail is the one with a course of its own: an id is noted as wanted, its
 * profile is requested, and the answer is shown only if that id is still wanted.
 */
#include "items/Item.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "social/IUserManager.h"
#include "social/UserProfile.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UISlider.h"
#include "ui/fields/UISwitchToggle.h"
#include "ui/fields/UIThumbstick.h"
#include "ui/images/UIProgressBar.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/items/UIItemCard.h"
#include "ui/lists/UIScrollBar.h"
#include "ui/popups/UIGenericMenu.h"
#include "world3d/Player.h"
#include "world3d/ScriptRequests.h"

namespace Vaziza::Lua {

namespace {

using Engine::VisualElement;
using UI::UIButton;
using UI::UIProgressBar;
using UI::UIScrollBar;
using UI::UISlider;
using UI::UISwitchToggle;
using UI::UIThumbstick;
using UI::UIUserThumbnail;

template <class T>
Ref<T> Make() { return WorldElements::Here().Make<T>(); }
// For views that come from their own Instantiate instead of Make. The view must not be null, as it
// is dereferenced at once.
template <class T>
Ref<T> Own(Ref<T> view) {
  WorldElements::Here().TakeOver(*view);
  return view;
}

const Bound button = Bind<UIButton, VisualElement>("UIButton")
    .New<&Make<UIButton>, [](std::string text) { return WorldElements::Here().Make<UIButton>(std::move(text)); }>();

const Bound thumbstick = Bind<UIThumbstick, UI::UIView>("UIThumbstick")
    .New<&Make<UIThumbstick>>()
    .Field<"isAnchored", &UIThumbstick::IsAnchored>().Field<"preventDragging", &UIThumbstick::PreventDragging>()
    .Getter<"container", &UIThumbstick::Container>().Getter<"knob", &UIThumbstick::Knob>()
    .Getter<"movementDirection", &UIThumbstick::MovementDirection>();

// Whom a script wants to see in a thumbnail: looked up once, unless that fails. What is asked for later counts.
Ref<std::string> WantedUser() {
  // A reference to the kept slot, so the assignment below fills it. The string is shared, so a
  // request under way sees whatever is written into it later.
  auto& id = KeptAs<Ref<std::string>>("wanted user");
  if (!id) id = std::make_shared<std::string>();
  return id;
}
void ShowUser(Ref<UIUserThumbnail> thumbnail, std::string userId) {
  if (!thumbnail) throw NullUse();
  const auto wanted = WantedUser();
  // Notes the new id and compares it with the former one in a single step. After "7", a second "7"
  // asks for nothing. A "9" starts a new request, and the answer for "7" is then dropped. An empty
  // id equals the initial state and does nothing.
  if (std::exchange(*wanted, userId) == userId) return;
  // A request under way must not keep the thumbnail alive.
  const Weak<UIUserThumbnail> weak(thumbnail);
  // The coroutine reads its captures from the lambda object, which therefore has to live until the
  // task has ended.
  ScriptWorld::Here().Part<ScriptRequests>().Ask([weak, wanted, userId]() -> Task<> {
    bool isFound = false;
    // Runs however the task ends, also by an exception. If no profile came, the id is forgotten so
    // that the script can ask for it again, but only if no other id has been wanted since.
    const Connection end([&] {
      if (!isFound && *wanted == userId) wanted->clear();
    });
    const auto profile = co_await Module::Get<IUserManager>().GetMiniProfileAsync(userId);
    isFound = true;
    const auto shown = weak.lock();
    // Much can happen during the wait: the thumbnail may be gone or disposed of, or another user
    // may be wanted by now.
    if (shown && !shown->IsDisposed() && *wanted == userId) shown->Load(profile->UserStatus.User);
  });
}

const Bound thumbnail = Bind<UIUserThumbnail, UI::UIView>("UIUserThumbnail")
    .New<[] { return Own(UIUserThumbnail::Instantiate()); }>()
    .Property<"showOnlineIndicator", &UIUserThumbnail::ShowOnlineIndicator, &UIUserThumbnail::SetShowOnlineIndicator>()
    .Method<"Load",
            [](UIUserThumbnail& thumbnail, Player* player) {
              if (!player) throw NullUse();
              // A player is shown directly, so an answer still on its way must no longer match. It
              // also lets a later request for the same id through.
              WantedUser()->clear();
              thumbnail.Load(player->User());
            },
            &ShowUser>("__Load")
    .Method<"Unload", [](UIUserThumbnail& thumbnail) {
      // Otherwise an answer that arrives late would fill the thumbnail again.
      WantedUser()->clear();
      thumbnail.Unload();
    }>();

const Bound itemCard = Bind<UI::UIItemCard, UI::UIView>("UIItemCard");

const Bound menuButton = Bind<UI::UIGenericMenuButtonLua>("UIGenericMenuButton").Class("UIGenericMenuButtonLua")
    .New<[](std::string type, std::string text, Fn<void()> callback, std::string className, bool touchAndHold) {
      // Checked when the button is made, so the error shows up in the script's own call and not at
      // the first press.
      if (!callback) throw Error("a button of a dialog calls a function");
      return std::make_shared<UI::UIGenericMenuButtonLua>(type, std::move(text), std::move(callback),
                                                          std::move(className), touchAndHold);
    }>();

const Bound scrollBar = Bind<UIScrollBar, VisualElement>("UIScrollBar")
    .New<&Make<UIScrollBar>>()
    .Field<"isReversed", &UIScrollBar::IsReversed>()
    .Property<"max", &UIScrollBar::Max, &UIScrollBar::SetMax>()
    .Property<"min", &UIScrollBar::Min, &UIScrollBar::SetMin>()
    .Property<"value", &UIScrollBar::Value, &UIScrollBar::SetValue>()
    .Method<"SetValueWithoutNotify", &UIScrollBar::SetValueWithoutNotify>();

// New and Instantiate do the same, so scripts may write either.
const Bound slider = Bind<UISlider, UI::UIView>("UISlider")
    .New<[] { return Own(UI::UIView::Instantiate<UISlider>()); }>()
    .Static<"Instantiate", [] { return Own(UI::UIView::Instantiate<UISlider>()); }>()
    .Property<"highValue", &UISlider::HighValue, &UISlider::SetHighValue>()
    .Property<"lowValue", &UISlider::LowValue, &UISlider::SetLowValue>()
    .Property<"value", &UISlider::Value, &UISlider::SetValue>()
    .Method<"SetValueWithoutNotify", &UISlider::SetValueWithoutNotify>();

const Bound progressBar = Bind<UIProgressBar, VisualElement>("UIProgressBar")
    .New<&Make<UIProgressBar>>()
    .Property<"value", &UIProgressBar::Value, &UIProgressBar::SetValue>();

const Bound switchToggle = Bind<UISwitchToggle, VisualElement>("UISwitchToggle")
    .New<&Make<UISwitchToggle>>()
    .Property<"value", &UISwitchToggle::Value, &UISwitchToggle::SetValue>()
    .Method<"SetValueWithoutNotify", &UISwitchToggle::SetValueWithoutNotify>();

}  // namespace

}  // namespace Vaziza::Lua
