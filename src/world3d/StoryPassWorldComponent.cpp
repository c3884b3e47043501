/*
 * Connects a world's scripts with the client through signals. Requests are sent on as signals at
 * once, and the end of an onboarding comes back through the callback, from OnCreated until
 * Dispose. OnDestroyed disposes too, whether or not a script has done so before.
 */
#include "world3d/StoryPassWorldComponent.h"

#include "engine/scene/ComponentClass.h"
#include "events/season/SeasonSignals.h"

namespace Vaziza {

COMPONENT_CLASS(StoryPassWorldComponent);

void StoryPassWorldComponent::OnCreated() {
  Component::OnCreated();
  _listening = Signal::AddListener<Signals::StoryPassOnboardingFinished>([this](auto& finished) {
    // A copy is called, so the callback may be replaced or cleared, as Dispose does, while it
    // still runs.
    if (const auto call = OnStoryPassOnboardingFinished) call(finished.OnboardingId);
  });
}

void StoryPassWorldComponent::OnDestroyed() {
  Dispose();
  Component::OnDestroyed();
}

void StoryPassWorldComponent::Dispose() {
  _listening.Close();
  OnStoryPassOnboardingFinished = nullptr;
}

void StoryPassWorldComponent::RequestStoryPassOnboarding(std::string onboardingId) {
  Signal::Dispatch(Signals::ShowStoryPassOnboarding{std::move(onboardingId)});
}

void StoryPassWorldComponent::RequestStoryPassPhoneShow(std::string pageId) {
  Signal::Dispatch(Signals::ShowStoryPassPhonePage{std::move(pageId)});
}

}  // namespace Vaziza
