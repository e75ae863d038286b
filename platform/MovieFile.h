#pragma once

#include <cstddef>
#include <memory>
#include <string>

namespace platform {

class SoundMixer;

/// A movie, decoded as its time passes. What it is made of is told by its content, never by the file's ending.
/// Times are seconds from its beginning.
class MovieFile {
public:
    /// From a real path. Null, and the reason, when there is no picture in it.
    static std::unique_ptr<MovieFile> Open(const std::string& path, std::string& error);
    ~MovieFile();

    int    GetWidth() const { return Width; }
    int    GetHeight() const { return Height; }
    double GetDuration() const;
    int    GetSoundTrackCount() const;

    /// Heard from that time on, instead of any other. A track that isn't there, or can't be decoded, is silent.
    void PlaySound(SoundMixer& mixer, int track, double from);
    void SetVolume(float volume);
    void Pause(bool on);

    /// Goes on to that time, past the pictures that come too late. True when another one is to be seen.
    bool Advance(double time);
    /// As R, G, B, A bytes, rows from the top.
    void CopyPicture(std::byte* pixels, int pitch);

    bool               HasEnded() const { return Ended; }
    const std::string& GetError() const;  ///< why it has ended early; else empty

private:
    class Stream;
    class Sound;
    struct Picture;

    MovieFile() = default;

    std::string              Path;
    std::unique_ptr<Stream>  Video;  ///< holds the picture that comes next
    std::unique_ptr<Picture> Shown;
    std::unique_ptr<Sound>   Audio;
    int                      Width = 0, Height = 0;
    bool                     HasNext = false, Ended = false;
};

}  // namespace platform
