/*
 * Drives a text field whose name is checked by a slow question, with tasks that the test answers
 * by hand. Text goes in through Update, frames pass, Request opens a task in answers, and OnAnswer
 * writes the outcome into the log that the steps compare.
 */
#include "ui/fields/TypedRequest.h"

#include "support/Views.h"

namespace Vaziza::UI {

namespace {

// Asks whether a name is free.
struct NameField : UIView {
  ELEMENT(NameField)

 public:
  TypedRequest<bool> check{*this};
  std::string log;
  std::deque<TaskSource<bool>> answers;

  void OnCreated() override {
    check.Request = [this](std::string name) {
      log += name + "? ";
      return answers.emplace_back().GetTask();
    };
    check.OnAnswer = [this](bool isFree) { log += isFree ? "free " : "taken "; };
  }
  std::string TakeLog() { return std::exchange(log, {}); }
};
ELEMENT_CLASS(NameField, UIView)

}  // namespace

TEST(TypedRequest, KnowsOnlyTheTextThatStandsThere) {
  Views views;
  auto field = Engine::Make<NameField>();
  auto type = [&](std::string text, int count) {
    field->check.Update(std::move(text));
    views.frames.Run(count);
  };
  // Ten frames are too short a rest for a question and forty are enough, so "an" is never asked
  // about.
  type("an", 10);
  type("ann", 40);
  type("anna", 40);
  EXPECT_EQ(field->TakeLog(), "ann? anna? ");
  // Comes for "ann" while "anna" stands there, so it is dropped.
  field->answers[0].Finish(true);
  views.frames.Run(2);
  EXPECT_FALSE(field->check.Answer());
  field->answers[1].Finish(false);
  views.frames.Run(2);
  EXPECT_EQ(field->TakeLog(), "taken ");
  EXPECT_EQ(field->check.Answer(), false);
  type("anna", 40);
  EXPECT_EQ(field->TakeLog(), "taken ");
  type("ann", 0);
  EXPECT_FALSE(field->check.Answer());

  views.frames.Run(40);
  field->answers[2].Fail(std::make_exception_ptr(Error("no network")));
  views.frames.Run(2);
  EXPECT_EQ(views.frames.TakeErrors().size(), 1);
  type("ann", 40);
  EXPECT_EQ(field->TakeLog(), "ann? ann? ");

  // A false now counts as passing, so the answer lapses and the same text is asked about again
  // within the 400 frames.
  field->check.IsPassing = [](bool isFree) { return !isFree; };
  field->answers[3].Finish(false);
  views.frames.Run(400);
  EXPECT_EQ(field->TakeLog(), "taken ann? ");

  field->Dispose();
  // The copy keeps the source usable, as answers goes with the field. A late answer must neither
  // reach the field nor hold it.
  const auto answer = field->answers[4];
  const auto gone = Weak<Engine::VisualElement>(field);
  field = nullptr;
  TaskSource(answer).Finish(true);
  views.frames.Run(2);
  EXPECT_TRUE(gone.expired());
}

}  // namespace Vaziza::UI
