#pragma once
#include "engine/Handle.h"
#include "social/NewUserInfo.h"
#include "social/Registration.h"

namespace Vaziza::Plaza {
class PlazaCreatorRoom;
}

namespace Vaziza::UI {

struct PlazaRegistrationCompleted {};

// What the pages of the way in hand on to each other.
struct RegistrationFlow {
  Ref<NewUserInfo> Account = std::make_shared<NewUserInfo>();
  Engine::Handle<Plaza::PlazaCreatorRoom> Room{};

  void StandBeside(const Engine::VisualElement& question) const;  // or above it, where it takes the width of its page

  // For analytics, each since the last call
  static int Taps();
  static double SecondsSinceLastStep();
};

// Creates the account and signs in with it. Otherwise tells why not: the pages stay, so that something can be changed.
// Gives what the servers say; none: there is no answer.
Task<std::optional<CreateUserResponseCodeType>> FinalizeRegistration(Ref<NewUserInfo> account);

}  // namespace Vaziza::UI
