/*
 * Offers the buyer of an item to put it on at once or, for the clothes of pets, to go to the pet
 * closet. OfferToWear sorts out what needs no question, then starts one of two coroutines, each
 * with its own Ref to the item, as the popup may have to wait in a queue. The question about
 * wearing can be silenced for the day; the one about pets neither reads nor sets that choice.
 */
#include "screens/items/WearPurchase.h"

#include "avatar/ClothingDescriptor.h"
#include "avatar/OutfitUtils.h"
#include "commands/Items.h"
#include "core/Async.h"
#include "items/GameItem.h"
#include "items/OutfitManager.h"
#include "l10n/strings/screens/items.h"
#include "screens/items/Settings.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UISwitchToggle.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza {

using UI::UIGenericMenu;
using UI::UILabel;
using UI::UISwitchToggle;

namespace {

struct Question {
  Ref<Engine::VisualElement> Content = Engine::Make<Engine::VisualElement>();
  Ref<UISwitchToggle> DontAskAgain = Engine::Make<UISwitchToggle>();
};

Question MakeQuestion() {
  Question question;
  question.Content->Add(Engine::Make<UILabel>(Strings::do_you_want_to_wear_this_item_now));
  auto row = Engine::Make<Engine::VisualElement>();
  row->AddToClassList("dont-ask-to-wear-again-checkbox");
  row->Add(question.DontAskAgain);
  auto label = Engine::Make<UILabel>(Strings::dont_ask_me_again_today);
  // The text flips the switch as well, so a press needn't hit the toggle itself.
  UI::BindPress(*label, [toggle = question.DontAskAgain.get()] { toggle->SetValue(!toggle->Value()); },
                {.effect = UI::PressEffect::NONE});
  row->Add(label);
  question.Content->Add(row);
  return question;
}

Task<> OfferToWearNow(Ref<const GameItem> item) {
  const auto question = MakeQuestion();
  const bool wears = co_await UIGenericMenu::Confirm(
      {.Title = Strings::purchase_completed,
       .Item = item,
       .Content = question.Content,
       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::yes},
                   {.Type = UIGenericMenu::ButtonType::PrimaryTextNoOutline, .Text = Strings::not_now}}},
      {.CanBeQueued = true});
  // Comes before the return below, so the choice counts with "not now" too.
  if (question.DontAskAgain->Value()) Settings::DontAskToWearPurchasedItemAgainToday();
  // Looked up only after the answer: the user or the outfit may have changed during the wait.
  const auto& user = User::Local();
  if (!wears || !user || !user->Outfit) co_return;
  auto outfit = TryEquipItem(*user->Outfit, *item);  // over what is worn by now
  if (outfit) co_await Module::Get<OutfitManager>().SaveOutfitAsync(std::move(*outfit));
}

Task<> OfferPetCloset(Ref<const GameItem> item) {
  const bool goes = co_await UIGenericMenu::Confirm(
      {.Title = Strings::purchase_completed,
       .Item = item,
       .Content = Engine::Make<UILabel>(Strings::want_to_go_to_pet_closet_now),
       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::yes},
                   UIGenericMenu::Button::Cancel()}},
      {.CanBeQueued = true});
  if (goes) ScheduleCommand(OpenCloset{.PageId = "pets"});
}

}  // namespace

void OfferToWear(Ref<const GameItem> item) {
  if (item->Type != GameItemType::Clothing) return;
  const auto descriptor = item->Descriptor();
  // Decided before the checks below, so what is worn and today's silence don't matter for pets.
  if (descriptor && IsPetClothing(*descriptor)) {
    Async::Run([item] { return OfferPetCloset(item); });
    return;
  }
  const auto& user = User::Local();
  // Without a user or an outfit the item counts as worn, which ends this without a question.
  const bool isWorn =
      !user || !user->Outfit || std::ranges::count(user->Outfit->Clothing(), item->Id, &ClothingEntity::DescriptorId) > 0;
  if (isWorn || !Settings::ShouldAskToWearPurchasedItemToday()) return;
  Async::Run([item] { return OfferToWearNow(item); });
}

}  // namespace Vaziza
