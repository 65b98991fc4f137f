#include "Motion.h"
#include "Words.h"
#include <algorithm>
#include <filesystem>
#include <fmt/format.h>
#include <stdexcept>

namespace
{
Motion::Item Mirrored(Motion::Item item)
{
    const auto turned = [](std::optional<glm::vec3>& v) {
        if (v)
        {
            v->y = -v->y;
            v->z = -v->z;
        }
    };
    const auto moved = [](std::optional<glm::vec3>& v) {
        if (v) v->x = -v->x;
    };
    turned(item.turn);
    moved(item.at);
    moved(item.aim);
    item.shift.x = -item.shift.x;
    item.roll = -item.roll;
    return item;
}

Motion::Pose Mirrored(const Motion::Pose& pose)
{
    Motion::Pose other;
    for (const auto& [bone, item] : pose)
        other[OtherSide(bone)] = Mirrored(item);
    return other;
}

std::string OtherStep(const std::string& moment)
{
    return moment == "step-left" ? "step-right" : moment == "step-right" ? "step-left" : moment;
}

void ReadItem(Words& line, Motion::Pose& pose)
{
    const std::string bone = line.Take();
    Motion::Item& item = pose[bone];
    if (line.HasNumber()) item.turn = line.Three();
    while (!line.Done())
        if (line.Take("at"))
        {
            item.at = line.Three();
            item.stays = false;
            item.grips = {};
            item.shift = {};
        }
        else if (line.Take("aim"))
            item.aim = line.Three();
        else if (line.Take("roll"))
            item.roll = line.Number();
        else if (line.Take("elbow"))
            item.elbow = line.Number();
        else if (line.Take("grips"))
            item.grips = line.Number();
        else if (line.Take("stays"))
        {
            item.stays = true;
            item.at = {};
        }
        else
            break;
}
}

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
    return std::any_of(uses.begin(), uses.end(), [](const Use& use) { return use.mode.starts_with("HORSE"); });
}
bool Motion::IsDeath() const
{
    return std::ranges::any_of(uses, [](const Use& use) { return use.name.starts_with("DEAD"); });
}

float Motion::When(const std::string& moment, float otherwise) const
{
    for (const Moment& m : moments)
        if (m.name == moment) return m.time;
    return otherwise;
}

void Motion::Stretch(float newLength)
{
    const float share = newLength / std::exchange(length, newLength);
    for (Key& key : keys)
        key.time *= share;
    for (Moment& moment : moments)
        moment.time *= share;
    section.from *= share;
    section.to *= share;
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
    for (size_t failed = 0; !files.empty();) // files whose motions begin like one of another file have to wait for that
    {
        const std::string file = files.front();
        files.erase(files.begin());
        MotionBook more = *this;
        try
        {
            more.ReadFile(file);
            *this = std::move(more);
            failed = 0;
        }
        catch (const std::exception&)
        {
            files.push_back(file);
            if (++failed > files.size()) throw;
        }
    }
}

void MotionBook::ReadFile(const std::string& path)
{
    Motion motion;
    Motion::Pose* pose = nullptr; // the pose that the next lines describe
    float now = 0;                // its time

    const auto finish = [&] {
        if (!motion.name.empty())
        {
            if (motion.isMirrored)
            {
                const std::vector<Motion::Key> half = motion.keys;
                for (const Motion::Key& key : half)
                    motion.keys.push_back({key.time + motion.length / 2, key.ease, Mirrored(key.pose)});
                const std::vector<Motion::Moment> moments = motion.moments;
                for (const auto& [time, name] : moments)
                    motion.moments.push_back({time + motion.length / 2, OtherStep(name)});
                motion.isMirrored = false; // motions that begin like it have both halves
            }
            std::sort(motion.keys.begin(), motion.keys.end(),
                      [](const auto& a, const auto& b) { return a.time < b.time; });
            std::sort(motion.moments.begin(), motion.moments.end(),
                      [](const auto& a, const auto& b) { return a.time < b.time; });
            _motions.push_back(std::move(motion));
        }
        motion = {};
        pose = nullptr;
    };
    const auto time = [&](Words& line) {
        std::string word = line.Take();
        const bool isShare = word.ends_with('%');
        if (isShare) word.pop_back();
        return Words(word).Number() * (isShare ? motion.length / 100 : 1);
    };
    const auto addLike = [&](Words& line, glm::vec3 shift) {
        const std::string name = line.Take();
        const auto found = _poses.find(name);
        if (found == _poses.end()) throw std::runtime_error(fmt::format("no pose is called \"{}\"", name));
        const Motion::Pose like = line.Take("mirrored") ? Mirrored(found->second) : found->second;
        if (line.Take("at")) shift += line.Three();
        if (line.Take("along")) shift += motion.travel * (now / motion.length);
        for (auto [bone, item] : like)
        {
            item.shift += shift;
            (*pose)[bone] = item;
        }
    };

    ReadLines(path, [&](Words& line) {
        if (line.Take("motion"))
        {
            finish();
            motion.name = line.Take();
        }
        else if (line.Take("pose"))
        {
            finish();
            pose = &_poses[line.Take()];
            pose->clear();
        }
        else if (line.Take("key"))
        {
            const float at = now = time(line);
            if (at < 0 || at > motion.length + 1e-4f || (motion.loops && at > motion.length - 1e-4f))
                throw std::runtime_error("the key is not within the motion");
            auto key = std::find_if(motion.keys.begin(), motion.keys.end(),
                                    [&](const auto& k) { return std::abs(k.time - at) < 1e-4f; });
            if (key == motion.keys.end()) key = motion.keys.insert(key, {.time = at});
            if (line.Take("stop"))
                key->ease = Motion::Ease::Stop;
            else if (line.Take("hit"))
                key->ease = Motion::Ease::Hit;
            else if (line.Take("line"))
                key->ease = Motion::Ease::Line;
            pose = &key->pose;
        }
        else if (line.Take("last"))
        {
            std::erase_if(motion.keys, [&](const auto& key) { return key.time > motion.length - 1e-4f; });
            motion.keys.push_back({.time = motion.length, .ease = Motion::Ease::Stop});
            pose = &motion.keys.back().pose;
            addLike(line, motion.travel);
        }
        else if (pose && line.Take("like"))
            addLike(line, {});
        else if (line.Take("like"))
        {
            const std::string name = std::move(motion.name);
            const auto uses = std::move(motion.uses);
            motion = Find(line.Take());
            motion.name = name;
            motion.uses = uses;
            if (line.Take("mirrored"))
            {
                for (Motion::Key& key : motion.keys)
                    key.pose = Mirrored(key.pose);
                for (Motion::Moment& moment : motion.moments)
                    moment.name = OtherStep(moment.name);
                motion.travel.x = -motion.travel.x;
            }
        }
        else if (line.Take("without"))
            while (!line.Done())
                for (const std::string bone = line.Take(); Motion::Key& key : motion.keys)
                    key.pose.erase(bone);
        else if (line.Take("as"))
        {
            const int chance = int(line.Option("chance", 100.0f));
            const std::string who = line.Option("for"), mode = line.Take();
            while (!line.Done())
                motion.uses.push_back({mode, line.Take(), chance, who});
        }
        else if (line.Take("length"))
            motion.Stretch(line.Number());
        else if (line.Take("section"))
        {
            motion.section.from = line.Number();
            motion.section.to = line.Number();
            motion.section.times = int(line.Number());
        }
        else if (line.Take("still")) // drops the moments of the motion that it begins like
            motion.moments.clear();
        else if (line.Take("loop"))
            motion.loops = true;
        else if (line.Take("through-ground"))
            motion.isThroughGround = true;
        else if (line.Take("mirror"))
            motion.isMirrored = true;
        else if (line.Take("travel"))
            motion.travel = line.Three();
        else if (line.Take("moment"))
        {
            const float at = time(line);
            motion.moments.push_back({at, line.Take()});
        }
        else if (pose)
            ReadItem(line, *pose);
        else
            throw std::runtime_error("neither motion nor pose has begun");
    });
    finish();
}
