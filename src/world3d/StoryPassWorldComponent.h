#pragma once
#include "engine/scene/Node.h"

namespace Vaziza {

// Lets a world's scripts show the season's telephone, and hear when its introduction is over.
class StoryPassWorldComponent final : public Engine::Component {
 public:
  void RequestStoryPassOnboarding(std::string onboardingId);
  void RequestStoryPassPhoneShow(std::string pageId);
  void Dispose();  // nothing is heard from then on

  std::function<void(std::string onboardingId)> OnStoryPassOnboardingFinished;

 protected:
  void OnCreated() override;
  void OnDestroyed() override;

 private:
  Connection _listening;
};

}  // namespace Vaziza
