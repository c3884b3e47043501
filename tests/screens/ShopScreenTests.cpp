/*
 * Tests the shop, its sales, tips, free boxes and the marketplace, in two ways. The first tests
 * set up single views with fake modules that give fixed answers and catch commands, and check
 * texts, signs and amounts. Those on ClientTest go through the whole client against a test server:
 * they start at home, tap their way by element names or texts and wait with Until for a state that
 * a later answer brings. There, a value to compare with has to be read after the first wait, as
 * the helpers give 0 or false while a page isn't there yet.
 */
#include "commands/Items.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "items/GameItem.h"
#include "items/IInventoryManager.h"
#include "items/ItemDetails.h"
#include "items/RarityColors.h"
#include "l10n/strings/screens.h"
#include "screens/ClientTest.h"
#include "screens/cash/UICashShopSaleCell.h"
#include "screens/cash/UICashShopSalePurchaseButton.h"
#include "screens/cash/UICashShopVault.h"
#include "screens/items/UIItemInfo.h"
#include "screens/market/UIMarketplaceItemStats.h"
#include "screens/market/UIMarketplacePagedItem.h"
#include "screens/shop/ShopCellRenderer.h"
#include "screens/shop/UIShopFeaturedCell.h"
#include "screens/shop/UIShopFreeOffer.h"
#include "screens/shop/UIShopItems.h"
#include "screens/shop/UIShopOffersCollection.h"
#include "screens/tips/UITipSelection.h"
#include "shop/CashShop.h"
#include "shop/Gacha.h"
#include "shop/IShopCatalogue.h"
#include "shop/ItemCollection.h"
#include "shop/PaymentMethod.h"
#include "shop/ShopPage.h"
#include "shop/ShopPageLink.h"
#include "shop/TipSelectionMode.h"
#include "shop/Tips.h"
#include "support/LoadedModules.h"
#include "ui/TouchTest.h"
#include "ui/fields/UISlider.h"
#include "ui/items/UIItemCard.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/pages/UIPageView.h"
#include "ui/rewards/UICurrency.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"
#include "world2d/Room2D.h"

namespace Vaziza {

using Shop::PaymentMethod;
using Shop::ShopPageLink;

// w: on the web, p: a product of the store, g: for gold
TEST(PaymentButtons, LeadToTheWebFirstAndToTheOthersBelow) {
  struct Case {
    std::string methods, top, bottom;
    bool isForWeb = false;
  };
  // The letters stand in the order in which the methods come. The web goes to the top wherever it
  // stands, then a product of the store, then gold. With all three the lower offer lists the whole
  // set again, the web included, in the order given.
  for (auto& [methods, top, bottom, isForWeb] : std::vector<Case>{{"", "", ""},
                                                                 {"p", "p", ""},
                                                                 {"g", "g", ""},
                                                                 {"gp", "p", "g"},
                                                                 {"w", "w", "", true},
                                                                 {"pw", "w", "p", true},
                                                                 {"gpw", "w", "gpw", true}}) {
    // Keyed by pointer, so the split has to hand on the very same methods; a copy would not be
    // found and the lookup would throw.
    std::map<Ref<const PaymentMethod>, char> names;
    UI::PaymentMethods all;
    for (const char name : methods) {
      // Gold and products of the store have the same kind here, and only the product id sets them
      // apart.
      PaymentMethod method{.MethodType = name == 'w' ? PaymentMethod::Kind::PaymentMethodWeb : PaymentMethod::Kind::PaymentMethodIAP};
      if (name == 'p') method.ProductId = "pack";
      all.push_back(std::make_shared<const PaymentMethod>(method));
      names[all.back()] = name;
    }
    const auto name = [&](const UI::UICashShopSaleFooter::Offer& offer) {
      std::string text;
      for (auto& method : offer.Methods) text += names.at(method);
      return text;
    };
    const auto [first, second] = UI::UICashShopSaleFooter::Split(all);
    EXPECT_EQ(name(first), top) << methods;
    EXPECT_EQ(name(second), bottom) << methods;
    // Tells whether the web is among the methods at all, so it is set even where the lower offer
    // is empty, as with "w" alone.
    EXPECT_EQ(second.IsUsingWebPurchase, isForWeb) << methods;
  }
}

namespace UI {

class ShopWindows : public TouchTest {};

TEST_F(ShopWindows, SayHowLongOrHowManyThereAre) {
  using enum fbs::shop::ShopPageLinkCategory;
  const auto badge = Add<VisualElement>();
  const auto icon = Engine::Make<UIImage>();
  const auto label = Engine::Make<UILabel>();
  badge->Add(icon);
  badge->Add(label);
  const auto now = Clock::Current().UtcNow();
  // 50 hours and a half, the same as the 181800 seconds below. The half hour keeps the time off
  // the edge of an hour, so that the moments the test takes don't change the text.
  const auto earlier = now - std::chrono::hours(1), later = now + std::chrono::minutes(50 * 60 + 30);
  const auto limited = fbs::shop::LimitedSaleType::LimitedStockItem;
  struct Case {
    ShopPageLink link;
    std::string says;  // nothing: there is no sign
    std::string_view icon = "";
  };
  const auto left = std::string(Strings::amount_of_time_remaining.Format(LocalizedValue::TimeLeft(50 * 3600 + 1800)));
  // Without an end there is no sign; with one it tells the time left; past the end it says so
  // without an icon. For limited stock the number counts instead, and none left means retired,
  // this time with the clock.
  for (auto& [link, says, sign] : std::vector<Case>{
           {{.Category = Gacha, .StartsAt = earlier}, ""},
           {{.Category = Gacha, .StartsAt = earlier, .ExpiresAt = later}, left, "icon-clock"},
           {{.Category = Gacha, .StartsAt = earlier, .ExpiresAt = earlier}, Strings::retired},
           {{.Category = ItemCollection, .StartsAt = earlier, .SaleType = limited, .Stock = 3},
            Strings::num_items_left.FormatPlural(3), "icon-exclamation"},
           {{.Category = ItemCollection, .StartsAt = earlier, .SaleType = limited}, Strings::retired, "icon-clock"}}) {
    // One badge serves all cases in turn, as cells are used again in a list, so each call also has
    // to undo what the one before has shown.
    ShopCellRenderer::SetupScarcityBadge(link, *icon, *label, *badge);
    EXPECT_EQ(badge->IsDisplayed(), !says.empty()) << says;
    if (!says.empty()) EXPECT_EQ(label->PrelocalizedText(), says);
    EXPECT_EQ(icon->IsDisplayed(), !sign.empty()) << says;
    if (!sign.empty()) EXPECT_TRUE(icon->ClassListContains(sign)) << says;
  }
}

// One word of a name doesn't fit below four things side by side.
TEST_F(ShopWindows, NamesOfWhatIsInASaleAreWhole) {
  auto thing = std::make_shared<GameItem>();
  // A single word of 21 letters that offers no space to break at.
  thing->Text = "Herzensbrechergitarre";
  const auto pack = std::make_shared<Shop::IapItem>(Shop::IapItem{.AdditionalRewards = {thing, thing, thing, thing},
                                                                  .StoreMethod = std::make_shared<PaymentMethod>()});
  const auto sale = UICashShopSingleSale::Instantiate({.GoldPack = Shop::GoldPackItem{.Item = pack}}, std::nullopt, nullptr);
  sale->Style().SetWidth(343);
  root.Add(sale);
  frames.Run(5);
  // Reads the text as it was laid out, which is why frames have to run first. The name must be
  // there in full and without a sign that something was cut.
  const auto& name = sale->Q<UILabel>("_nameLabel")->ShownText();
  EXPECT_EQ(name.Text(), thing->Text);
  EXPECT_FALSE(name.isElided);
}

// An inventory without items that is the command scheduler as well. Of the commands it gets, it
// keeps the view of the last window to be opened and drops the rest.
struct EmptyPurse final : ModuleOf<EmptyPurse, IInventoryManager, IAppCommandScheduler> {
  Ref<const ItemList> Items() const override { return std::make_shared<ItemList>(); }
  Ref<Item> Find(const ItemKey&) const override { return nullptr; }
  void Schedule(AppCommand command) override {
    if (const auto* popup = command.As<OpenPopup>()) opened = popup->View;
  }
  bool IsInitialized() const override { return true; }
  Ref<UIView> Execute(const AppCommand&) override { return nullptr; }
  Ref<UIView> opened{};
};
MODULE_CLASS(EmptyPurse)

// Whoever tips in gold may write something from 100 on, as with bars of that worth.
TEST_F(ShopWindows, TipsInGoldAreWorthTheirAmount) {
  std::vector<std::unique_ptr<Module>> all;
  all.push_back(std::make_unique<EmptyPurse>());
  // This loader belongs to the one test, so the test also has to unload it at the end, after the
  // views are cleared.
  ModuleLoader purse({}, std::move(all));
  Finish(Async::Run([&](Ref<AsyncContext> context) { return purse.LoadModulesAsync(context); }));
  UITipSelection::Options options;
  for (const int amount : {10, 100, 5000}) {
    auto gold = std::make_shared<GameItem>();
    gold->Type = GameItemType::Gold;
    gold->Amount = amount;
    options.push_back(std::move(gold));
  }
  auto sheet = UITipSelection::Instantiate(options, {.Mode = TipSelectionMode::TipJar, .TipJar = std::make_shared<TipJar>()});
  root.Add(sheet);
  frames.Run(2);
  // The slider counts the options from 0, so 1 is the middle one, worth 100: the smallest with
  // which a message may be written.
  EXPECT_EQ(sheet->Q<UISlider>()->Value(), 1);
  EXPECT_TRUE(sheet->Q<UILabel>("_messageLabel")->IsDisplayed());
  EXPECT_EQ(sheet->Q<UICurrency>("_tipCost")->Amount(), 100);
  // Scheduling shows nothing here, so the caught window is put below the root by hand. It gives
  // back the text field of the window that was opened last.
  const auto openMessage = [&] {
    Tap(*sheet->Q("_messageContainer"));
    root.Add(EmptyPurse::Instance()->opened);
    return EmptyPurse::Instance()->opened->Q<UITextField>();
  };
  // The text is set but nothing is confirmed. The second window has to begin with it all the same.
  openMessage()->SetValue("For the lamps");  // and left again
  EXPECT_EQ(openMessage()->Value(), "For the lamps");
  // Clears the views before the modules go, the other way round from the setup.
  root.Clear();
  Finish(Async::Run([&] { return purse.UnloadModulesAsync(); }));
}

// Boxes, one of which costs nothing.
struct Boxes final : ModuleOf<Boxes, IShopCatalogue, IAppCommandScheduler> {
  // Only the details of an offer bring anything here, namely the boxes; the other questions get an
  // empty answer.
  Task<Ref<const Shop::ShopFeatures>> GetShopFeaturesAsync() override { co_return nullptr; }
  Task<Ref<const Shop::TokenShop>> GetTokenShopAsync() override { co_return nullptr; }
  Task<Ref<Shop::ShopPage>> GetShopPageAsync(Page) override { co_return nullptr; }
  Task<std::vector<Ref<Shop::ShopItemEntry>>> GetShopItemTabAsync(Page, std::string) override { co_return {}; }
  Task<Shop::ShopPageOfferDetails> FetchShopOfferDetails(Page, std::string) override { co_return {boxes}; }
  Task<Ref<Shop::ItemCollection>> GetItemCollectionAsync(std::string) override { co_return nullptr; }
  Task<> SetDropNotificationAsync(Ref<ShopPageLink>, bool) override { co_return; }
  Task<Links> GetCurrenciesShopLinks(std::vector<CurrencyCost>) override { co_return {}; }
  Task<Shop::GiftPage> GetGiftPage(int) override { co_return {}; }
  Task<ItemDetails> GetItemDetailsAsync(Ref<const GameItem>) override { co_return {}; }
  Task<Items> SearchItemsAsync(std::string, int) override { co_return {}; }

  void Schedule(AppCommand command) override {
    const auto* open = command.As<OpenFreeBlindBox>();
    if (!open) return;
    // Adds up the titles, so the text tells which boxes were opened and in which order. The end is
    // reported at once, as no animation runs that would do so later.
    opened += open->Gacha->Title;
    open->OnEnd(false);
  }
  bool IsInitialized() const override { return true; }
  Ref<UIView> Execute(const AppCommand&) override { return nullptr; }

  std::vector<Ref<Shop::Gacha>> boxes;
  std::string opened;
};
MODULE_CLASS(Boxes)

// The boxes come one after the other by themselves. Whoever reaches out for one gets that one.
TEST_F(ShopWindows, FreeBoxesAreOpenedAsTheyAreSeen) {
  const LoadedModules<Boxes> shop(frames);
  // The names are references to the fields of the module, so filling the boxes here fills what the
  // page will be given. This has to happen before the page is made.
  auto [boxes, opened] = std::tie(Boxes::Instance()->boxes, Boxes::Instance()->opened);
  for (auto* name : {"A", "B", "C"}) {
    boxes.push_back(std::make_shared<Shop::Gacha>());
    boxes.back()->Id = boxes.back()->Title = name;
  }
  const auto page = UIShopFreeOffer::Instantiate(std::make_shared<Shop::ShopPageOffer>(), nullptr);
  root.Add(page);
  frames.Run(30);
  const auto* pages = page->Q<UIPageView>().get();
  // Looks up the current page at each call, so the tap meets the box that is on show by then.
  const auto open = [&] { Tap(*pages->Page()->Q("_openBlindboxButton")); };
  EXPECT_TRUE(frames.RunUntil([&] { return pages->PageIndex() == 1; }));  // it has just come
  frames.Run(20);
  // Twenty frames after the second box came by itself, a tap opens nothing and a swipe turns
  // nothing, so that nobody gets a box they didn't reach for.
  open();
  Drag({300, 200}, {100, 200}, 5);
  EXPECT_EQ(opened, "");
  EXPECT_EQ(pages->PageIndex(), 1);
  // 1200 frames are long enough for the pages to have turned by themselves, had the touch not
  // stopped them. The box opened next is still B.
  frames.Run(60 * 20);  // whoever has touched them turns them alone
  open();
  EXPECT_EQ(opened, "B");
  Drag({300, 200}, {100, 200}, 5);
  frames.Run(30);
  open();
  EXPECT_EQ(opened, "BC");
}

// A collection says what runs out first. What others buy of it changes the number, never the time.
TEST_F(ShopWindows, OfACollectionSayWhatRunsOutFirst) {
  using enum fbs::shop::LimitedSaleType;
  const auto now = Clock::Current().UtcNow();
  const auto in = [&](int hours) { return now + std::chrono::hours(hours) + std::chrono::minutes(30); };
  const auto time = [](int hours) { return LocalizedValue::TimeLeft(hours * 3600 + 1800); };
  struct Case {
    Shop::ItemCollection collection;
    uint32_t stock;
    std::string says;  // nothing: there is no sign
  };
  // With a limited stock the time wins when 20 hours are left, and the number when it is 50. A
  // start that is still to come goes before the number, sold out goes before the time, and an end
  // that has passed is named as such. Without an end or a limit there is no sign, whatever the
  // stock.
  for (auto& [collection, stock, says] : std::vector<Case>{
           {{}, 5, ""},
           {{.ExpirationTime = in(50)}, 5, Strings::amount_of_time_remaining.Format(time(50))},
           {{.StartTime = in(2), .SaleType = LimitedStockItem}, 5, Strings::starts_in.Format(time(2))},
           {{.ExpirationTime = in(50), .SaleType = LimitedStockItem}, 5, Strings::limited_items_left.Format(5)},
           {{.ExpirationTime = in(20), .SaleType = LimitedStockItem}, 5, Strings::ends_in.Format(time(20))},
           {{.ExpirationTime = in(20), .SaleType = LimitedStockItem}, 0, Strings::limited_sold_out},
           {{.ExpirationTime = in(-2), .SaleType = LimitedTimeItem}, 5, Strings::ended}}) {
    const auto header = UIView::Instantiate<UIShopOffersHeader>();
    header->Show(std::make_shared<const Shop::ItemCollection>(collection), 7);
    // The header is first shown with 7 and then told the stock of the case, so a text with 7 in it
    // would mean that the update was lost.
    header->UpdateStock(stock);
    EXPECT_EQ(header->Q("_left")->IsDisplayed(), !says.empty()) << says;
    if (!says.empty()) EXPECT_EQ(header->Q<UILabel>("_leftLabel")->PrelocalizedText(), says);
  }
}

}  // namespace UI

// What the shop has is there at the second visit as soon as its tab is; and whoever buys sees the same in each wallet.
TEST_F(ClientTest, TheShopIsThereAtOnceAndItsWalletsAgree) {
  StartAtHome();
  const auto findWindow = [] { return Find<UI::UIShopFeaturedCell>(); };
  Tap("_shopTab");
  Until("what is out", [&] { return findWindow() != nullptr; });
  Tap("_inboxTab");
  Until("another page", [&] { return !findWindow(); });
  Tap("_shopTab");
  // Checked right after the tap without waiting, unlike the first visit: the page has to come from
  // what was kept.
  EXPECT_TRUE(findWindow());

  // Equal amounts fall together in the set, so a single entry means that all wallets found agree,
  // and one that lags behind shows as a second.
  const auto wallets = [] {
    std::set<std::string> amounts;
    Search(Screen::Root(), [&](auto& element) {
      auto* label = dynamic_cast<UI::UILabel*>(&element);
      if (label && label->GetFirstAncestor<UI::UIWallet>()) amounts.insert(label->PrelocalizedText());
      return false;
    });
    return amounts;
  };
  EXPECT_EQ(wallets(), std::set<std::string>{"12,480"});
  Tap("_sales");
  Tap("_vault");
  // The button is looked for within the first offer found, and nothing is returned until there is
  // one, since the name alone could meet another button.
  Tap("_purchaseButton", [] {
    const auto bars = Find<UI::UICashShopOfferCell>();
    return bars ? bars->Q("_purchaseButton") : nullptr;
  });
  TapYes();
  // The price is the difference, 10,500.
  Until("the new amount, and no other", [&] { return wallets() == std::set<std::string>{"1,980"}; });
}

// What is bought on the page of a thing has another price in the list below, or none any more.
TEST_F(ClientTest, PricesOfTheMarketplaceFollowWhatIsBought) {
  StartAtHome();
  ScheduleCommand(OpenMarketplace{OpenMarketplace::MarketplacePage::AllListings});
  const std::string name = "The Shirt's Best Half";
  // Finds the card by way of the label with its name. A missing label, a label outside a card and
  // a hidden price all count as no price.
  const auto hasPrice = [&] {
    const auto label = FindText(name);
    const auto* card = label ? label->GetFirstAncestor<UI::UIItemCard>() : nullptr;
    return card && card->Q("_cost")->IsHierarchyDisplayed();
  };
  Until("its price", hasPrice);
  TapText(name);
  Tap("_buyButton");
  TapYes();
  Tap("_gotItButton");
  Until("nobody who sells another", [] { return FindText(Strings::no_listings_found) != nullptr; });
  GoBack();
  Until("the list without it", [&] {  // the page that one comes from is seen for a moment, and has its name
    return Find<UI::UIItemCard>() && !Find<UI::UIMarketplacePagedItem>() && !hasPrice();
  });
}

TEST_F(ClientTest, ThePageOfAThingCountsWhatOneHasJustListed) {
  StartAtHome();
  ScheduleCommand(RouteToItemDeepLink{"cactus", GameItemType::Furniture});
  // Gives 0 while the page or its numbers are not there, so waiting for more than 0 also waits for
  // the page.
  const auto count = [] {
    const auto page = Find<UI::UIItemInfo>();
    const auto stats = page ? page->Q<UI::UIMarketplaceItemStats>("_marketplaceStats") : nullptr;
    return stats && stats->IsDisplayed() ? stats->Metadata()->ListingsCount : 0;
  };
  Until("who sells it", [&] { return count() > 0; });
  // Read after the first answer came, as the test expects exactly one more than this.
  const auto before = count();
  Tap("_moreButton");
  TapText(Strings::list_on_marketplace);
  Tap("_listButton");
  TapYes();
  Until("one more", [&] { return count() == before + 1; });
}

// Nobody offers again what the user may have bought.
TEST_F(ClientTest, ListingsAreLookedAtAnewIfAnAnswerGotLost) {
  StartAtHome();
  ScheduleCommand(OpenMarketplace{OpenMarketplace::MarketplacePage::AllListings});
  const std::string name = "The Shirt's Best Half";
  Until("what is sold", [&] { return FindText(name) != nullptr; });
  TapText(name);
  Tap("_buyButton");
  // Has to be set before the yes, so that the purchase reaches the server and its answer stays
  // out.
  server->LeaveUnanswered({"BuyListingRequest"});
  server->TakeReceived();
  TapYes();
  // The line may be cut only after the server has the request; cut earlier, nothing would have
  // been bought and the listing would rightly still be there.
  Until("the purchase", [&] { return WasAsked("marketplace_BuyListingRequest"); });
  // The sessions are forgotten before the line is cut, so the client can't take up the old one
  // when it comes back.
  server->ForgetSessions();
  relay.HangUp();
  TapText(Strings::no_thanks);  // the way back to the room
  TapText(Strings::okay);       // nobody knows whether it worked
  Until("nobody who sells it", [] { return FindText(Strings::no_listings_found) != nullptr; });
}

TEST_F(ClientTest, ThingsOfTheShopCanBeNarrowedDown) {
  StartAtHome();
  Tap("_shopTab");
  Tap("_collections");
  Tap("_tab1");
  // Counts 0 without the page, which is why the waits below also ask for more than 0: a list that
  // is empty while it loads would otherwise pass for a narrowed one.
  const auto count = [] {
    const auto page = Find<UI::UIShopItems>();
    return page ? page->Q<UI::UICollectionCells>("_itemCells")->CellCount() : 0;
  };
  Until("all there is", [&] { return count() > 0; });
  const int all = count();
  TapText(ToLocalizedString(ItemRarity::Legendary));
  Until("what is rare", [&] { return count() > 0 && count() < all; });
  Tap("_clearAllButton");
  // The same number as at first, so clearing has to bring back all cells and not just some.
  Until("all again", [&] { return count() == all; });
}

}  // namespace Vaziza
