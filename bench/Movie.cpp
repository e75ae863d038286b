// Frames of the game with a 1280x720 movie in them, against decoding and converting it alone. Wanted: at most 1.5.

#include "Writer/Movie.h"
#include "Bench.h"
#include "Craft/Noise.h"
#include "Craft/Synth.h"
#include "Kernel/Globals_K.h"
#include "Services/Movie_K.h"
#include "game/Pilot/Session.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

#include <cstdio>
#include <ctime>

namespace {

// Makes a movie of four seconds, then measures the processor time of decoding and converting it
// directly with the libav libraries against that of the game playing it from start to end. Both
// are repeated in turns and the smallest times are compared. The movie must have been saved before
// either can run.
constexpr int   Width = 1280, Height = 720;
constexpr float Duration = 4;  // seconds

/// Clouds that drift and grain that doesn't: about as hard to pack as a film.
void Paint(float time, writer::Bitmap& picture)
{
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x) {
            const float cloud = Noise(static_cast<float>(x) / Width / 2 + time / 10, static_cast<float>(y) / Height, 60, 20, 1);
            // The grain is the same for 2 x 2 pixels and changes 25 times a second, whereas the
            // clouds move smoothly with time.
            picture.At(x, y)  = { cloud, 0.5f + 0.1f * Random(x / 2, y / 2, static_cast<uint32_t>(time * 25)), 1 - cloud, 1 };
        }
}

// Nothing is checked on the way: the file has to exist, with the picture as its first stream.
void DecodeAlone(const char* path)
{
    AVFormatContext* format = nullptr;
    avformat_open_input(&format, path, nullptr, nullptr);
    const AVCodecParameters* form  = format->streams[0]->codecpar;
    AVCodecContext*          codec = avcodec_alloc_context3(avcodec_find_decoder(form->codec_id));
    avcodec_parameters_to_context(codec, form);
    avcodec_open2(codec, codec->codec, nullptr);

    SwsContext* converter =
        sws_getContext(Width, Height, AV_PIX_FMT_YUV420P, Width, Height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    std::vector<uint8_t> pixels(Width * (Height + 1) * 4);
    // RGBA is packed into a single plane, so the other three pointers stay null.
    uint8_t* const       planes[4]  = { pixels.data() };
    const int            pitches[4] = { Width * 4 };
    AVFrame*             frame      = av_frame_alloc();
    AVPacket*            packet     = av_packet_alloc();
    // Packets of other streams, such as the sound, are skipped but released all the same.
    for (; av_read_frame(format, packet) >= 0; av_packet_unref(packet))
        if (packet->stream_index == 0 && avcodec_send_packet(codec, packet) >= 0 && avcodec_receive_frame(codec, frame) >= 0)
            sws_scale(converter, frame->data, frame->linesize, 0, Height, planes, pitches);
    av_packet_free(&packet);
    av_frame_free(&frame);
    sws_freeContext(converter);
    avcodec_free_context(&codec);
    avformat_close_input(&format);
}

/// Seconds of processor time.
double Measure(const std::function<void()>& work)
{
    // This clock counts the work of all threads in the process and not the time spent waiting, so
    // a pause between frames costs nothing.
    const std::clock_t start = std::clock();
    work();
    return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

void Play(Session& game)
{
    // If the movie doesn't start, the loop ends at once and next to no time is measured; main
    // catches that with its lower bound.
    for (gData.MovieMgr->Play("CLOUDS"); gData.MovieMgr->IsPlaying();)
        game.RunFrame();
}

}  // namespace

int main()
{
    constexpr int    rounds = 7;
    constexpr double mark   = 1.5;

    Session game({ .Play = "//" });
    game.Command("PrintFreeMem");
    writer::SaveMovie("./CLOUDS.BIK", { Width, Height, Duration, Paint, { Synth().Whoosh(Duration, 300, 900).Once() } });

    // In turns, so that whatever else the machine does falls on both.
    double alone = INFINITY, played = INFINITY;
    for (int round = 0; round < rounds; ++round) {
        alone  = std::min(alone, Measure([] { DecodeAlone("CLOUDS.BIK"); }));
        played = std::min(played, Measure([&] { Play(game); }));
    }
    std::fprintf(Results, "playing: %.0f ms; decoding and converting alone: %.0f ms\n", played * 1000, alone * 1000);
    std::fprintf(Results, "playing costs %.2f times as much (at most %.1f)\n", played / alone, mark);
    // If decoding alone takes 400 ms, playing has to take more than 200 ms and at most 600 ms.
    return played > alone / 2 && played <= mark * alone ? 0 : 1;  // far less: it hasn't played
}
