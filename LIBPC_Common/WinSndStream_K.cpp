/*
 * Streams a sound through a ring that its voice repeats without end. Fill decides what comes next,
 * be it more of the section, a loop, a jump or silence, and queues it as requests; ReadNext and
 * OnRead work these off one at a time, unpack them and write them into the ring. Update watches
 * the play cursor and has the half just left filled again. Filled runs ahead with what has been
 * queued and GetPlayed follows with what is heard; Borders and EndAt are kept on that same scale.
 */
#include "LIBPC_Common/WinSndStream_K.h"

#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Adpcm.h"
#include "Resources/StreamManager_K.h"

#include <algorithm>

namespace {

std::shared_ptr<platform::SoundSamples> MakeRing(const SoundFileInfo& info)
{
    auto ring      = std::make_shared<platform::SoundSamples>();
    ring->Channels = info.Channels;
    ring->Rate     = static_cast<int>(info.Rate);
    ring->Values.resize(2 * WinSndStream_K::HalfSize / sizeof(int16_t));
    return ring;
}

// Only whole frames or whole packed blocks count; a rest at the end is dropped. Stereo PCM of 1003
// bytes has frames of 4 bytes and gives 1000.
uint32_t UnpackedSize(const SoundFileInfo& info)
{
    const size_t frame = 2 * size_t{ info.Channels };
    if (info.FormatTag == SoundFileInfo::Pcm)
        return static_cast<uint32_t>(info.DataSize / frame * frame);
    return static_cast<uint32_t>(info.DataSize / Adpcm::BlockSize(info.Channels) * Adpcm::DecodedBlockSize(info.Channels));
}

/// A shorter sound or section would be read in too many pieces.
uint32_t ShortestSection(const SoundFileInfo& info)
{
    // An empty section that loops would even keep Fill going round for ever, without a byte of
    // progress.
    return static_cast<uint32_t>(Adpcm::DecodedBlockSize(info.Channels));
}

}  // namespace

bool WinSndStream_K::CanPlay(const SoundFileInfo& info)
{
    constexpr uint32_t lowest = 100, highest = 100'000, largest = 1u << 30;
    const bool         channels = info.Channels == 1 || info.Channels == 2;
    const bool         packing  = info.FormatTag == SoundFileInfo::Pcm ? info.BitsPerSample == 16 : info.FormatTag == SoundFileInfo::Adpcm;
    // The order matters: with 0 channels UnpackedSize would divide by zero, so it comes last. The
    // limit on DataSize leaves room for sound that grows to four times its size when unpacked and
    // must still fit 32 bits.
    return channels && packing && info.Rate >= lowest && info.Rate <= highest && info.DataSize < largest / 4
        && UnpackedSize(info) >= ShortestSection(info);
}

WinSndStream_K::WinSndStream_K(platform::SoundMixer& mixer, std::string_view name, const SoundFileInfo& info)
    : Output(mixer, MakeRing(info)), Name(name), Info(info), Length(UnpackedSize(info)), SectionEnd(Length)
{
    const uint32_t frame = 2u * info.Channels;
    for (const SoundMarker& marker : info.Markers) {
        // The file's markers count from the start of the file. For one that lies before the sound
        // this difference wraps around, so the next line compares the positions first. In stereo,
        // 4098 is rounded down to 4096, the start of its frame.
        const uint32_t position = marker.Position - info.DataPosition;
        if (marker.Position >= info.DataPosition && position <= Length)
            Markers.push_back({ marker.Name, position / frame * frame });
    }
    // GetPosition reads the first border without asking, so there has to be one at all times.
    Borders.push_back({ 0, 0, false });
}

bool WinSndStream_K::OpenFile(std::string_view path)
{
    return gData.StreamMgr->Open(path, *this);
}

void WinSndStream_K::OpenShared(int16_t streamId, uint32_t envelopePosition, uint32_t envelopeSize)
{
    Shared   = true;
    StreamId = streamId;
    if (envelopeSize > 0)
        Requests.push_back({ 0, envelopePosition, envelopeSize, true });
    FillBoth();
}

void WinSndStream_K::Close()
{
    if (gData.StreamMgr)
        gData.StreamMgr->Close(*this, !Shared);
    Requests.clear();
}

void WinSndStream_K::StartAt(float seconds)
{
    const auto frame = 2 * size_t{ Info.Channels };
    const auto piece = Info.FormatTag == SoundFileInfo::Pcm ? frame : Adpcm::DecodedBlockSize(Info.Channels);
    // Rounded down to a whole frame, or for packed sound to a whole block, since ReadNext counts
    // in blocks. At or past the end it starts from 0.
    const auto start = static_cast<size_t>(seconds * static_cast<float>(Info.Rate)) * frame / piece * piece;
    Borders.clear();
    GoTo(start < Length ? static_cast<uint32_t>(start) : 0, false);
}

void WinSndStream_K::OnOpened(bool failed, int64_t, intptr_t)
{
    if (failed)
        EndAt = 0;
    else
        FillBoth();
    Loaded = failed;  // so that the next update ends it
}

void WinSndStream_K::FillBoth()
{
    // The first call fills half 0 and the second half 1. The next Fill is for half 0 again, which
    // is right once the cursor has moved on to half 1.
    Fill();
    Fill();
    ReadNext();
}

// ---- Reading ---------------------------------------------------------------------------------------

void WinSndStream_K::ReadNext()
{
    if (Requests.empty()) {
        Loaded = true;
        return;
    }
    const Request& request  = Requests.front();
    int64_t        position = request.Position, size = request.Size;
    if (!request.IsEnvelope) {
        if (Info.FormatTag == SoundFileInfo::Adpcm) {
            const auto packed   = static_cast<int64_t>(Adpcm::BlockSize(Info.Channels)),
                       unpacked = static_cast<int64_t>(Adpcm::DecodedBlockSize(Info.Channels));
            // Unpacked positions become packed ones by counting whole blocks: the third block
            // starts at 2 * unpacked and is read from 2 * packed.
            position            = position / unpacked * packed;
            size                = size / unpacked * packed;
        }
        position += Info.DataPosition;
    }
    Staging.resize(static_cast<size_t>(size));
    // A read that can't even begin is answered here as a failed one, or the queue would stop.
    if (!gData.StreamMgr->Read(Staging.data(), position, size, *this))
        OnRead(true, 0, 0);
}

void WinSndStream_K::OnRead(bool failed, int64_t, intptr_t)
{
    // Close empties the queue, so an answer that comes after it finds nothing to do.
    if (Requests.empty())
        return;
    const Request request = Requests.front();
    Requests.pop_front();
    if (request.IsEnvelope) {
        Envelope.resize(failed ? 0 : Staging.size());
        std::transform(Staging.begin(), Staging.begin() + static_cast<ptrdiff_t>(Envelope.size()), Envelope.begin(),
                       std::to_integer<uint8_t>);
    } else {
        std::vector<std::byte> sound(request.Size);  // what can't be read or unpacked is silent
        if (!failed && Info.FormatTag == SoundFileInfo::Adpcm) {
            const std::vector<int16_t> samples = Adpcm::Decode(Staging, Info.Channels);
            const auto                 bytes   = std::as_bytes(std::span(samples));
            std::copy_n(bytes.begin(), std::min(bytes.size(), sound.size()), sound.begin());
        } else if (!failed) {
            std::copy_n(Staging.begin(), std::min(Staging.size(), sound.size()), sound.begin());
        }
        // Written even after a failure, or the ring would repeat what was there before.
        Output.Write(request.RingOffset, sound);
    }
    ReadNext();
}

/// Queues the next bytes of the section for a place in the ring. Their number.
uint32_t WinSndStream_K::Take(size_t ringOffset, uint32_t size)
{
    if (size > 0)
        Requests.push_back({ ringOffset, ReadPosition, size, false });
    ReadPosition += size;
    return size;
}

// A sound of 300000 bytes that doesn't loop fills two halves of 131072 bytes; the third call takes
// the last 37856, sets EndAt to 300000 and adds 93216 bytes of silence. Calls after that write
// only silence.
void WinSndStream_K::Fill()
{
    const size_t start = static_cast<size_t>(FillHalf) * HalfSize;
    FillHalf ^= 1;
    size_t done = 0;
    while (done < HalfSize && EndAt == NoEnd) {
        const auto     room     = static_cast<uint32_t>(HalfSize - done);
        const uint32_t reach    = std::min(SectionEnd - ReadPosition, room);
        uint32_t       distance = 0;
        const uint32_t before   = ReadPosition;
        if (TakeJump(reach, distance)) {
            // The section has changed already: what leads up to the jump is read from the old one.
            if (distance > 0)
                Requests.push_back({ start + done, before, distance, false });
            done += distance;
            Filled += distance;
            // Filled must have grown by now, because GoTo notes it as the place of the new border.
            GoTo(SectionStart, false);
            continue;
        }
        const uint32_t taken = Take(start + done, reach);
        done += taken;
        Filled += taken;
        if (ReadPosition < SectionEnd)
            continue;
        if (Loops)
            GoTo(SectionStart, true);
        else
            EndAt = Filled;
    }
    if (done < HalfSize) {
        const std::vector<std::byte> silence(HalfSize - done);
        Output.Write(start + done, silence);
        Filled += silence.size();
    }
}

void WinSndStream_K::GoTo(uint32_t position, bool isLoop)
{
    ReadPosition    = position;
    // This needs the markers sorted. One right at the position is still to come, so it counts as
    // the first of the section.
    const auto next = std::find_if(Markers.begin(), Markers.end(), [&](const SoundMarker& marker) { return marker.Position >= position; });
    NextMarker      = static_cast<size_t>(next - Markers.begin());
    Borders.push_back({ Filled, position, isLoop });
}

// ---- Jumps between markers -------------------------------------------------------------------------

void WinSndStream_K::AddJump(Name_K begin, Name_K end, SoundManager_K::JumpAt when, bool clearQueue)
{
    if (clearQueue)
        Jumps.clear();
    // The jump can only happen at a marker that Fill hasn't reached, so what is already queued for
    // the ring is heard first.
    if (begin == end)
        Console_K::Print("Skip Music Marker Begin==End");
    else
        Jumps.push_back({ begin, end, when });
}

/// Looks at the markers within reach. True when a jump is made at one of them, so many bytes ahead.
bool WinSndStream_K::TakeJump(uint32_t reach, uint32_t& distance)
{
    constexpr int markersAMeasure = 16;
    for (; NextMarker < Markers.size() && Markers[NextMarker].Position <= ReadPosition + reach; ++NextMarker) {
        const SoundMarker marker = Markers[NextMarker];
        MarkersPassed            = MarkersPassed % markersAMeasure + 1;
        // A jump to a section that can't be entered is dropped, and the next in the queue is tried
        // at the same marker.
        while (!Jumps.empty() && IsBorderFor(Jumps.front(), marker)) {
            const Jump jump = Jumps.front();
            Jumps.pop_front();
            if (EnterSection(jump)) {
                distance      = marker.Position - ReadPosition;
                MarkersPassed = 0;
                return true;
            }
        }
    }
    return false;
}

bool WinSndStream_K::IsBorderFor(const Jump& jump, const SoundMarker& marker)
{
    constexpr int markersAMeasure = 16;
    switch (jump.When) {
    case SoundManager_K::JumpAt::Measure: return MarkersPassed == markersAMeasure && marker.Name != K_NameCrc("NOD");
    case SoundManager_K::JumpAt::SectionEnd: return marker.Position == SectionEnd;
    default: return true;
    }
}

/// False when the file has no such section.
bool WinSndStream_K::EnterSection(const Jump& jump)
{
    const auto find = [&](auto from, Name_K name) {
        return std::find_if(from, Markers.end(), [&](const SoundMarker& marker) { return marker.Name == name; });
    };
    const auto begin = find(Markers.begin(), jump.Begin);
    const auto end   = begin == Markers.end() ? begin : find(begin, jump.End);
    if (end == Markers.end() || end->Position < begin->Position + ShortestSection(Info))
        return false;
    SectionStart = begin->Position;
    SectionEnd   = end->Position;
    return true;
}

// ---- Playing ---------------------------------------------------------------------------------------

void WinSndStream_K::Play()
{
    if (!Paused)
        Output.Play(true);
}

void WinSndStream_K::Pause(bool on)
{
    if (on == Paused)
        return;
    Paused = on;
    if (on)
        Output.Stop();
    else if (Loaded)
        Output.Play(true);
}

uint64_t WinSndStream_K::GetPlayed() const
{
    return HalvesPlayed * HalfSize + Output.GetCursor() % HalfSize;
}

bool WinSndStream_K::Update()
{
    // Two changes of half between calls would look like none. In stereo at 44100 Hz a half lasts
    // 131072 / 176400, about 0.74 s, so the calls must come more often than that.
    const int half = Output.GetCursor() < HalfSize ? 0 : 1;
    if (half != PlayHalf) {
        PlayHalf = half;
        ++HalvesPlayed;
        // Asked before Fill adds requests: if a read is under way, its OnRead carries on with the
        // new ones, and a second read would overwrite Staging.
        const bool idle = Requests.empty();
        Fill();
        if (idle)
            ReadNext();
    }
    const uint64_t played = GetPlayed();
    while (Borders.size() > 1 && Borders[1].Played <= played) {
        Borders.pop_front();
        if (Borders.front().IsLoop)
            Console_K::Print("Stream %s Looping...", Name.c_str());
    }
    if (played < EndAt)
        return true;
    Console_K::Print("Stream %s stoped...", Name.c_str());
    return false;
}

float WinSndStream_K::GetPosition() const
{
    const Border&  border         = Borders.front();
    // When the cursor has entered a half that Update hasn't counted yet, GetPlayed falls back for
    // a moment; without the maximum the subtraction below could wrap around.
    const uint64_t played         = std::max(GetPlayed(), border.Played);
    const double   bytesPerSecond = 2.0 * Info.Channels * Info.Rate;
    // Mono at 22050 Hz runs through 44100 bytes a second: 44100 bytes after a border at position
    // 8820 this gives 52920 / 44100 = 1.2 s.
    return static_cast<float>(static_cast<double>(played - border.Played + border.Position) / bytesPerSecond);
}
