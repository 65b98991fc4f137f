#include "core/Log.h"
#include "filelib/TextFileLoader.h"
#include "races/RaceFile.h"
#include "testing/Fakes.h"
#include "testing/FuzzInputs.h"
#include "testing/TestCatalogue.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace VuriZaz;
using namespace Platform::Testing;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
constexpr const char* Warrior = R"(<race BaseModelFileName="people/warrior.glb">
    <Bone Part="PART_WEAPON" Name="equip_right_hand"/>
    <Shape Id="0" ModelFileName="people/clothes.glb"><Skin SrcFileName="linen" DstFileName="wool"/></Shape>
    <Hair Id="5" ModelFileName="people/plume.glb"/>
    <Collision Bone="Bip01 Spine1" CollisionType="COLLISION_TYPE_DEFENDING"><Sphere Position="0,0.1,0" Radius="0.3"/></Collision>
    <Mode Mode="MODE_GENERAL" NormalAttack="NAME_NORMAL_ATTACK">
        <Motion Name="NAME_WAIT" Percentage="30" MotionFileName="wait-1.clip"/>
        <Motion Name="NAME_WAIT" Percentage="70" MotionFileName="wait-2.clip"/>
        <Motion Name="NAME_RUN" MotionDuration="0.64" AccumulationPosition="0,0,-3.2"><Sound Frame="1" SoundFileName="sound/step-left.ogg"/></Motion>
        <Motion Name="NAME_KISS_START"/><Motion Skill="121"/>
    </Mode>
    <Mode Mode="MODE_HORSE"><Motion Name="NAME_RUN"/></Mode>
    <Mode Mode="MODE_HORSE_BOW"><Motion Name="NAME_NORMAL_ATTACK"/></Mode>
    <Mode Mode="MODE_BOW">
        <Combo Type="0"><Step>NAME_COMBO_ATTACK_1</Step><Step>NAME_COMBO_ATTACK_2</Step></Combo>
        <Motion Name="NAME_COMBO_ATTACK_1" LoopEndTime="0.8" LoopStartTime="0.4" LoopCount="3">
            <ComboInput InputStartTime="0.3" NextComboTime="0.5" InputEndTime="0.8"/>
            <Attack HittingType="HIT_TYPE_GOOD"><Hit AttackStartTime="0.1" AttackEndTime="0.3">
                <Capsule Time="0.3" End="1,0,0"/><Capsule Time="0.1"/><Capsule Time="0.2"/></Hit></Attack>
            <CharacterHide Frame="30"/><Warp Frame="12"/><Effect Frame="2" EffectFileName="effect/motion/slam.mse"/>
        </Motion>
    </Mode>
</race>)";

struct Races : testing::Test
{
    static Asset<RaceData> Read(const std::string& text)
    {
        TestCatalogue files;
        files.Add("RaceData/a.asset", "race", text);
        files.Use();
        return Assets::LoadNow<RaceData>("RaceData/a.asset");
    }
    CapturedLog log;
};

// A group of a legacy file.
struct Script
{
    explicit Script(std::string_view text) : root(TextScript::Parse(text)) {}
    operator const TextScript::Dictionary&() const { return *root.DictionaryValue(); }
    TextScript::Value root;
};
}

TEST_F(Races, FileFillsAllRecords)
{
    const auto race = Read(Warrior);
    ASSERT_TRUE(race);
    EXPECT_EQ(race->FindShape(0)->Skins.front().DstFileName, "wool");
    EXPECT_EQ(race->FindShape(1), nullptr);
    EXPECT_EQ(race->FindHair(5)->ModelFileName, "people/plume.glb");
    EXPECT_EQ(*race->GetAttachingBoneName(PART_WEAPON), "equip_right_hand");
    EXPECT_EQ(race->GetNormalAttack(MODE_GENERAL), NAME_NORMAL_ATTACK);
    EXPECT_FALSE(race->GetNormalAttack(MODE_BOW));
    EXPECT_THAT(*race->GetComboData(MODE_BOW, 0), ElementsAre(NAME_COMBO_ATTACK_1, NAME_COMBO_ATTACK_2));
    EXPECT_EQ(race->AttachingData.front().CollisionData.SphereData.front().Radius, 0.3f);

    const auto attack = race->MotionModeData.GetMotionData({MODE_BOW, NAME_COMBO_ATTACK_1});
    EXPECT_TRUE(attack->IsLock && attack->IsComboMotion && attack->IsAttackingMotion && attack->IsLoopMotion &&
                !attack->IsAccumulationMotion);
    std::vector<std::pair<uint32_t, EnumMotionEventType>> events;
    for (const auto& event : attack->MotionEventDataList)
        events.emplace_back(event->Frame, event->Type);
    EXPECT_THAT(events, ElementsAre(std::pair(2, MOTION_EVENT_TYPE_EFFECT), std::pair(12, MOTION_EVENT_TYPE_WARP),
                                    std::pair(30, MOTION_EVENT_TYPE_CHARACTER_HIDE)));
    const HitData& hit = attack->MotionAttackData.HitDataContainer.front();
    EXPECT_EQ(hit.FindIndexOfTime(0.05f), 0u);
    EXPECT_EQ(hit.FindIndexOfTime(0.2f), 1u);
    EXPECT_EQ(hit.FindIndexOfTime(0.4f), 3u); // past the end
}

TEST_F(Races, MissingMotionComesFromOtherMode)
{
    const auto race = Read(Warrior);
    EXPECT_EQ(race->GetMotionKey(MODE_HORSE_BOW, NAME_RUN), MotionKey(MODE_HORSE, NAME_RUN));
    EXPECT_EQ(race->GetMotionKey(MODE_BOW, NAME_RUN), MotionKey(MODE_GENERAL, NAME_RUN));
    EXPECT_FALSE(race->GetMotionKey(MODE_HORSE_BOW, NAME_WAIT));
    EXPECT_FALSE(race->GetMotionKey(MODE_FAN, NAME_RUN)) << "the race lacks the whole mode";
    EXPECT_EQ(MotionKey(1, 2).ToString(), "Mode:1 - Index: 2 - Type: 0 - Key: 16777728"); // 1 << 24 | 2 << 8
    EXPECT_EQ(race->MotionModeData.GetMotionData({MODE_GENERAL, NAME_WAIT, 1})->MotionFileName, "wait-2.clip");
    EXPECT_FALSE(race->MotionModeData.GetMotionData({MODE_GENERAL, NAME_WAIT, 2}));
}

TEST_F(Races, MotionNamesDecideTheirType)
{
    constexpr EnumAnimationType NoType = TYPE_NUM;
    for (const auto& [name, type] : {std::pair(NAME_STOP, TYPE_WAIT),
                                     {NAME_CHANGE_WEAPON, TYPE_EVENT},
                                     {NAME_SPECIAL_6, TYPE_EVENT},
                                     {NAME_SKILL_END, TYPE_SKILL},
                                     {NAME_HORSE_CHARGE, TYPE_SKILL},
                                     {NAME_DIG, TYPE_EVENT},
                                     {NAME_JOY, TYPE_EVENT},
                                     {NAME_KISS_START, NoType},
                                     {NAME_PICKUP, NoType},
                                     {NAME_DANCE_END, NoType},
                                     {EnumAnimationName(39), NoType}}) // a number without a name
        EXPECT_EQ(TypeOfMotion(name).value_or(NoType), type) << EnumName(name);
    const auto race = Read(Warrior);
    // In a race's file, motions without a type become events.
    EXPECT_EQ(race->MotionModeData.GetMotionData({MODE_GENERAL, NAME_KISS_START})->Type, TYPE_EVENT);
    EXPECT_TRUE(race->MotionModeData.GetMotionData({MODE_GENERAL, NAME_HORSE_WILD_ATTACK}))
        << "the motion of skill 121";
    EXPECT_THAT(log.Take(), testing::IsEmpty());
    RaceMotionData().SetName(NAME_PICKUP);
    EXPECT_THAT(log.Take().front(), HasSubstr("RaceMotionData.SetName - UNKNOWN NAME NAME_PICKUP"));
}

TEST_F(Races, WrongFileIsRejectedWithLine)
{
    for (const auto& [file, wrong] :
         {std::pair("<race>\n<Mode Mode=\"MODE_SLING\"/></race>", ":2: Mode: \"MODE_SLING\" is no"),
          {"<race><Mode Mode=\"MODE_BOW\"/><Mode Mode=\"MODE_BOW\"/></race>", "MODE_BOW is there twice"},
          {"<race><Shape Id=\"1\"/><Shape Id=\"1\"/></race>", "shape 1 is there twice"},
          {"<race><Mode Mode=\"MODE_BOW\"><Motion/></Mode></race>", "a motion of MODE_BOW has no name"}})
    {
        EXPECT_FALSE(Read(file));
        const auto lines = log.Take();
        ASSERT_EQ(lines.size(), 1u) << file;
        EXPECT_THAT(lines.front(), HasSubstr(wrong));
    }
}

TEST_F(Races, DamagedFileIsRejectedOrHasFiniteNumbers)
{
    FuzzInputs inputs({Warrior}, "<>/\"=0.e- a"); // half of them noise of these letters
    for (int i = FuzzInputs::Count() / 10; i; --i)
        try
        {
            const auto race = Platform::AssetReader<RaceData>::Read({"damaged", inputs.Next()});
            for (const auto& [mode, motions] : race->MotionModeData)
                for (const auto& [name, variants] : motions.Motions)
                    for (const auto& variant : variants)
                        ASSERT_TRUE(std::isfinite(variant.MotionData->MotionDuration +
                                                  glm::dot(variant.MotionData->AccumulationPosition, glm::vec3(1))));
        }
        catch (const std::exception&)
        {
            // Damaged files may be rejected.
        }
}

TEST(LegacyMotions, ReadersFillCollisionsAndAttacks)
{
    CollisionData collision;
    EXPECT_TRUE(collision.LoadCollisionData(Script(R"(
        CollisionType 3
        SphereDataCount 2
        Group SphereData00
        {
            Radius 50
            Position 10 20 30
        }
        Group SphereData01
        {
            Radius 100
            Position 0 0 0
        })")));
    ASSERT_EQ(collision.SphereData.size(), 2u);
    EXPECT_EQ(collision.SphereData[0].Radius, 0.5f);
    EXPECT_EQ(collision.SphereData[0].Position, glm::vec3(0.1f, 0.3f, 0.2f)); // legacy files have the height last

    const std::string attack = R"(
        AttackingType 2
        HittingType 1
        StiffenTime 0.1
        InvisibleTime 0.2
        ExternalForce 3
        AttackingStartTime 0.1
        AttackingEndTime 0.4
        )";
    const std::string capsules = R"(
        List HitPosition
        {
            0.3 1 2 3 4 5 6
            0.1 0 0 0 0 0 0
        })";
    RaceMotionData motion;
    EXPECT_TRUE(motion.LoadMotionAttackData(Script(attack + capsules), motion.MotionAttackData));
    EXPECT_EQ(motion.MotionAttackData.MotionType, MOTION_TYPE_COMBO);
    const HitData& hit = motion.MotionAttackData.HitDataContainer.at(0);
    EXPECT_EQ(hit.HitCapsules.at(1).End, glm::vec3(4, 6, 5)); // stays in centimetres, unlike the spheres
    EXPECT_TRUE(HitData().Load(Script(attack))) << "capsules are optional";

    MotionEventDataAttack splash;
    EXPECT_TRUE(splash.Load(Script("DuringTime 0.2\nCollisionType 4\n" + attack)));
    EXPECT_TRUE(splash.IsEnableHitProcess);
    EXPECT_FALSE(splash.Load(Script("DuringTime 0.2\nCollisionType 4\n")));
    EXPECT_EQ(splash.CollisionData.CollisionType, COLLISION_TYPE_SPLASH) << "fields before the missing key stay";
}

TEST(LegacyMotions, ReaderLoadsSounds)
{
    RecordedFiles files;
    files.files["a.mss"] =
        "ScriptType CharacterSoundInformation\nSoundDataCount 1\nSoundData00 0.5 \"sound/swing.wav\"\n";
    RaceMotionData motion;
    motion.LoadSoundFile("a.mss");
    motion.LoadSoundFile("b.mss");
    ASSERT_EQ(motion.SoundDataList.size(), 1u);
    EXPECT_EQ(motion.SoundDataList[0].Frame, 30u); // 0.5 s
    EXPECT_THAT(motion.SoundDataList[0].SoundFileName, HasSubstr("swing"));
    TakeEvents(); // RecordedFiles has recorded the reading
}
