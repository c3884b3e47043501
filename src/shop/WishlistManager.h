/*
 * Leads adding and removing down one path, Want and then Send, with a flag for the direction, and
 * holds the list that the checks read.
 */
#pragma once
#include "net/Changes.h"
#include "shop/Wishlist.h"

namespace Vaziza {

// Keeps what is on the local user's list, for buttons that show it.
class WishlistManager final : public ModuleOf<WishlistManager, IWishlist> {
 public:
  Task<> LoadAsync(Ref<AsyncContext> context) override;

  Task<> AddToWishlist(Ref<const GameItem> item) override { return Want(std::move(item), true); }
  Task<> RemoveFromWishlist(Ref<const GameItem> item) override { return Want(std::move(item), false); }
  Task<bool> CheckIfItemIsOnWishlist(Ref<const GameItem> item) override;
  bool IsItemOnWishlist(const GameItem& item) const override;
  Task<Shop::WishlistResponse> GetWishlist(Shop::WishlistQuery query) override;

 private:
  // What makes two items the same wish; all three parts have to match, and the amount plays no
  // part.
  struct Entry {
    std::string Id;
    bool IsNfi = false;
    std::string PetStackId{};
    bool operator==(const Entry&) const = default;
  };
  struct Wish {
    Ref<const GameItem> Item;
    bool IsWanted = false;
    // Wishes are filed under the key of their item, so between two for one key just the direction
    // can differ.
    bool operator==(const Wish& other) const { return IsWanted == other.IsWanted; }
  };
  static Entry EntryOf(const GameItem& item);
  Task<> Want(Ref<const GameItem> item, bool isWanted);
  Task<> Send(Wish wish);
  Task<> Load();

  std::vector<Entry> _entries;
  // Counts answered changes, for Load to notice those that came during its request.
  int _edits = 0;
  bool _isLoaded = false;
  Changes _loading;
  // The function holds this, so it must not run after the manager is gone.
  Wishes<Wish> _wishes{[this](const std::string&, Wish wish) { return Send(std::move(wish)); }};
};

}  // namespace Vaziza
