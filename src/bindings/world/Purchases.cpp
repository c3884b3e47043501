/*
 * Lets scripts describe radio stations, prompt the user to buy a product, and hear when the
 * inventory changes. A purchase runs from Prompt to the product screen and comes back through a
 * callback, which first checks that the service is still there. Inventory signals pass through a
 * switch that scripts turn off by assigning nil.
 */
#include "items/InventorySignals.h"
#include "rooms/RadioStation.h"
#include "rooms/directory/WorldProfile.h"
#include "screens/room/UIWorldProduct.h"
#include "screens/worlds/UIService.h"
#include "scripting/Binding.h"
#include "world3d/WorldRoom.h"

// What one buys in a world, what one has, and what one hears.
namespace Vaziza::Lua {

namespace {

// Scripts see an empty text as nil.
OrNil<std::string> TextOrNil(const std::string& text) { return text.empty() ? OrNil<std::string>() : text; }

const Bound radioStation = Bind<RadioStation>("RadioStation")
    .New<[](std::string name, std::string url) {
      return std::make_shared<RadioStation>(RadioStation{std::move(name), std::move(url)});
    }>()
    .Text<[](RadioStation&) { return "Vaziza.RadioStation"; }>()
    .Getter<"name", [](RadioStation& station) { return TextOrNil(station.Name); }>()
    .Getter<"url", [](RadioStation& station) { return TextOrNil(station.Url); }>();

struct PaymentService {
  // A prompt that is still open must not outlast the service that opened it.
  ~PaymentService() { Close(); }
  void Prompt(std::string product, std::function<void(bool)> done) {
    const auto* room = WorldRoom::Of(ScriptWorld::Here());
    const auto player = room ? room->Client().LocalPlayer() : nullptr;
    if (!player) throw Error("the user is not in the world");
    auto& screens = ScriptWorld::Here().Part<UI::UIService>();
    // When nothing may open, the script still gets its answer, false, through CallLater and not
    // from within its own call.
    if (!screens.MayOpen()) return screens.CallLater([done] {
      if (done) done(false);
    });
    // Set before opening, so that an answer arriving during Open is not overwritten afterwards.
    isOpen = true;
    UI::UIWorldProduct::Open({room->Id(), std::move(product), player->User()}, [life = std::weak_ptr(life), this, done](bool bought) {
      // The weak pointer expires with the service. This test must come before isOpen is touched,
      // because the captured this would dangle by then.
      if (life.expired()) return;
      isOpen = false;
      if (done) done(bought);
    });
  }
  void Close() {
    // The flag is cleared before the screen closes, so a second call does nothing, and a screen
    // that this service did not open is left alone.
    if (std::exchange(isOpen, false)) UI::UIWorldProduct::Close();
  }
  bool isOpen = false;
  // The number is never read; only the lifetime of the object counts.
  Ref<int> life = std::make_shared<int>();
};
const Bound payments = Bind<PaymentService>("Payments").Class("PaymentService").Service()
    .Method<"ClosePurchasePrompt", &PaymentService::Close>()
    .Method<"PromptPurchase", &PaymentService::Prompt>();

struct InventoryService {
  Vaziza::Event<> changed;
  bool isTold = true;
  // Declared last, so that it is made after the two members its callback uses and destroyed before
  // them.
  Connection listening = Signal::AddListener<Signals::InventoryUpdated>([this](auto&) {
    if (isTold) changed.SendToAll();
  });
};

// nil: the world wants to hear no more. The event itself goes on.
int SetChanged(State* state) {
  auto* self = Convert<InventoryService*>::Get(state, 1);
  if (!self) throw MissingSelf();
  // Any value other than nil turns the telling on again.
  self->isTold = !lm_Lua_IsNil(state, 2);
  return 0;
}
const Bound inventory = Bind<InventoryService>("InventoryManager").Class("InventoryManagerService").Service()
    .Event<"inventoryChanged", &InventoryService::changed>()
    .Raw<&SetChanged>(TypeEntry::Setters, "inventoryChanged");

}  // namespace

}  // namespace Vaziza::Lua
