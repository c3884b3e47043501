/*
 * Describes a place for one character: how it is taken, from where it is entered, where it is left
 * to, and who has it now. The description is read from the scene's fields, while the occupant
 * changes only through FireEntered and FireExited. Whoever moves a character has to call these
 * two, or IsOccupied gives the wrong answer.
 */
#pragma once
#include "base/EnumNames.h"
#include "base/Event.h"
#include "scripting/WorldBehaviour.h"

namespace Vaziza {

class Character;
class TapHandler;

enum class AnchorType { Stool, Chair, Custom };
ENUM_NAMES(AnchorType, Stool, Chair, Custom)
enum class AnchorAnimation { Sit, Stand, Run, Walk, Emote };
ENUM_NAMES(AnchorAnimation, Sit, Stand, Run, Walk, Emote)

// A place where one character sits or stands.
class Anchor final : public Lua::NetworkBehaviour {
 public:
  // The type needs its namespace, because within the class the bare name means this method.
  Vaziza::AnchorType AnchorType() const { return _anchorType; }
  AnchorAnimation Animation() const { return _animation; }
  const std::string& EmoteToPlay() const { return _emoteToPlay; }
  float ChairAngle() const { return _chairAngle; }
  float ChairDistance() const { return _chairDistance; }

  Engine::Node* EnterFrom() const { return _enterFrom.Get(); }
  Engine::Node* ExitTo() const { return _exitTo.Get(); }
  void SetEnterFrom(Engine::Node* node) { _enterFrom = node; }
  void SetExitTo(Engine::Node* node) { _exitTo = node; }
  Vector3 EnterFromPosition() const { return PositionOf(_enterFrom); }  // without a node: a step in front of it
  Vector3 ExitToPosition() const { return PositionOf(_exitTo); }

  Character* Occupant() const;
  bool IsOccupied() const { return Occupant() != nullptr; }
  bool IsTappable() const { return _tappable; }
  void SetTappable(bool isTappable);  // whether its tap handler offers it
  // The occupant is changed before either is sent: listeners of Entered find the character in
  // Occupant(), those of Exited find the place free.
  Event<Anchor&, Character&> Entered, Exited;

  // Takes the place over without an Exited for whoever had it, so that one's FireExited has to
  // come first if listeners are to hear of it.
  void FireEntered(Character& character);
  void FireExited(Character& character);  // only whoever is there can leave

  void WorldAwake() override;
  void WorldStart() override;
  void WorldOnEnable() override;
  void WorldOnDisable() override;

 protected:
  void ReadFields(Engine::ComponentFields& fields) override;

 private:
  Vector3 PositionOf(const Engine::Handle<Engine::Node>& node) const;

  Vaziza::AnchorType _anchorType = Vaziza::AnchorType::Custom;
  AnchorAnimation _animation = AnchorAnimation::Sit;
  std::string _emoteToPlay;
  bool _tappable = true;
  Engine::Handle<Engine::Node> _enterFrom, _exitTo;
  float _chairAngle = 0, _chairDistance = 1;
  Engine::Handle<TapHandler> _handler;
  Engine::Handle<Character> _character;
};

}  // namespace Vaziza
