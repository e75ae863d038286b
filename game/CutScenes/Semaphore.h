#pragma once

struct CollectedMessage;

/// The keys by which a cut-scene's nodes place the signaller and the camera of a SEMAPHORE mission. Nothing without one.
void DirectSemaphore(const CollectedMessage& message);
