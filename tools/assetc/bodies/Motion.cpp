#include "Motion.h"
#include <algorithm>
#include <filesystem>
#include <fmt/format.h>
#include <stdexcept>

std::string OtherSide(std::string name)
{
    if (name.ends_with('L'))
        name.back() = 'R';
    else if (name.ends_with('R'))
        name.back() = 'L';
    return name;
}

bool Motion::IsRiding() const
{
    return std::ranges::any_of(uses, [](const Use& use) { return use.mode.starts_with("HORSE"); });
}
bool Motion::IsDeath() const
{
    return std::ranges::any_of(uses, [](const Use& use) { return use.name.starts_with("DEAD"); });
}

float Motion::TimeOf(const std::string& moment, float fallback) const
{
    for (const Moment& m : moments)
        if (m.name == moment) return m.time;
    return fallback;
}

void Motion::Stretch(float newLength)
{
    const float factor = newLength / length;
    length = newLength;
    for (Key& key : keys)
        key.time *= factor;
    for (Moment& moment : moments)
        moment.time *= factor;
    section.from *= factor;
    section.to *= factor;
}

const Motion& MotionBook::Find(const std::string& name) const
{
    for (const Motion& motion : _motions)
        if (motion.name == name) return motion;
    throw std::runtime_error(fmt::format("no motion is called \"{}\"", name));
}

void MotionBook::Read(const std::string& path)
{
    if (!std::filesystem::is_directory(path)) return ReadFile(path);
    std::vector<std::string> files;
    for (const auto& file : std::filesystem::directory_iterator(path))
        if (file.path().extension() == ".txt") files.push_back(file.path().string());
    std::sort(files.begin(), files.end());
    // A file fails as long as it uses poses or motions of one that hasn't been read yet: it goes to the end of the
    // list. If it fails again before any other has succeeded, all remaining files have real mistakes.
    for (size_t failuresInARow = 0; !files.empty();)
    {
        const std::string file = files.front();
        files.erase(files.begin());
        MotionBook extended = *this;
        try
        {
            extended.ReadFile(file);
            *this = std::move(extended);
            failuresInARow = 0;
        }
        catch (const std::exception&)
        {
            files.push_back(file);
            if (++failuresInARow > files.size()) throw;
        }
    }
}
