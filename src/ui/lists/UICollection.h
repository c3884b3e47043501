#pragma once
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UICollectionSection.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

// A list of any length. Its children are sections; only what can be seen of their cells exists.
//
//   <UICollection style="flex-grow: 1">
//     <UICollectionSection>
//       <UILabel key="friends" class="title"/>
//       <UICollectionCells name="_friends" layout-spacing="8"/>
//     </UICollectionSection>
//   </UICollection>
class UICollection : public UIView {
  ELEMENT(UICollection)

 public:
  static constexpr std::string_view UssClassName = "collection";

  UICollection() : UICollection(nullptr) {}
  explicit UICollection(Ref<UIScrollView> scrollView);  // none: one of its own

  VisualElement& ContentContainer() override { return ScrollView()->ContentContainer(); }
  const Ref<UIScrollView>& ScrollView() const { return _scrollView; }
  std::span<const Ref<UICollectionSection>> Sections() const { return _sections; }

  ScrollViewMode Mode() const { return _scrollView->Mode(); }
  void SetMode(ScrollViewMode mode);
  bool IsReversed() const { return _scrollView->IsReversed(); }
  void SetReversed(bool reversed) { _scrollView->SetReversed(reversed); }
  void SetFadeEdges(bool fade) { _scrollView->SetShouldFadeEdges(fade); }
  void SetHaptics(bool haptics) { _scrollView->SetHaptics(haptics); }
  bool GesturePriority() const { return _gesturePriority; }  // as it was set: markup does, unless a template stands for it
  void SetGesturePriority(bool priority) { _scrollView->SetGesturePriority(_gesturePriority = priority); }
  bool RecycleOnHide = false;  // there are no cells while nobody can see them
  void SetRecycleOnHide(bool recycle) { RecycleOnHide = recycle; }

  void InitializeSections();  // when it is built in code, once its sections are in it

  // Items come and go only in here. Batches do not contain others.
  void PerformUpdates(const std::function<void()>& updates);
  bool IsPerformingUpdates() const { return _isPerformingUpdates; }
  void UpdateSoon(std::function<void()> updates);  // now, or in the next frame if the list is being laid out
  void UpdateVisibleRange();
  void Rebuild(bool invalidateSections);  // ordinary elements in it have another size; optionally, cells too

  // An item comes to the beginning of the list, that far below its edge: as soon as it is there and can be reached,
  // unless somebody scrolls before.
  void ScrollTo(UICollectionCells& cells, int cellIndex, float padding = 0);
  void KeepPlace();  // the item with which the view begins is there again once all have other sizes
  struct Place {
    size_t Section;
    int Cell;
    float Padding;
  };
  std::optional<Place> CurrentPlace() const;  // where the view begins; none: at the beginning of the list
  void ScrollTo(const Place& place);          // of a list that had the same sections
  bool IsInHand() const;  // somebody presses something, or it moves: nothing shall be taken away from under the finger
  void ScrollToEnd();
  void ScrollToBeginning();  // smoothly
  void ScrollToBeginning(float animationDuration) { _scrollView->ScrollToBeginning(animationDuration); }

  // --- For sections and cells: lengths and places along the axis

  bool IsVertical() const { return Mode() == ScrollViewMode::Vertical; }
  Engine::Translate Along(float way) const {
    return IsVertical() ? Engine::Translate{0, way} : Engine::Translate{way, 0};
  }
  void SetElementSize(VisualElement& element, float size) const;
  float GetElementSize(const VisualElement& element) const;  // 0 if it has none
  void ClearElementSize(VisualElement& element) const;
  float PositionOf(const VisualElement& placed) const;  // a section, or a cell in one
  void Unmirror(VisualElement& element) const;  // in lists that are mirrored as a whole

 protected:
  void Bind() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnWillDispose() override;

 private:
  struct ScrollRequest {
    Weak<VisualElement> cells;
    int index = 0;
    float padding = 0;
  };
  void OnScrolled();
  void LayOut();
  void CarryOutScrollRequest();

  const Ref<UIScrollView> _scrollView;
  std::vector<Ref<UICollectionSection>> _sections;
  std::vector<Connection> _listening;
  std::optional<ScrollRequest> _scrollRequest, _lastRequest;
  float _lastOffset = 0;  // to which that has led
  Vector2 _lastSize;
  bool _gesturePriority = false, _areSectionsKnown = false, _hasBeenDisplayed = false;
  bool _isPerformingUpdates = false, _isLayingOut = false, _needsLayout = false;
};

}  // namespace Vaziza::UI
