#pragma once

#include "Creatures/Player_G.h"

// The characters that a player can be. The name of each is at once that of its class, its bigfile and its library
// object. They differ in little more than what they answer to their mover.

// ---- The small heroes ----------------------------------------------------------------------------------------------

/// Can do all that the levels ask for.
class SmallHero : public Player_G {
public:
    bool IsFreeRoamingHero() const override { return true; }
    bool CanJump() const override { return true; }
    bool CanDoubleJump() const override { return true; }
    bool CanUseBumpers() const override { return true; }
    bool CanCatchRopesAndPoints() const override { return true; }
    bool CanStickToSurfaces() const override { return true; }
    bool ShowsActionHints() const override { return true; }
};

class P_PAKO : public AgentClassOf<P_PAKO, SmallHero> {
public:
    std::string GetDisplayName() const override;
    /// His head looks around, and his body leans.
    void OnRegisterInGame(HandleTo<Game_K> game) override;
};

class P_PAKO_R : public AgentClassOf<P_PAKO_R, SmallHero> {
public:
    std::string GetDisplayName() const override;
};

class P_BORIN : public AgentClassOf<P_BORIN, P_PAKO> {
public:
    std::string GetDisplayName() const override;
};

class P_VESK_M : public AgentClassOf<P_VESK_M, P_PAKO> {
public:
    std::string GetDisplayName() const override;
};

/// On the run, in a chase.
class P_PAKO_C : public AgentClassOf<P_PAKO_C, SmallHero> {
public:
    bool HasRunVariants() const override { return true; }
    bool ShowsActionHints() const override { return false; }
};

// ---- The computer's racers -----------------------------------------------------------------------------------------

class P_AIBORI : public AgentClassOf<P_AIBORI, P_BORIN> {
public:
    bool IsComputerDriven() const override { return true; }
};

class P_AIBROM : public AgentClassOf<P_AIBROM, P_AIBORI> {
public:
    std::string GetDisplayName() const override;
};

class P_AIVESK : public AgentClassOf<P_AIVESK, P_AIBORI> {
public:
    std::string GetDisplayName() const override;
};

// ---- For mini-games: they only walk and dash, or stay at their station ---------------------------------------------

template <class Character>
class AtStation : public Character {
public:
    ::State GetInitialState() const override { return State::StaticWait; }
};

class P_P_BUT : public AgentClassOf<P_P_BUT, Player_G> {};
class P_PAKO_S : public AgentClassOf<P_PAKO_S, Player_G> {};
class P_PAKO_T : public AgentClassOf<P_PAKO_T, Player_G> {};
class P_P_SWMK : public AgentClassOf<P_P_SWMK, Player_G> {};
class P_P_SWKN : public AgentClassOf<P_P_SWKN, Player_G> {};
class P_P_BKD : public AgentClassOf<P_P_BKD, AtStation<Player_G>> {};
class P_P_SOUP : public AgentClassOf<P_P_SOUP, AtStation<Player_G>> {};

class P_P_WCCT : public AgentClassOf<P_P_WCCT, Player_G> {
public:
    float GetJumpHeight() const override { return 0.2f; }
};

class P_FISH : public AgentClassOf<P_FISH, Player_G> {
public:
    bool    IsFishing() const override { return true; }
    ::State GetInitialState() const override { return State::FishingWait; }
};

// ---- The human cook ------------------------------------------------------------------------------------------------

class P_MORVEN : public AgentClassOf<P_MORVEN, Player_G> {
public:
    bool IsHumanCook() const override { return true; }
    bool CanDash() const override { return false; }
};

class P_M_PAKO : public AgentClassOf<P_M_PAKO, P_MORVEN> {};
class P_M_CAKE : public AgentClassOf<P_M_CAKE, AtStation<P_MORVEN>> {};
class P_PLAT01 : public AgentClassOf<P_PLAT01, AtStation<P_MORVEN>> {};
class P_SOUP01 : public AgentClassOf<P_SOUP01, AtStation<P_MORVEN>> {};
class P_M_CREP : public AgentClassOf<P_M_CREP, AtStation<P_MORVEN>> {};
class P_M_POTA : public AgentClassOf<P_M_POTA, AtStation<P_MORVEN>> {};
class P_P_COL : public AgentClassOf<P_P_COL, AtStation<P_MORVEN>> {};
class P_M_WASH : public AgentClassOf<P_M_WASH, AtStation<P_MORVEN>> {};
class P_M_WASH2 : public AgentClassOf<P_M_WASH2, P_M_WASH> {};
