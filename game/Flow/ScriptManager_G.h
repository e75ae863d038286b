#pragma once

#include "Agents/ABC_ScriptManager.h"

/// The game's side of the engine: schedules its agents and hears what the engine does.
class ScriptManager_G : public ABC_ScriptManager {
public:
    ~ScriptManager_G() override;

    void Init() override;
    void ReleaseEngineClassTables() override;
};
