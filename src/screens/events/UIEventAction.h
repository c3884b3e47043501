#pragma once
#include "events/EventRoom.h"
#include "screens/events/EventTickets.h"
#include "ui/popups/UIEventPopup.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

// How much the user can still do, and how much of it there can be. A tap leads to more.
class UIEventEnergy : public UIView {
  VIEW(UIEventEnergy)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Tick();
  BIND(UILabel, _energyLabel);
};

// A sheet over the event's room, about somebody in it: they stand lit above it. It goes with the room, and stays while
// the servers are asked.
class UIEventAction : public UIView, public IEventPopup {
  ELEMENT(UIEventAction)

 public:
  bool CanDismiss() const override { return !IsRunningAsync(); }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  virtual void ShowItems() {}  // what one can use, now and whenever that changes
  void ShowResults();            // a tap closes them
  void Do(std::function<Task<>()> action);
  virtual bool IsOver() const;  // there is nothing to do here any more
  void CloseIfOver();

  Ref<Vaziza::User> _user;

 private:
  BIND(VisualElement, _closeButton);
  BIND(VisualElement, _sheet);
  BIND(VisualElement, _actionContainer);
  BIND(VisualElement, _resultsContainer);
};

class UIPrankEvent final : public UIEventAction {
  VIEW(UIPrankEvent)

 public:
  static Ref<UIPrankEvent> Instantiate(Ref<Vaziza::User> user);

 protected:
  void ShowItems() override;

 private:
  void Prank(fbs::networking::socket::events::prank::PrankHelperType helper, const std::string& itemId);

  BIND(UILabel, _stageLabel);
  BIND(UIEventTickets, _tickets);
  BIND(VisualElement, _itemsContainer);
  BIND(VisualElement, _resultTop);
  BIND(VisualElement, _resultImage);
  BIND(UILabel, _resultTitle);
  BIND(UILabel, _stageUpdate);
  BIND(UIEventTicketAndRankResults, _results);
};

class UIDonateEvent final : public UIEventAction {
  VIEW(UIDonateEvent)

 public:
  static Ref<UIDonateEvent> Instantiate(Ref<Vaziza::User> bot, Ref<const Events::DonateOrder> order,
                                        Events::DonateTrack track);

 protected:
  void OnDisplayBegin() override;
  void ShowItems() override;
  bool IsOver() const override;

 private:
  const Events::DonateRoom::Stand* Stand() const;  // where this one still wants something
  void ShowHearts(int level);
  void Donate(fbs::networking::socket::events::donate::DonateHelperType helper, const std::string& itemId, int amount);

  BIND(UILabel, _npcName);
  BIND(VisualElement, _heartsContainer);
  BIND(UIEventTickets, _tickets);
  BIND(VisualElement, _itemsContainer);
  BIND(UIEventTicketAndRankResults, _results);
  Ref<const Events::DonateOrder> _order;
  Events::DonateTrack _track{};
};

// What is said of a stage: 11 to 13 are a bonus, 14 is the final.
std::string StageText(int number);
// That one is at another stage now; empty: one isn't, or has gone through all of them.
std::string StageChangeText(int before, int now, bool success);

}  // namespace Vaziza::UI
