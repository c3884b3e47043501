/*
 * Shows the notes of one version of a world in a cell, and pages through all versions in a list of
 * such cells. The same cell serves in both places: given a world id it shows its top container,
 * and without one, as in the list, it hides it. Cells are reused, so whether a text was expanded
 * is kept in the Version object of the list and passed back on each bind. The cell reports an
 * expansion through OnExpanded.
 */
#include "screens/places/world/UIWorldReleaseNotes.h"

#include "commands/PopupCommands.h"
#include "l10n/strings/screens/places/world.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/texts/UIExpandableText.h"

namespace Vaziza::UI {

VIEW_CLASS(UIWorldReleaseNotes, UIRecyclableCell)
VIEW_CLASS(UIWorldVersionHistory, UINavigationView)

void UIWorldReleaseNotes::Bind() {
  _content->SetMaxLines(3);
  _content->OnExpanded.Add([this] {
    // The callback is optional: it is empty unless the user of the cell sets it, and again after
    // ForgetCallbacks.
    if (OnExpanded) OnExpanded();
  }).Keep();
  _content->OnLabelHeightChanged.Add([this](auto&) { NotifyCellSizeUpdated(); }).Keep();
  BindPress(*_versionHistoryButton,
            [this] { ScheduleCommand(OpenFullscreen{.View = UIWorldVersionHistory::Instantiate(_worldId)}); });
}

void UIWorldReleaseNotes::BindNotes(const WorldReleaseNotes& notes, bool isExpanded, std::string worldId) {
  _worldId = std::move(worldId);
  _topContainer->SetDisplay(!_worldId.empty());
  _versionLabel->SetPrelocalizedText(Strings::version.Format(notes.Version));
  _releaseDateLabel->SetPrelocalizedText(LocalizedValue::TimeAgo(notes.CreatedAt));
  _content->SetSocialEmojiText(notes.ReleaseNotes);
  if (isExpanded) _content->Expand(false);
}

void UIWorldReleaseNotes::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  // This also releases what the callback captured, such as the Ref to a Version in the list.
  OnExpanded = nullptr;
}

// --- All of them

namespace {

struct Version {
  WorldReleaseNotes Notes{};
  bool IsExpanded = false;  // also when the line comes back
};

class VersionsProvider final : public UICollectionAsyncProvider<Ref<Version>> {
 public:
  explicit VersionsProvider(std::string worldId) : _worldId(std::move(worldId)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    auto notes = co_await WorldDirectoryManager::GetWorldReleaseNotesAsync(_worldId, page.Index);
    std::vector<Ref<Version>> versions;
    // Each note is moved out of the reply, which isn't read again except for HasMore. IsExpanded
    // takes its default, so versions start collapsed.
    for (auto& each : notes.ReleaseNotes) versions.push_back(std::make_shared<Version>(std::move(each)));
    co_return PrefetchResult(std::move(versions), notes.HasMore);
  }
  std::string IdOf(const Ref<Version>& version) const override { return version->Notes.Version; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIWorldReleaseNotes>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    auto& notes = static_cast<UIWorldReleaseNotes&>(cell);
    const auto version = Items()[index];
    // The callback keeps a Ref to the version rather than its index, so it marks the right one
    // even if the items shift. Setting it before BindNotes replaces the one for the version that
    // the cell showed before.
    notes.OnExpanded = [version] { version->IsExpanded = true; };
    notes.BindNotes(version->Notes, version->IsExpanded);
  }

  const std::string _worldId;
};

}  // namespace

Ref<UIWorldVersionHistory> UIWorldVersionHistory::Instantiate(std::string worldId) {
  auto page = UIView::Instantiate<UIWorldVersionHistory>();
  page->_cells->SetProvider(std::make_shared<VersionsProvider>(std::move(worldId)));
  return page;
}

void UIWorldVersionHistory::Bind() { NavigationItem().SetTitle(Strings::version_history); }

}  // namespace Vaziza::UI
