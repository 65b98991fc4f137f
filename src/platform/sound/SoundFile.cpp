#include "sound/Sound.h"
#include <algorithm>
#include <cstring>
#include <sndfile.h>
#include <stdexcept>

namespace Platform
{
namespace
{
// A file in memory, with the functions by which the sound library accesses it. They get the object as `data`.
struct MemoryFile
{
    std::string bytes;
    sf_count_t position = 0;

    static MemoryFile& Of(void* data) { return *static_cast<MemoryFile*>(data); }
    static sf_count_t Length(void* data) { return sf_count_t(Of(data).bytes.size()); }
    static sf_count_t Tell(void* data) { return Of(data).position; }
    static sf_count_t Seek(sf_count_t offset, int origin, void* data)
    {
        MemoryFile& file = Of(data);
        sf_count_t position = offset;
        if (origin == SEEK_CUR) position += file.position;
        if (origin == SEEK_END) position += Length(data);
        file.position = std::clamp<sf_count_t>(position, 0, Length(data));
        return file.position;
    }
    static sf_count_t Read(void* to, sf_count_t count, void* data)
    {
        MemoryFile& file = Of(data);
        count = std::min(count, Length(data) - file.position);
        std::memcpy(to, file.bytes.data() + file.position, size_t(count));
        file.position += count;
        return count;
    }
    static sf_count_t Write(const void* from, sf_count_t count, void* data)
    {
        MemoryFile& file = Of(data);
        file.bytes.resize(std::max(file.bytes.size(), size_t(file.position + count)));
        std::memcpy(file.bytes.data() + file.position, from, size_t(count));
        file.position += count;
        return count;
    }

    struct Closer
    {
        void operator()(SNDFILE* file) const { sf_close(file); }
    };
    std::unique_ptr<SNDFILE, Closer> Open(int mode, SF_INFO& info)
    {
        static SF_VIRTUAL_IO access{&Length, &Seek, &Read, &Write, &Tell};
        std::unique_ptr<SNDFILE, Closer> file(sf_open_virtual(&access, mode, &info, this));
        if (!file) throw std::runtime_error(sf_strerror(nullptr));
        return file;
    }
};
}

std::unique_ptr<Sound> AssetReader<Sound>::Read(AssetFile file)
{
    constexpr sf_count_t MaxSeconds = 20 * 60;
    constexpr int MinRate = 1000; // samples a second; a damaged file may say less
    MemoryFile memory{std::move(file.bytes)};
    SF_INFO info{};
    const auto source = memory.Open(SFM_READ, info);
    // In the library's words, a frame is one sample of each channel.
    if (info.frames <= 0 || info.samplerate < MinRate || info.frames > MaxSeconds * info.samplerate)
        throw std::runtime_error("it is empty or longer than 20 minutes");
    std::vector<int16_t> all(size_t(info.frames * info.channels));
    const sf_count_t framesRead = std::max<sf_count_t>(sf_readf_short(source.get(), all.data(), info.frames), 0);
    all.resize(size_t(framesRead * info.channels)); // a damaged file may have fewer than it says

    auto sound = std::make_unique<Sound>(Sound{.rate = info.samplerate, .channels = std::min(info.channels, 2)});
    if (info.channels <= 2)
        sound->samples = std::move(all);
    else // keeps the first two channels
        for (size_t i = 0; i < all.size(); i += size_t(info.channels))
            sound->samples.insert(sound->samples.end(), {all[i], all[i + 1]});
    return sound;
}

std::vector<int16_t> MakeLoopFadeIn(const Sound& loop)
{
    constexpr float Seconds = 0.02f;
    const size_t count = std::min(size_t(Seconds * float(loop.rate)) * size_t(loop.channels), loop.samples.size());
    std::vector<int16_t> fadeIn(loop.samples.end() - ptrdiff_t(count), loop.samples.end());
    for (size_t i = 0; i < count; ++i)
        fadeIn[i] = int16_t(float(fadeIn[i]) * float(i) / float(count));
    return fadeIn;
}

std::string WriteSound(const Sound& sound)
{
    MemoryFile memory;
    SF_INFO info{.frames = 0,
                 .samplerate = sound.rate,
                 .channels = sound.channels,
                 .format = SF_FORMAT_OGG | SF_FORMAT_VORBIS,
                 .sections = 0,
                 .seekable = 0};
    auto file = memory.Open(SFM_WRITE, info);
    double quality = 0.5; // 0 to 1
    sf_command(file.get(), SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
    constexpr size_t MaxSamples = 8192; // at once: the library copies the samples of one call to the stack
    for (size_t first = 0; first < sound.samples.size(); first += MaxSamples)
        sf_write_short(file.get(), sound.samples.data() + first,
                       sf_count_t(std::min(MaxSamples, sound.samples.size() - first)));
    file.reset(); // closing it writes the rest
    return std::move(memory.bytes);
}
}
