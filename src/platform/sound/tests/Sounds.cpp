#include "drawing/Camera.h"
#include "sound/SoundSource.h"
#include "testing/FakeSpeakers.h"
#include "testing/Fakes.h"
#include "testing/TestCatalogue.h"
#include <fstream>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
Asset<Sound> MakeTone(float seconds, int channels = 1)
{
    auto tone = Asset<Sound>::Make(Sound{.rate = 8000, .channels = channels});
    for (int i = 0; i < int(8000 * seconds) * channels; ++i)
        tone->samples.push_back(int16_t(8000 * std::sin(double(i / channels) * 0.3)));
    return tone;
}

struct Sounds : SceneTest
{
    ~Sounds() override
    {
        for (const char* level : {"mainVolume", "fxVolume", "musicVolume"})
            Mixer::SetLevel(level, 0);
    }
    const Ref<SoundSource> source = Object::Create("Music")->Add<SoundSource>();
};
}

TEST_F(Sounds, WrittenFileHasSameSound)
{
    const Asset<Sound> tone = MakeTone(0.5f, 2);
    const std::string bytes = WriteSound(*tone);
    const auto back = AssetReader<Sound>::Read({"tone.mp3", bytes}); // recognized by content, not by name
    EXPECT_EQ(back->rate, 8000);
    EXPECT_EQ(back->channels, 2);
    EXPECT_FLOAT_EQ(back->Seconds(), 0.5f);
    double difference = 0;
    for (size_t i = 0; i < back->samples.size(); ++i)
        difference += std::abs(back->samples[i] - tone->samples[i]);
    EXPECT_LT(difference / double(back->samples.size()), 500) << "the compression changes the samples only a little";
    for (const size_t length : {0, 4, 60})
        EXPECT_ANY_THROW(AssetReader<Sound>::Read({"tone.ogg", bytes.substr(0, length)}))
            << "a file that was cut off after " << length << " bytes should be refused";
}

TEST_F(Sounds, LoopBeginsWithRisingSamples)
{
    const Sound loud{.rate = 8000, .channels = 2, .samples = std::vector<int16_t>(8000, -20000)};
    const std::vector<int16_t> fadeIn = MakeLoopFadeIn(loud);
    ASSERT_EQ(fadeIn.size(), 2 * 8000 / 50) << "a fiftieth of a second, in two channels";
    EXPECT_EQ(fadeIn[0], 0);
    EXPECT_LT(fadeIn.back(), -19000);
    EXPECT_EQ(MakeLoopFadeIn({.rate = 8000, .channels = 2, .samples = {100, 100}}).size(), 2); // not more
}

TEST_F(Sounds, VolumeFollowsSourceAndMixer)
{
    RecordedSpeakers speakers;
    source->Group = SoundGroup::Music;
    source->Play(); // nothing to play
    EXPECT_EQ(TakeEvents(), "");
    source->Sound = MakeTone(1);
    source->Loop = true;
    source->Volume = 0.5f;
    Mixer::SetLevel("mainVolume", -6.0206f); // a factor of 0.5
    Mixer::SetLevel("fxVolume", -80);        // another group
    source->Play();
    EXPECT_EQ(TakeEvents(), "start:1(0.25,loops)");
    Mixer::SetLevel("musicVolume", -80);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "change:1(0.00)");
    source->PlayOnce(MakeTone(0.1f));
    EXPECT_EQ(TakeEvents(), "start:2(0.00)");
    Destroy(source->Host());
    Frames(1);
    EXPECT_EQ(TakeEvents(), "stop:1"); // sounds of PlayOnce() play to their end
}

TEST_F(Sounds, SoundInWorldComesFromItsPosition)
{
    RecordedSpeakers speakers;
    const Ref<Object> listener = Object::Create("Listener");
    listener->Add<Camera>();
    listener->SetPosition({10, 0, 0});
    listener->SetAngles({0, 90, 0}); // looks along x
    source->Host()->SetPosition({10, 0, -4});
    source->Sound = MakeTone(1);
    source->InWorld = true;
    source->Play();
    EXPECT_LT(glm::distance(speakers.last.position, glm::vec3(4, 0, 0)), 1e-4f); // at the right
}

TEST_F(Sounds, SoundEndsOnTimeWithoutDevice)
{
    SteppedClock clock;
    source->Sound = MakeTone(1);
    source->Play();
    clock.Step(0.9);
    EXPECT_TRUE(source->IsPlaying());
    clock.Step(0.2);
    EXPECT_FALSE(source->IsPlaying());
    source->Loop = true;
    source->Play();
    clock.Step(100);
    EXPECT_TRUE(source->IsPlaying());
}

namespace
{
struct Recording
{
    int maxJump = 0;               // from one sample to the next; a large one is a click
    std::vector<float> lengths{0}; // seconds of each sound, between two silences

    bool HasNoClick() const { return maxJump < 500; }
    // Each sound played until Stop(), for 0.2 and 0.5 s, and then faded, the loop slowly.
    bool HasRightLengths() const
    {
        return std::abs(lengths[0] - 0.3f) < 0.1f && lengths.size() > 2 && lengths[1] > 1.2f;
    }
};

// The samples never get quieter, so only fading can end them without a click. `output`: the file into which the sound
// library plays.
Recording RecordSounds(SoundSource& source, const std::string& output)
{
    Speakers::UseMachine();
    const auto runFramesFor = [](double seconds) { // in real time
        const double end = Clock::RealTime() + seconds;
        while (Clock::RealTime() < end)
        {
            Frames(1, 0.016);
            std::this_thread::sleep_for(std::chrono::milliseconds(16));
        }
    };
    constexpr int Rate = 44100, Loudness = 12000;
    const auto even = Asset<Sound>::Make(Sound{.rate = Rate, .samples = std::vector<int16_t>(10 * Rate, Loudness)});
    const auto rising = Asset<Sound>::Make(*even); // begins softly, as real sounds do
    constexpr int RisingSamples = Rate / 10;
    for (int i = 0; i < RisingSamples; ++i)
        rising->samples[size_t(i)] = int16_t(Loudness * i / RisingSamples);
    source.Sound = rising;
    source.Loop = false;
    source.Play();
    runFramesFor(0.2);
    source.Stop();
    runFramesFor(0.3);
    source.Sound = even;
    source.Loop = true;
    source.Play();
    std::this_thread::sleep_for(std::chrono::milliseconds(500)); // the game is busy
    source.Stop();
    runFramesFor(1.3);
    source.Play(); // plays until the speakers are closed
    runFramesFor(0.1);
    Speakers::Close();

    std::ifstream file(output, std::ios::binary);
    const auto heard = AssetReader<Sound>::Read({"heard.wav", std::string(std::istreambuf_iterator(file), {})});
    Recording recording;
    constexpr size_t Channels = 2;
    for (size_t i = Channels; i < heard->samples.size(); i += Channels)
    {
        constexpr int Quiet = 500;
        const int now = heard->samples[i], before = heard->samples[i - Channels];
        recording.maxJump = std::max(recording.maxJump, std::abs(now - before));
        if (std::abs(now) > Quiet)
            recording.lengths.back() += 1.0f / Rate;
        else if (recording.lengths.back() > 0)
            recording.lengths.push_back(0);
    }
    return recording;
}
}

TEST_F(Sounds, SoundsEndWithoutClickAndPlayOnWhileGameIsBusy)
{
    const TemporaryFolder folder;
    const std::string output = folder / "heard.wav";
    std::ofstream(folder / "al.conf")
        << "[general]\ndrivers = wave\nfrequency = 44100\nsample-type = int16\n[wave]\nfile = " << output;
    setenv("ALSOFT_CONF", (folder / "al.conf").c_str(), 1);
    constexpr int MaxRecordings = 4; // a busy machine may hold up the speakers, so one of them has to be right
    Recording recording = RecordSounds(*source, output);
    for (int i = 1; i < MaxRecordings && !(recording.HasNoClick() && recording.HasRightLengths()); ++i)
        recording = RecordSounds(*source, output);
    EXPECT_TRUE(recording.HasNoClick()) << recording.maxJump;
    EXPECT_TRUE(recording.HasRightLengths()) << testing::PrintToString(recording.lengths);
}

TEST_F(Sounds, GameSoundsExistAndVary)
{
    ASSERT_TRUE(Assets::Init());
    for (const char* address :
         {"bgm/login_window.mp3", "bgm/characterselect.mp3", "sounds/close.ogg", "sounds/error.ogg"})
        EXPECT_TRUE(Assets::LoadNow<Sound>(address)) << address;
    struct : Speakers
    {
        uint32_t Start(const Voice& voice) override
        {
            sounds.insert(voice.sound.Get());
            pitches.insert(voice.pitch);
            return ++count;
        }
        uint32_t count = 0;
        std::set<const Sound*> sounds;
        std::set<float> pitches;
    } speakers;
    Speakers::Use(speakers);
    for (const char* name : {"press", "choose", "open"})
        for (int i = 0; i < 6; ++i)
        {
            Frames(1);
            for (int calls = 0; calls < 2; ++calls)
                PlayTouchSound(name);
        }
    Speakers::Close();
    EXPECT_EQ(speakers.count, 18u) << "equal sounds in one frame are played once";
    EXPECT_EQ(speakers.sounds.size(), 9u) << "each has three variants";
    EXPECT_TRUE(*speakers.pitches.begin() >= 0.97f && *speakers.pitches.rbegin() <= 1.03f &&
                speakers.pitches.size() > 9); // more pitches than sounds
}
