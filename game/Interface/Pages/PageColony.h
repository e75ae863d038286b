#pragma once

#include "Interface/Pages/PageCollect.h"

/// How many members of a colony were found.
class PageColony : public PageCollect {
public:
    bool IsToBeDrawn() const override;
};
