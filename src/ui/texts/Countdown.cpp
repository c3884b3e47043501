#include "ui/texts/Countdown.h"

#include "base/Numbers.h"
#include "engine/ui/Event.h"
#include "l10n/LocalizedString.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

void Countdown::Start(UILabel& label, Options options) {
  if (!options.Text) options.Text = [](int32_t seconds) { return LocalizedValue::TimeLeft(seconds).Value; };
  const auto shared = std::make_shared<const Options>(std::move(options));
  _ticking.clear();
  // Elements that are on no panel have no time; afterwards the text is old.
  _ticking.push_back(label.RegisterCallback<Engine::AttachToPanelEvent>([this, &label, shared] { Tick(label, shared); }));
  Tick(label, shared);
}

void Countdown::Tick(UILabel& label, Ref<const Options> options) {
  constexpr double Beyond = 0.001;  // seconds after a text is due, lest the old one comes once more
  const auto now = Clock::Current().UtcNow();
  const std::chrono::duration<double> time = options->End ? *options->End - now : now - options->Since.value_or(now);
  const double seconds = std::max(time.count(), 0.0);
  label.SetPrelocalizedText(options->Text(Saturate<int32_t>(seconds)));
  _ticking.resize(1);
  if (options->End && seconds == 0) {
    if (!options->OnEnd) return;
    // Not at once: whoever starts it, or adds the label, may be in the middle of opening what the end closes.
    _ticking.push_back(label.Schedule([this, onEnd = options->OnEnd] {
      const auto ended = std::exchange(_ticking, {});
      onEnd();
    }));
    return;
  }
  const double past = std::fmod(seconds, options->Period);
  const double next = options->End ? past : options->Period - past;
  _ticking.push_back(label.Schedule([this, &label, options] { Tick(label, options); }, {.delay = next + Beyond}));
}

}  // namespace Vaziza::UI
