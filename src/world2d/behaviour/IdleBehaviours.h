#pragma once
#include "avatar/CharacterAnimationType.h"
#include "world2d/behaviour/BehaviourTree.h"

namespace Vaziza::VirtualWorld {

// Plays this for ever, and now and then something livelier, as long as the character faces the viewer.
std::unique_ptr<BehaviourNode> IdleWithBreaks(std::string idle = "idle");
std::unique_ptr<BehaviourNode> IdleInNewClothes(std::string idle = "idle");  // turns round and looks at them
std::unique_ptr<BehaviourNode> GreetUser();                                  // mostly, when the user comes near
std::unique_ptr<BehaviourNode> StandStill();                                 // whoever steers it plays the animations

}  // namespace Vaziza::VirtualWorld
