/*
 * Runs a countdown on a label by the clock of the test frames and reads the label back, first
 * towards an end and then upwards from a start.
 */
#include "ui/texts/Countdown.h"

#include "ui/TouchTest.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using CountdownTest = TouchTest;

TEST_F(CountdownTest, TellsWhatTheClockSays) {
  using namespace std::chrono_literals;
  auto label = Add<UILabel>();
  const auto begin = frames.clock.UtcNow();
  Countdown countdown;
  // Each call for a text adds to this string, so it also counts the calls: 2.5 seconds give 2, 1
  // and 0, and the end gives another 0.
  std::string texts;
  int ended = 0;
  countdown.Start(*label, {.End = begin + 2500ms,
                           .Text = [&](int seconds) { return texts += fmt::to_string(seconds), texts; },
                           .OnEnd = [&] { ++ended; }});
  frames.Run(170);
  EXPECT_EQ(texts, "2100");  // once each, and the end
  EXPECT_EQ(label->PrelocalizedText(), "2100");
  EXPECT_EQ(ended, 1);

  countdown.Start(*label, {.Since = begin, .Text = [](int seconds) { return fmt::to_string(seconds); }});
  const auto seconds = [&] { return fmt::to_string(static_cast<int>(frames.clock.Seconds())); };
  EXPECT_EQ(label->PrelocalizedText(), seconds());
  frames.Run(90);
  EXPECT_EQ(label->PrelocalizedText(), seconds());
  label->RemoveFromHierarchy();
  frames.clock.Advance(5);
  frames.Run();
  // No frame runs between this and the check, so attaching the label must itself bring the text up
  // to date after the five seconds away.
  root.Add(label);
  EXPECT_EQ(label->PrelocalizedText(), seconds());  // at once
  countdown.Stop();
  const auto last = label->PrelocalizedText();
  frames.Run(90);
  EXPECT_EQ(label->PrelocalizedText(), last);
}

}  // namespace Vaziza::UI
