#pragma once

#include "Base/Memory_K.h"

/// The session that the players share. Everybody plays on this machine, so the only implementation carries no
/// traffic; what it does give is the clock that the frame steps by.
class NetManager_K : public EngineAllocated {
public:
    enum class State { Idle = 0, Connected = 2 };

    virtual ~NetManager_K() = default;

    /// Seconds, read now.
    virtual double SampleClock() = 0;
    virtual int    Open() { return 0; }
    virtual int    Connect(const char* session) { return 0; }

    bool IsConnected() const { return Connection == State::Connected; }

protected:
    State Connection = State::Idle;
};

/// A session of one machine. Its clock is the application's.
class NetManager_Virtual_K : public NetManager_K {
public:
    /// What opening or joining a session answers where there is no network.
    static constexpr int NoNetwork = 10;

    double SampleClock() override;
    int    Open() override { return NoNetwork; }
    int    Connect(const char*) override { return NoNetwork; }
};
