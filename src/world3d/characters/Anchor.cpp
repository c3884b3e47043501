/*
 * Keeps who is at an anchor and makes it known to the TapHandler above it. Entering and leaving
 * change the occupant at any time, but events go out only once the anchor has started; WorldStart
 * makes up for an earlier entry. Registration follows enabling and disabling, and SetTappable
 * changes it in between.
 */
#include "world3d/characters/Anchor.h"

#include "engine/scene/ComponentClass.h"
#include "world3d/TapHandler.h"
#include "world3d/characters/Character.h"

namespace Vaziza {

COMPONENT_CLASS(Anchor);

void Anchor::ReadFields(Engine::ComponentFields& fields) {
  NetworkBehaviour::ReadFields(fields);
  FIELDS(_anchorType, _animation, _emoteToPlay, _tappable, _enterFrom, _exitTo, _chairAngle, _chairDistance);
}

Vector3 Anchor::PositionOf(const Engine::Handle<Engine::Node>& node) const {
  return node ? node->Position() : Owner().Position() + Owner().Rotation() * Vector3{0, 0, 1};
}

Character* Anchor::Occupant() const { return _character.Get(); }

void Anchor::WorldAwake() { _handler = Owner().GetAbove<TapHandler>(); }

// Whoever sat down before the anchor began is heard of now.
void Anchor::WorldStart() {
  if (_character) Entered.SendToAll(*this, *_character);
}

void Anchor::WorldOnEnable() {
  if (_handler) _handler->RegisterAnchor(*this);
}
void Anchor::WorldOnDisable() {
  if (_handler) _handler->UnregisterAnchor(*this);
}

void Anchor::SetTappable(bool isTappable) {
  // The new value is stored even when nothing else happens, as on an inactive anchor.
  if (std::exchange(_tappable, isTappable) == isTappable || !_handler || !IsActive()) return;
  if (isTappable) _handler->RegisterAnchor(*this);
  else _handler->UnregisterAnchor(*this);
}

void Anchor::FireEntered(Character& character) {
  _character = &character;
  if (IsStarted()) Entered.SendToAll(*this, character);
}

void Anchor::FireExited(Character& character) {
  // If B has entered since, a late exit of A neither frees the place nor sends an event.
  if (_character.Get() != &character) return;
  _character = {};
  if (IsStarted()) Exited.SendToAll(*this, character);
}

}  // namespace Vaziza
