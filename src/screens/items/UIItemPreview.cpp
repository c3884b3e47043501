#include "screens/items/UIItemPreview.h"

#include "avatar/CharacterAnimationType.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/OutfitUtils.h"
#include "commands/PopupCommands.h"
#include "content/IAssetManager.h"
#include "device/Screen.h"
#include "items/ClothingItem.h"
#include "items/GameItemExtensions.h"
#include "items/IDescriptors.h"
#include "items/IInventoryManager.h"
#include "items/NFTItem.h"
#include "items/ProfileBackground.h"
#include "items/SetDescriptor.h"
#include "screens/people/UILiveAvatar.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/SceneImages.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/scenes/CharacterRoom.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemPreview, UINavigationView)
VIEW_CLASS(UIPetItemPreview, UINavigationView)

// --- Who wears it

static Task<Outfit> Dress(Outfit outfit, Ref<const GameItem> item, Ref<const NFTItem> look, int style) {
  // What gets loaded is not returned to the caller. The wait is there so that the descriptors are
  // loaded before an outfit is put together from them.
  const auto load = [](const std::vector<ClothingEntity>& pieces) {
    std::vector<std::string> ids;
    for (auto& piece : pieces) ids.push_back(piece.DescriptorId);
    return LoadDescriptors<ClothingDescriptor>(std::move(ids));
  };
  // A look with an outfit goes before the item's own descriptor, so the item and the style are not
  // used then.
  if (look && look->Outfit) {
    co_await load(look->Outfit->Clothing());
    co_return EquipOutfitOneByOne(*look->Outfit, outfit);
  }
  const auto descriptor = item->Descriptor();
  // A set turns into an outfit first, which takes over the item's account binding and metadata,
  // and then goes on like a look.
  if (const auto set = std::dynamic_pointer_cast<const SetDescriptor>(descriptor)) {
    co_await load(set->Clothing);
    co_return EquipOutfitOneByOne(
        set->CreateOutfit({.IsAccountBound = item->IsAccountBound, .Metadata = item->Metadata}, &outfit), outfit);
  }
  // An item that is neither a set nor clothing, such as an emote, leaves the outfit as it was.
  if (!std::dynamic_pointer_cast<const ClothingDescriptor>(descriptor)) co_return outfit;
  co_await load(outfit.Clothing());
  // If the item can't be put on, the outfit comes back unchanged, so a caller gets somebody to
  // show in either case.
  co_return TryEquipItem(outfit, *item, static_cast<uint32_t>(style)).value_or(outfit);
}

// The outfit goes to a new User, so a preview doesn't change what the local user wears.
static Ref<User> SomebodyIn(const Outfit& outfit) {
  auto somebody = std::make_shared<User>("", "");
  somebody->Outfit = std::make_shared<const Outfit>(outfit);
  return somebody;
}

// The arguments are taken by value because a coroutine outlives the call: references could be gone
// when it goes on after a wait.
Task<Ref<User>> UserWearing(Ref<const GameItem> item, Ref<const NFTItem> look, int style) {
  co_return SomebodyIn(co_await Dress(OutfitWithBody(User::Local()->Outfit), std::move(item), std::move(look), style));
}
Task<Ref<User>> UserWearing(std::vector<Ref<const GameItem>> items) {
  auto outfit = OutfitWithBody(User::Local()->Outfit);
  // Each round starts from the result of the last, so the order of the items counts. With two
  // items, the second is put on over an outfit that already has the first. No items give the
  // user's present outfit.
  for (auto& item : items) outfit = co_await Dress(std::move(outfit), item, nullptr, 0);
  co_return SomebodyIn(outfit);
}

// --- On the whole screen

void OpenItemPreview(Ref<const GameItem> item, Ref<const NFTItem> look) {
  const auto descriptor = item->Descriptor();
  const bool isForPets = descriptor && IsPetClothing(*descriptor);
  // The cast gives both branches one type. Only the ordinary page gets the look.
  const Ref<UIView> page =
      isForPets ? Ref<UIView>(UIPetItemPreview::Instantiate(*item)) : UIItemPreview::Instantiate(item, std::move(look));
  ScheduleCommand(OpenModal{.View = page, .CreateNavController = true, .Animation = PopupAnimation::FadeIn});
}

Ref<UIItemPreview> UIItemPreview::Instantiate(Ref<const GameItem> item, Ref<const NFTItem> look) {
  auto page = UIView::Instantiate<UIItemPreview>();
  LogInstantiation(*page, {item->Id});
  page->_item = std::move(item);
  page->_look = std::move(look);
  // From here the order matters: the steps below read _item, and SetUpStyles may change _style,
  // which Load then uses.
  SetRarityClass(*page, page->_item->Rarity);
  page->SetUpStyles();
  page->SetUpMovements();
  page->Load();
  return page;
}

void UIItemPreview::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().Style = UINavigationBarStyle::Hidden;
}

void UIItemPreview::Bind() {
  const auto close = [this] { ClosePopupOrNavigateBack(*this); };
  BindPress(*_avatarContainer, close, {.effect = PressEffect::NONE});
  // The page view takes touches for swiping, so it needs the closing tap as well as the avatar's
  // container.
  BindPress(*_stylePageView, close, {.effect = PressEffect::NONE});
  BindPress(*_closeButton, close);
  // The arrows only turn the page, and the style follows from PageChanged below. The limits hold
  // at both ends: with 3 styles, next at style 2 asks for min(3, 2) = 2.
  BindPress(*_previousStyleButton, [this] { _stylePageView->SetPage(std::max(_style - 1, 0)); }, {.haptic = true});
  BindPress(*_nextStyleButton, [this] { _stylePageView->SetPage(std::min(_style + 1, _styleCount - 1)); },
            {.haptic = true});
  _stylePageView->RegisterCallback<PageChanged>([this](auto&) { SetStyle(_stylePageView->PageIndex()); }).Keep();
  BindPress(*_idleButton, [this] { Move(*_idleButton, "idle"); });
  BindPress(*_walkButton, [this] { Move(*_walkButton, "walk"); });
  BindPress(*_jogButton, [this] { Move(*_jogButton, "jog"); });
  BindPress(*_runButton, [this] { Move(*_runButton, "run"); });
}

void UIItemPreview::OnDispose() {
  UINavigationView::OnDispose();
  // The load works with this page's members, so it is cancelled along with the page.
  _loading.Cancel();
}

// --- Styles and movements

void UIItemPreview::SetUpStyles() {
  const auto clothing = std::dynamic_pointer_cast<const ClothingDescriptor>(_item->Descriptor());
  // What isn't clothing counts as one style, which hides the picker and the page view.
  _styleCount = clothing ? static_cast<int>(clothing->StyleCount) : 1;
  const bool hasStyles = _styleCount > 1;
  _stylePicker->SetDisplay(hasStyles);
  _stylePageView->SetDisplay(hasStyles);
  if (!hasStyles) return;
  const auto* inventory = Module::TryGet<IInventoryManager>();
  const auto owned = inventory ? inventory->Find<ClothingItem>(_item->Key()) : nullptr;
  // Somebody who owns the item starts with the style chosen for their own. The clamp keeps a
  // stored index within the pages: 5 with 3 styles becomes 2.
  if (owned) _style = std::clamp(static_cast<int>(owned->StyleIndex), 0, _styleCount - 1);
  _styleIndicator->EnableInClassList("item-preview__small-indicator", _styleCount > 10);
  _styleIndicator->SetUp(_styleCount);
  _styleIndicator->UpdateIndicators(_style);
  _stylePageView->IsSettingPageDeferred = true;
  _stylePageView->SetProvider(this);
  _stylePageView->PerformUpdates([this] { _stylePageView->AddPages(_styleCount); });
  // The pages have to be added before one is chosen. _style has this value already, so a
  // PageChanged from here would end at once in SetStyle.
  _stylePageView->SetPage(_style, false);
}

void UIItemPreview::SetStyle(int style) {
  // The exchange stores the new style and compares the old one in a single step. The test for
  // negatives stands first so that such an index is never stored.
  if (style < 0 || std::exchange(_style, style) == style) return;
  _styleIndicator->UpdateIndicators(style);
  Load();
}

void UIItemPreview::SetUpMovements() {
  const auto movements = GetAnimationOverrides(*_item);
  const auto has = [&](auto type) { return std::ranges::count(movements, type) > 0; };
  // Idle alone is no choice, so the row needs at least one other movement. The idle button is not
  // hidden by itself.
  _overridesPicker->SetDisplay(std::ranges::any_of(movements, [](auto type) { return type != CharacterAnimationType::Idle; }));
  _walkButton->SetDisplay(has(CharacterAnimationType::Walk));
  _jogButton->SetDisplay(has(CharacterAnimationType::Jog));
  _runButton->SetDisplay(has(CharacterAnimationType::Run));
  _idleButton->SetCheckedPseudoState(true);
}

void UIItemPreview::Move(VisualElement& button, const std::string& animation) {
  for (auto* each : {&*_idleButton, &*_walkButton, &*_jogButton, &*_runButton}) each->SetCheckedPseudoState(each == &button);
  _avatar->Play({.AnimationId = animation});
}

void UIItemPreview::Load() {
  _loading.Run([this](Newest::Turn turn) -> Task<> {
    const auto model = co_await UserWearing(_item, _look, _style);
    // After a wait another style may have been chosen. Going quickly from style 0 to 1 to 2, a
    // late result for 1 is dropped here and can't replace 2.
    if (!turn.IsNewest()) co_return;
    _avatar->Show(model);
    const auto set = std::dynamic_pointer_cast<const SetDescriptor>(_item->Descriptor());
    // An emote plays itself and a set plays the last of its emotes. For other items nothing is
    // played here.
    if (_item->Type == GameItemType::Emote) _avatar->Play({.AnimationId = _item->Id});
    else if (set && !set->EmoteIds.empty()) _avatar->Play({.AnimationId = set->EmoteIds.back()});
    const auto backgroundId = _item->Type == GameItemType::ProfileBackground ? _item->Id
                              : set && !set->Backgrounds.empty()             ? set->Backgrounds.back()->Id
                                                                             : "";
    if (backgroundId.empty()) co_return;
    // A background that is a plain color needs no descriptor or image, so the load ends with it.
    if (const auto color = ProfileBackground::FindColor(backgroundId)) {
      co_return void(_background->Style().SetBackgroundColor(*color));
    }
    const auto background = co_await LoadDescriptor<ProfileBackground>(backgroundId);
    // Loading the descriptor was another wait, so the turn is checked again before the image is
    // replaced.
    if (!turn.IsNewest()) co_return;
    _background->Load(background->GetImageUrl(Screen::DisplayResolutionTier()),
                      {.resizeMode = ImageResizeMode::ScaleToFill});
  });
}

// --- Pets

Ref<UIPetItemPreview> UIPetItemPreview::Instantiate(const GameItem& item) {
  auto page = UIView::Instantiate<UIPetItemPreview>();
  LogInstantiation(*page, {item.Id});
  SetRarityClass(*page, item.Rarity);
  // The id is copied because the item is only a reference, which may not last until the coroutine
  // goes on.
  page->_loading.Run([self = page.get(), id = item.Id](Newest::Turn turn) -> Task<> {
    const auto piece = co_await LoadDescriptor<ClothingDescriptor>(id);
    // Each wait needs the one before: the piece names the character, and its skeleton names the
    // default outfit.
    const auto skeleton = co_await Module::Get<IAssetManager>().LoadAssetAsync<CharacterSkeleton>(piece->CharacterId);
    co_await LoadDescriptors<ClothingDescriptor>(skeleton->DefaultOutfit());
    if (!turn.IsNewest()) co_return;
    auto pieces = Outfit::FromIds(skeleton->DefaultOutfit()).Clothing();
    pieces.push_back({.DescriptorId = id, .ColorId = ColorId::NotChosen});  // as on its picture
    const CharacterOutfit outfit{Outfit(std::move(pieces)), piece->CharacterId};
    // The outfit is captured by value for use once the scene is there. The cast is unchecked, so
    // the scene at this path must be a CharacterRoom.
    LoadScene(*self->_scene, "scenes/PetItemPreview", true, [outfit](VirtualScene& scene) {
      static_cast<VirtualWorld::CharacterRoom&>(scene).AddCharacter(outfit);
    });
  });
  return page;
}

void UIPetItemPreview::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().Style = UINavigationBarStyle::Hidden;
}

void UIPetItemPreview::Bind() {
  const auto close = [this] { ClosePopupOrNavigateBack(*this); };
  BindPress(*this, close, {.effect = PressEffect::NONE});
  BindPress(*_closeButton, close);
}

}  // namespace Vaziza::UI
