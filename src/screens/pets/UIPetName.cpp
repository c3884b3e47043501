/*
 * Gives a pet its name, for free or with a nametag. Rename finds out which of the two applies and
 * Open shows the page; from there the way leads through Confirm, which asks once more, to Save,
 * which sends the name. The end can be reached by the answer to that request or by an inventory
 * that already shows the new name, and both meet in OnRenamed. _wanted links them: it holds the
 * name that was sent and is emptied by whichever comes first.
 */
#include "screens/pets/UIPetName.h"

#include "avatar/CharacterInventoryItem.h"
#include "avatar/Pet.h"
#include "base/Text.h"
#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "device/Screen.h"
#include "items/InventoryManager.h"
#include "items/RewardSignals.h"
#include "items/WhenInventoryIsLoaded.h"
#include "l10n/strings/screens/pets.h"
#include "social/ProfileManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/ItemImages.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPetName, UINavigationView)

constexpr size_t LongestName = 30;

void UIPetName::Open(Ref<const GameItem> pet, Nametag nametag, bool isInitialNaming) {
  auto view = UIView::Instantiate<UIPetName>();
  // With a nametag the picture shows the tag and not the pet. This and the labels read both
  // arguments, so they come before the moves below.
  LoadItemImage(*view->_petImage, nametag ? *nametag->ToGameItem(1) : *pet, {.quality = ImageQuality::Ultra, .useLargeImageIfAvailable = true});
  view->_subtitleLabel->SetText(nametag ? Strings::pick_a_name_to_go_on_the_nametag : Strings::give_your_buddy_a_name);
  view->_cancel->SetDisplay(!isInitialNaming);
  view->_later->SetDisplay(isInitialNaming);
  view->_pet = std::move(pet);
  view->_nametag = std::move(nametag);
  // Sets the counter and the button before anything is typed: an empty field shows 30 and can't be
  // continued.
  view->Update();
  if (Screen::IsLandscape()) ScheduleCommand(OpenModal{.View = view, .CloseOnBackgroundClick = false});
  else ScheduleCommand(OpenFullscreen{.View = view, .NavControllerStyle = PopupNavControllerStyle::None});
}

// Sorts out how a pet may be renamed. Free without a tag in the command: the page opens at once.
// Not free: a tag is looked for, and without one nothing opens. Free and with a tag: a popup
// points to the free rename first, and accepting it leaves the tag unused.
void UIPetName::Rename(const Ref<const GameItem>& pet, Nametag nametag) {
  if (!pet->PetInfo) return;
  if (pet->PetInfo->CanRename && !nametag) return Open(pet, nullptr, false);  // nobody has spoken of a nametag
  const auto* inventory = InventoryManager::Instance();
  const auto findIn = [&](const InventoryManager::Accessories& items) {
    const auto found = std::ranges::find_if(items, [](auto& item) { return item->IsUnusedNametag(); });
    // The first find stays, and a nametag from the command beats both searches. As the pet's own
    // items are searched before the eligible ones, a tag already bound to it is used before
    // another would have to be bound.
    if (!nametag && found != items.end()) nametag = *found;
  };
  findIn(pet->PetInfo->InventoryItems);
  if (const auto owned = inventory ? inventory->Find<PetItem>(pet->Key()) : nullptr) {
    findIn(inventory->GetCharacterEligibleItems(*owned));
  }
  const bool isFree = pet->PetInfo->CanRename;
  // Both at once is the case for the popup. With one of the two the page opens, and the tag passed
  // on may be null; with neither there is no way to rename.
  if (!isFree || !nametag) {
    if (isFree || nametag) Open(pet, nametag, false);
    return;
  }
  UIGenericMenu::Open({.Title = Strings::still_have_free_rename,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = Engine::Make<UILabel>(Strings::still_have_free_rename_description),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary25,
                                    .Text = Strings::use_free_rename,
                                    .Callback = [pet] { Open(pet, nullptr, false); }},
                                   UIGenericMenu::Button::Cancel()}});
}

// The length is counted in UTF-16 units, so a character outside the basic plane, as many emoji
// are, takes 2 of the 30. A length of 30 is still valid, 31 is not.
bool UIPetName::IsValid(std::string_view name) { return !name.empty() && Utf16Length(name) <= LongestName; }

void UIPetName::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _input->RegisterCallback<Engine::StringChangeEvent>([this] { Update(); }).Keep();
  _input->RegisterCallback<ReturnEvent>([this](auto&) {
    // Return does not go through the button, so its being disabled is no help here and the name
    // has to be tested again.
    if (IsValid(_input->Value())) Confirm();
  }).Keep();
  BindPress(*_continue, [this] { Confirm(); });
  BindPress(*_cancel, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_later, [this] { Skip(); });
}

void UIPetName::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  RegisterBackCallback([] { return true; });  // nobody loses a pet's name by mistake
  // Whoever comes back to a name they have begun does not get the focus moved.
  if (_input->Value().empty()) WhileDisplayed(Schedule([this] { _input->Focus(); }, {.delay = 0.3}));
  WhileDisplayed(WhenInventoryIsLoaded([this] {  // the answer may have got lost
    const auto* inventory = InventoryManager::Instance();
    const auto pet = inventory ? inventory->Find<PetItem>(_pet->Key()) : nullptr;
    // If "Momo" was sent and the inventory now shows "Momo", the rename has worked even without an
    // answer. Before anything was sent _wanted is empty, and OnRenamed ignores a match.
    if (pet && pet->Info && pet->Info->DisplayName() == _wanted) OnRenamed(pet->ToGameItem(1));
  }));
}

void UIPetName::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  UnregisterBackCallback();
}

void UIPetName::Update() {
  const auto name = _input->Value();
  // Both sides become int before the subtraction, so a name that is too long gives a negative
  // count: 33 units show as -3, where unsigned numbers would wrap round to a huge one.
  _counter->SetPrelocalizedText(std::to_string(int(LongestName) - int(Utf16Length(name))));
  _continue->SetEnabled(IsValid(name));
}

void UIPetName::Confirm() {
  const auto name = _input->Value();
  // Needs a pet with PetInfo; Rename and the hatching view test for it before they open this page.
  const auto& own = _pet->PetInfo->InventoryItems;
  const bool hasNametag = std::ranges::any_of(own, [](auto& item) { return item->IsUnusedNametag(); });
  // Three cases: no tag is used, the pet already has an unused one bound to it, or the tag will be
  // bound by this rename. In the last case the button says so too.
  const auto& description = !_nametag    ? Strings::name_confirmation_description_no_nametag
                            : hasNametag ? Strings::name_confirmation_description_already_bound
                                         : Strings::name_confirmation_description;
  UIGenericMenu::Open({.Title = name,
                       .Item = _nametag ? _nametag->ToGameItem(1) : _pet,
                       .Content = Engine::Make<UILabel>(description),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                    .Text = _nametag && !hasNametag ? Strings::confirm_and_bind_to_pet : Strings::confirm,
                                    .Callback = WhileThere(*this, [this, name] { Save(name); }),
                                    .RequiresTouchAndHold = true},
                                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::back}}});
}

void UIPetName::Save(std::string name) {
  RunAsync([this, name = std::move(name)](Ref<AsyncContext>) -> Task<> {
    // Set before the request goes out and left in place if it throws, so that the inventory can
    // still prove later that the name arrived.
    _wanted = name;
    const Ref<const GameItem> renamed = co_await Module::Get<ProfileManager>().RenameCharacterAsync(_pet, name, _nametag);
    // Without an item in the answer the old one stands in for it, and the rename still counts as
    // done.
    OnRenamed(renamed ? renamed : _pet);
  });
}

// May be called twice for one rename. The first call takes the name out of _wanted, so the second
// returns at once and there is one signal and one toast. A name that was sent can't be empty, as
// both ways to Confirm need a valid one.
void UIPetName::OnRenamed(Ref<const GameItem> renamed) {
  if (_wanted.empty()) return;  // that is known already
  Signal::Announce(Signals::PetRenamed{_pet->PetInfo->StackId, std::exchange(_wanted, ""), std::move(renamed)});
  ScheduleCommand(ShowConfirmationToast{.Message = Strings::saved});
  // The signal and the toast don't need the view, but closing does, and it may be gone once the
  // answer comes.
  if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
}

void UIPetName::Skip() {
  // Runs after the popup is confirmed, not on the press itself. The signal is the one the hatching
  // view sends for a pet that can't be renamed, so listeners see both endings alike.
  const auto skip = [this] {
    Signal::Dispatch(Signals::PetRenameSkipped{_pet});
    ClosePopupOrNavigateBack(*this);
  };
  UIGenericMenu::Open({.Title = Strings::uncertain_no_worries,
                       .Icon = UIGenericMenu::IconType::Alert,
                       .Content = Engine::Make<UILabel>(Strings::you_can_rename_your_pet_later),
                       .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary25,
                                    .Text = Strings::name_later,
                                    .Callback = WhileThere(*this, skip)},
                                   {.Type = UIGenericMenu::ButtonType::GrayTransparent, .Text = Strings::cancel}}});
}

}  // namespace Vaziza::UI
