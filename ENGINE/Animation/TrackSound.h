#pragma once

#include "Animation/MessageTrack.h"
#include "Services/SoundManager_K.h"

// Sounds that animations start and stop by their messages.

/// Some messages are meant for every second time only: false when this wasn't one.
bool K_StartTrackVoice(const TrackMessage& message, const Node_K* source, SoundBone bone = {});
/// As loud as the message says. False when it was meant for another time.
bool K_StartTrackSound(const TrackMessage& message, const Node_K* source, SoundBone bone = {});
/// Sounds that loop fade out within a second, others end at once or, with onlyLoops, go on.
void K_StopTrackSound(const TrackMessage& message, const Node_K* source, bool onlyLoops = false);
