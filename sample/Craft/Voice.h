#pragma once

#include "Writer/Sound.h"

// What the animals of the yard say, and the hero's feet. All of it is computed.

writer::Sound MakeGreeting();  ///< "Hello!", as small animals say it
writer::Sound MakeSqueak();
writer::Sound MakeBirdCall();
writer::Sound MakeSoftLanding();
