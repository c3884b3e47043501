/*
 * Shows an egg that cracks under two taps and is opened by the third, then presents the pet that
 * was in it. The state moves from Initial through the two tapped states to Hatched, and taps, the
 * Return key, the back button and the animations all go by it. The egg is used up on the third
 * tap, not before, so leaving earlier costs nothing. Once the pet is shown, GoOn leads to the
 * naming page or reports that naming was skipped. One tween member holds whichever animation is
 * running, so a new one replaces the last.
 */
#include "screens/pets/UIHatchIntro.h"

#include "avatar/Pet.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "device/audio/PlaySound.h"
#include "items/IContainers.h"
#include "items/InventoryManager.h"
#include "items/RewardSignals.h"
#include "l10n/strings/screens/pets.h"
#include "net/NetworkExceptions.h"
#include "screens/pets/UIPetName.h"
#include "ui/QuickPresses.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/PopupKeys.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIHatchIntro, UIView)

void UIHatchIntro::Ask(Ref<const GameItem> egg) {
  UIGenericMenu::Open({.Title = Strings::hatch_egg_now,
                       .Item = egg,
                       .Content = Engine::Make<UILabel>(Strings::hatch_will_reveal_new_pet),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                    .Text = Strings::hatch_now,
                                    .Callback = [egg] { Open(egg); }},
                                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::later}}});
}

void UIHatchIntro::Open(Ref<const GameItem> egg) {
  auto view = UIView::Instantiate<UIHatchIntro>();
  // From a stack one egg is opened: a stack of 4 still gives an _egg with amount 1.
  view->_egg = egg->WithAmount(1);
  LoadItemImage(*view->_containerImage, *egg, {.quality = ImageQuality::High});
  ScheduleCommand(OpenModal{.View = view, .CloseOnBackgroundClick = false});
}

void UIHatchIntro::Bind() {
  for (auto* hidden : {&*_crack1, &*_crack2, &*_nextButton, static_cast<VisualElement*>(&*_petImage)}) hidden->SetDisplay(false);
  BindPress(*this, [this] { OnPress(); }, {.effect = PressEffect::NONE, .sound = false});  // the egg has its own
  // _goOn is empty until ShowPet sets it, so up to then Return counts as a tap.
  GoOnWithReturn(*this, [this] { _goOn ? _goOn() : OnPress(); });
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  RegisterBackCallback([this] {
    if (_state != State::Hatched) ClosePopupOrNavigateBack(*this);  // afterwards there is no way back into the egg
    return true;
  });
  BindPress(*_nextButton, [this] { GoOn(); });
}

void UIHatchIntro::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // If the view is displayed again after a first tap, the egg keeps its cracks and does not grow
  // in once more.
  if (_state != State::Initial) return;
  _wobble.Stop(false);
  _wobble = UIAnimation::UpScaleOutBack(*_imageContainer, 0.6f).OnStop([this] { Stir(); }).Play();
}

void UIHatchIntro::OnDispose() {
  UIView::OnDispose();
  _wobble.Stop(false);
}

void UIHatchIntro::OnPress() {
  switch (_state) {
    case State::Initial:
      // The state changes before Wobble stops the running animation. Should that stop call Stir,
      // it finds the egg tapped and starts no loop against the wobble.
      _state = State::TappedOnce;
      PlaySound("pets/Tap1");
      _crack1->SetDisplay(true);
      return Wobble(5);
    case State::TappedOnce:
      _state = State::TappedTwice;
      PlaySound("pets/Tap2");
      _crack1->SetDisplay(false);
      _crack2->SetDisplay(true);
      _floor->RemoveFromClassList("hatch__floor--dim");
      return Wobble(8);
    // The state stays TappedTwice until there is a pet to show, so after a failure another tap
    // tries again.
    case State::TappedTwice: return Hatch();
    case State::Hatched: return;
  }
}

// Until the first tap somebody moves in there.
void UIHatchIntro::Stir() {
  if (_state != State::Initial) return;
  // One round has a length of 3: a wait of 2, a tilt to 5 degrees in 0.2 and a swing back in 0.8.
  // It loops until Wobble or OnDispose stops it.
  _wobble = Tween::Sequence(_imageContainer->Share())
                .Element(Tween::Wait(_imageContainer->Share(), 2))
                .Element(UIAnimation::Rotate(*_imageContainer, 0, 5, 0.2f).EaseOutCubic())
                .Element(UIAnimation::Rotate(*_imageContainer, 5, 0, 0.8f).EaseOutElastic(2))
                .Loop()
                .Play();
}

void UIHatchIntro::Wobble(float degrees) {
  _wobble.Stop();
  _imageContainer->Style().SetScale(Engine::Scale(Vector2{1, 1}));  // a quick tap meets it while it still grows
  _wobble = UIAnimation::Rotate(*_imageContainer, degrees, 0, 1).EaseOutElastic().Play();
}

void UIHatchIntro::Hatch() {
  // The view stays enabled while the egg is being opened and the state still says TappedTwice, so
  // this test is what keeps further taps from opening a second one.
  if (IsRunningAsync()) return;
  PlaySound("pets/Tap3");
  Wobble(8);
  RunAsync(
      [this](Ref<AsyncContext>) -> Task<> {
        const Connection waiting = ShowLoadingSoon(*this);
        const auto pet = co_await OpenEgg();
        // No reward came back: nothing is announced and the egg stays on screen.
        if (!pet) co_return;
        // Announced even if the view was closed during the wait, since the egg is used up by then;
        // what is drawn afterwards needs the view.
        Signal::Announce(Signals::ContainerHatched{_egg, pet});
        if (!IsDisposed()) ShowPet(pet);
      },
      {.modal = false, .disable = false});
}

// Without an answer it may have hatched all the same: the next tap must not open another egg.
Task<Ref<const GameItem>> UIHatchIntro::OpenEgg() {
  auto* inventory = InventoryManager::Instance();
  std::unordered_set<ItemKey> before;
  // The keys from before are what tells a new pet from the old ones if the answer gets lost. With
  // A and B before and A, B and C after the reload, C is the one that hatched.
  for (auto& pet : inventory->ItemsOf<PetItem>()) before.insert(pet->Key());
  std::exception_ptr unanswered;
  try {
    const auto opened = co_await Module::Get<IContainers>().UseContainerAsync(_egg);
    co_return opened.Rewards.empty() ? nullptr : opened.Rewards.front();
  } catch (const NoAnswerException&) {
    // A co_await is not allowed inside a catch block, so the exception is kept and the reload
    // happens after it. Other exceptions pass straight to the caller.
    unanswered = std::current_exception();
  }
  co_await inventory->WhenLoaded();  // it is looked at anew
  for (auto& pet : inventory->ItemsOf<PetItem>()) {
    if (!before.contains(pet->Key())) co_return pet->ToGameItem(1);
  }
  // No pet is new, so the egg counts as unopened and the caller gets the original failure.
  std::rethrow_exception(unanswered);
}

void UIHatchIntro::ShowPet(const Ref<const GameItem>& pet) {
  _pet = pet;
  _state = State::Hatched;
  PlaySound("pets/Hatched");
  _wobble.Stop();
  _titleLabel->SetEmojiPrelocalizedText(Strings::its_a_name.Format(pet->DisplayName()));
  _subtitleLabel->SetText(Strings::give_your_buddy_a_name);
  _subtitleLabel->SetDisplay(pet->PetInfo && pet->PetInfo->CanRename);
  _imageContainer->SetDisplay(false);
  _closeButton->SetDisplay(false);
  _petImage->SetDisplay(true);
  _nextButton->SetDisplay(true);
  _goOn = OnceSeen([this] { GoOn(); });  // whoever still presses Return for the egg sees who was in it
  LoadItemImage(*_petImage, *pet, {.quality = ImageQuality::Ultra});
  _wobble = UIAnimation::UpScaleOutBack(*_petImage, 0.6f).Play();
}

void UIHatchIntro::GoOn() {
  // The naming page is scheduled before this view closes. A pet without PetInfo, or one that can't
  // be renamed, gets the signal instead, so listeners waiting for the naming to end are not left
  // hanging.
  if (_pet->PetInfo && _pet->PetInfo->CanRename) UIPetName::Open(_pet, nullptr, true);
  else Signal::Dispatch(Signals::PetRenameSkipped{_pet});
  ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
