#pragma once

#include "Services/Movie_K.h"

/// Adds movies over the whole window. No frame of the game runs meanwhile; Return or Escape end them.
class WinMovie_K : public Movie_K {
public:
    bool Init() override;
    bool PlayFullScreen(std::string_view name, bool flag) override;
};
