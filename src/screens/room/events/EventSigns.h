#pragma once
#include "events/EventRoom.h"

namespace Vaziza::UI {

// Says in the room of an event whom one can prank or take something from, who asks for what, and who judges looks.
class EventSigns final : public ModuleOf<EventSigns> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  void Update();
  void ShowBots();
  void OfferPeople(const VirtualWorld::Avatar2D* leaving = nullptr);  // a few at a time
  void LetRest(const std::string& userId);  // something has happened to them
  static void Remove(const std::string& userId);

  std::set<std::string> _offered, _resting;
  std::array<Events::DonateRoom::Stand, 3> _stands{};  // as they are shown
  std::set<std::string> _bots;
  Engine::Handle<VirtualWorld::Avatar2D> _judge;  // has been in sight; from there on the user moves the room
};

}  // namespace Vaziza::UI
