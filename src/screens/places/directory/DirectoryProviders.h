#pragma once
#include "l10n/Settings.h"
#include "l10n/strings/screens/places/directory.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "screens/places/directory/UILocationCell.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"

// What the lists of a directory show, and where they get it.
namespace Vaziza::UI {

class UIDirectorySectionHeaderCell;

// A line of a directory.
struct DirectoryProviderEntry {
  enum class Kind { Location, Compact, Horizontal, SectionHeader, Banner, EmptyState };
  Kind Type = Kind::EmptyState;
  DirectoryEntry Entry{};               // of a place or banner
  Ref<const DirectorySection> Section{};  // of a title, or of places beside each other
};
std::vector<DirectoryProviderEntry> GetDirectoryProviderEntries(const std::vector<DirectoryEntry>& entries);
std::vector<DirectoryProviderEntry> GetDirectoryProviderEntries(const Ref<const DirectorySection>& section);

struct DirectoryProviderOptions {
  DirectorySectionStyle Style = DirectorySectionStyle::Default;
  Weak<UI::AdsTracker> AdsTracker{};
  std::function<void(const Ref<ILocationInfo>&)> OnTap{};
  LocalizedString NothingThere = Strings::no_active_rooms_available;
};

class DirectoryBaseProvider : public UICollectionSkeletonAsyncProvider<DirectoryProviderEntry> {
 public:
  explicit DirectoryBaseProvider(DirectoryProviderOptions options) : _options(std::move(options)) {}
  float EstimatedSizeForIndex(int index) override;

 protected:
  std::string IdOf(const DirectoryProviderEntry& entry) const override;
  Ref<UIView> AsyncCellForIndex(int index) override;
  void Bind(UIView& cell, int index) override;
  int TypeForCellAtIndex(int index) override { return static_cast<int>(Items()[index].Type); }
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIRoomSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 5; }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::nothing_here_yet); }

 private:
  UILocationCell::Options OptionsOf(const DirectoryEntry& entry) const;

  const DirectoryProviderOptions _options;
};

// One section. Its first page comes with the directory, unless something else is wanted or nothing came.
class DirectorySectionProvider final : public DirectoryBaseProvider {
 public:
  struct Choice {
    std::string FilterId{};
    std::vector<std::string> Languages = Settings::SelectedContentLanguages;
    friend bool operator==(const Choice&, const Choice&) = default;
  };
  DirectorySectionProvider(Ref<const DirectorySection> section, bool hasPaging, DirectoryProviderOptions options = {})
      : DirectoryBaseProvider(std::move(options)), _section(std::move(section)), _hasPaging(hasPaging) {}
  // All pages from the server
  DirectorySectionProvider(Ref<const DirectorySection> section, Choice choice, DirectoryProviderOptions options = {})
      : DirectoryBaseProvider(std::move(options)), _section(std::move(section)), _choice(std::move(choice)) {}

  // Another one of what the directory has begun, and its cursor.
  std::function<void(const std::optional<std::string>& cursor, const DirectorySectionPage&)> OnPage;

  // Its title, with what one can choose; none if it has no title.
  Ref<UIDirectorySectionHeaderCell> PrepareSectionHeader();

 private:
  Task<Result> FetchPageAsync(PageRequest page) override;
  void Choose(Choice choice);

  const Ref<const DirectorySection> _section;
  const std::optional<bool> _hasPaging;
  Choice _choice;
  const Choice _given = _choice;  // for which the directory has answered
};

// A whole directory in one page, with the titles of its sections.
class DirectoryStaticProvider final : public DirectoryBaseProvider {
 public:
  DirectoryStaticProvider(RoomDirectoryPlacement placement, std::string placementId,
                          std::function<void(bool hasSections)> onLoaded)
      : DirectoryBaseProvider({}), _placement(placement), _placementId(std::move(placementId)),
        _onLoaded(std::move(onLoaded)) {}

 private:
  std::string IdOf(const DirectoryProviderEntry& line) const override;
  Task<Result> FetchPageAsync(PageRequest page) override;
  Ref<UIView> EmptyCell() override { return nullptr; }

  const RoomDirectoryPlacement _placement;
  const std::string _placementId;
  const std::function<void(bool)> _onLoaded;
};

}  // namespace Vaziza::UI
