/*
 * Follows one press from touch to release. Begin picks a character and starts its rise, Continue
 * ticks while it rises, and End drops it and, after a full press, opens or triggers something. The
 * pressed character and the lifted one are held apart, because the fall goes on after the press is
 * over.
 */
#include "world2d/characters/LongPress.h"

#include "avatar/Pet.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "device/audio/PlaySound.h"
#include "device/audio/Sounds.h"
#include "engine/FrameLoop.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/characters/Pet2D.h"

namespace Vaziza::VirtualWorld {

namespace {

// Bots may do both: they offer something as long as there is a sign of it over them.
bool ActsAsIndicator(const Avatar2D& avatar) { return avatar.IsNPC() || (avatar.IsBot() && avatar.HasIndicatorAction()); }

// Only an NPC with nothing to offer stays down; people, pets and bots can be lifted. An empty
// handle gives null, which fails both casts.
bool CanBeLifted(Entity* entity) {
  if (auto* avatar = dynamic_cast<Avatar2D*>(entity)) return !ActsAsIndicator(*avatar) || avatar->HasIndicatorAction();
  return dynamic_cast<Pet2D*>(entity) != nullptr;
}

// Moves only where the rig is drawn; the node, and with it paths and anchors, stays where it is.
Tween Lift(Character2D& character, float height) {
  return TweenOf<&CharacterRig::RenderPosition, &CharacterRig::SetRenderPosition>(character.Rig(), {0, height, 0});
}

Task<> OpenAsItem(Ref<const PetEntity> pet) {
  const auto item = GameItem::Of(co_await LoadDescriptor<CharacterDescriptor>(pet->DescriptorId), {});
  item->PetInfo = pet->Info;
  item->Metadata = pet->Metadata;
  item->IsAccountBound = pet->IsAccountBound;
  Signal::Dispatch(Signals::ViewItemRequest{item});
}

}  // namespace

void LongPress::Begin(const std::vector<RoomRaycastHit>& hits) {
  for (auto& hit : hits) {
    if (!CanBeLifted(hit.Entity.Get())) continue;
    // Puts down whoever is still lifted or falling, before the handle to them is overwritten.
    Settle();
    auto* character = static_cast<Character2D*>(hit.Entity.Get());
    const auto& settings = AvatarManager::Settings();
    _character = _lifted = character;
    _rising = Lift(*character, settings.longInteractionDistance).Delay(settings.timeBeforeLongPressVisuals);
    _rising.Duration(settings.longPressDuration).EaseInOutSine().AutoStop(false).Play();
    return;
  }
}

void LongPress::Continue() {
  const double now = Engine::FrameLoop::Current().Time().now;
  const auto& settings = AvatarManager::Settings();
  // Silent once the rise is complete, and otherwise at most one sound per interval.
  if (!_character || _rising.NormalizedTime() >= 1 || now - _lastSound <= settings.longInteractionFXInterval) return;
  _lastSound = now;
  UI::PlaySound(Sounds::HapticsSlider());
}

void LongPress::End(bool successful) {
  // Emptied at once, so a second End does nothing. The other handle stays for the fall.
  const auto character = std::exchange(_character, {});
  if (!character) return;
  if (successful) UI::PlaySound(Sounds::LongPressComplete());
  Release(successful ? 1 : _rising.NormalizedTime());
  if (!successful) return;
  if (auto* pet = dynamic_cast<Pet2D*>(character.Get())) {
    // Takes the pet's entity along rather than the character, which may leave the room while the
    // descriptor loads.
    Async::Run([entity = pet->Pet()] { return OpenAsItem(entity); });
    return;
  }
  auto* avatar = static_cast<Avatar2D*>(character.Get());
  if (!ActsAsIndicator(*avatar)) return Signal::Dispatch(Signals::RoomUserClicked{avatar->User()});
  // The offer may have gone since Begin, so it is looked up again here.
  if (avatar->HasIndicatorAction()) _act(*avatar);
  else UI::PlaySound(Sounds::NonWalkable());
}

void LongPress::Release(float part) {
  const auto& settings = AvatarManager::Settings();
  if (!(part > 0)) return Settle();  // lifted at once
  _rising.Stop(false);
  if (!_lifted) return;
  // A shorter lift falls faster: released halfway, with a bounce of 0.4 s, it takes 0.2 s. The
  // rise is stopped first, since both tweens write the same position.
  _falling = Lift(*_lifted, 0).Duration(part * settings.longInteractionBounceDuration);
  _falling.EaseOutBounce(settings.bounces, settings.bounciness).Play();
}

void LongPress::Settle() {
  _rising.Stop(false);
  _falling.Stop(false);
  if (auto* character = std::exchange(_lifted, {}).Get()) character->Rig().SetRenderPosition({});
}

}  // namespace Vaziza::VirtualWorld
