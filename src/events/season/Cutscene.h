/*
 * Holds a told scene as plain values: nodes of text, the choices that lead on from them, and those
 * who speak. Nodes, choices and speakers refer to one another by id strings instead of pointers,
 * so a Cutscene can be copied whole, as happens when its Status changes.
 */
#pragma once
#include "base/Clock.h"

namespace Vaziza {

class Outfit;

struct CutsceneSpeaker {
  std::string Id{}, Name{}, ImageUrl{};
  Ref<const Vaziza::Outfit> Outfit{};  // none: there is only the picture

  static CutsceneSpeaker Read(const fbs::room::story::CutsceneSpeaker& table);
};

struct CutsceneChoice {
  std::string Text{}, NextId{};
};

struct CutsceneNode {
  std::string Id{}, Text{}, NextId{};
  std::vector<CutsceneChoice> Choices{};
  std::string SpeakerId{}, AudioUrl{}, BackgroundImageUrl{}, Emote{};

  static CutsceneNode Read(const fbs::room::story::CutsceneNode& table);
};

// A part of the story that somebody tells over the telephone.
struct Cutscene {
  using CutsceneStatus = fbs::room::story::CutsceneStatus;

  std::string Id{}, Title{}, ImageUrl{};
  std::vector<CutsceneSpeaker> Speakers{};
  std::vector<CutsceneNode> Nodes{};
  // Two statuses for the same scene are merged with std::max, so the order of the enum's values
  // matters.
  CutsceneStatus Status = CutsceneStatus::NONE;
  std::optional<Clock::Utc> UnlocksAt{};

  static Cutscene Read(const fbs::room::story::Cutscene& table);
  bool IsWatched() const { return Status == CutsceneStatus::WATCHED; }
};

}  // namespace Vaziza
