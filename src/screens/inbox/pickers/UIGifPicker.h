#pragma once
#include "core/Newest.h"
#include "core/Timers.h"
#include "social/inbox/Gif.h"
#include "ui/UIView.h"

namespace Vaziza {
struct GifMedia;
}

namespace Vaziza::UI {

class UIImage;
class UIScrollView;
class UITextField;

// GIFs in two columns, those that are popular now or those that somebody looks for.
class UIGifPicker : public UIView {
  VIEW(UIGifPicker)

 public:
  using OnSelected = std::function<void(const Inbox::Gif& gif)>;
  static void Open(OnSelected onGifSelected);
  static Ref<UIGifPicker> Instantiate(OnSelected onGifSelected);
  void ForgetCallbacks() override;

  // The larger one unless it is very large.
  static const Inbox::Gif& GetPreferredGifSize(const GifMedia& media);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Search();
  void Fetch(std::string position);
  void Add(const GifMedia& media);
  void UpdateVisibleGifs();
  void UpdateSoon();

  BIND(UITextField, _search);
  BIND(UIScrollView, _scrollView);
  BIND(VisualElement, _leftColumn);
  BIND(VisualElement, _rightColumn);
  BIND(VisualElement, _nothing);
  OnSelected _onGifSelected;
  CallsDebouncer _searchDebouncer{1};
  Newest _fetch;
  std::string _nextPosition;
  float _leftHeight = 0, _rightHeight = 0;  // in widths of a column
};

// One of them. Those that are far from the screen are not kept.
class UIGifPickerCell : public UIView {
  VIEW(UIGifPickerCell)

 public:
  void BindGif(const Inbox::Gif& gif, std::function<void()> onPress);
  void SetLoaded(bool isLoaded);

 protected:
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  BIND(UIImage, _image);
  std::string _url;
  float _aspect = 1;  // height for each unit of width
  bool _isLoaded = false;
};

}  // namespace Vaziza::UI
