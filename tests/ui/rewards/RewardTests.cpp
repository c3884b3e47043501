#include "commands/Items.h"
#include "commands/PopupCommands.h"
#include "device/audio/AVManager.h"
#include "device/audio/ItemRevealSFX.h"
#include "engine/audio/AudioMixer.h"
#include "engine/device/Plugins.h"
#include "engine/graphics/GraphicsDevice.h"
#include "items/Container.h"
#include "items/CurrencyDescriptor.h"
#include "items/DescriptorManager.h"
#include "items/GameItem.h"
#include "items/IContainers.h"
#include "items/RewardSignals.h"
#include "l10n/strings/ui/rewards.h"
#include "shop/GachaReward.h"
#include "shop/IItemShop.h"
#include "shop/ShopSignals.h"
#include "ui/TouchTest.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIWorldCard.h"
#include "ui/rewards/UIContainerRewardButtons.h"
#include "ui/rewards/UIRewardAnimation.h"
#include "ui/rewards/UIRewardsSummary.h"
#include "ui/texts/UILabel.h"
#include "world/Scenes.h"
#include "world/VirtualSceneManager.h"

namespace Vaziza::UI {

namespace {

using fbs::container::ContainerType;

// What rewards need around them.
struct Services final : ModuleOf<Services, IContainers, IItemShop, IAppCommandScheduler> {
  // Counts the call before it waits or fails, so opened holds the attempts and not the successes.
  // The error comes after the delay, when the button that started it has long been disabled.
  Task<Opened> UseContainerAsync(Ref<const GameItem>, std::optional<std::string>) override {
    ++opened;
    co_await Async::Delay(50);
    if (fails) throw Error("no connection");
    co_return Opened{{std::make_shared<GameItem>(GameItem{.Id = "inside"})}, {"inside"}};
  }
  std::optional<CurrencyCost> GetRecyclePrice(const GameItem&) const override { return CurrencyCost::OneGold; }
  Task<Ref<const GameItem>> RecycleAsync(Ref<const GameItem>) override {
    // At 0 the answer comes without any wait. A test sets a longer time to act while the request
    // is still under way.
    if (recyclingTime > 0) co_await Async::Delay(recyclingTime);
    co_return std::make_shared<GameItem>(GameItem{.Id = "Gold"});
  }
  std::optional<std::string> GiftingUserId() const override { return std::nullopt; }
  Task<Ref<const GameItem>> FindOwnedContainerAsync(Ref<const GameItem>) override { co_return nullptr; }

  void Schedule(AppCommand command) override { commands.push_back(std::move(command)); }
  bool IsInitialized() const override { return true; }
  // Records the command like Schedule, but returns no view, so to the caller it looks as if no
  // screen had opened.
  Ref<UIView> Execute(const AppCommand& command) override {
    commands.push_back(command);
    return nullptr;
  }

  std::vector<AppCommand> commands;
  int opened = 0, recyclingTime = 0;
  bool fails = false;
};

class RewardFlows : public TouchTest {
 protected:
  // Loads the modules and then fills the descriptors: a currency tied to "box" and three kinds of
  // container. Other names, such as "hat" and "shoes", have no descriptor and serve as ordinary
  // items.
  RewardFlows() {
    std::vector<std::unique_ptr<Module>> all;
    all.push_back(std::make_unique<DescriptorManager>());
    all.push_back(std::make_unique<Services>());
    all.push_back(std::make_unique<VirtualSceneManager>());
    all.push_back(std::make_unique<Scenes>());
    all.push_back(std::make_unique<AVManager>());
    modulesBesides = std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(all));
    // Must be finished before the descriptors are updated below, as that goes through a loaded
    // module.
    Finish(Async::Run([this](Ref<AsyncContext> context) { return modulesBesides->LoadModulesAsync(context); }));
    auto currency = std::make_shared<CurrencyDescriptor>();
    currency->Id = "spins";
    currency->BlindBoxId = "box";
    IDescriptors::List descriptors{currency};
    for (auto& [id, type] : {std::pair("box", ContainerType::Lootbox), {"egg", ContainerType::Hatchable},
                             {"gift", ContainerType::Gift}}) {
      auto container = std::make_shared<Container>();
      container->Id = id;
      container->ContainerType = type;
      descriptors.push_back(container);
    }
    Module::Get<IDescriptors>().Update(std::move(descriptors));
  }
  // Views go before the modules that they use. After this body the members are destroyed in
  // reverse order: the module loader, the device, the mixer and the plugins, and then the members
  // of TouchTest.
  ~RewardFlows() override {
    root.Clear();
    // The loop belongs to the base class and outlives the device, so it must practically stop
    // drawing before the device is destroyed.
    frames.loop.DrawEvery(INT_MAX);  // the device goes first
    Finish(Async::Run([this] { return modulesBesides->UnloadModulesAsync(); }));
  }
  static GameItems Items(std::initializer_list<std::string> ids) {
    GameItems items;
    for (auto& id : ids) items.push_back(std::make_shared<GameItem>(GameItem{.Id = id}));
    return items;
  }
  // Takes rewards, which hold their item in a member, as well as plain lists of items. A space
  // follows each name, so two items give "hat shoes " and none give an empty string.
  static std::string Names(const auto& items) {
    std::string names;
    for (auto& item : items) {
      if constexpr (requires { item.Item; }) names += item.Item->Id + " ";
      else names += item->Id + " ";
    }
    return names;
  }
  // Replaces what the root holds and runs two frames, so that the view is laid out before a test
  // taps on it.
  template <class T>
  Ref<T> Show(Ref<T> view) {
    root.Clear();
    root.Add(view);
    frames.Run(2);
    return view;
  }
  // Adds one pair of brackets for each call of the callback, so finishing twice would read "[hat
  // ][hat ]". The summary is left out by default; tests that want it pass options of their own.
  // Any OnFinishedWithItems in these is replaced.
  Ref<UIRewardAnimation> ShowRewards(const GameItems& items, RewardAnimationOptions options = {.ShowSummary = false}) {
    options.OnFinishedWithItems = [this](const Rewards& rewards) { finished += "[" + Names(rewards) + "]"; };
    return Show(UIRewardAnimation::Instantiate(items, std::move(options)));
  }
  // Looks at the last command alone and gives null if there is none, if it opens no modal or if
  // its view is of another type. The command stays in the list, so asking again gives the same
  // view.
  template <class T>
  Ref<T> TakeModal() {  // that was opened last
    auto& commands = Services::Instance()->commands;
    const auto* modal = commands.empty() ? nullptr : commands.back().As<OpenModal>();
    return modal ? std::dynamic_pointer_cast<T>(modal->View) : nullptr;
  }
  // The two frames let the page take in the tap before a test looks at the result.
  void TapStage(const UIRewardAnimation& page) {
    Tap(*page.Q("_rewardAnimation"));
    frames.Run(2);
  }

  Engine::Plugins plugins;
  Engine::AudioMixer mixer{Engine::AudioMixer::Output::Silent};
  // Declared before modulesBesides and therefore destroyed after it.
  std::optional<Engine::GraphicsDevice> device;  // without one there are no scenes, and nothing to wait for
  std::unique_ptr<ModuleLoader> modulesBesides;
  std::string finished;
};

}  // namespace

// Containers are split into single rewards, two boxes into "box box". With the largest int that
// would exhaust the memory, so a limited number of rewards must carry the whole amount between
// them.
TEST_F(RewardFlows, AnyNumberOfContainersFitsIntoTheMemory) {
  constexpr int most = std::numeric_limits<int>::max();
  const auto items = Items({"box"});
  std::const_pointer_cast<GameItem>(items[0])->Amount = most;
  // Wider than the amounts, so that a wrong sum shows as a wrong number and does not overflow.
  int64_t all = 0;
  for (auto& item : PrepareRewards(items)) all += item->Amount;
  EXPECT_EQ(all, most);
}

// The amount of 2 becomes two entries in both lists. Plain rewards are sorted: ordinary items,
// then the currency, then containers. Those from a blind box come out here in the order they were
// won, and both boxes keep the mark of the wish.
TEST_F(RewardFlows, OrdinaryItemsComeFirstAndContainersOneByOne) {
  auto items = Items({"box", "hat", "spins", "shoes"});
  std::const_pointer_cast<GameItem>(items[0])->Amount = 2;
  EXPECT_EQ(Names(PrepareRewards(items)), "hat shoes spins box box ");

  std::vector<Shop::GachaReward> won;
  for (auto& item : items) won.push_back({.Item = item, .IsWished = item == items[0]});
  std::string text;
  for (auto& reward : PrepareBlindboxRewards(won)) {
    text += fmt::format("{}{} ", reward.Item->Id, reward.IsWished ? "!" : "");
  }
  EXPECT_EQ(text, "box! box! hat spins shoes ");
}

TEST_F(RewardFlows, TapsGoOnOnceTheRevealIsOver) {
  device.emplace(window);
  auto page = ShowRewards(Items({"hat", "shoes"}));
  // Waits, taps, and returns the reward on show with what has been finished so far. The taps at 0
  // and 40 fall into the reveal of the hat and change nothing; 30 frames later the same tap goes
  // on to the shoes.
  auto tapAfter = [&](int count) {
    frames.Run(count);
    TapStage(*page);
    return page->ClaimedReward()->Id + " " + finished;
  };
  EXPECT_EQ(tapAfter(0), "hat ");
  EXPECT_EQ(tapAfter(40), "hat ");
  EXPECT_EQ(tapAfter(30), "shoes ");
  EXPECT_EQ(tapAfter(0), "shoes ");
  EXPECT_EQ(tapAfter(70), "shoes [hat shoes ]");
  // The page has already reported its rewards. Closing it must not report them again.
  page->Close();
  EXPECT_EQ(finished, "[hat shoes ]");
}

TEST_F(RewardFlows, TheCardTurnsOverInAScene) {
  device.emplace(window);
  // Draws every frame, because the test reads pixels back from the texture of the scene.
  frames.loop.DrawEvery(1);
  const auto sounds = Engine::DataAsset::Load<ItemRevealSoundSet>("sounds/ItemReveal");
  // Gives the flip and the epic reveal different haptics on the loaded sounds, so that the order
  // in felt tells which of them came first.
  sounds->cardFlipSound->hapticFeedback = HapticFeedbackType::ImpactLight;
  sounds->revealSoundEpic->hapticFeedback = HapticFeedbackType::ImpactHeavy;
  std::vector<HapticFeedbackType> felt;
  Taptic::Vibrator = [&](HapticFeedbackType type) { felt.push_back(type); };
  // Vibrator is static and its lambda refers to the local felt, so it must be reset before felt
  // goes out of scope.
  Connection restore([] { Taptic::Vibrator = nullptr; });

  auto items = Items({"hat"});
  std::const_pointer_cast<GameItem>(items[0])->Rarity = fbs::item::ItemRarity::Epic;
  auto page = ShowRewards(items);
  auto image = page->Q<UIImage>("_rewardAnimation");
  auto seeCard = [&] {  // above its plinth
    // Makes the texture of the scene the current target, since ReadPixels would otherwise read
    // another one.
    Engine::TargetScope scope(std::dynamic_pointer_cast<Engine::RenderTexture>(image->GetTexture()));
    return ToColor(device->ReadPixels().At(image->GetTexture()->Width() * 2 / 5, image->GetTexture()->Height() * 3 / 5));
  };
  // After 16 frames the card still shows its back; 60 more are enough for the turn and the reveal.
  frames.Run(16);
  const Color back = seeCard();
  frames.Run(60);
  const Color front = seeCard();
  EXPECT_GT(back.b, back.g + 0.1f);  // violet
  EXPECT_NEAR(front.b, 0x8F / 255.0f, 0.05f);  // the ground of what is epic
  EXPECT_NE(front, UIRewardAnimation::BackgroundColor());
  EXPECT_EQ(felt, (std::vector{HapticFeedbackType::ImpactLight, HapticFeedbackType::ImpactHeavy}));

  // The scene brings a panel of its own. Once the page is disposed, just the panel of the test may
  // remain, and the image must have let go of the texture.
  EXPECT_GT(Engine::Panel::All().size(), 1u);
  UIView::ClearAndDisposeChildren(root);
  frames.Run(2);
  EXPECT_EQ(Engine::Panel::All().size(), 1u) << "the scene has gone with its page";
  EXPECT_FALSE(image->GetTexture());
}

// One card is used for two items in turn. Nothing of the first may remain for the second: not its
// name, its back, its rotation or its view.
TEST_F(RewardFlows, CardsInScenesAreUsedAgain) {
  device.emplace(window);
  const auto prefab = Scenes::Find(Scenes::Instance()->cardScene);
  auto& scene = VirtualScene::Instantiate<ItemCardScene>(*prefab);
  scene.SetRenderTarget(Add<UIImage>());
  auto& card = scene.Card();
  const auto name = [&] { return card.ItemCard()->Q<UILabel>("_nameLabel")->Text(); };
  const auto items = Items({"hat", "shoes"});
  for (auto& item : items) std::const_pointer_cast<GameItem>(item)->Text = item->Id;
  std::const_pointer_cast<GameItem>(items[0])->Rarity = ItemRarity::Uncommon;
  // The back is chosen by rarity: the uncommon hat gets the second shader, the shoes without a set
  // rarity get the first.
  Scenes::Instance()->rarityCardBacks = {"Card", "Sprite"};
  const auto back = [&] {
    return card.Owner().Find("Behind/Back")->Get<Engine::Renderer>()->GetMaterial()->GetShader();
  };
  card.Init(items[0], UIItemCardOptions::BoxCard3D, WorldItemCard::CardRevealType::Secret);
  EXPECT_EQ(back(), Engine::Shader::Find("Sprite"));
  EXPECT_EQ(name(), "???");
  card.PlayGachaIdleAnim();
  card.SetCardWhite(true);
  frames.Run(10);
  EXPECT_NE(card.Owner().LocalRotation(), Quaternion());
  card.SetCardAsMystery(false);
  EXPECT_EQ(name(), "hat");

  // A weak reference does not keep the old view alive, so it can show that the second Init
  // released it.
  const Weak<UIItemCard> before = card.ItemCard();
  card.Init(items[1], UIItemCardOptions::BoxCard3D);
  frames.Run(10);
  EXPECT_EQ(name(), "shoes");
  EXPECT_EQ(back(), Engine::Shader::Find("Card"));
  EXPECT_TRUE(before.expired());
  EXPECT_EQ(card.Owner().LocalRotation(), Quaternion());
  // Disposes the scene in the middle of the idle animation and runs on, which gives anything that
  // still moves the card the chance to fail.
  card.PlayGachaIdleAnim();
  scene.Dispose();
  frames.Run(3);
}

// The card is displayed while at least one of its observers is. Hiding the first leaves the
// second, and removing the second leaves just a hidden one, so the card hides too.
TEST_F(RewardFlows, CardsSwayOnlyWhileSomebodyShowsThem) {
  device.emplace(window);
  auto card = UIWorldCard::Instantiate(Items({"hat"}).front(), false);
  root.Add(card);
  frames.Run(2);
  EXPECT_FALSE(card->IsDisplayed());
  auto first = Add<UIView>(), second = Add<UIView>();
  UIView::BindHierarchy(&root);
  frames.Run(2);
  card->AddObserver(*first);
  card->AddObserver(*second);
  frames.Run(2);
  EXPECT_TRUE(card->IsDisplayed());
  first->SetDisplay(false);
  frames.Run(2);
  EXPECT_TRUE(card->IsDisplayed());
  // Hides the card although an observer is still displayed. The update request below makes it look
  // at its observers again.
  Signal::Dispatch(Signals::CardViewDeactivateRequest());
  frames.Run(2);
  EXPECT_FALSE(card->IsDisplayed());
  Signal::Dispatch(Signals::CardViewUpdateVisibilityRequest());
  frames.Run(2);
  EXPECT_TRUE(card->IsDisplayed());
  card->RemoveObserver(*second);
  frames.Run(2);
  EXPECT_FALSE(card->IsDisplayed());
  UIView::ClearAndDisposeChildren(root);
  frames.Run(2);
  EXPECT_EQ(Engine::Panel::All().size(), 1u) << "its scene has gone with it";
}

TEST_F(RewardFlows, WhatComesForARecycledRewardIsRevealedInItsPlace) {
  device.emplace(window);
  auto page = ShowRewards(Items({"hat"}), {.PromptSellItemIds = {"hat"}, .ShowSummary = false});
  const auto button = page->Q("_discardButton")->WorldBound().Center();
  // The button has to be held, so the finger stays down until the new reward has taken the place
  // of the old one.
  input.FingerDown(0, At(button));
  ASSERT_TRUE(frames.RunUntil([&] { return page->ClaimedReward()->Id == "Gold"; }));
  Release(button);
  // Comes during the reveal of the gold and must not go on. After 70 more frames the same tap ends
  // the page, and the hat is not among what is kept.
  TapStage(*page);
  EXPECT_EQ(finished, "");
  frames.Run(70);
  TapStage(*page);
  EXPECT_EQ(finished, "[Gold ]");
}

// The player goes on while the request is still running. The page must hold back its report until
// the answer is there, or it would list the hat that has been given away.
TEST_F(RewardFlows, WhatIsRecycledIsNotKeptHoweverLateTheAnswerComes) {
  Services::Instance()->recyclingTime = 1000;
  auto page = ShowRewards(Items({"hat"}), {.PromptSellItemIds = {"hat"}, .ShowSummary = false});
  const auto button = page->Q("_discardButton")->WorldBound().Center();
  input.FingerDown(0, At(button));
  // The container of the button is disabled once the request is under way, which is the moment to
  // let go and tap on.
  ASSERT_TRUE(frames.RunUntil([&] { return !page->Q("_discardContainer")->EnabledSelf(); }));
  Release(button);
  TapStage(*page);
  EXPECT_EQ(finished, "");
  frames.Run(70);
  EXPECT_EQ(finished, "[Gold ]");
}

TEST_F(RewardFlows, GiftsAreAnnouncedToThoseWhoStay) {
  // Takes the commands out of the list as it searches them, so each call judges just what came
  // since the last one.
  auto isAnnounced = [] {
    return std::ranges::any_of(std::exchange(Services::Instance()->commands, {}), [](AppCommand& command) {
      auto* alert = command.As<OpenAlert>();
      return alert && alert->View->Q<UILabel>("_title")->Text() == Strings::you_got_a_gift_only_item.Format();
    });
  };
  auto page = ShowRewards(Items({"gift"}));
  Signal::Dispatch(Signals::GiftExchanged{});
  EXPECT_FALSE(isAnnounced());
  ShowRewards(Items({"gift"}))->Close();  // by the button
  EXPECT_FALSE(isAnnounced());
  page = ShowRewards(Items({"gift"}));
  TapStage(*page);
  EXPECT_TRUE(isAnnounced());
}

TEST_F(RewardFlows, WithoutItsSceneARewardIsShownAllTheSame) {
  device.emplace(window);
  // Names a scene that does not exist. The plain image must show instead, and as there is no
  // reveal, a tap ends the page at once even with a device.
  Scenes::Instance()->rewardAnimation = "scenes/Nowhere";
  auto page = ShowRewards(Items({"hat"}));
  EXPECT_TRUE(page->Q("_rewardAnimation")->Q("_image")->IsHierarchyDisplayed());
  TapStage(*page);
  EXPECT_EQ(finished, "[hat ]");
}

// With an empty list the page finishes by itself. The Close that follows must not add a second
// "[]".
TEST_F(RewardFlows, NoRewardsEndAtOnceAndOnce) {
  auto page = ShowRewards({});
  page->Close();
  EXPECT_EQ(finished, "[]");
}

// The last tap opens the summary and does not finish yet. The rewards are reported when its button
// is tapped.
TEST_F(RewardFlows, SeveralEndInASummary) {
  auto page = ShowRewards(Items({"hat", "shoes"}), {});
  TapStage(*page);
  TapStage(*page);
  auto summary = TakeModal<UIRewardsSummary>();
  ASSERT_TRUE(summary);
  EXPECT_EQ(finished, "");
  Show(summary);
  EXPECT_EQ(summary->Q("_cells")->ChildCount(), 2);
  Tap(*summary->Q("_gotItButton"));
  EXPECT_EQ(finished, "[hat shoes ]");
}

// A failed attempt must enable the button again, and a successful one must leave it disabled. Of
// three taps, the first fails and the last falls on a disabled button, which makes two attempts.
TEST_F(RewardFlows, ContainersOpenOnceAndGiveTheirPlaceToWhatWasInThem) {
  auto page = ShowRewards(Items({"box"}));
  auto open = page->Q("_openContainerButton");
  EXPECT_TRUE(open->IsHierarchyDisplayed());
  EXPECT_FALSE(page->Q("_hatchButton")->IsHierarchyDisplayed());
  Services::Instance()->fails = true;
  Tap(*open);
  frames.Run(10);
  EXPECT_EQ(frames.TakeErrors().size(), 1u);
  EXPECT_TRUE(open->EnabledSelf());
  Services::Instance()->fails = false;
  Tap(*open);
  Tap(*open);
  frames.Run(10);
  EXPECT_EQ(Services::Instance()->opened, 2);
  EXPECT_FALSE(open->EnabledSelf());

  auto nested = TakeModal<UIRewardAnimation>();
  ASSERT_TRUE(nested);
  root.Add(nested);
  frames.Run(2);
  EXPECT_TRUE(nested->Q("_discardContainer")->IsDisplayed());
  nested->Close();
  // The box itself is not reported as kept, so the list is empty.
  EXPECT_EQ(finished, "[]");  // what was in it counts once it has been seen
}

// The page is disposed while the container is being opened. The box is used up by then, so what
// was in it must still be shown.
TEST_F(RewardFlows, WhatWasInAContainerIsSeenThoughItsPageHasGone) {
  auto page = ShowRewards(Items({"box"}));
  Tap(*page->Q("_openContainerButton"));
  page->Dispose();
  frames.Run(10);
  EXPECT_TRUE(TakeModal<UIRewardAnimation>());
}

// The button on the first of two rewards takes both, also the one that has not been shown yet.
TEST_F(RewardFlows, WhoHasSeenEnoughKeepsAllForTheSummary) {
  auto page = ShowRewards(Items({"hat", "shoes"}), {.AllowOpenAll = false});
  Tap(*page->Q("_gotItButton"));
  EXPECT_EQ(finished, "[hat shoes ]");
}

TEST_F(RewardFlows, NothingNeedsNoSummary) {
  auto page = ShowRewards(Items({"box"}), {});
  Tap(*page->Q("_openContainerButton"));
  frames.Run(10);
  auto nested = TakeModal<UIRewardAnimation>();
  ASSERT_TRUE(nested);
  root.Add(nested);
  frames.Run(2);
  nested->Close();
  // The last command is still the one that opened the nested page, so asking for a summary gives
  // null unless one has been opened since.
  EXPECT_FALSE(TakeModal<UIRewardsSummary>());
  EXPECT_EQ(finished, "[]");
}

// Signals reach every page that listens. The pet that arrives while this is not the latest flow
// must be left out; if both counted, the result would be "[cat cat ]".
TEST_F(RewardFlows, PetsOfOtherFlowsDoNotCount) {
  auto page = ShowRewards(Items({"egg", "egg"}));
  auto pet = Items({"cat"})[0];
  page->Q<UIContainerRewardButtons>()->SetIsLatestFlow(false);
  Signal::Dispatch(Signals::PetRenameSkipped{pet});
  page->Q<UIContainerRewardButtons>()->SetIsLatestFlow(true);
  Signal::Dispatch(Signals::PetRenamed{.RenamedItem = pet});
  page->Close();
  EXPECT_EQ(finished, "[cat ]");
}

// The field takes numbers up to the amount of 9. A larger one becomes 9, while zero, negative
// numbers and letters leave it empty. Leading zeros stay in the text, and "007" spins 7 times.
TEST_F(RewardFlows, SpinsAreAsManyAsThereAre) {
  auto items = Items({"spins"});
  std::const_pointer_cast<GameItem>(items[0])->Amount = 9;
  auto page = ShowRewards(items);
  auto input = page->Q<UITextField>("_quantityInput");
  EXPECT_EQ(input->Value(), "9");
  for (auto [typed, kept] : {std::pair("007", "007"), {"12", "9"}, {"000", ""}, {"-3", ""}, {"x", ""}}) {
    input->SetValue(typed);
    EXPECT_EQ(input->Value(), kept) << typed;
  }
  input->SetValue("007");
  Tap(*page->Q("_spinButton"));
  EXPECT_EQ(Services::Instance()->commands.back().As<OpenBlindBoxSpin>()->Amount, 7);
  EXPECT_EQ(finished, "[spins ]");  // there is no such screen: the currency stays
}

// Taking all must include the hat that was already seen and the gift that was not opened, in their
// old order.
TEST_F(RewardFlows, AllThatIsLeftIsTakenAtOnce) {
  auto page = ShowRewards(Items({"hat", "shoes", "gift"}));
  TapStage(*page);
  Tap(*page->Q("_openAll"));
  EXPECT_EQ(finished, "[hat shoes gift ]");
}

// Changes the rewards by signals while the summary is on show. After the hatching a tap on a cell
// must still lead to the item, and a swap replaces the whole list: three new items give three
// cells.
TEST_F(RewardFlows, TheSummaryFollowsWhatHappensToItsRewards) {
  Rewards rewards;
  for (auto& item : Items({"hat", "egg"})) rewards.push_back({item});
  int ended = 0;
  auto summary = Show(UIRewardsSummary::Instantiate(rewards, {.OnFinished = [&] { ++ended; }}));
  EXPECT_FALSE(summary->Q("_swapItemsButton")->IsDisplayed());
  EXPECT_FALSE(summary->Q("_repeatSpinButton")->IsDisplayed());
  Signal::Dispatch(Signals::ContainerHatched{rewards[1].Item, Items({"cat"})[0]});
  frames.Run();
  Tap(*summary->Q("_cells")->ElementAt(0));
  const auto* info = Services::Instance()->commands.back().As<RouteToItemInfo>();
  ASSERT_TRUE(info);
  Signal::Dispatch(Signals::ItemsSwapped{Items({"a", "b", "c"})});
  EXPECT_EQ(summary->Q("_cells")->ChildCount(), 3);
  // Claiming twice stands for a double tap. OnFinished must run once.
  summary->ClaimAllRewards();
  summary->ClaimAllRewards();
  frames.Run(2);
  EXPECT_EQ(ended, 1);
}

}  // namespace Vaziza::UI
