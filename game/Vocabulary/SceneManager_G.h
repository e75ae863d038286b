#pragma once

class Game_K;
class Node_K;

/// Looks after one kind of thing in a level: ropes, prompts, spawn points. ScriptManager_G tells all of them, in the order of
/// its list, what happens to the game.
class SceneManager_G {
public:
    /// It is seen for the first time. All of its nodes are added next.
    virtual void OnGameStart(Game_K& game) {}

    // The root of a tree and all below it: the whole world at the start, later the parts of it that come and go.
    virtual void OnNodesAdded(Node_K& root) {}
    virtual void OnNodesRemoved(Node_K& root) {}

    /// It has gone, and all of its things with it.
    virtual void Clear() {}

protected:
    ~SceneManager_G() = default;
};
