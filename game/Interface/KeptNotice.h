#pragma once

/// A notice of what holds now. Called for in each frame in which it does, it is there as long as that, and soon gone with it.
/// What concerns one player alone stands in his view.
void KeepNotice(int textId, int player = -1);
