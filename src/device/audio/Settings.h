/*
 * Declares the audio and haptic settings, with the functions that limit their values and those
 * that mute. The volumes are given ToVolume, which keeps a value between 0 and 1. Music is muted
 * by writing 0 to its volume, and PreviousMusicVolume holds what to go back to.
 */
#pragma once
#include "device/SettingsStore.h"

namespace Vaziza::Settings {

inline constexpr float DefaultVolume = 1, ReducedVolume = 0.7f;
inline float ToVolume(float value) { return std::clamp(value, 0.0f, 1.0f); }
// Zero or less becomes 1, so that unmuting cannot lead back to silence: 0 gives 1, while 0.3 stays
// 0.3.
inline float ToAudible(float value) { return value > 0 ? value : 1; }
void MusicVolumeWritten(const float& before, const float& now);
void SoundVolumeWritten(const float& before, const float& now);
void VideoVolumeWritten(const float& before, const float& now);
void HapticFeedbackWritten(const bool& before, const bool& now);
SETTING(float, MusicVolume, "Vaziza.Audio.MusicVolume", 1, {ToVolume, MusicVolumeWritten});
SETTING(float, SoundVolume, "Vaziza.Audio.SoundVolume", 1, {ToVolume, SoundVolumeWritten});
SETTING(float, VideoVolume, "Vaziza.Audio.VideoVolume", 1, {ToVolume, VideoVolumeWritten});
SETTING(float, VoiceCallsVolume, "Vaziza.Audio.VoiceCallsVolume", 1, {ToVolume});
SETTING(float, VoiceChannelsVolume, "Vaziza.Audio.VoiceChannelsVolume", 1, {ToVolume});
SETTING(float, PreviousMusicVolume, "Vaziza.Audio.PreviousMusicVolume", 1, {ToAudible});  // to go back to
SETTING(float, PreviousSoundVolume, "Vaziza.Audio.PreviousSoundVolume", 1);
SETTING(bool, HapticFeedback, "Vaziza.Audio.HapticFeedback", true, {nullptr, HapticFeedbackWritten});
SETTING(bool, AudioPostProcessing, ".Vaziza.Performance.AudioPostProcessing", true);
inline bool IsMusicMutedOnStartup = false;
inline bool AreSoundEffectsMuted() { return SoundVolume.Get() <= 0; }
bool AreVideosMuted();
// The current volume is not noted here: PreviousMusicVolume has to be written before, or unmuting
// goes back to an older value.
inline void MuteMusic(bool muted) { MusicVolume.Set(muted ? 0 : PreviousMusicVolume.Get()); }
void MuteVideos(bool muted);  // until the next start, whatever their volume

}  // namespace Vaziza::Settings
