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
Asset<Sound> Tone(float seconds, int channels = 1)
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

TEST_F(Sounds, SoundIsWrittenAndReadBack)
{
    const Asset<Sound> tone = Tone(0.5f, 2);
    const std::string bytes = WriteSound(*tone);
    const auto back = AssetReader<Sound>::Read({"tone.mp3", bytes}); // recognized by content, not by name
    EXPECT_EQ(back->rate, 8000);
    EXPECT_EQ(back->channels, 2);
    EXPECT_FLOAT_EQ(back->Seconds(), 0.5f);
    double difference = 0;
    for (size_t i = 0; i < back->samples.size(); ++i)
        difference += std::abs(back->samples[i] - tone->samples[i]);
    EXPECT_LT(difference / double(back->samples.size()), 500);
    for (const size_t length : {0, 4, 60})
        EXPECT_ANY_THROW(AssetReader<Sound>::Read({"tone.ogg", bytes.substr(0, length)})) << length;
}

TEST_F(Sounds, LoopBeginsWithRisingSamples)
{
    const Sound loud{.rate = 8000, .channels = 2, .samples = std::vector<int16_t>(8000, -20000)};
    const std::vector<int16_t> rise = RiseInto(loud);
    ASSERT_EQ(rise.size(), 2 * 8000 / 50);
    EXPECT_EQ(rise[0], 0);
    EXPECT_LT(rise.back(), -19000);
    EXPECT_EQ(RiseInto({.rate = 8000, .channels = 2, .samples = {100, 100}}).size(), 2);
}

TEST_F(Sounds, VolumeFollowsSourceAndMixer)
{
    RecordedSpeakers speakers;
    source->Group = SoundGroup::Music;
    source->Play(); // nothing to play
    EXPECT_EQ(TakeEvents(), "");
    source->Sound = Tone(1);
    source->Loop = true;
    source->Volume = 0.5f;
    Mixer::SetLevel("mainVolume", -6.0206f);
    Mixer::SetLevel("fxVolume", -80); // another group
    source->Play();
    EXPECT_EQ(TakeEvents(), "start:1(0.25,loops)");
    Mixer::SetLevel("musicVolume", -80);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "change:1(0.00)");
    source->PlayOnce(Tone(0.1f));
    EXPECT_EQ(TakeEvents(), "start:2(0.00)");
    Destroy(source->Host());
    Frames(1);
    EXPECT_EQ(TakeEvents(), "stop:1");
}

TEST_F(Sounds, SoundInWorldComesFromItsPlace)
{
    RecordedSpeakers speakers;
    const Ref<Object> ear = Object::Create("Ear");
    ear->Add<Camera>();
    ear->SetPosition({10, 0, 0});
    ear->SetAngles({0, 90, 0}); // looks along x
    source->Host()->SetPosition({10, 0, -4});
    source->Sound = Tone(1);
    source->InWorld = true;
    source->Play();
    EXPECT_LT(glm::distance(speakers.last.at, glm::vec3(4, 0, 0)), 1e-4f); // at the right
}

TEST_F(Sounds, SoundTakesItsTimeWithoutDevice)
{
    SteppedClock clock;
    source->Sound = Tone(1);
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

// The sound library writes its output into a file. The samples never get quieter, so only fading can end them softly.
TEST_F(Sounds, SoundsEndWithoutClickAndPlayOnWhileGameIsBusy)
{
    const OwnFolder folder;
    std::ofstream(folder / "al.conf")
        << "[general]\ndrivers = wave\nfrequency = 44100\nsample-type = int16\n[wave]\nfile = " << folder / "heard.wav";
    setenv("ALSOFT_CONF", (folder / "al.conf").c_str(), 1);
    Speakers::UseMachine();
    const auto play = [](double seconds) {
        for (const double end = Clock::RealTime() + seconds; Clock::RealTime() < end;
             std::this_thread::sleep_for(std::chrono::milliseconds(16)))
            Frames(1, 0.016);
    };
    const auto even = Asset<Sound>::Make(Sound{.rate = 44100, .samples = std::vector<int16_t>(10 * 44100, 12000)}),
               rising = Asset<Sound>::Make(*even);
    for (int i = 0; i < 4410; ++i)
        rising->samples[size_t(i)] = int16_t(12000 * i / 4410);
    source->Sound = rising;
    source->Play();
    play(0.2);
    source->Stop();
    play(0.3);
    source->Sound = even;
    source->Loop = true;
    source->Play();
    std::this_thread::sleep_for(std::chrono::milliseconds(500)); // the game is busy
    source->Stop();
    play(1.3);
    source->Play(); // until the program ends
    play(0.1);
    Speakers::Close();

    std::ifstream file(folder / "heard.wav", std::ios::binary);
    const auto heard = AssetReader<Sound>::Read({"heard.wav", std::string(std::istreambuf_iterator(file), {})});
    int jump = 0;
    std::vector<float> stretches{0}; // seconds of each sound
    for (size_t i = 2; i < heard->samples.size(); i += 2)
    {
        const int now = heard->samples[i], before = heard->samples[i - 2];
        jump = std::max(jump, std::abs(now - before));
        if (std::abs(now) > 500)
            stretches.back() += 1 / 44100.0f;
        else if (stretches.back() > 0)
            stretches.push_back(0);
    }
    EXPECT_LT(jump, 500);
    ASSERT_GE(stretches.size(), 3u);
    EXPECT_NEAR(stretches[0], 0.3f, 0.1f);
    EXPECT_GT(stretches[1], 1.2f) << "it fades slowly";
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
            for (int levels = 0; levels < 2; ++levels)
                PlayTouch(name);
        }
    Speakers::Close();
    EXPECT_EQ(speakers.count, 18u) << "equal sounds in one frame are played once";
    EXPECT_EQ(speakers.sounds.size(), 9u) << "each has three variants";
    EXPECT_TRUE(*speakers.pitches.begin() >= 0.97f && *speakers.pitches.rbegin() <= 1.03f &&
                speakers.pitches.size() > 9);
}
