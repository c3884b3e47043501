/*
 * Fills three lists with numbered cells and answers a pull to refresh. Fill gives a list a
 * provider that makes GalleryCells and calls Show on them with an index, which decides both the
 * number and the length of the text.
 */
#include "ui/gallery/lists/GalleryLists.h"

#include "ui/VisualElementExtensions.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

namespace {

class GalleryCell : public UIRecyclableCell {
  ELEMENT(GalleryCell)

 public:
  GalleryCell() : _label(Engine::Make<UILabel>()) {
    AddToClassList("gallery__cell");
    AddPhysical(_label);
  }
  void Show(int index) {
    std::string text = fmt::format("{}", index + 1);
    // Adds 0, 3, 2 or 1 sentences for the indices 0 to 3, then starts over. Lists without text
    // pass 4 * index, where the remainder is 0, so their cells hold bare numbers: 1, 5, 9.
    for (int i = 0; i < index * 7 % 4; ++i) text += " Some longer text that needs a line of its own.";
    _label->SetPrelocalizedText(std::move(text));
    BindPress(*this, [] {}, {.effect = PressEffect::Highlight});
  }

 private:
  const Ref<UILabel> _label;
};
ELEMENT_CLASS(GalleryCell, UIRecyclableCell)

void Fill(UICollectionCells& cells, int count, bool hasText) {
  cells.SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return Engine::Make<GalleryCell>(); },
      [hasText](UIView& cell, int index) { static_cast<GalleryCell&>(cell).Show(hasText ? index : 4 * index); }));
  cells.Provider()->AddCells(count);
}

}  // namespace

VIEW_CLASS(GalleryLists, UIView)

void GalleryLists::Bind() {
  Fill(*_people, 30, false);
  Fill(*_items, 8, false);
  Fill(*_messages, 1000, true);
  _messages->Select(2);
  _messages->SetLoading(true);
  // The wait before hiding the indicator starts in the callback of SetRefreshing, not at the pull
  // itself.
  _refresh->OnRefresh = [this] {
    _refresh->SetRefreshing(true, [this] {
      Schedule([this] { _refresh->SetRefreshing(false); }, {.delay = 2}).Keep();
    });
  };
}

}  // namespace Vaziza::UI
