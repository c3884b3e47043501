/*
 * Declares two gallery views that get their content in Bind, both from sample rewards.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class GalleryRewards : public UIView {
  VIEW(GalleryRewards)

 protected:
  void Bind() override;
};

class GalleryRewardAnimation : public UIView {
  VIEW(GalleryRewardAnimation)

 protected:
  void Bind() override;
};

}  // namespace Vaziza::UI
