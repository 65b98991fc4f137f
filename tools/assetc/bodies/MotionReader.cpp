// Reads text files with motions and poses, which docs/bodies.md explains.
#include "Motion.h"
#include "WordReader.h"
#include <algorithm>
#include <fmt/format.h>
#include <stdexcept>

namespace
{
constexpr float SameTime = 1e-4f; // seconds; keys closer than this are the same one

// ---- exchanging left and right
Motion::BonePose Mirrored(Motion::BonePose bone)
{
    if (bone.rotation)
    {
        bone.rotation->y = -bone.rotation->y;
        bone.rotation->z = -bone.rotation->z;
    }
    if (bone.position) bone.position->x = -bone.position->x;
    if (bone.aim) bone.aim->x = -bone.aim->x;
    bone.shift.x = -bone.shift.x;
    bone.roll = -bone.roll;
    return bone;
}

Motion::Pose Mirrored(const Motion::Pose& pose)
{
    Motion::Pose mirrored;
    for (const auto& [name, bone] : pose)
        mirrored[OtherSide(name)] = Mirrored(bone);
    return mirrored;
}

std::string MirroredMoment(const std::string& name)
{
    if (name == "step-left") return "step-right";
    if (name == "step-right") return "step-left";
    return name;
}

// Adds the second half of a mirrored motion.
void AddMirroredHalf(Motion& motion)
{
    const std::vector<Motion::Key> keys = motion.keys;
    for (const Motion::Key& key : keys)
        motion.keys.push_back({key.time + motion.length / 2, key.ease, Mirrored(key.pose)});
    const std::vector<Motion::Moment> moments = motion.moments;
    for (const auto& [time, name] : moments)
        motion.moments.push_back({time + motion.length / 2, MirroredMoment(name)});
    motion.isMirrored = false; // a motion `like` this one copies both halves
}

void ExchangeSides(Motion& motion)
{
    for (Motion::Key& key : motion.keys)
        key.pose = Mirrored(key.pose);
    for (Motion::Moment& moment : motion.moments)
        moment.name = MirroredMoment(moment.name);
    motion.travel.x = -motion.travel.x;
}

// Reads what follows a bone's name: `9 -8 0 at 0.01 -0.05 0`.
void ReadBonePose(WordReader& line, Motion::BonePose& bone)
{
    if (line.IsNumberNext()) bone.rotation = line.ReadVector();
    while (!line.IsAtEnd())
        if (line.Accept("at")) // replaces all that a pose copied with `like` says about the position
        {
            bone.position = line.ReadVector();
            bone.staysOnGround = false;
            bone.gripOffset = {};
            bone.shift = {};
        }
        else if (line.Accept("aim"))
            bone.aim = line.ReadVector();
        else if (line.Accept("roll"))
            bone.roll = line.ReadNumber();
        else if (line.Accept("elbow"))
            bone.elbow = line.ReadNumber();
        else if (line.Accept("grips"))
            bone.gripOffset = line.ReadNumber();
        else if (line.Accept("stays"))
        {
            bone.staysOnGround = true;
            bone.position = {};
        }
        else
            return; // ReadLines() reports the word
}
}

// Adds the motions and poses of a file to a book.
class MotionReader
{
public:
    explicit MotionReader(MotionBook& book) : _book(book) {}

    void Read(const std::string& path)
    {
        ReadLines(path, [this](WordReader& line) { ReadLine(line); });
        FinishMotion();
    }

private:
    void ReadLine(WordReader& line)
    {
        using Handler = void (MotionReader::*)(WordReader&);
        static const std::map<std::string, Handler> Keywords{
            {"motion", &MotionReader::BeginMotion},  {"pose", &MotionReader::BeginPose},
            {"key", &MotionReader::BeginKey},        {"last", &MotionReader::BeginLastKey},
            {"like", &MotionReader::ReadLike},       {"without", &MotionReader::RemoveBones},
            {"as", &MotionReader::ReadUses},         {"length", &MotionReader::ReadLength},
            {"section", &MotionReader::ReadSection}, {"still", &MotionReader::RemoveMoments},
            {"moment", &MotionReader::ReadMoment},   {"travel", &MotionReader::ReadTravel}};
        const std::string word = line.ReadWord();
        if (const auto keyword = Keywords.find(word); keyword != Keywords.end())
            (this->*keyword->second)(line);
        else if (word == "loop")
            _motion.loops = true;
        else if (word == "through-ground")
            _motion.isThroughGround = true;
        else if (word == "mirror")
            _motion.isMirrored = true;
        else if (_pose)
            ReadBonePose(line, (*_pose)[word]);
        else
            throw std::runtime_error("neither motion nor pose has begun");
    }

    void BeginMotion(WordReader& line)
    {
        FinishMotion();
        _motion.name = line.ReadWord();
    }

    void BeginPose(WordReader& line)
    {
        FinishMotion();
        _pose = &_book._poses[line.ReadWord()];
        _pose->clear();
    }

    void FinishMotion()
    {
        if (!_motion.name.empty())
        {
            if (_motion.isMirrored) AddMirroredHalf(_motion);
            const auto isEarlier = [](const auto& a, const auto& b) { return a.time < b.time; };
            std::sort(_motion.keys.begin(), _motion.keys.end(), isEarlier);
            std::sort(_motion.moments.begin(), _motion.moments.end(), isEarlier);
            _book._motions.push_back(std::move(_motion));
        }
        _motion = {};
        _pose = nullptr;
    }

    // ---- keys
    void BeginKey(WordReader& line)
    {
        _keyTime = ReadTime(line);
        const bool isAfterEnd = _keyTime > _motion.length + SameTime;
        const bool repeatsStart = _motion.loops && _keyTime > _motion.length - SameTime;
        if (_keyTime < 0 || isAfterEnd || repeatsStart) throw std::runtime_error("the key is not within the motion");
        auto key = std::ranges::find_if(
            _motion.keys, [this](const Motion::Key& other) { return std::abs(other.time - _keyTime) < SameTime; });
        if (key == _motion.keys.end()) key = _motion.keys.insert(key, {.time = _keyTime});
        if (line.Accept("stop"))
            key->ease = Motion::Ease::Stop;
        else if (line.Accept("hit"))
            key->ease = Motion::Ease::Hit;
        else if (line.Accept("line"))
            key->ease = Motion::Ease::Line;
        _pose = &key->pose;
    }

    // `last POSE`: the motion ends in this pose, moved by its travel.
    void BeginLastKey(WordReader& line)
    {
        std::erase_if(_motion.keys, [this](const Motion::Key& key) { return key.time > _motion.length - SameTime; });
        _motion.keys.push_back({.time = _motion.length, .ease = Motion::Ease::Stop});
        _pose = &_motion.keys.back().pose;
        CopyPose(line, _motion.travel);
    }

    // `like NAME` copies a pose into a key or pose, or another motion into one that has no key yet.
    void ReadLike(WordReader& line)
    {
        if (_pose)
            CopyPose(line, {});
        else
            CopyMotion(line);
    }

    void CopyPose(WordReader& line, glm::vec3 shift)
    {
        const std::string name = line.ReadWord();
        const auto found = _book._poses.find(name);
        if (found == _book._poses.end()) throw std::runtime_error(fmt::format("no pose is called \"{}\"", name));
        const Motion::Pose original = line.Accept("mirrored") ? Mirrored(found->second) : found->second;
        if (line.Accept("at")) shift += line.ReadVector();
        if (line.Accept("along")) shift += _motion.travel * (_keyTime / _motion.length);
        for (auto [boneName, bone] : original)
        {
            bone.shift += shift;
            (*_pose)[boneName] = bone;
        }
    }

    void CopyMotion(WordReader& line)
    {
        Motion copy = _book.Find(line.ReadWord());
        copy.name = _motion.name;
        copy.uses = _motion.uses;
        _motion = std::move(copy);
        if (line.Accept("mirrored")) ExchangeSides(_motion);
    }

    void RemoveBones(WordReader& line)
    {
        while (!line.IsAtEnd())
        {
            const std::string bone = line.ReadWord();
            for (Motion::Key& key : _motion.keys)
                key.pose.erase(bone);
        }
    }

    // ---- properties of the motion
    void ReadUses(WordReader& line)
    {
        const int chance = int(line.TakeOption("chance", 100.0f));
        const std::string group = line.TakeOption("for");
        const std::string mode = line.ReadWord();
        while (!line.IsAtEnd())
            _motion.uses.push_back({mode, line.ReadWord(), chance, group});
    }

    void ReadLength(WordReader& line) { _motion.Stretch(line.ReadNumber()); }
    void ReadTravel(WordReader& line) { _motion.travel = line.ReadVector(); }
    void ReadSection(WordReader& line)
    {
        _motion.section.from = line.ReadNumber();
        _motion.section.to = line.ReadNumber();
        _motion.section.times = int(line.ReadNumber());
    }

    void ReadMoment(WordReader& line)
    {
        const float time = ReadTime(line);
        _motion.moments.push_back({time, line.ReadWord()});
    }
    void RemoveMoments(WordReader&) { _motion.moments.clear(); } // those of the motion that it was copied from

    // Returns seconds. The file may also give percents of the motion's length: `50%`.
    float ReadTime(WordReader& line) const
    {
        std::string word = line.ReadWord();
        const bool isPercent = word.ends_with('%');
        if (isPercent) word.pop_back();
        return WordReader(word).ReadNumber() * (isPercent ? _motion.length / 100 : 1);
    }

    MotionBook& _book;
    Motion _motion;
    Motion::Pose* _pose = nullptr; // the one that the next lines describe; null before the first key
    float _keyTime = 0;
};

void MotionBook::ReadFile(const std::string& path) { MotionReader(*this).Read(path); }
