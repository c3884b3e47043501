/*
 * Runs the shop's feature buttons: which of them show, where they stand, which carry an alert and
 * where a press leads. Bind sets them up before the server's features are known, so the optional
 * ones start hidden; Load fetches the features and calls SetUp again. While displayed, the header
 * follows the unseen indicators, and HandleItemPress serves both presses and the signal that opens
 * a feature from elsewhere.
 */
#include "screens/shop/UIShopFeaturesHeader.h"

#include "commands/Shop.h"
#include "analytics/ShopTracking.h"
#include "core/Async.h"
#include "net/InBackground.h"
#include "screens/cash/UICashShop.h"
#include "screens/main/CommandTable.h"
#include "screens/shop/ShopFeature.h"
#include "screens/shop/UISavedItems.h"
#include "screens/shop/UITabbedShop.h"
#include "shop/CashShopPage.h"
#include "shop/IShopCatalogue.h"
#include "shop/ShopPage.h"
#include "shop/ShopSignals.h"
#include "social/INewUserJourneyManager.h"
#include "social/UnseenIndicators.h"
#include "ui/VisualElementExtensions.h"
#include "ui/pages/UINavigationController.h"
#include "ui/texts/InternalLinkProcessor.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFeatureButton, UIView, {"key", &UIFeatureButton::SetKey}, {"icon", &UIFeatureButton::SetIcon})
VIEW_CLASS(UIShopFeaturesHeader, UIView)

void UIFeatureButton::Bind() {
  // Key and icon are only stored by their setters, which have to run before this; a later change
  // wouldn't reach the label or the picture.
  _title->SetKey(_key);
  _icon->AddToClassList(_imageClass);
  ShowAlertIndicator(false);
}

void UIShopFeaturesHeader::Bind() {
  const std::pair<UIFeatureButton*, ShopFeature> buttons[] = {
      {&*_sales, ShopFeature::Sales},         {&*_marketplace, ShopFeature::Marketplace},
      {&*_collections, ShopFeature::Collections}, {&*_grabs, ShopFeature::Grabs},
      {&*_furniture, ShopFeature::Furniture}, {&*_concepts, ShopFeature::Concepts},
      {&*_ideas, ShopFeature::Ideas},         {&*_saved, ShopFeature::Saved}};
  for (auto& [button, feature] : buttons) {
    // The feature is copied into the handler, because the array it comes from ends with Bind.
    BindPress(*button, [this, feature = feature] { HandleItemPress(feature); });
  }
  SetUp();
}

void UIShopFeaturesHeader::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Indicators::Follow([this](auto& unseen) { UpdateIndicators(unseen); }));
  ListenWhileDisplayed<Signals::NewUserJourneyStateChanged>([this](auto&) {
    // The alert on sales also depends on the journey, so the unseen data is gone through again
    // even if it hasn't changed.
    if (const auto* indicators = Module::TryGet<Indicators::IUnseenIndicatorsManager>()) UpdateIndicators(indicators->Unseen());
  });
  ListenWhileDisplayed<Signals::OpenToShopToFeature>([this](auto& signal) { HandleItemPress(signal.Feature); });
  if (!_features) Load();
}

void UIShopFeaturesHeader::Load() {
  RunAsync([this](Ref<AsyncContext>) {
    return KeepAsking("UIShopFeaturesHeader.Load", [this]() -> Task<> {
      auto features = co_await Module::Get<IShopCatalogue>().GetShopFeaturesAsync();
      // The view may have been disposed during the wait, and SetUp touches its children.
      if (IsDisposed()) co_return;
      _features = std::move(features);
      SetUp();
    });
  }, {.modal = false, .disable = false});
}

// What may not be there shows once it is known to be.
void UIShopFeaturesHeader::SetUp() {
  // The server's word isn't enough: the command must also be one that can be carried out.
  _marketplace->SetDisplay(_features && _features->Marketplace && CanCarryOut(OpenMarketplace()));
  _concepts->SetDisplay(_features && !_features->ConceptsUrl.empty());
  _ideas->SetDisplay(_features && !_features->IdeasUrl.empty());
  // Of six, three stand on each.
  auto& shelf = _concepts->IsDisplayed() || _ideas->IsDisplayed() ? *_first : *_second;
  const auto grabs = _grabs->Share();
  // SetUp runs again after Load, and then the button may already be in place.
  if (grabs->Parent() == &shelf) return;
  grabs->RemoveFromHierarchy();
  if (&shelf == &*_first) shelf.Add(grabs);
  else shelf.Insert(shelf.IndexOf(&*_furniture), grabs);
}

void UIShopFeaturesHeader::UpdateIndicators(const Indicators::UnseenIndicators& unseen) {
  const auto* journey = Module::TryGet<INewUserJourneyManager>();
  // Without a journey manager the user doesn't count as a newcomer. For newcomers only the sales
  // alert is held back.
  const bool isNewHere = journey && journey->ShowDirectoryStarterRooms();
  const auto isNew = [&](Shop::ShopPageIdentifier page) { return unseen.HasNewItemsOnPage(Shop::ToRawId(page)); };
  _marketplace->ShowAlertIndicator(unseen.UnseenMyMarketplaceListings > 0);
  _sales->ShowAlertIndicator(!isNewHere && (unseen.NewDailyGifts || unseen.NewLuckyWheel));
  _collections->ShowAlertIndicator(isNew(Shop::ShopPageIdentifier::Clothes));
  _grabs->ShowAlertIndicator(isNew(Shop::ShopPageIdentifier::Grabs));
}

void UIShopFeaturesHeader::HandleItemPress(ShopFeature type) {
  const auto push = [this](Ref<UIView> page) {
    if (auto* stack = UINavigationController::Get(this)) stack->Push(std::move(page));
  };
  switch (type) {
    case ShopFeature::Sales:
      return push(UICashShop::Instantiate({.Page = CashShopPage::Sales, .Source = ShopTracking::IapSaleSource::SalesTab}));
    case ShopFeature::Marketplace: return ScheduleCommand(OpenMarketplace());
    case ShopFeature::Collections: return push(UITabbedShop::Instantiate(Shop::ShopPageIdentifier::Clothes));
    case ShopFeature::Grabs: return push(UITabbedShop::Instantiate(Shop::ShopPageIdentifier::Grabs));
    case ShopFeature::Furniture: return push(UITabbedShop::Instantiate(Shop::ShopPageIdentifier::Furniture));
    case ShopFeature::Saved: return push(UISavedItems::Instantiate(UISavedItems::SavedMode::Shop));
    // The signal can ask for this before the features have come, when the button itself is hidden;
    // the URL is then empty.
    case ShopFeature::Concepts: return ProcessDeepLink(_features ? _features->ConceptsUrl : "");
    case ShopFeature::Ideas: return ProcessDeepLink(_features ? _features->IdeasUrl : "");
  }
}

}  // namespace Vaziza::UI
