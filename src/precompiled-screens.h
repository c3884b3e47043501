// For the screens: besides the common headers those that nearly every screen includes. What a screen binds is
// instantiated here once (a third less time for each of their sources).
#pragma once
#include "precompiled.h"

#include "commands/PopupCommands.h"
#include "core/AsyncContext.h"
#include "core/tween/Tween.h"
#include "net/ISession.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/pages/UINavigationController.h"
#include "ui/pages/UINavigationView.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

template <class... T>
constexpr bool AreBindable = (sizeof(Bound<T>) && ...);
static_assert(AreBindable<Engine::VisualElement, UIButton, UICollection, UIEmptyState, UIImage, UILabel, UITextField,
                          UIUserThumbnail>);

}  // namespace Vaziza::UI
