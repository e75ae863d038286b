#pragma once

#include "Interface/Pages/PageCollect.h"

/// How many things of a lesson were found. The level's stars are counted beside it.
class PageTutorial : public PageCollect {
public:
    bool IsToBeDrawn() const override;
};
