#include "commands/AppCommandScheduler.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "items/InventorySignals.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "rooms/IRoomContainer.h"
#include "rooms/directory/WorldProfile.h"
#include "screens/room/UIWorldProduct.h"
#include "screens/worlds/LocalizedControls.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "social/User.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/popups/UIGenericMenu.h"
#include "world3d/WorldLinks.h"
#include "world3d/WorldRoom.h"

namespace Vaziza::Lua {

namespace {

// ---- The client's own views, as far as worlds may make them

using namespace UI;
using Value = std::optional<std::string>;

WorldText::Values Values(Value a, Value b, Value c, Value d, Value e = {}) {
  return {a.value_or(""), b.value_or(""), c.value_or(""), d.value_or(""), e.value_or("")};
}
template <class T>
Ref<T> Make() { return WorldElements::Here().Make<T>(); }

const Bound view = Bind<UIView, Engine::VisualElement>("UIView")
    .New<[] { return Make<UILuaView>(); }>()
    .Static<"BindHierarchy", [](UIView&) {}>()  // they bind themselves
    .Stored();
const Bound luaView = Bind<UILuaView, UIView>("UILuaView").New<[] { return Make<UILuaView>(); }>().Stored();

const Bound label = Bind<UILabel, Engine::TextElement>("UILabel")
    .New<[] { return Make<UILabel>(); }>()
    .Method<"SetPrelocalizedText", [](UILabel& self, std::string text) { self.SetPrelocalizedText(std::move(text)); }>()
    .Stored();
const Bound localizedLabel = Bind<UILocalizedLabel, UILabel>("UILocalizedLabel")
    .New<[](Value key) {
      auto made = Make<UILocalizedLabel>();
      if (key) made->SetWorldKey(*key);
      return made;
    }>()
    .Method<"SetKey", [](UILocalizedLabel& self, std::string key, Value a, Value b, Value c, Value d, Value e) {
      self.Words.SetKey(std::move(key), Values(a, b, c, d, e));
    }>()
    .Method<"SetText", [](UILocalizedLabel& self, LocalizedString text, Value a, Value b, Value c, Value d, Value e) {
      self.Words.Set(text, Values(a, b, c, d, e));
    }>()
    .Method<"SetPluralText", [](UILocalizedLabel& self, LocalizedString text, double count, Value a, Value b, Value c, Value d) {
      self.Words.SetPlural(text, count, Values(a, b, c, d));
    }>()
    .Stored();

const Bound button = Bind<UIButton, Engine::VisualElement>("UIButton").Stored();
const Bound localizedButton = Bind<UILocalizedButton, UIButton>("UILocalizedButton")
    .New<[](Value key) {
      auto made = Engine::Make<UILocalizedButton>(key.value_or(""));
      WorldElements::Here().TakeOver(*made);
      return made;
    }>()
    .Stored();

const Bound thumbnail = Bind<UIUserThumbnail, UIView>("UIUserThumbnail")
    .Method<"Load", [](UIUserThumbnail& self, Player* player) {
      if (player) self.Load(player->User());
    }>()
    .Method<"Unload", &UIUserThumbnail::Unload>()
    .Stored();

// ---- What worlds may ask of the client around them

IPlayerUIEventHandler* Controls() { return dynamic_cast<IPlayerUIEventHandler*>(IRoomContainer::Instance); }

// What covers the client's own buttons comes one after the other, with time between them to go away from here.
class Patience {
 public:
  bool IsOver() {
    constexpr double pause = 3;  // seconds
    const double now = Clock::Current().Seconds();
    if (*_last && now - **_last < pause) return false;
    *_last = now;
    return true;
  }
  std::function<void()> Again() const {
    return [last = _last] { *last = Clock::Current().Seconds(); };
  }

 private:
  Ref<std::optional<double>> _last = std::make_shared<std::optional<double>>();
};
bool MayOpen() { return ScriptWorld::Here().Part<Patience>().IsOver(); }

using MenuButton = UIGenericMenuButtonLua;
const Bound menuButton = Bind<MenuButton>("UIGenericMenuButton").Class("UIGenericMenuButtonLua")
    .New<[](std::string type, std::string text, std::function<void()> press, Value className, std::optional<bool> hold) {
      return std::make_shared<MenuButton>(type, std::move(text), std::move(press), className.value_or(""), hold.value_or(false));
    }>();

const Bound interface = Bind<WorldLayers>("UI").Class("UIService").Service()
    .Getter<"hud", [](WorldLayers& layers) { return layers.hud; }>()
    .Getter<"aboveChat", [](WorldLayers& layers) { return layers.aboveChat; }>()
    .Method<"AddWorldTopButton", [](WorldLayers&, Ref<Engine::VisualElement> button, std::optional<int> index) {
      if (auto* controls = Controls(); controls && button) controls->AddWorldTopButton(button, index.value_or(0));
    }>()
    .Method<"ExecuteDeepLink", [](WorldLayers&, std::string url) { FollowLinkFromWorld(ScriptWorld::Here(), url); }>()
    .Method<"HideWorldControls", [](WorldLayers&) {
      auto* controls = Controls();
      if (!controls) return;
      controls->HideWorldControls();
      ScriptWorld::Here().UntilEnd(Connection([] {
        if (auto* still = Controls()) still->ShowWorldControls();
      }));
    }>()
    .Method<"OpenDialog", [](WorldLayers&, std::vector<Ref<MenuButton>> buttons, Value title, Value className) {
      if (!MayOpen()) return;
      std::vector<UIGenericMenu::Button> all;
      for (auto& button : buttons) {
        if (button) all.push_back(button->ToButton());
      }
      if (all.empty()) all.push_back(UIGenericMenu::Button::Cancel());  // nobody is caught in it
      UIGenericMenu::Open({.Title = title.value_or(""), .ClassName = className.value_or(""),
                           .Buttons = std::move(all)},
                          {.OnClosed = [again = ScriptWorld::Here().Part<Patience>().Again()](auto&&...) { again(); }});
    }>()
    .Method<"OpenMiniProfile", [](WorldLayers&, Player* player) {
      if (player && MayOpen()) ScheduleCommand(OpenMiniProfile{.User = player->User()});
    }>()
    .Method<"ShowConfirmationToast", [](WorldLayers&, std::string message) {
      Notify(Toast::Confirmation(std::move(message)));
    }>()
    .Method<"ShowWorldControls", [](WorldLayers&) {
      if (auto* controls = Controls()) controls->ShowWorldControls();
    }>()
    .Method<"TakeRoomSnapshot", [](WorldLayers&, std::optional<std::function<void()>> closed) {
      if (MayOpen()) ScheduleCommand(TakeRoomSnapshot{closed.value_or(nullptr)});
    }>()
    .MissingMethods<"CloseCloset", "CloseDialog", "CopyToClipboard", "GetItemCard", "GetNameFromId", "GetNamesFromIds",
                    "OpenCloset", "OpenPetModal", "OpenPopup", "OpenRewardsUI">();

// ---- What one buys, and what one has

struct PaymentService {
  ~PaymentService() { Close(); }
  void Prompt(std::string product, std::function<void(bool)> done) {
    const auto* room = WorldRoom::Of(ScriptWorld::Here());
    const auto player = room ? room->Client().LocalPlayer() : nullptr;
    if (!player) throw Error("the user is not in the world");
    if (!MayOpen()) return;
    isOpen = true;
    UIWorldProduct::Open({room->Id(), std::move(product), player->User()}, [life = std::weak_ptr(life), this, done](bool bought) {
      if (life.expired()) return;
      isOpen = false;
      if (done) done(bought);
    });
  }
  void Close() {
    if (std::exchange(isOpen, false)) UIWorldProduct::Close();
  }
  bool isOpen = false;
  Ref<int> life = std::make_shared<int>();
};
const Bound payments = Bind<PaymentService>("Payments").Class("PaymentService").Service()
    .Method<"ClosePurchasePrompt", &PaymentService::Close>()
    .Method<"PromptPurchase", &PaymentService::Prompt>();

struct InventoryService {
  Vaziza::Event<> changed;
  Connection listening = Signal::AddListener<Signals::InventoryUpdated>([this](auto&) { changed.SendToAll(); });
};
const Bound inventory = Bind<InventoryService>("InventoryManager").Class("InventoryManagerService").Service()
    .Event<"inventoryChanged", &InventoryService::changed>();

}  // namespace

}  // namespace Vaziza::Lua
