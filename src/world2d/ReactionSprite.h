#pragma once
#include "engine/graphics/Sprite.h"

namespace Vaziza {

class GameItem;

namespace VirtualWorld {

class Room2D;

// A small picture that hops from one place in a room to another, and goes: what people send each other.
void ShowReaction(Room2D& room, Engine::Sprite picture, Vector3 start, Vector3 end);

// The picture of a reaction, or of what somebody gives; none if there is none.
std::optional<Engine::Sprite> PictureOf(fbs::networking::socket::room::ReactionType type, std::string_view customId);
Task<std::optional<Engine::Sprite>> PictureOf(Ref<const GameItem> item);

}  // namespace VirtualWorld

}  // namespace Vaziza
