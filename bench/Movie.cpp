// Frames of the game with a 1280x720 movie in them, against decoding and converting it alone. Wanted: at most 1.5.

#include "Writer/Movie.h"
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

constexpr int Width = 1280, Height = 720;

/// Clouds that drift and grain that doesn't: about as hard to pack as a film.
void Paint(float time, writer::Bitmap& picture)
{
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x) {
            const float cloud = Noise(static_cast<float>(x) / Width / 2 + time / 10, static_cast<float>(y) / Height, 60, 20, 1);
            picture.At(x, y)  = { cloud, 0.5f + 0.1f * Random(x / 2, y / 2, static_cast<uint32_t>(time * 25)), 1 - cloud, 1 };
        }
}

void DecodeAlone(const char* path)
{
    AVFormatContext* format = nullptr;
    avformat_open_input(&format, path, nullptr, nullptr);
    const AVCodecParameters* form  = format->streams[0]->codecpar;
    AVCodecContext*          codec = avcodec_alloc_context3(avcodec_find_decoder(form->codec_id));
    avcodec_parameters_to_context(codec, form);
    avcodec_open2(codec, codec->codec, nullptr);

    SwsContext* converter =
        sws_getContext(Width, Height, AV_PIX_FMT_YUV420P, Width, Height, AV_PIX_FMT_BGRA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    std::vector<uint8_t> pixels(Width * (Height + 1) * 4);
    uint8_t* const       planes[4]  = { pixels.data() };
    const int            pitches[4] = { Width * 4 };
    AVFrame*             frame      = av_frame_alloc();
    AVPacket*            packet     = av_packet_alloc();
    for (; av_read_frame(format, packet) >= 0; av_packet_unref(packet))
        if (packet->stream_index == 0 && avcodec_send_packet(codec, packet) >= 0 && avcodec_receive_frame(codec, frame) >= 0)
            sws_scale(converter, frame->data, frame->linesize, 0, Height, planes, pitches);
    av_packet_free(&packet);
    av_frame_free(&frame);
    sws_freeContext(converter);
    avcodec_free_context(&codec);
    avformat_close_input(&format);
}

double Measure(const std::function<void()>& work)
{
    double least = 1e9;
    for (int round = 0; round < 3; ++round) {
        const std::clock_t start = std::clock();
        work();
        least = std::min(least, static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
    }
    return least;
}

}  // namespace

int main()
{
    Session game({ .Play = "//" });
    game.Command("PrintFreeMem");
    writer::SaveMovie("./CLOUDS.BIK", { Width, Height, 4, Paint, { Synth().Whoosh(4, 300, 900).Once() } });

    const double alone  = Measure([] { DecodeAlone("CLOUDS.BIK"); });
    const double played = Measure([&] {
        for (gData.MovieMgr->Play("CLOUDS"); gData.MovieMgr->IsPlaying();)
            game.RunFrame();
    });
    std::fprintf(stderr, "playing / decoding and converting: %.2f (%.0f ms, %.0f ms)\n", played / alone, played * 1000, alone * 1000);
}
