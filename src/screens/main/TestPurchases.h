#pragma once

namespace Vaziza {

// Puts in a store and films for devices that have neither: the store asks and charges nothing, a film is three seconds
// of waiting. VAZIZA_STORE=Twice, Late or NextRun says how the store hands over what was bought.
void UseTestPurchases();

// Other stores have pages of their own on which one cancels.
bool HasTestStore();
Task<> EndTestPlan();  // if the user is sure

}  // namespace Vaziza
