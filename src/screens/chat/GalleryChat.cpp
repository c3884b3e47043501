/*
 * Previews the room's chat with invented users and lines. Binding first makes sure that an
 * inventory module exists, loading the sample one if none does, and then Show fills the chat and
 * unfolds the part that was asked for. Show replaces the app's local user before it makes the
 * chat, because lines are worded by who is local, and disposal takes that user away again.
 */
#include "avatar/EmoteItem.h"
#include "core/ModuleLoader.h"
#include "items/IDescriptors.h"
#include "items/IInventoryManager.h"
#include "screens/chat/ChatHistory.h"
#include "screens/chat/UIChatWhisperBubble.h"
#include "screens/room/UIRoomChat.h"
#include "social/User.h"
#include "ui/gallery/people/GalleryFigure.h"

namespace Vaziza::UI {

namespace {

// Gives the emotes panel something to list. Each descriptor has its id as its name too.
class SampleInventory final : public ModuleOf<SampleInventory, IInventoryManager> {
 public:
  SampleInventory() {
    for (std::string id : {"dance-disco", "reaction-wave", "laugh", "dance-cool", "think", "selfie", "cheer"}) {
      auto emote = std::make_shared<EmoteDescriptor>();
      emote->Id = emote->Name = id;
      _items->push_back(std::make_shared<EmoteItem>(emote));
    }
  }
  Ref<const ItemList> Items() const override { return _items; }
  using IInventoryManager::Find;
  // Finds nothing by key. The using-declaration above keeps the base's other overloads visible,
  // which this override would hide.
  Ref<Item> Find(const ItemKey&) const override { return nullptr; }

 private:
  Ref<ItemList> _items = std::make_shared<ItemList>();
};
MODULE_CLASS(SampleInventory)

}  // namespace

// The chat with something said, for preview: <GalleryChat shows="history"/>, "emotes" or "whisper"
class GalleryChat : public UIView {
  VIEW(GalleryChat)

 public:
  void SetShows(std::string what) { _shows = std::move(what); }

 protected:
  void Bind() override {
    RunAsync([this](Ref<AsyncContext> context) -> Task<> {
      // Loading can outlast the view, hence the check for disposal after it.
      if (!Module::TryGet<IInventoryManager>()) co_await _modules->LoadModulesAsync(context);
      if (!IsDisposed()) Show();
    }, {.modal = false});
  }
  void OnDispose() override {
    // Only if it is still this one: another preview may have set its own user meanwhile.
    if (User::Local() == _self) User::SetLocal(nullptr);
  }

 private:
  void Show() {
    const auto self = _self = MakeUser("juno", "Mika"), ann = MakeUser("ann", "Ann"), theo = MakeUser("theo", "Theo"),
               bob = MakeUser("pablo", "Bob");
    User::SetLocal(self);
    auto chat = UIView::Instantiate<UIRoomChat>();
    Add(chat);
    using enum VirtualWorld::ChatMessageType;
    chat->AddToHistory({.From = theo, .Message = "it finally came!"});
    chat->AddToHistory({.From = ann, .Message = "teal! who chose that"});
    chat->AddToHistory(
        {.From = ann, .To = self, .Message = "surprise for Bob at nine, bring the cat", .IsWhisper = true});
    chat->AddToHistory({.From = self, .Type = Self, .Message = "@Theo I'm never leaving"});
    chat->AddToHistory({.From = bob, .Message = "does it fold out?"});
    chat->BeginTyping("Bob");
    if (_shows == "history") chat->ShowHistory();
    if (_shows == "emotes") chat->ShowEmotes(true);
    if (_shows == "whisper") chat->Q<UIChatWhisperBubble>()->SetFrom(ann);
  }

  std::string _shows = "history";
  Ref<User> _self;
  // A vector of unique_ptr can't be filled from an initializer list, which copies, so the module
  // is moved in.
  std::unique_ptr<ModuleLoader> _modules = [] {
    std::vector<std::unique_ptr<Module>> modules;
    modules.push_back(std::make_unique<SampleInventory>());
    return std::make_unique<ModuleLoader>(std::vector<std::unique_ptr<ModuleLoader>>(), std::move(modules));
  }();
};
VIEW_CLASS(GalleryChat, UIView, {"shows", &GalleryChat::SetShows})

}  // namespace Vaziza::UI
