#pragma once
#include "ui/rewards/RewardItem.h"

// What of a machine's rewards the user has, and could give back for others.
namespace Vaziza::UI {

// As many of each as can be spared, most first. Nothing before it is known what can be exchanged at all.
GameItems GetOwnedSwappableRewards(const Shop::Gacha& gacha);
Task<Rewards> LoadOwnedSwappableRewards(Ref<const Shop::Gacha> gacha);  // each copy alone, in that order, up to a thousand
int GetDuplicatesCount(const Shop::Gacha& gacha);                       // of which there is more than one
bool HasWonAnySwappableRewards(const Shop::Gacha& gacha);

// The user picks what to give back. Who has nothing to give sees what there would be for it.
void OpenSwapping(const Ref<const Shop::Gacha>& gacha);

}  // namespace Vaziza::UI
