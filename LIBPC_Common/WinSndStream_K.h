#pragma once

#include "Kernel/BaseStream_K.h"
#include "Resources/SoundFile_K.h"
#include "Services/SoundManager_K.h"
#include "platform/SoundMixer.h"

#include <deque>
#include <memory>
#include <string>
#include <vector>

/// Sound that is read from its file while it plays. A ring of two halves sounds without end; whenever one half has been
/// played, it is filled with what comes next. Music may jump between its markers.
///
/// Positions count bytes of unpacked sound from its beginning.
class WinSndStream_K : public BaseStream_K {
public:
    static constexpr size_t HalfSize = 128 * 1024;

    static bool CanPlay(const SoundFileInfo& info);

    WinSndStream_K(platform::SoundMixer& mixer, std::string_view name, const SoundFileInfo& info);
    ~WinSndStream_K() override { Close(); }

    bool OpenFile(std::string_view path);
    /// Reads from a file that somebody else keeps open; first what tells how loud the voice is, if anything.
    void OpenShared(int16_t streamId, uint32_t envelopePosition, uint32_t envelopeSize);
    void Close();
    /// For one that isn't open yet: not from its beginning.
    void StartAt(float seconds);

    /// Once a frame while it plays. False: it is over.
    bool Update();
    void Pause(bool on);
    void Play();

    void AddJump(Name_K begin, Name_K end, SoundManager_K::JumpAt when, bool clearQueue);

    bool                        IsLoading() const { return !Loaded; }  ///< the first of it isn't there yet
    float                       GetPosition() const;                   ///< seconds from the beginning of the file's sound
    int                         GetMarkerCount() const { return static_cast<int>(Markers.size()); }
    bool                        IsFromBank() const { return Shared; }  ///< a dialogue
    const std::string&          GetName() const { return Name; }
    const std::vector<uint8_t>& GetEnvelope() const { return Envelope; }

    bool                 Loops = false;
    platform::SoundVoice Output;

    void OnOpened(bool failed, int64_t fileSize, intptr_t userWord) override;
    void OnRead(bool failed, int64_t size, intptr_t userWord) override;

private:
    struct Jump {
        Name_K                 Begin, End;
        SoundManager_K::JumpAt When;
    };
    struct Request {
        size_t   RingOffset;
        uint32_t Position;
        uint32_t Size;  ///< unpacked
        bool     IsEnvelope;
    };
    /// Where the sound goes on somewhere else than where it was.
    struct Border {
        uint64_t Played;  ///< bytes since the start
        uint32_t Position;
        bool     IsLoop;
    };

    void     FillBoth();
    void     Fill();
    void     ReadNext();
    uint32_t Take(size_t ringOffset, uint32_t size);
    bool     TakeJump(uint32_t reach, uint32_t& distance);
    bool     IsBorderFor(const Jump& jump, const SoundMarker& marker);
    bool     EnterSection(const Jump& jump);
    void     GoTo(uint32_t position, bool isLoop);
    uint64_t GetPlayed() const;

    std::string              Name;
    SoundFileInfo            Info;
    uint32_t                 Length = 0;  ///< of the whole sound
    std::vector<SoundMarker> Markers;     ///< by position
    std::deque<Jump>         Jumps;

    // What is read next.
    uint32_t SectionStart = 0, SectionEnd = 0;
    uint32_t ReadPosition  = 0;
    size_t   NextMarker    = 0;
    int      MarkersPassed = 0;
    int      FillHalf      = 0;
    uint64_t Filled        = 0;      ///< bytes since the start, silence included
    uint64_t EndAt         = NoEnd;  ///< of `Filled`, where the sound ended

    std::deque<Request>    Requests;  ///< the first one is being read
    std::vector<std::byte> Staging;
    std::vector<uint8_t>   Envelope;

    // What is heard.
    int                PlayHalf     = 0;
    uint64_t           HalvesPlayed = 0;
    std::deque<Border> Borders;  ///< the first is behind what is heard, the others before it

    bool Shared = false;
    bool Loaded = false;
    bool Paused = false;

    static constexpr uint64_t NoEnd = ~uint64_t{};
};
