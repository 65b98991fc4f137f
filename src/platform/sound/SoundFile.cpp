#include "sound/Sound.h"
#include <algorithm>
#include <cstring>
#include <sndfile.h>
#include <stdexcept>

namespace Platform
{
namespace
{
// A file in memory, as the library wants to see it.
struct Memory
{
    std::string bytes;
    sf_count_t at = 0;

    static Memory& Of(void* data) { return *static_cast<Memory*>(data); }
    static sf_count_t Length(void* data) { return sf_count_t(Of(data).bytes.size()); }
    static sf_count_t Tell(void* data) { return Of(data).at; }
    static sf_count_t Seek(sf_count_t offset, int from, void* data)
    {
        Memory& file = Of(data);
        return file.at = std::clamp<sf_count_t>(offset + (from == SEEK_CUR   ? file.at
                                                          : from == SEEK_END ? Length(data)
                                                                             : 0),
                                                0, Length(data));
    }
    static sf_count_t Read(void* to, sf_count_t count, void* data)
    {
        Memory& file = Of(data);
        count = std::min(count, Length(data) - file.at);
        std::memcpy(to, file.bytes.data() + file.at, size_t(count));
        file.at += count;
        return count;
    }
    static sf_count_t Write(const void* from, sf_count_t count, void* data)
    {
        Memory& file = Of(data);
        file.bytes.resize(std::max(file.bytes.size(), size_t(file.at + count)));
        std::memcpy(file.bytes.data() + file.at, from, size_t(count));
        file.at += count;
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
    constexpr sf_count_t Longest = 20 * 60; // seconds
    Memory memory{std::move(file.bytes)};
    SF_INFO info{};
    const auto source = memory.Open(SFM_READ, info);
    if (info.frames <= 0 || info.samplerate < 1000 || info.frames > Longest * info.samplerate)
        throw std::runtime_error("it is empty or longer than 20 minutes");
    std::vector<int16_t> all(size_t(info.frames * info.channels));
    all.resize(size_t(std::max<sf_count_t>(sf_readf_short(source.get(), all.data(), info.frames), 0) * info.channels));
    auto sound = std::make_unique<Sound>(Sound{.rate = info.samplerate, .channels = std::min(info.channels, 2)});
    if (info.channels <= 2)
        sound->samples = std::move(all);
    else
        for (size_t i = 0; i < all.size(); i += size_t(info.channels))
            sound->samples.insert(sound->samples.end(), {all[i], all[i + 1]});
    return sound;
}

std::vector<int16_t> RiseInto(const Sound& loop)
{
    constexpr float Seconds = 0.02f;
    const size_t count = std::min(size_t(Seconds * float(loop.rate)) * size_t(loop.channels), loop.samples.size());
    std::vector<int16_t> rise(loop.samples.end() - ptrdiff_t(count), loop.samples.end());
    for (size_t i = 0; i < count; ++i)
        rise[i] = int16_t(float(rise[i]) * float(i) / float(count));
    return rise;
}

std::string WriteSound(const Sound& sound)
{
    Memory memory;
    SF_INFO info{.frames = 0,
                 .samplerate = sound.rate,
                 .channels = sound.channels,
                 .format = SF_FORMAT_OGG | SF_FORMAT_VORBIS,
                 .sections = 0,
                 .seekable = 0};
    auto file = memory.Open(SFM_WRITE, info);
    double quality = 0.5;
    sf_command(file.get(), SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
    constexpr size_t Step = 8192; // samples; the library copies those of one call to the stack
    for (size_t at = 0; at < sound.samples.size(); at += Step)
        sf_write_short(file.get(), sound.samples.data() + at, sf_count_t(std::min(Step, sound.samples.size() - at)));
    file.reset();
    return std::move(memory.bytes);
}
}
