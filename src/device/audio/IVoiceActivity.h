#pragma once

namespace Vaziza {

// What the user hears of the voices in the current room.
class IVoiceActivity {
 public:
  virtual ~IVoiceActivity() = default;
  virtual bool IsAnyoneHeard() const = 0;  // somebody speaks in a channel that the user is in and has not deafened
};

}  // namespace Vaziza
