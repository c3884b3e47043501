/*
 * Declares a view with four bound children, three plain elements and one expandable text, and
 * overrides Bind.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIExpandableText;

class GalleryUsers : public UIView {
  VIEW(GalleryUsers)

 protected:
  void Bind() override;

 private:
  BIND(VisualElement, _thumbnails);
  BIND(VisualElement, _figures);
  BIND(UIExpandableText, _text);
  BIND(VisualElement, _tabs);
};

}  // namespace Vaziza::UI
