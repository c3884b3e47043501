/*
 * Binds the progress bar in two steps, the abstract base with its range, value, title and class
 * names, then the concrete bar that scripts can create in their world.
 */
#include "engine/ui/ProgressBar.h"

#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "ui/texts/TextDirection.h"

namespace Vaziza::Lua {

namespace {

using namespace Engine;
using P = AbstractProgressBar;

// There is no New here, so scripts construct the derived ProgressBar instead.
const Bound base = Bind<P, BindableElement>("AbstractProgressBar")
    .StaticProperty<"ussClassName", [] { return P::UssClassName; }>()
    .StaticProperty<"containerUssClassName", [] { return P::ContainerUssClassName; }>()
    .StaticProperty<"titleUssClassName", [] { return P::TitleUssClassName; }>()
    .StaticProperty<"titleContainerUssClassName", [] { return P::TitleContainerUssClassName; }>()
    .StaticProperty<"progressUssClassName", [] { return P::ProgressUssClassName; }>()
    .StaticProperty<"backgroundUssClassName", [] { return P::BackgroundUssClassName; }>()
    .Property<"highValue", &P::HighValue, &P::SetHighValue>().Property<"lowValue", &P::LowValue, &P::SetLowValue>()
    .Property<"value", &P::Value, &P::SetValue>().Method<"SetValueWithoutNotify", &P::SetValueWithoutNotify>()
    .Property<"title", &P::Title, [](P& bar, std::string title) {
      // Writes to the label through ShowText, as other texts do, so that right-to-left titles are
      // handled in the same place.
      UI::ShowText(bar.TitleLabel(), std::move(title));
    }>();

const Bound progressBar = Bind<ProgressBar, P>("ProgressBar")
    .New<[] { return WorldElements::Here().Make<ProgressBar>(); }>();

}  // namespace

}  // namespace Vaziza::Lua
