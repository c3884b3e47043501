/*
 * Turns the story tables that the servers send into values the rest of the program can hold.
 * Cutscene::Read builds the whole tree, handing each speaker and each node to its own Read, while
 * the choices are read in place within their node.
 */
#include "events/season/Cutscene.h"

#include "avatar/Outfit.h"
#include "core/Dates.h"
#include "net/WireRead.h"

namespace Vaziza {

using flatbuffers::GetString;

// The values are given by position, so their order must stay that of the struct's fields. A table
// without an outfit leaves Outfit null.
CutsceneSpeaker CutsceneSpeaker::Read(const fbs::room::story::CutsceneSpeaker& table) {
  const auto* outfit = table.outfit();
  return {GetString(table.id()), GetString(table.name()), GetString(table.image_url()),
          outfit ? std::make_shared<Vaziza::Outfit>(Outfit::Read(outfit, nullptr)) : nullptr};
}

CutsceneNode CutsceneNode::Read(const fbs::room::story::CutsceneNode& table) {
  return {.Id = GetString(table.id()),
          .Text = GetString(table.text()),
          .NextId = GetString(table.next_id()),
          .Choices = ReadAll(table.choices(),
                             [](const fbs::room::story::CutsceneChoice& choice) {
                               return CutsceneChoice{GetString(choice.text()), GetString(choice.next_id())};
                             }),
          .SpeakerId = GetString(table.speaker_id()),
          .AudioUrl = GetString(table.audio_url()),
          .BackgroundImageUrl = GetString(table.background_image_url()),
          .Emote = GetString(table.emote())};
}

// The time until it unlocks is itself optional: without it UnlocksAt stays empty, which differs
// from a span of 0.
Cutscene Cutscene::Read(const fbs::room::story::Cutscene& table) {
  const auto* unlocksIn = table.unlocks_in();
  return {.Id = GetString(table.id()),
          .Title = GetString(table.title()),
          .ImageUrl = GetString(table.image_url()),
          .Speakers = ReadAll(table.speakers(), CutsceneSpeaker::Read),
          .Nodes = ReadAll(table.cutscene_nodes(), CutsceneNode::Read),
          .Status = table.status(),
          .UnlocksAt = unlocksIn ? std::optional(ToDateTimeRelative(unlocksIn->value())) : std::nullopt};
}

}  // namespace Vaziza
