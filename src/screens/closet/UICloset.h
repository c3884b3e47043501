#pragma once
#include "core/Newest.h"
#include "screens/closet/ClosetMode.h"
#include "screens/closet/Wardrobe.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UIPageView.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

class UIBottomDrawer;
class UIButton;
class UIClosetPetInventory;
class UIClosetStage;
class UIColorCellList;
class UIItemsTabBar;
class UIMyItemsSearchBar;

// Where one dresses: the user's avatar stands there, and wears what is tapped below at once. What for, the mode says.
//
//   ScheduleCommand(OpenCloset{.PageId = "pets"});
class UICloset : public UINavigationView, public IPanelConfigurator, private UIPageViewProvider {
  VIEW(UICloset)

 public:
  static Ref<UICloset> Instantiate(ClosetMode mode = {});
  void ShouldClose(UIPopup::CloseDelegate answer);  // asks about changes that nobody has saved

  const Ref<Wardrobe>& Clothes() const { return _wardrobe; }
  std::string_view PanelClass() const override { return "panel-controller-closet"; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

 private:
  enum class Tab { Closet, Outfits, Collections };

  // Beginning
  void SetUp();
  Task<> LoadClothes();
  std::vector<Ref<ClothingItem>> OfferedClothes() const;
  bool IsOffered(const ClothingItem& item) const;
  std::vector<PageGroup> FindPages() const;
  void ShowNotices();

  // What is shown
  Ref<UIView> ViewForPage(int pageIndex) override;
  void OpenPage(PageGroup page);
  void OnPageChanged(int index);
  void SelectTab(Tab tab);
  void Refresh();
  void LayOut();
  void ShowSearch(bool focus = true);
  void HideSearch();
  void ShowFilters();
  void FilterChanged();
  // What opens over the pages, with the way back named; none: the pages again.
  void ShowPanel(Ref<UIView> panel);
  void ShowPet(const Ref<PetItem>& pet);

  // The end
  Ref<AsyncContext> Save();  // none if nothing has to be sent
  bool IsUnsaved() const { return _mode.IsOwn() && _isSetUp && _wardrobe->Editor.IsChanged(); }
  Task<bool> MayLeaveAsync();
  Task<bool> MayUseColors();
  bool ShowNotOwned() const;
  void ReportSave(const Vaziza::Outfit& saved);
  void OpenCamera();
  bool CloseInner();  // false: there is nothing to close but the closet
  void GoBack();

  BIND(UIClosetStage, _stage);
  BIND(VisualElement, _backButton);
  BIND(VisualElement, _labeledBackButton);
  BIND(UILabel, _title);
  BIND(VisualElement, _cameraButton);
  BIND(UIButton, _saveButton);
  BIND(UILabel, _saveButtonText);
  BIND(UIBottomDrawer, _drawer);
  BIND(VisualElement, _leftSideButtons);
  BIND(VisualElement, _ootdButton);
  BIND(VisualElement, _bodyButton);
  BIND(VisualElement, _layersButton);
  BIND(VisualElement, _steps);
  BIND(VisualElement, _rotateButton);
  BIND(VisualElement, _undoSideButton);
  BIND(VisualElement, _redoSideButton);
  BIND(VisualElement, _mainTabContainer);
  BIND(VisualElement, _closetView);
  BIND(UIItemsTabBar, _tabBar);
  BIND(UIMyItemsSearchBar, _searchBar);
  BIND(UIPageView, _views);
  BIND(VisualElement, _skeleton);
  BIND(UIColorCellList, _itemColors);
  BIND(VisualElement, _outfitsViewContainer);
  BIND(VisualElement, _collectionsViewContainer);
  BIND(VisualElement, _panelContainer);
  BIND(VisualElement, _footer);
  BIND(VisualElement, _footerGround);
  BIND(VisualElement, _closetButton);
  BIND(VisualElement, _outfitsButton);
  BIND(VisualElement, _collectionsButton);

  const Ref<Wardrobe> _wardrobe = std::make_shared<Wardrobe>();
  ClosetMode _mode;
  std::vector<Ref<ClothingItem>> _lent;  // in place of, or besides, the user's own
  std::vector<PageGroup> _pages;
  PageGroup _page = PageGroup::All;
  Tab _tab = Tab::Closet;
  fbs::geometry::IsoDirection _direction = fbs::geometry::IsoDirection::FrontRight;
  Ref<UIView> _panel;  // that is open
  Ref<UIClosetPetInventory> _petInventory;  // the same, if it is that
  struct {
    int Changes = 0, Bindings = 0;
    bool IsSaved = false;
  } _pets;  // since the last time that the outfit was saved
  bool _isPetOnlySeen = false;  // it was put on to be looked at
  bool _isSetUp = false, _isSaved = false;
  Weak<UIView> _question;  // whether to save
  Newest _setUp, _ootdCheck;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
