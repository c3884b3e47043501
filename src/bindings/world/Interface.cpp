/*
 * Lets scripts open dialogs, closets, profiles and rewards, and hear of what happens in the
 * client's interface. Most calls turn loosely given script arguments into the full ones that
 * UIService takes: an absent optional gets its default here, and null buttons and pieces are
 * dropped. What belongs to one world, such as its layers, its tokens and the record of the user's
 * touches, comes from the parts of the current ScriptWorld. Controls of the world are switched by
 * handing back a token, and some later calls look at the flag this sets.
 */
#include "avatar/ClothingCollection.h"
#include "commands/Items.h"
#include "core/Log.h"
#include "device/AppearanceManager.h"
#include "engine/device/Plugins.h"
#include "notify/INotificationManager.h"
#include "rooms/IRoomContainer.h"
#include "screens/worlds/UIService.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "ui/items/UIItemCard.h"
#include "world3d/WorldLinks.h"
#include "world3d/WorldRoom.h"

// What worlds may ask of the client around them.
namespace Vaziza::Lua {

// Names reach Lua as one table with ids for keys and names for values, so a script looks a name up
// by its user id.
template <>
struct Convert<UI::UIService::Names> {
  static int Push(State* state, const UI::UIService::Names& names) {
    // The table lies at -1; a pushed key and value move it to -3, which is where SetTable looks.
    // SetTable takes both off again, so the table is on top for the next round, and at the end as
    // the single result.
    lm_Lua_NewTable(state);
    for (auto& [id, name] : names) {
      Convert<std::string>::Push(state, id);
      Convert<std::string>::Push(state, name);
      lm_Lua_SetTable(state, -3);
    }
    return 1;
  }
};

namespace {

using namespace UI;
using Value = std::optional<std::string>;
using Flag = std::optional<bool>;
using Call = std::optional<std::function<void()>>;
using Worn = Ref<CharacterOutfit>;
using Dressed = std::function<void(Worn)>;

// Of the client itself scripts hold no more than these: they can be given back, and answer nothing.
struct Tokens {
  // Two separate elements, because SetControls compares by identity: the token for notices must
  // not pass for the one for controls.
  Ref<Engine::VisualElement> controls = Engine::Make<Engine::VisualElement>(),
                             notices = Engine::Make<Engine::VisualElement>();
};
// The tokens are a part of the world, so one world's token does not match that of another.
Tokens& Held() { return ScriptWorld::Here().Part<Tokens>(); }

// Assigning playerUIEventHandler comes here. Handing back the controls token sets HasControls; a
// different object, or nothing, clears it without an error. This is a raw setter because it has to
// compare the script's object itself, not a converted value.
int SetControls(State* state) {
  auto* self = Convert<UIService*>::Get(state, 1);
  if (!self) throw MissingSelf();
  const auto* given = lm_Game_GetObjectRef(state, 2, 0);
  // Pushing the held token gives a second reference, at -1, to compare with the one at index 2. It
  // has to be popped afterwards, or the setter would leave an extra value on the stack.
  Convert<Ref<Engine::VisualElement>>::Push(state, Held().controls);
  self->HasControls = given && given == lm_Game_GetObjectRef(state, -1, 0);
  lm_Lua_Pop(state, 1);
  return 0;
}
// Serves both bannerRoot and toastRoot. Without a notification manager the answer is null, so a
// script must be ready for that.
Ref<Engine::VisualElement> PlaceOfNotices(UIService&) {
  return Module::TryGet<INotificationManager>() ? Held().notices : nullptr;
}
// Nothing is stored here. Assigning an object only leads to the message, and assigning null passes
// in silence.
void KeepNotices(UIService&, AnyObject given) {
  if (given) SayOnce("toastRoot", "stays where the client has it");
}

// The event belongs to the room and not to the service, so it is fetched from the current world
// and the object pointer stays unused. Without a room the empty Connection means that the script's
// handlers simply hear nothing.
int PushEmoteSelected(State* state) {
  return PushEventOf(state, "EmoteSelected", KindFor<UIService>, [](void*, ScriptEvent& to) {
    auto* room = WorldRoom::Of(ScriptWorld::Here());
    return room ? room->EmoteSelected.Add([&to](auto& emote, bool isLooping) {
      // An empty emote goes out as nil, so handlers get nil and the looping flag instead of an
      // empty string.
      to.Fire(emote.empty() ? OrNil<std::string>() : OrNil<std::string>(emote), isLooping);
    })
                : Connection();
  });
}
// Taken from the room in the same way as EmoteSelected, with the tapped player as the only
// argument.
int PushPlayerTapped(State* state) {
  return PushEventOf(state, "SidebarPlayerTapped", KindFor<UIService>, [](void*, ScriptEvent& to) {
    auto* room = WorldRoom::Of(ScriptWorld::Here());
    return room ? room->PlayerTapped.Add([&to](Player& player) { to.Fire(player); }) : Connection();
  });
}

void OpenDialog(UIService& self, std::vector<Ref<UIGenericMenuButtonLua>> buttons, Value title, Value className,
                OrNil<std::string> icon, Ref<Engine::VisualElement> content, Flag sound, Flag closeOnBackgroundClick,
                Call onClosed) {
  UIGenericMenu::Configuration dialog{
      .Title = title.value_or(""), .ClassName = className.value_or(""), .Content = std::move(content)};
  if (icon) {
    // An unknown icon name is no error for the script: the icon keeps the value that the
    // configuration starts with, and the dialog still opens.
    if (const auto known = ParseEnum<UIGenericMenu::IconType>(*icon)) dialog.Icon = *known;
    else Log::Warning("Unkown icon type: {}, defaulting to None", *icon);
  }
  // Null entries are left out, so of three buttons with a null in the middle two remain, in their
  // order.
  for (auto& button : buttons) {
    if (button) dialog.Buttons.push_back(button->ToButton());
  }
  // A flag left out counts as true: there is a sound, and a click on the background closes the
  // dialog. A script must pass false to prevent either.
  self.OpenDialog(std::move(dialog),
                  {.Sound = sound.value_or(true), .CloseOnBackgroundClick = closeOnBackgroundClick.value_or(true)},
                  onClosed.value_or(nullptr));
}

// An outfit of the closet, as the player's character wears it
void OpenCloset(UIService& self, Player* player, Value title, Dressed saved, std::span<const Ref<CharacterClothing>> lent,
                Flag showOwn, const std::optional<Worn>& start, Value saveText, bool onFirstTab, Call closed) {
  // Without a player who has a user no closet opens, and neither the saved nor the closed function
  // is called.
  if (!player || !player->User()) return;
  // SavedCallback starts as null and is set further down only if the script gave a function.
  // Without a start outfit a null one is passed on.
  OpenClosetForCustom closet{.Title = title.value_or("Closet"),
                             .SavedCallback = nullptr,
                             .ShowPlayerInventory = showOwn.value_or(true),
                             .Outfit = start.value_or(nullptr),
                             .SaveButtonText = saveText.value_or(""),
                             .DefaultToFirstTab = onFirstTab,
                             .ClosedWithoutSaving = closed.value_or(nullptr)};
  for (auto& piece : lent) {
    if (piece) closet.Contents.push_back(piece->ToEntity());
  }
  // The test is needed because a lambda around an empty function would itself count as set, and
  // calling it would throw std::bad_function_call.
  if (saved) {
    closet.SavedCallback = [saved = std::move(saved)](auto outfit) {
      // The script gets a newly made CharacterOutfit, built from what the closet hands over.
      saved(std::make_shared<CharacterOutfit>(CharacterOutfit{*outfit}));
    };
  }
  self.OpenCloset(std::move(closet));
}

// Takes a bool rather than the function, so that functions of different signatures can share the
// check.
void RequireFunction(bool isThere) {
  if (!isThere) throw Error("the answer needs a function");
}

const Bound itemCardSize = BindEnum<ItemCardSize>("ItemCardSize");

const Bound interface = Bind<UIService>("UI").Class("UIService").Service()
    .Event<"ChatInputFocusIn", &UIService::ChatFocused>()
    .Event<"ChatInputFocusOut", &UIService::ChatLeft>()
    .Raw<&PushEmoteSelected>(TypeEntry::Getters, "EmoteSelected")
    .Event<"EmotesClosed", &UIService::EmotesClosed>()
    .Event<"EmotesOpened", &UIService::EmotesOpened>()
    .Event<"SeasonPassUIClosed", &UIService::PhoneClosed>()
    .Event<"SeasonPassUIOpened", &UIService::PhoneOpened>()
    .Raw<&PushPlayerTapped>(TypeEntry::Getters, "SidebarPlayerTapped")

    .Getter<"aboveChat", [](UIService&) { return ScriptWorld::Here().Part<WorldLayers>().aboveChat; }>()
    .Getter<"hud", [](UIService&) { return ScriptWorld::Here().Part<WorldLayers>().hud; }>()
    .Field<"popupRoot", &UIService::PopupRoot>()
    .Property<"bannerRoot", &PlaceOfNotices, &KeepNotices>()
    .Property<"toastRoot", &PlaceOfNotices, &KeepNotices>()
    .Getter<"playerUIEventHandler", [](UIService& self) {
      // The token is shown only while HasControls is set and there is a room container. Reading
      // the property therefore tells a script whether its assignment took hold.
      return self.HasControls && IRoomContainer::Instance ? Held().controls : nullptr;
    }>()
    .Raw<&SetControls>(TypeEntry::Setters, "playerUIEventHandler")
    .Getter<"chatInputFocused", &UIService::IsChatFocused>()
    .Getter<"isLightModeEnabled", [](UIService&) { return AppearanceManager::IsLightModeEnabled(); }>()

    .Method<"AddWorldTopButton", &UIService::AddWorldTopButton>()
    .Method<"HideWorldControls", &UIService::HideWorldControls>()
    .Method<"ShowWorldControls", [](UIService& self) {
      // Showing needs HasControls, while HideWorldControls is bound without that condition.
      if (self.HasControls) self.ShowWorldControls();
    }>()
    .Method<"CloseCloset", &UIService::CloseCloset>()
    .Method<"CloseDialog", &UIService::CloseDialog>()
    .Method<"OpenCloset",
            [](UIService& self, Player* player, std::optional<Dressed> saved, Value title,
               std::optional<Ref<ClothingCollection>> lent, Flag showOwn, std::optional<Worn> start, Value saveText) {
              // In this form the saved function may be missing, and the closet does not start on
              // its first tab. The pieces travel as a span, which owns nothing; the list behind it
              // lives until the call returns, and OpenCloset has copied the pieces into its
              // configuration by then.
              const auto collection = lent.value_or(nullptr);
              OpenCloset(self, player, title, saved.value_or(nullptr),
                         collection ? collection->Clothing() : ClothingCollection::Pieces(), showOwn, start, saveText, false, {});
            },
            [](UIService& self, Player* player, std::string title, Dressed saved,
               std::optional<std::vector<Ref<CharacterClothing>>> lent, Flag showOwn, std::optional<Worn> start,
               Value saveText, Flag onFirstTab, Call closed) {
              // Unlike the form above, this one insists on a saved function. The check has to come
              // before the next statement moves the function away.
              RequireFunction(bool(saved));
              OpenCloset(self, player, title, std::move(saved), lent.value_or(ClothingCollection::Pieces()), showOwn, start, saveText,
                         onFirstTab.value_or(false), closed);
            }>()
    .Method<"OpenDialog", &OpenDialog>()
    .Method<"OpenMiniProfile",
            [](UIService& self, Player* player) {
              // A null player is passed over in silence; the other form takes the user's id
              // directly.
              if (player) self.OpenMiniProfile(player->User());
            },
            [](UIService& self, std::string userId) { self.OpenMiniProfile(userId); }>()
    .Method<"OpenPetModal", [](UIService& self, Player* owner) {
      if (owner) self.OpenPetModal(owner->User());
    }>()
    .Method<"OpenPopup", [](UIService& self, Ref<UIView> view) {
      self.OpenPopup(view);
      return 0;
    }>()
    .Method<"OpenRewardsUI",
            [](UIService& self, std::string id, Flag isAccountBound, std::optional<int> quantity) {
              // A single reward becomes three lists of one entry each. With only an id given, they
              // hold that id, false and 1.
              self.OpenRewards({std::move(id)}, {isAccountBound.value_or(false)}, {quantity.value_or(1)});
            },
            [](UIService& self, std::vector<std::string> ids, std::optional<std::vector<bool>> areAccountBound,
               std::optional<std::vector<int>> quantities) {
              // Lists left out go on as empty ones. They are not filled up to the number of ids
              // here, in contrast to the single form.
              self.OpenRewards(std::move(ids), areAccountBound.value_or(std::vector<bool>()), quantities.value_or(std::vector<int>()));
            }>()
    .Method<"TakeRoomSnapshot", [](UIService& self, Call closed) { self.TakeRoomSnapshot(closed.value_or(nullptr)); }>()

    .Method<"CopyToClipboard", [](UIService&, std::string text) {  // what the user has there is for other programs, too
      // Text that comes too early is dropped and not kept for later, so the script has to call
      // again after a touch.
      if (ScriptWorld::Here().Part<UserTouches>().TakeToCopy()) Engine::Plugins::Current().clipboard->SetText(std::move(text));
      else SayOnce("CopyToClipboard", "waits until the user touches something");
    }>()
    .Method<"ExecuteDeepLink", [](UIService&, std::string url) { FollowLinkFromWorld(ScriptWorld::Here(), url); }>()
    .Method<"GetItemCard", [](UIService& self, std::string id, Flag isAccountBound, std::optional<int> amount,
                              Flag showName, Flag showRarity, std::optional<ItemCardSize> size) {
      // With an id alone this makes a small card for one item that is not account bound, with name
      // and rarity shown.
      return self.MakeItemCard(std::move(id), isAccountBound.value_or(false), amount.value_or(1), showName.value_or(true),
                               showRarity.value_or(true), size.value_or(ItemCardSize::Small));
    }>()
    .Method<"GetNameFromId", [](UIService& self, std::string userId, std::function<void(std::string)> call) {
      // Checked before the request starts, so that a missing function fails in the script's own
      // call and not when the name arrives.
      RequireFunction(bool(call));
      self.GetName(std::move(userId), std::move(call));
    }>()
    .Method<"GetNamesFromIds", [](UIService& self, std::vector<std::string> userIds,
                                  std::function<void(UIService::Names)> call) {
      // The same rule as in GetNameFromId, but reported with another error.
      if (!call) throw NullUse();
      self.GetNames(std::move(userIds), std::move(call));
    }>()
    .Method<"ShowConfirmationToast", &UIService::ShowConfirmationToast>();

}  // namespace

}  // namespace Vaziza::Lua
