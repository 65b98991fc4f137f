#include "entities/CommonColours.h"
#include "entities/GameEntityDebug.h"
#include "entities/tests/EntityTest.h"
#include "model/GameGuild.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct EntityAppearance : EntityTest
{
    // EnumEffect or EnumEquipmentEffect
    static std::vector<uint32_t> GetEffects(const GameEntity& entity)
    {
        std::vector<uint32_t> effects;
        for (const AttachingEffect& effect : entity.GetActorBody()->GetAttachingEffects())
            effects.push_back(uint32_t(effect.EffectIndex));
        return effects;
    }
    static MeshView& GetMesh(const Ref<Actor>& actor, EnumPart part = PART_MAIN)
    {
        return *actor->GetModel(part)->GetRenderers()[0];
    }
    static MeshAppearance::Visibility GetFade(const GameEntity& entity)
    {
        return GetMesh(entity.GetActorBody()).Appearance.visibility;
    }
};
using EffectList = std::vector<uint32_t>;

using enum MeshAppearance::Visibility;
}

TEST_F(EntityAppearance, RefinedGearGlows)
{
    GameEntity& hero = AddPlayer();
    for (const auto& [weapon, glow] : {std::pair(Sword7, EffectList{GLOW_BLADE}),
                                       {Sword9, {GLOW_BLADE + 2}},
                                       {PlainSword, {}},
                                       {Dagger9, {GLOW_SMALL_RIGHT + 2, GLOW_SMALL_LEFT + 2}},
                                       {Bow8, {GLOW_BOW + 1}},
                                       {FishingRod, {}},
                                       {CostumeBow, {GLOW_BOW + 2}}, // costumes glow as at level 9
                                       {0, {}}})
    {
        hero.ChangeWeapon(weapon);
        EXPECT_EQ(GetEffects(hero), glow) << weapon;
    }
    for (const auto& [armor, glow] : {std::pair(FineRobe, EffectList{GLOW_FINE_ARMOUR_1, GLOW_FINE_ARMOUR_2}),
                                      {FineRobe8, {GLOW_FINE_ARMOUR_1, GLOW_FINE_ARMOUR_2, GLOW_ARMOUR + 1}},
                                      {Coat, {}}})
    {
        hero.ChangeArmor(armor);
        EXPECT_EQ(GetEffects(hero), glow) << armor;
        EXPECT_EQ(hero.GetActor()->GetPart(PART_MAIN), armor) << "copies of the character need the armour";
    }
}

TEST_F(EntityAppearance, EnchantedBladeGlowsExceptWithMask)
{
    EntityCreateData data;
    data.Type = TYPE_PC;
    data.AffectFlags.Set(AFFECT_GEOMGYEONG, true);
    EXPECT_EQ(GetEffects(Add(data)), EffectList{ENCHANTED_SHORT_BLADE});
    data.Race = Wolf; // by a mask
    EXPECT_EQ(GetEffects(Add(data)), EffectList{});
    data.Race = MAIN_RACE_WARRIOR_M;
    data.Weapon = TwoHandedSword;
    GameEntity& hero = Add(data);
    EXPECT_EQ(GetEffects(hero), EffectList{ENCHANTED_LONG_BLADE}) << "a long blade should glow along its whole length";
    hero.ChangeWeapon(PlainSword);
    EXPECT_EQ(GetEffects(hero), EffectList{ENCHANTED_SHORT_BLADE});
    data.MountVnum = Pony;
    EXPECT_EQ(GetEffects(Add(data)), EffectList{ENCHANTED_LONG_BLADE}) << "should glow on horseback, too";
}

TEST_F(EntityAppearance, ClothesLimitWeapons)
{
    GameEntity& hero = AddPlayer();
    hero.ChangeArmor(WeddingDress);
    hero.ChangeWeapon(Sword7);
    EXPECT_EQ(hero.GetActor()->GetPart(PART_WEAPON), 0u);
    EXPECT_FALSE(hero.CanAttack());
    hero.GetActor()->InterceptOnceMotion(NAME_DIG, 0.1f, 0, 1);
    hero.ChangeWeapon(Sword7); // the server repeats it with every update
    EXPECT_EQ(hero.GetActor()->GetMotionName(), NAME_DIG) << "the motion should go on";
    hero.ChangeWeapon(Bouquet);
    EXPECT_EQ(hero.GetActor()->GetPart(PART_WEAPON), Bouquet);
    EXPECT_EQ(hero.GetActorBody()->GetMotionMode(), MODE_WEDDING_DRESS);
    EXPECT_EQ(hero.GetActor()->GetPart(PART_MAIN), WeddingDress);

    hero.ChangeArmor(BearCostume);
    EXPECT_FALSE(hero.SetWeapon(Sword7));
    hero.ChangeArmor(Coat);
    hero.ChangeWeapon(PickAxe);
    EXPECT_TRUE(hero.IsHoldingPickAxe() && !hero.CanAttack() && !hero.CanUseSkill());
    hero.ChangeWeapon(FishingRod);
    EXPECT_TRUE(hero.IsFishingMode());
}

TEST_F(EntityAppearance, DebugFunctionsChangeEquipment)
{
    GameEntity& hero = AddPlayer();
    GameEntityDebug::Main = hero;
    GameEntityDebug::SetArmor(FineRobe);
    GameEntityDebug::SetWeapon(Sword7);
    constexpr uint32_t Hair = 1;
    GameEntityDebug::SetHair(Hair);
    GameEntityDebug::SetAcce(WingsInPacket);
    for (const auto& [part, item] :
         {std::pair(PART_MAIN, FineRobe), {PART_WEAPON, Sword7}, {PART_HAIR, Hair}, {PART_ACCE, Wings}})
        EXPECT_EQ(hero.GetActor()->GetPart(part), item) << EnumName(part);
    constexpr uint32_t BearShape = 101; // can't hold a weapon
    GameEntityDebug::SetShape(BearShape);
    GameEntityDebug::SetWeapon(Sword9);
    EXPECT_EQ(hero.GetActor()->GetPart(PART_WEAPON), Sword7);
}

TEST_F(EntityAppearance, WingsCanBeWornAndTakenOff)
{
    GameEntity& hero = AddPlayer();
    const auto hasWings = [&] { return bool(hero.GetActorBody()->GetModel(PART_ACCE)->GetModel()); };
    hero.ChangeAcce(WingsInPacket);
    EXPECT_TRUE(hasWings());
    hero.ChangeArmor(Coat); // keeps the wings
    EXPECT_TRUE(hasWings());
    EXPECT_EQ(hero.GetActor()->GetPart(PART_ACCE), Wings);
    hero.ChangeAcce(0);
    EXPECT_FALSE(hasWings());
    hero.ChangeAcce(WingsInPacket);
    const RoutineHandle change = Start(*hero.GetActorBody(), hero.ChangeAcceAsync(0));
    EXPECT_TRUE(FramesUntil([&] { return !change; }));
    EXPECT_FALSE(hasWings());
}

TEST_F(EntityAppearance, AsynchronousChangesHaveSameResult)
{
    GameEntity& hero = AddPlayer();
    const auto run = [&](Routine change) {
        const RoutineHandle running = Start(*hero.GetActorBody(), std::move(change));
        EXPECT_TRUE(FramesUntil([&] { return !running; }));
    };
    run(hero.ChangeWeaponAsync(Sword7));
    EXPECT_EQ(GetEffects(hero), EffectList{GLOW_BLADE});
    EXPECT_EQ(hero.GetActorBody()->GetMotionMode(), MODE_ONEHAND_SWORD);
    run(hero.ChangeArmorAsync(Coat));
    run(hero.ChangeHairAsync(1));
    EXPECT_EQ(hero.GetShape(), 2u); // that of the coat
    EXPECT_EQ(hero.GetActor()->GetPart(PART_MAIN), Coat) << "previews need the armour";
    EXPECT_EQ(hero.GetActor()->GetPart(PART_WEAPON), Sword7);
    EXPECT_EQ(hero.GetActor()->GetPart(PART_HAIR), 1u);
}

// ---- horses

TEST_F(EntityAppearance, MountLevelLimitsRider)
{
    constexpr uint32_t NoMount = 0, FightingHorse = 20106;
    struct Rider
    {
        uint32_t mount;
        bool canAttack, canUseSkill;
    };
    for (const auto& [mount, canAttack, canUseSkill] :
         {Rider{NoMount, true, true}, {Pony, false, false}, {FightingHorse, true, false}})
    {
        EntityCreateData data;
        data.MountVnum = mount;
        data.Weapon = Bow8;
        GameEntity& hero = AddPlayer(data);
        AdvanceTime(0.1);
        EXPECT_EQ(hero.IsMountingHorse(), mount != NoMount);
        EXPECT_EQ(hero.GetHorse().CanAttack(), canAttack) << mount;
        EXPECT_EQ(hero.GetHorse().CanUseSkill(), canUseSkill) << mount;
        EXPECT_EQ(hero.GetActorBody()->GetMotionMode(), mount ? MODE_HORSE_BOW : MODE_BOW);
    }
    struct MountLevel
    {
        uint32_t race;
        int32_t level, levelAsNewMount;
    };
    // 20105 is a horse of the first version, 20256 no mount at all.
    for (const auto& [race, level, levelAsNewMount] :
         {MountLevel{20105, 2, 0}, {20119, 2, 2}, {20256, 0, 0}, {61003, 3, 3}, {20217, 2, 2}})
    {
        EXPECT_EQ(Mount::GetMountLevelByVnum(race, /*isNew=*/false), level) << race;
        EXPECT_EQ(Mount::GetMountLevelByVnum(race, /*isNew=*/true), levelAsNewMount) << race;
    }
}

TEST_F(EntityAppearance, MountMovesAndFadesWithRider)
{
    EntityCreateData data;
    data.MountVnum = Pony;
    GameEntity& hero = AddPlayer(data);
    const auto getFadeOfMount = [](GameEntity& rider) {
        return GetMesh(rider.GetHorse().GetActor()).Appearance.visibility;
    };
    EXPECT_EQ(getFadeOfMount(hero), FadingIn) << "should fade in with its rider";
    hero.PushTCPState(GetServerTime(), {0, 0, -6}, 0, FUNC_WAIT, 0);
    AdvanceTime(3);
    EXPECT_EQ(getFadeOfMount(hero), Visible);
    hero.SetAffect(AFFECT_EUNHYEONG, true);
    EXPECT_EQ(getFadeOfMount(hero), HiddenFromAll) << "should hide with its rider";
    EXPECT_NEAR(hero.GetPixelPosition().z, -6, 0.01f);
    EXPECT_NEAR(hero.GetHorse().GetActor()->GetInternalPosition().z, -6, 0.01f);
    data.IsSeenAlready = true;
    EXPECT_EQ(getFadeOfMount(AddPlayer(data)), Visible) << "should be visible at once when the player mounts";
    data.Weapon = Fan;
    EXPECT_TRUE(AddPlayer(data).GetActorBody()->GetModel(PART_WEAPON_LEFT)->GetModel()) << "a rider has two fans";
}

// ---- affects

TEST_F(EntityAppearance, HiddenEntityStaysHidden)
{
    EntityCreateData data;
    data.AffectFlags.Set(AFFECT_EUNHYEONG, true);
    GameEntity& thief = AddPlayer(data);
    AdvanceTime(2);
    EXPECT_EQ(GetFade(thief), HiddenFromAll);
    EXPECT_EQ(GetLabel(thief), "");
    thief.ChangeWeapon(Sword7);
    thief.ChangeAcce(WingsInPacket);
    for (const EnumPart part : {PART_WEAPON, PART_ACCE})
        EXPECT_EQ(GetMesh(thief.GetActorBody(), part).Appearance.visibility, HiddenFromAll) << EnumName(part);

    AffectFlagContainer both = data.AffectFlags;
    both.Set(AFFECT_INVISIBILITY, true);
    thief.SetAffectFlagContainer(both);
    thief.SetAffectFlagContainer(data.AffectFlags); // one of them ends
    EXPECT_EQ(GetFade(thief), HiddenFromAll);
    thief.SetAffectFlagContainer(both);
    thief.SetAffectFlagContainer({}); // both end
    EXPECT_EQ(GetFade(thief), Visible);
    EXPECT_THAT(GetLabel(thief), testing::HasSubstr("Ilveth"));
    EXPECT_TRUE(thief.CanPickInstance());

    thief.SetAffectFlagContainer(data.AffectFlags);
    AdvanceTime(1.1);
    thief.ChangeArmor(Coat);
    thief.SetAffectFlagContainer(data.AffectFlags);
    EXPECT_EQ(GetMesh(thief.GetActorBody()).Opacity(), 0) << "a change of armour must not show the thief";
    characters.DestroyEntityFade(thief.GetVID());
    EXPECT_EQ(GetMesh(thief.GetActorBody()).Opacity(), 0) << "the removal must not show the thief";
}

TEST_F(EntityAppearance, RevealedEnemyShowsEmpireSign)
{
    EntityCreateData data;
    data.EmpireID = 1;
    AddMain(data);
    data.EmpireID = 2;
    data.AffectFlags.Set(AFFECT_EUNHYEONG, true);
    GameEntity& enemy = AddPlayer(data); // hidden from the start
    enemy.SetAffectFlagContainer({});
    EXPECT_THAT(TakeEvents(), testing::HasSubstr("show:effect/etc/empire/empire_b.mse"));
}

TEST_F(EntityAppearance, DeadBodyStaysDownAfterArmourChange)
{
    GameEntity& hero = AddPlayer();
    hero.Die();
    AdvanceTime(1);
    hero.ChangeArmor(Coat);
    AdvanceTime(0.5);
    // The hand tells the time in the clip. The fall takes 0.5 seconds.
    EXPECT_NEAR(RightHand(hero.GetActorBody()), 0.5f, 0.001f) << "should lie where the fall has ended";
}

TEST_F(EntityAppearance, GameMastersSeeEverybody)
{
    EntityCreateData data;
    data.AffectFlags.Set(AFFECT_DALVENN, true);
    AddMain(data);
    data.AffectFlags.Clear();
    data.AffectFlags.Set(AFFECT_EUNHYEONG, true);
    GameEntity& thief = AddPlayer(data);
    EXPECT_EQ(GetFade(thief), HiddenFromOthers);
    EXPECT_NE(GetLabel(thief), "");
    EXPECT_TRUE(thief.CanSee() && thief.CanPickInstance());
}

TEST_F(EntityAppearance, AffectsCanEndAfterArmourChange)
{
    GameEntity& hero = AddPlayer();
    AffectFlagContainer affects;
    for (const EnumAffect affect : {AFFECT_STUN, AFFECT_CHEONGEUN, AFFECT_GEOMGYEONG, AFFECT_REVIVE_INVISIBILITY})
        affects.Set(affect, true);
    hero.SetAffectFlagContainer(affects);
    EXPECT_TRUE(hero.IsSleep() && hero.GetActorBody()->IsResistFallen());
    hero.ChangeArmor(Coat);
    hero.SetAffectFlagContainer({});
    EXPECT_FALSE(hero.IsSleep() || hero.GetActorBody()->IsResistFallen());
    EXPECT_EQ(GetFade(hero), Visible);
    EXPECT_NE(GetLabel(hero), "");
}

TEST_F(EntityAppearance, StarSmokeGrowsAsHealthFalls)
{
    GameEntity& star = AddMob(Star);
    struct Row
    {
        int affects; // bit n = level n; smoke2 stands for the levels 1 to 3, smoke3 for 4 to 6
        const char* effect;
    };
    for (const auto& [affects, effect] :
         {Row{0b0, "smoke1"}, {0b100100, "smoke3"}, {0b100, "smoke2"}, {0b10000000, "smoke4"}})
    {
        TakeEvents();
        star.SetAffectFlagContainer(AffectFlagContainer(uint64_t(affects)));
        EXPECT_THAT(TakeEvents(), testing::HasSubstr(std::string("effect:") + effect)) << affects;
        EXPECT_EQ(star.GetActorBody()->GetAttachingEffects().size(), 1u);
    }
}

// ---- names

TEST_F(EntityAppearance, LabelsShowLevelTitleAndName)
{
    EntityCreateData hero;
    hero.Level = 12;
    hero.Alignment = 1000;
    hero.EmpireID = 1;
    hero.Name = "<b>Ilveth";
    hero.GuildID = 7;
    GameGuild guild;
    GameGuild::Create(guild);
    guild.RegisterGuildName(hero.GuildID, "<3");
    EXPECT_EQ(GetLabel(AddMob(Wolf)), "<color=#98FF33>Lv 35</color> <color=#EB1609>*Wolf</color>");
    EXPECT_EQ(GetLabel(AddMob(Bear)), "<color=#98FF33>Lv 20</color> <color=#EB1609>Bear</color>");
    EXPECT_EQ(GetLabel(AddMob(Smith)), "<color=#7AE75D>Smith</color>");
    EXPECT_EQ(GetLabel(AddMob(Gate)), "<color=#88DAF1>Town</color>"); // named "Town Gate"
    const GameEntity& ilveth = AddPlayer(hero);
    EXPECT_EQ(GetLabel(ilveth),
              "<color=#98FF33>Lv 12</color> <color=#9B9BFF>Friendly</color> <color=#FFD74C>&lt;b&gt;Ilveth</color>");
    EXPECT_EQ(labels[ilveth.GetActor().Id()].guild, "<3");
    // "noname", no name and "... Horse" stand for a horse without a name.
    for (const auto& [name, shown] :
         {std::pair("Shadow", "Shadow"), {"noname", "Pony"}, {"", "Pony"}, {"Ilveth Horse", "Pony"}})
    {
        EntityCreateData pony;
        pony.Name = name;
        EXPECT_EQ(GetLabel(AddMob(Pony, pony)), fmt::format("<color=#7AE75D>{}</color>", shown)) << name;
    }
}

TEST_F(EntityAppearance, NameColourShowsRelation)
{
    constexpr Colour Yellow(255, 215, 76), Pink(238, 54, 223), Blue(128, 192, 255), Brown(180, 100, 0);
    GameEntity &main = AddMain({.EmpireID = EMPIRE_B}), &other = AddPlayer({.EmpireID = EMPIRE_B}),
               &enemy = AddPlayer({.EmpireID = EMPIRE_A});
    EXPECT_EQ(other.GetNameColor(), Yellow);
    EXPECT_EQ(enemy.GetNameColor(), Pink);
    main.SetDuelMode(DUEL_CANNOTATTACK);
    EXPECT_EQ(enemy.GetNameColor(), Yellow) << "nobody is an enemy before a duel";
    player.AppendPartyMember(5, "X");
    player.LinkPartyMember(5, other.GetVID());
    main.SetDuelMode(DUEL_NONE);
    EXPECT_EQ(other.GetNameColor(), Blue) << "a member of the party";
    other.SetStateFlags(ADD_CHARACTER_STATE_KILLER);
    EXPECT_EQ(other.GetNameColor(), Brown) << "a killer";
    EXPECT_THAT(GetLabel(other), testing::HasSubstr("B46400"));
}

TEST_F(EntityAppearance, NameColoursCanBeReplaced)
{
    const GameEntity& main = AddMain({.EmpireID = EMPIRE_B});
    constexpr uint32_t OfEmpireB = NAMECOLOR_PC + uint32_t(EMPIRE_B), Unused = NAMECOLOR_PC_END,
                       TooHigh = NAMECOLOR_NUM;
    EXPECT_EQ(main.GetNameColorIndex(), OfEmpireB);
    EXPECT_EQ(GameEntity::GetNameColorCode(OfEmpireB), "FFD74C");
    EXPECT_EQ(GameEntity::GetNameColorCode(Unused), "");
    EXPECT_EQ(GameEntity::GetNameColorCode(TooHigh), "FFFFFF");
    EXPECT_FALSE(GameEntity::StaticRegisterNameColor(TooHigh, {}));
    EXPECT_FALSE(GameEntity::StaticRegisterTitleColor(std::size(AlignmentTitles), {}));

    const Colour original = main.GetNameColor(), other(1, 2, 3);
    EXPECT_TRUE(GameEntity::StaticRegisterNameColor(OfEmpireB, other));
    EXPECT_EQ(main.GetNameColor(), other);
    GameEntity::StaticRegisterNameColor(OfEmpireB, original);
}

TEST_F(EntityAppearance, EntitiesFadeInAndOut)
{
    EntityCreateData data;
    data.StateFlags = ADD_CHARACTER_STATE_SPAWN;
    GameEntity& wolf = AddMob(Wolf, data);
    EXPECT_EQ(wolf.GetActor()->GetMotionName(), NAME_SPAWN);
    EXPECT_EQ(AddPlayer(data).GetActor()->GetMotionName(), NAME_WAIT);
    EXPECT_EQ(GetFade(wolf), FadingIn);
    AdvanceTime(1.1);
    EXPECT_EQ(GetFade(wolf), Visible);
    data.StateFlags = ADD_CHARACTER_STATE_DEAD;
    EXPECT_TRUE(AddMob(Wolf, data).IsDead());

    wolf.FadeHide();
    AdvanceTime(1.1);
    EXPECT_EQ(GetFade(wolf), HiddenFromAll) << "should be invisible";
    const Ref<IGameEntity> removed = wolf;
    characters.DestroyEntityFade(wolf.GetVID());
    AdvanceTime(0.9);
    EXPECT_TRUE(removed) << "should still be fading out";
    AdvanceTime(0.2);
    EXPECT_FALSE(removed);
    EXPECT_EQ(labels.size(), 2u); // of the player and the dead wolf
}
