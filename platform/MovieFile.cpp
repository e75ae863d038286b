/*
 * Plays a movie by the caller's clock, with FFmpeg decoding pictures and sound from separate
 * openings of the file. Open decodes the first picture to learn the size; from then on the video
 * stream is kept one frame ahead of the shown one. Advance moves due frames into Shown and refills
 * the sound's ring, so it has to be called regularly, and CopyPicture then converts the shown
 * frame. A fault is kept as text in its stream: in the video it ends the movie, in a sound track
 * it leaves silence.
 */
#include "platform/MovieFile.h"

#include "platform/SoundMixer.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>

namespace platform {

/// The pictures or one sound track of a file. Each reads the file by itself, so that none waits for the other.
class MovieFile::Stream {
public:
    /// The stream of that kind with so many others of it before.
    Stream(const std::string& path, AVMediaType kind, int number)
    {
        av_log_set_level(AV_LOG_QUIET);
        // Without "file:", a colon in the path could be taken for the name of a protocol. Each
        // early return leaves Error set, which keeps Next from touching the missing decoder.
        if (!Succeeds(avformat_open_input(&Format, ("file:" + path).c_str(), nullptr, nullptr))
            || !Succeeds(avformat_find_stream_info(Format, nullptr)))
            return;
        for (AVStream* stream : std::span(Format->streams, Format->nb_streams)) {
            // The number counts down only at streams of the right kind. With 1, the first sound
            // track lowers it to 0 and is discarded, the second is taken, and later ones find it
            // below 0. Packets of discarded streams need not be read.
            if (stream->codecpar->codec_type == kind && number-- == 0)
                Own = stream;
            else
                stream->discard = AVDISCARD_ALL;
        }
        if (!Succeeds(Own ? 0 : AVERROR_STREAM_NOT_FOUND))
            return;
        const AVCodec* const decoder = avcodec_find_decoder(Own->codecpar->codec_id);
        Codec                        = avcodec_alloc_context3(decoder);
        if (Succeeds(decoder ? avcodec_parameters_to_context(Codec, Own->codecpar) : AVERROR_DECODER_NOT_FOUND))
            Succeeds(avcodec_open2(Codec, decoder, nullptr));
    }
    ~Stream()
    {
        av_frame_free(&Frame);
        av_packet_free(&Packet);
        avcodec_free_context(&Codec);
        avformat_close_input(&Format);
    }

    /// Decodes the next frame. False at the end, and after a fault.
    bool Next()
    {
        // The decoder is emptied before it gets another packet, since one packet may yield several
        // frames or none. EAGAIN just means that it wants more.
        while (Error.empty()) {
            const int result = avcodec_receive_frame(Codec, Frame);
            if (result >= 0)
                return Time = GetFrameTime(), true;
            if (result == AVERROR_EOF || (result != AVERROR(EAGAIN) && !Succeeds(result)))
                break;
            const int read = av_read_frame(Format, Packet);
            // An empty packet tells the decoder that the file is over. It then hands out the
            // frames it held back, and reports its own end after them.
            if (read == AVERROR_EOF)
                Succeeds(avcodec_send_packet(Codec, nullptr));
            else if (Succeeds(read) && Packet->stream_index == Own->index)
                Succeeds(avcodec_send_packet(Codec, Packet));
            av_packet_unref(Packet);
        }
        return false;
    }

    // Seconds that a picture stands: 0.04 at 25 a second. A rate of one in two seconds is cut to
    // LongestGap.
    double GetPeriod() const
    {
        constexpr double usual = 0.04;
        const AVRational rate  = av_guess_frame_rate(Format, Own, nullptr);
        return rate.num > 0 && rate.den > 0 ? std::min(1 / av_q2d(rate), LongestGap) : usual;
    }

    AVFormatContext* Format = nullptr;
    AVFrame*         Frame  = av_frame_alloc();
    double           Time   = 0;  ///< of the frame
    std::string      Error;

private:
    static constexpr double LongestGap = 1;  ///< seconds: a damaged time holds no picture longer

    double GetFrameTime() const
    {
        // A frame without a time follows the last one by a period.
        if (Frame->best_effort_timestamp == AV_NOPTS_VALUE)
            return Time + GetPeriod();
        const double start = Format->start_time == AV_NOPTS_VALUE ? 0 : static_cast<double>(Format->start_time) / AV_TIME_BASE;
        // Counted from the file's start, and never backwards: after 3.0, a stamp of 2 gives 3.0
        // and one of 50 gives 4.0.
        return std::clamp(static_cast<double>(Frame->best_effort_timestamp) * av_q2d(Own->time_base) - start, Time, Time + LongestGap);
    }

    // Passes the result on and keeps the text of a failure. Calls whose result goes unused still
    // count, because Next stops once Error is filled.
    bool Succeeds(int result)
    {
        char text[AV_ERROR_MAX_STRING_SIZE];
        if (result < 0)
            Error = av_make_error_string(text, sizeof text, result);
        return result >= 0;
    }

    AVStream*       Own    = nullptr;
    AVCodecContext* Codec  = nullptr;
    AVPacket*       Packet = av_packet_alloc();
};

/// A sound track on its way through a ring, a second ahead of what is heard.
class MovieFile::Sound {
public:
    Sound(const std::string& path, SoundMixer& mixer, int track, double from)
        : Voice(mixer, std::make_shared<SoundSamples>(std::vector<int16_t>(RingLength * 2), 2, Rate)),
          Track(path, AVMEDIA_TYPE_AUDIO, track), First(static_cast<int64_t>(from * Rate))
    {
        // Fills the ring before the voice starts, so that it doesn't begin with silence.
        Feed(from);
        Voice.Play(true);
    }
    ~Sound() { swr_free(&Converter); }

    void Feed(double time)
    {
        // Stays half the ring, one second, ahead of `time`. The other half leaves room, so that
        // new samples don't overwrite those about to be heard.
        while (Fed < static_cast<int64_t>(time * Rate) + RingLength / 2) {
            // At the track's end or after a fault, a tenth of a second of silence is written
            // instead. Fed has to grow, or this loop would never end.
            if (!Track.Next() || !Convert(*Track.Frame))
                Samples.assign(Rate / 10, {});
            else if (Fed == 0)  // a track may begin late
                Samples.insert(Samples.begin(), static_cast<size_t>(std::min(Track.Time, 0.5) * Rate), {});
            Write(Samples);
        }
    }

    SoundVoice Voice;

private:
    static constexpr int Rate = SoundMixer::Rate, RingLength = 2 * Rate;
    struct Pair {
        int16_t Left, Right;
    };

    bool Convert(AVFrame& frame)
    {
        // A track whose form changes on the way goes on in silence.
        if (!Converter) {
            AVChannelLayout stereo;
            av_channel_layout_default(&stereo, 2);
            Form = { frame.format, frame.ch_layout.nb_channels };
            if (swr_alloc_set_opts2(&Converter, &stereo, AV_SAMPLE_FMT_S16, Rate, &frame.ch_layout,
                                    static_cast<AVSampleFormat>(frame.format), frame.sample_rate, 0, nullptr)
                >= 0)
                swr_init(Converter);
        }
        // Also covers a converter that could not be set up: Feed then writes silence.
        if (!Converter || !swr_is_initialized(Converter) || Form != std::pair(frame.format, frame.ch_layout.nb_channels))
            return false;
        // FFmpeg gives an upper bound first; the list is cut to the real count after the
        // conversion.
        Samples.resize(static_cast<size_t>(std::max(swr_get_out_samples(Converter, frame.nb_samples), 0)));
        auto*     output = reinterpret_cast<uint8_t*>(Samples.data());
        const int count  = swr_convert(Converter, &output, static_cast<int>(Samples.size()),
                                       const_cast<const uint8_t**>(frame.extended_data), frame.nb_samples);
        Samples.resize(static_cast<size_t>(std::max(count, 0)));
        return count >= 0;
    }

    void Write(std::span<const Pair> samples)
    {
        while (!samples.empty()) {
            // With First at 1000 and Fed at 900, 250 samples split up: 100 lie before the start
            // and are dropped, 150 go to place 0. At the ring's end a block is split likewise and
            // goes on from 0.
            const int64_t place = (Fed - First) % RingLength;  // below 0: before the beginning
            const size_t  count = std::min(samples.size(), static_cast<size_t>(Fed < First ? First - Fed : RingLength - place));
            if (Fed >= First)
                Voice.Write(static_cast<size_t>(place) * sizeof(Pair), std::as_bytes(samples.first(count)));
            Fed += static_cast<int64_t>(count);
            samples = samples.subspan(count);
        }
    }

    Stream              Track;
    SwrContext*         Converter = nullptr;
    std::pair<int, int> Form;
    std::vector<Pair>   Samples;
    int64_t             First, Fed = 0;  ///< samples from the movie's beginning
};

// Holds the picture on show apart from the stream's own frame, which already contains the next
// one.
struct MovieFile::Picture {
    ~Picture()
    {
        sws_freeContext(Converter);
        av_frame_free(&Frame);
    }

    AVFrame*    Frame     = av_frame_alloc();
    SwsContext* Converter = nullptr;
};

std::unique_ptr<MovieFile> MovieFile::Open(const std::string& path, std::string& error)
{
    std::unique_ptr<MovieFile> movie(new MovieFile);
    movie->Video   = std::make_unique<Stream>(path, AVMEDIA_TYPE_VIDEO, 0);
    movie->HasNext = movie->Video->Next();
    if (!movie->HasNext) {
        // The text is copied, as GetError refers into the movie that is destroyed on return.
        error = movie->GetError().empty() ? "No picture" : movie->GetError();
        return nullptr;
    }
    movie->Path   = path;
    movie->Shown  = std::make_unique<Picture>();
    movie->Width  = movie->Video->Frame->width;
    movie->Height = movie->Video->Frame->height;
    return movie;
}

MovieFile::~MovieFile() = default;

double MovieFile::GetDuration() const
{
    // FFmpeg marks an unknown length with a negative number, which becomes 0 here.
    return static_cast<double>(std::max<int64_t>(Video->Format->duration, 0)) / AV_TIME_BASE;
}

int MovieFile::GetSoundTrackCount() const
{
    const auto isSound = [](const AVStream* stream) { return stream->codecpar->codec_type == AVMEDIA_TYPE_AUDIO; };
    return static_cast<int>(std::ranges::count_if(std::span(Video->Format->streams, Video->Format->nb_streams), isSound));
}

const std::string& MovieFile::GetError() const
{
    return Video->Error;
}

void MovieFile::PlaySound(SoundMixer& mixer, int track, double from)
{
    // Replaces a track that was playing. A number past the last one leaves the movie mute. A start
    // in the middle decodes from the beginning and drops what comes before it.
    Audio = track < GetSoundTrackCount() ? std::make_unique<Sound>(Path, mixer, track, from) : nullptr;
}

void MovieFile::SetVolume(float volume)
{
    if (Audio)
        Audio->Voice.SetVolume(volume, 0);
}

void MovieFile::Pause(bool on)
{
    if (Audio)
        on ? Audio->Voice.Stop() : Audio->Voice.Play(true);
}

bool MovieFile::Advance(double time)
{
    bool isNew = false;
    // When time has run on, late pictures are passed over and the last due one stays. At 0.1,
    // frames of 0.04 and 0.08 are moved in turn and 0.12 waits. Next comes after the move, since
    // it overwrites the frame.
    for (; HasNext && Video->Time <= time; HasNext = Video->Next()) {
        // Moving a frame doesn't free what the target held, so that must be let go first.
        av_frame_unref(Shown->Frame);
        av_frame_move_ref(Shown->Frame, Video->Frame);
        isNew = true;
    }
    // The last picture stands for its full period: at 10.0 with 0.04, the end comes at 10.04.
    // After a fault there is no waiting.
    Ended = !HasNext && (!GetError().empty() || time >= Video->Time + Video->GetPeriod());
    if (Audio)
        Audio->Feed(time);
    return isNew;
}

void MovieFile::CopyPicture(std::byte* pixels, int pitch)
{
    const AVFrame& frame = *Shown->Frame;
    // Until Advance has shown a picture the frame is empty, and the pixels stay untouched.
    if (frame.width <= 0)
        return;
    // The converter is reused until a frame's size or format changes. The result keeps the size of
    // the first picture, so the caller's buffer needs Height rows of `pitch` bytes throughout.
    Shown->Converter = sws_getCachedContext(Shown->Converter, frame.width, frame.height, static_cast<AVPixelFormat>(frame.format), Width,
                                            Height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    uint8_t* const planes[4]  = { reinterpret_cast<uint8_t*>(pixels) };
    const int      pitches[4] = { pitch };
    if (Shown->Converter)
        sws_scale(Shown->Converter, frame.data, frame.linesize, 0, frame.height, planes, pitches);
}

}  // namespace platform
