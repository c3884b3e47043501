/*
 * Feeds spoilt files to the asset classes and checks that they end in an Error or in something
 * that can still be worn and moved. Damage cuts and alters the bytes of a good file and passes
 * what still decodes to a callback. The callback registers it under a fresh id where it is looked
 * up by one, and calls Show. The last test turns to bundles: it serves one from a local server,
 * spoils the cached copy or the answer, and counts the requests.
 */
#include <random>

#include "avatar/AvatarFixture.h"
#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterAnimator.h"
#include "avatar/CharacterAsset.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/ClothingAsset.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/EmoteItem.h"
#include "content/AssetBundle.h"
#include "content/IAssetManager.h"
#include "content/IFileManager.h"
#include "content/NativeZipArchive.h"
#include "items/IDescriptors.h"

namespace Vaziza {

namespace {

// Nothing that a server sends, or a disk has spoilt, may cost more than the piece that it belongs to.
class DamagedContent : public AvatarFixture {
 protected:
  using Bytes = std::vector<uint8_t>;

  // The version in the path comes from the clothing or emote descriptor, and is 0 when the id has
  // neither, which gives a path such as Humanoid/0.json.
  Bytes Read(const std::string& id, std::string_view extension) const {
    const auto descriptor = FindDescriptor<ClothingDescriptor>(id);
    const auto emote = FindDescriptor<EmoteDescriptor>(id);
    const auto version = descriptor ? descriptor->AssetVersion : emote ? emote->AssetVersion : 0;
    return Module::Get<IFileManager>().ReadAllBytes(
        fmt::format("builtin:///cdn/items/{}/{}{}", id, version, extension));
  }

  // Decodes the file cut at many places, and with bytes changed; what can still be read is used.
  template <class T>
  void Damage(const Bytes& file, const std::function<void(std::unique_ptr<T>)>& use) {
    int read = 0;
    auto decode = [&](const Bytes& damaged) {
      std::unique_ptr<T> asset;
      try {
        // Only Error counts as a proper refusal; another exception leaves decode and fails the
        // test.
        asset = std::make_unique<T>(damaged, _noArchive);
      } catch (const Error&) {
        return;
      }
      ++read;
      use(std::move(asset));
    };
    // Part 0 is empty and part 15 keeps 15/16, so the whole file is not among them and each cut
    // must be refused. A file of 1600 bytes is cut to 0, 100 and so on up to 1500.
    for (size_t part = 0; part < 16; ++part) decode({file.begin(), file.begin() + long(file.size() * part / 16)});
    EXPECT_EQ(read, 0);
    std::minstd_rand random;
    for (int i = 0; i < 60; ++i) {
      auto damaged = file;
      for (unsigned changes = 1 + random() % 4; changes > 0; --changes) {
        // Two times in three this is a random byte, otherwise 0 or 255, the ends of the range.
        damaged[random() % damaged.size()] = uint8_t(random() % 3 ? random() : random() % 2 * 255);
      }
      decode(damaged);
    }
    // Makes sure that use was reached often enough to prove something.
    EXPECT_GT(read, 5);
  }

  // Puts it on, and moves in it.
  void Show(const CharacterOutfit& outfit, Ref<const CharacterAnimation> animation = nullptr) {
    for (auto side : {CharacterSide::Front, CharacterSide::Back}) {
      Ref<const CharacterAsset> asset;
      try {
        asset = Await([&] { return CharacterAsset::LoadAsync(outfit, side, ImageQuality::Minimal); });
      } catch (const Error&) {
        // A refusal to load is a fair outcome; what must not happen is a failure later on.
        continue;
      }
      const bool isFront = side == CharacterSide::Front;
      CharacterAnimator animator;
      animator.SetAssets(isFront ? asset : nullptr, isFront ? nullptr : asset, side);
      // A clip found for the front is kept for the back. A damaged skeleton may have no walk, and
      // then the animator is updated with nothing playing.
      if (!animation) animation = asset->Skeletons()[0]->FindAnimation("walk");
      if (animation) animator.Play(animation, {.loop = true});
      std::array<Transform2D, CharacterSkeleton::MaxBoneCount> skin;
      // No time at all, two steps within a round of the walk, and one that leaps over several
      // rounds.
      for (float seconds : {0.0f, 0.3f, 0.5f, 7.0f}) {
        animator.Advance(seconds);
        animator.UpdatePose(seconds, skin);
      }
    }
  }

  const CharacterOutfit hat{Outfit::FromIds(std::vector<std::string>{"hat-crown"}, false)};

 private:
  const NativeZipArchive _noArchive{std::string()};
};

}  // namespace

TEST_F(DamagedContent, Clothes) {
  int number = 0;
  Damage<ClothingAsset>(Read("hat-crown", ".clothing"), [&](auto clothing) {
    // A new id each time keeps an earlier piece from being found in its place.
    const auto id = fmt::format("hat-{}", ++number);
    Module::Get<IDescriptors>().Remember(ClothingDescriptor::MakeLocal(id, id, ClothingType::Hat));
    // Registered under the quality that Show asks for, and held in kept until it has been shown.
    const auto kept = Module::Get<IAssetManager>().AddAsset<ClothingAsset>(
        std::move(clothing), ClothingAsset::GetCacheId(id, ImageQuality::Minimal, 0));
    Show({Outfit::FromIds(std::vector{id}, false)});
  });
}

TEST_F(DamagedContent, Skeletons) {
  int number = 0;
  auto outfit = hat;
  Damage<CharacterSkeleton>(Read("Humanoid", ".json"), [&](auto skeleton) {
    outfit.SkeletonId = fmt::format("skeleton-{}", ++number);
    const auto kept = Module::Get<IAssetManager>().AddAsset<CharacterSkeleton>(std::move(skeleton), outfit.SkeletonId);
    Show(outfit);
  });
}

TEST_F(DamagedContent, Movements) {
  Damage<EmoteAsset>(Read("dance-cool", ".asset"), [&](auto animation) { Show(hat, std::move(animation)); });
}

// Bundles come from the content service, and stay on the disk.
TEST_F(DamagedContent, IsFetchedAgain) {
  const auto version = FindDescriptor<ClothingDescriptor>("hat-crown")->AssetVersion;
  const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  const auto bundle = ReadFile(program / fmt::format("content/items/hat-crown/{}/hat-crown.android.bundle", version));
  std::atomic<int> requests = 0;
  std::atomic<bool> isDamaged = false;
  server.Route("/items/", [&](const Engine::ServerRequest&) {
    ++requests;
    return Engine::MakeAnswer(200, isDamaged ? bundle.substr(0, bundle.size() / 2) : bundle);
  });
  AssetBundle::CdnUrl = server.Address("/items/");
  auto load = [&](int number) {
    return Await([=] { return AssetBundle::LoadAsync<ClothingAsset>("hat-crown", number, "hat-crown"); });
  };
  EXPECT_NE(load(1), nullptr);
  EXPECT_NE(load(1), nullptr);
  EXPECT_EQ(requests, 1);

  for (auto& entry : std::filesystem::recursive_directory_iterator(folder.path / "cache")) {
    // Half the bundle's length spoils the copy on the disk, so the next load has to ask the server
    // again.
    if (entry.is_regular_file()) std::filesystem::resize_file(entry.path(), bundle.size() / 2);
  }
  EXPECT_NE(load(1), nullptr);
  EXPECT_EQ(requests, 2);

  isDamaged = true;
  // Number 2 has not been loaded before, so no kept copy can hide the half answer. The refused
  // bytes must not be reused either, or the load after this would fail too.
  EXPECT_THROW(load(2), AssetLoadException);
  isDamaged = false;
  EXPECT_NE(load(2), nullptr);
}

}  // namespace Vaziza
