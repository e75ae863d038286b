/*
 * Renders a film picture by picture and muxes it into an AVI with MPEG-4 video and uncompressed
 * 32-bit float sound. For each picture number SaveMovie paints a bitmap, encodes it, then writes
 * the slice of every track heard during that picture, so all streams advance together. Stream 0 is
 * the video and track n is stream n + 1. A failed FFmpeg call passed to Check clears IsGood for
 * good, which ends the loop and becomes the result.
 */
#include "Writer/Movie.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

namespace writer {

namespace {

/// One file on its way: pictures are packed, sound is kept as it is.
class Reel {
public:
    // The order matters: the codec is opened before its parameters are copied to a stream, and all
    // streams exist before the header is written.
    Reel(const std::string& path, const Movie& movie)
    {
        constexpr int quality = 3;  // 2 is the finest
        av_log_set_level(AV_LOG_QUIET);
        Check(avformat_alloc_output_context2(&Format, nullptr, "avi", nullptr));
        // Format is null when the allocation failed, and the lines below dereference it.
        if (!IsGood)
            return;
        Format->flags |= AVFMT_FLAG_BITEXACT;
        Codec->width = Frame->width = movie.Width;
        Codec->height = Frame->height = movie.Height;
        Frame->format = Codec->pix_fmt = AV_PIX_FMT_YUV420P;
        // With the QSCALE flag the quantiser stays fixed instead of following a bit rate; FFmpeg
        // expects it in lambda units, hence the factor.
        Frame->quality = Codec->global_quality = quality * FF_QP2LAMBDA;
        Codec->time_base                       = { 1, Movie::Rate };
        Codec->flags |= AV_CODEC_FLAG_QSCALE | AV_CODEC_FLAG_BITEXACT;
        Check(avcodec_open2(Codec, Codec->codec, nullptr));
        // Needs the format, width and height set above. Rows may be padded, so AddPicture steps by
        // linesize, not by width.
        Check(av_frame_get_buffer(Frame, 0));
        Check(avcodec_parameters_from_context(AddStream(Movie::Rate).codecpar, Codec));

        for (const Sound& track : movie.Tracks) {
            AVCodecParameters& form = *AddStream(static_cast<int>(track.Rate)).codecpar;
            form.codec_type         = AVMEDIA_TYPE_AUDIO;
            form.codec_id           = AV_CODEC_ID_PCM_F32LE;
            form.sample_rate        = static_cast<int>(track.Rate);
            // Bytes of one sample across all channels: stereo gives 2 * 4 = 8.
            form.block_align        = track.Channels * static_cast<int>(sizeof(float));
            av_channel_layout_default(&form.ch_layout, track.Channels);
        }
        // The prefix keeps a colon in the path from being read as the end of a protocol name.
        Check(avio_open(&Format->pb, ("file:" + path).c_str(), AVIO_FLAG_WRITE));
        if (IsGood)
            Check(avformat_write_header(Format, nullptr));
    }
    ~Reel()
    {
        // The file handle lives in Format, so it's closed before Format is freed.
        if (Format)
            avio_closep(&Format->pb);
        avformat_free_context(Format);
        avcodec_free_context(&Codec);
        av_frame_free(&Frame);
        av_packet_free(&Packet);
    }

    void AddPicture(const Bitmap& picture, int number)
    {
        // The encoder may still hold a reference to the previous picture; this gives the frame its
        // own buffer in that case.
        Check(av_frame_make_writable(Frame));
        const auto put = [&](int plane, int x, int y, float value) {
            // The cast cuts off the fraction, so the .5 in the offsets below makes it round to
            // nearest.
            Frame->data[plane][y * Frame->linesize[plane] + x] = static_cast<uint8_t>(K_Clamp(value, 0, 255));
        };
        for (int y = 0; y < picture.Height; ++y)
            for (int x = 0; x < picture.Width; ++x) {
                const Vec4f& color = picture.At(x, y);
                const float  light = 0.299f * color.x + 0.587f * color.y + 0.114f * color.z;
                // Video range: black gives 16, white 16.5 + 219 = 235.5, stored as 235.
                put(0, x, y, 16.5f + 219 * light);
                // Colour has half the resolution each way and is taken from the upper left pixel
                // of every 2 x 2 block. Pure blue has light 0.114, so its first colour value is
                // 128.5 + 126.4 * 0.886, stored as 240.
                if (x % 2 == 0 && y % 2 == 0) {
                    put(1, x / 2, y / 2, 128.5f + 126.4f * (color.z - light));
                    put(2, x / 2, y / 2, 128.5f + 159.8f * (color.x - light));
                }
            }
        Frame->pts = number;
        Encode(Frame);
    }

    /// What is heard during that picture.
    void AddSound(const Sound& sound, int track, int number)
    {
        // Index of the first float of a picture, counted from the start of the track so that
        // rounding never adds up. Dividing before multiplying by the channels keeps it on a whole
        // sample: at 44110 Hz pictures 1, 2 and 3 start at samples 1764, 3528 and 5293.
        const auto placeOf = [&](size_t picture) {
            return std::min(picture * sound.Rate / Movie::Rate * sound.Channels, sound.Samples.size());
        };
        const size_t from = placeOf(number), count = placeOf(number + 1) - from;
        // Past the end of the track both places are clamped to its size, so the count is 0 and
        // nothing is written.
        if (count == 0 || av_new_packet(Packet, static_cast<int>(count * sizeof(float))) < 0)
            return;
        std::memcpy(Packet->data, &sound.Samples[from], count * sizeof(float));
        Packet->pts = Packet->dts = static_cast<int64_t>(from) / sound.Channels;
        Write(1 + track, { 1, static_cast<int>(sound.Rate) });
    }

    void Finish()
    {
        // A null frame tells the encoder to hand over what it still holds, which must be written
        // before the trailer.
        Encode(nullptr);
        Check(av_write_trailer(Format));
    }

    bool IsGood = true;

private:
    void Check(int result) { IsGood &= result >= 0; }

    AVStream& AddStream(int rate)
    {
        AVStream& stream = *avformat_new_stream(Format, nullptr);
        stream.time_base = { 1, rate };
        return stream;
    }

    void Encode(const AVFrame* frame)
    {
        Check(avcodec_send_frame(Codec, frame));
        // One frame may yield no packet or several, so this drains until the encoder has nothing
        // ready.
        while (avcodec_receive_packet(Codec, Packet) >= 0)
            Write(0, Codec->time_base);
    }

    void Write(int stream, AVRational unit)
    {
        Packet->stream_index = stream;
        // The muxer may choose another time base than AddStream asked for when it writes the
        // header.
        av_packet_rescale_ts(Packet, unit, Format->streams[stream]->time_base);
        // This takes over the packet's data and leaves it blank, so one Packet can serve pictures
        // and sound in turn.
        Check(av_interleaved_write_frame(Format, Packet));
    }

    AVFormatContext* Format = nullptr;
    AVCodecContext*  Codec  = avcodec_alloc_context3(avcodec_find_encoder(AV_CODEC_ID_MPEG4));
    AVFrame*         Frame  = av_frame_alloc();
    AVPacket*        Packet = av_packet_alloc();
};

}  // namespace

bool SaveMovie(const std::string& path, const Movie& movie)
{
    if (!SaveFile(path, {}))  // with its folders
        return false;
    Reel   reel(path, movie);
    Bitmap picture(movie.Width, movie.Height);
    // A started picture counts: 1 second gives 25 pictures, 1.01 seconds give 26.
    for (int number = 0; reel.IsGood && static_cast<float>(number) < movie.Duration * Movie::Rate; ++number) {
        movie.Paint(static_cast<float>(number) / Movie::Rate, picture);
        reel.AddPicture(picture, number);
        for (size_t track = 0; track < movie.Tracks.size(); ++track)
            reel.AddSound(movie.Tracks[track], static_cast<int>(track), number);
    }
    if (reel.IsGood)
        reel.Finish();
    return reel.IsGood;
}

}  // namespace writer
