#pragma once

namespace Vaziza {

// Knows whether the user is there or away, and shows it to others in the room.
class IUserActivityManager {
 public:
  virtual ~IUserActivityManager() = default;
  virtual void UserInteractedWithTheApp() = 0;
  virtual void SetRoomDisplayed(bool isDisplayed) = 0;  // by the room's screen: otherwise the user looks elsewhere
};

}  // namespace Vaziza
