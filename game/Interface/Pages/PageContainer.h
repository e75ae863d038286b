#pragma once

#include "Interface/Pages/PageCollect.h"

/// How many of a mission's sub-missions were won.
class PageContainer : public PageCollect {
public:
    bool IsToBeDrawn() const override;
};
