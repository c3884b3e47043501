#pragma once

namespace Vaziza {

// What a new user sees less of at first.
class INewUserJourneyManager {
 public:
  virtual ~INewUserJourneyManager() = default;
  virtual bool ShowDailyQuestsCoachMark() const = 0;
  virtual bool ShowDirectoryStarterRooms() const = 0;  // instead of all rooms
  virtual bool ShowChatBar() const = 0;
  virtual bool ShowOnlyMissionsWidget() const = 0;
  virtual bool ShowRoomIndicators() const = 0;
  virtual bool ShowTravelCoachMark() const = 0;
  virtual bool LoadSeasonPassImmediately() const = 0;

  virtual void UpdateDailyQuestsOutfitChosen() = 0;
  virtual void UnlockFullDirectory() = 0;
  virtual void SetNew() = 0;  // somebody has just signed up
};

namespace Signals {

struct NewUserJourneyStateChanged {};

}  // namespace Signals

}  // namespace Vaziza
