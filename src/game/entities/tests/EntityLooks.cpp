#include "entities/GameEntityDebug.h"
#include "entities/tests/EntityTest.h"
#include "model/GameGuild.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct EntityLooks : EntityTest
{
    static std::string Effects(const GameEntity& entity) // as EnumEffect numbers
    {
        std::string all;
        for (const AttachingEffect& effect : entity.GetActorBody()->GetAttachingEffects())
            all += fmt::format("{}{}", all.empty() ? "" : " ", effect.EffectIndex);
        return all;
    }
    static MeshView& Body(const GameEntity& entity)
    {
        return *entity.GetActorBody()->GetModel(PART_MAIN)->GetRenderers()[0];
    }
    static float Fading(const GameEntity& entity) { return Body(entity).Look.y; }
};
}

TEST_F(EntityLooks, RefinedGearGlows)
{
    GameEntity& hero = AddPlayer();
    for (const auto& [weapon, glow] :
         {std::pair(17u, "230"), {19, "232"}, {27, ""}, {39, "241 244"}, {48, "234"}, {70, ""}, {60, "235"}, {0, ""}})
    {
        hero.ChangeWeapon(weapon);
        EXPECT_EQ(Effects(hero), glow) << weapon;
    }
    for (const auto& [armor, glow] : {std::pair(12015u, "248 249"), {12018, "248 249 246"}, {11200, ""}})
    {
        hero.ChangeArmor(armor);
        EXPECT_EQ(Effects(hero), glow) << armor;
        EXPECT_EQ(hero.GetActor()->GetPart(PART_MAIN), armor) << "copies of the character need the armour";
    }
}

TEST_F(EntityLooks, EnchantedBladeGlowsExceptWithMask)
{
    EntityCreateData data;
    data.Type = TYPE_PC;
    data.AffectFlags.Set(AFFECT_GEOMGYEONG, true);
    for (const auto& [race, glow] : {std::pair(0u, "25"), {Wolf, ""}}) // the second one wears a mask
    {
        data.Race = race;
        EXPECT_EQ(Effects(Add(data)), glow) << race;
    }
    data.Race = 0;
    data.Weapon = 49;
    GameEntity& hero = Add(data);
    EXPECT_EQ(Effects(hero), "26") << "a long blade should glow along its whole length";
    hero.ChangeWeapon(27);
    EXPECT_EQ(Effects(hero), "25");
    data.MountVnum = Pony;
    EXPECT_EQ(Effects(Add(data)), "26") << "should glow on horseback, too";
}

TEST_F(EntityLooks, ClothesLimitWeapons)
{
    GameEntity& hero = AddPlayer();
    hero.ChangeArmor(11901); // a wedding dress
    hero.ChangeWeapon(17);
    EXPECT_EQ(hero.GetActor()->GetPart(PART_WEAPON), 0u);
    EXPECT_FALSE(hero.CanAttack());
    hero.GetActor()->InterceptOnceMotion(NAME_DIG, 0.1f, 0, 1);
    hero.ChangeWeapon(17); // the server repeats it with every update
    EXPECT_EQ(hero.GetActor()->GetMotionName(), NAME_DIG) << "the motion should go on";
    hero.ChangeWeapon(50202);
    EXPECT_EQ(hero.GetActor()->GetPart(PART_WEAPON), 50202u);
    EXPECT_EQ(hero.GetActorBody()->GetMotionMode(), MODE_WEDDING_DRESS);

    EXPECT_EQ(hero.GetActor()->GetPart(PART_MAIN), 11901u);

    hero.ChangeArmor(11902); // an animal costume
    EXPECT_FALSE(hero.SetWeapon(17));
    hero.ChangeArmor(11200);
    hero.ChangeWeapon(29105);
    EXPECT_TRUE(hero.IsHoldingPickAxe() && !hero.CanAttack() && !hero.CanUseSkill());
    hero.ChangeWeapon(70);
    EXPECT_TRUE(hero.IsFishingMode());
}

TEST_F(EntityLooks, DebugFunctionsChangeEquipment)
{
    GameEntity& hero = AddPlayer();
    GameEntityDebug::Main = hero;
    GameEntityDebug::SetArmor(12015);
    GameEntityDebug::SetWeapon(17);
    GameEntityDebug::SetHair(1);
    GameEntityDebug::SetAcce(1001);
    for (const auto& [part, item] :
         {std::pair(PART_MAIN, 12015u), {PART_WEAPON, 17}, {PART_HAIR, 1}, {PART_ACCE, 86001}})
        EXPECT_EQ(hero.GetActor()->GetPart(part), item) << EnumName(part);
    GameEntityDebug::SetShape(101); // an animal shape, which can't hold a weapon
    GameEntityDebug::SetWeapon(19);
    EXPECT_EQ(hero.GetActor()->GetPart(PART_WEAPON), 17u);
}

TEST_F(EntityLooks, WingsCanBeWornAndTakenOff)
{
    GameEntity& hero = AddPlayer();
    const auto wings = [&] { return hero.GetActorBody()->GetModel(PART_ACCE)->GetModel(); };
    hero.ChangeAcce(1001);
    EXPECT_TRUE(wings());
    hero.ChangeArmor(11200); // keeps the wings
    EXPECT_TRUE(wings());
    EXPECT_EQ(hero.GetActor()->GetPart(PART_ACCE), 86001u);
    hero.ChangeAcce(0);
    EXPECT_FALSE(wings());
    hero.ChangeAcce(1001);
    const RoutineHandle taking = Start(*hero.GetActorBody(), hero.ChangeAcceAsync(0));
    EXPECT_TRUE(FramesUntil([&] { return !taking; }));
    EXPECT_FALSE(wings());
}

TEST_F(EntityLooks, AsynchronousChangesHaveSameResult)
{
    GameEntity& hero = AddPlayer();
    const auto wait = [&](Routine change) {
        const RoutineHandle changing = Start(*hero.GetActorBody(), std::move(change));
        EXPECT_TRUE(FramesUntil([&] { return !changing; }));
    };
    wait(hero.ChangeWeaponAsync(17));
    EXPECT_EQ(Effects(hero), "230");
    EXPECT_EQ(hero.GetActorBody()->GetMotionMode(), MODE_ONEHAND_SWORD);
    wait(hero.ChangeArmorAsync(11200));
    wait(hero.ChangeHairAsync(1));
    EXPECT_EQ(hero.GetShape(), 2u);
    EXPECT_EQ(hero.GetActor()->GetPart(PART_MAIN), 11200u) << "previews need the armour";
    EXPECT_EQ(hero.GetActor()->GetPart(PART_WEAPON), 17u);
    EXPECT_EQ(hero.GetActor()->GetPart(PART_HAIR), 1u);
}

// ---- horses

TEST_F(EntityLooks, MountLevelLimitsRider)
{
    for (const auto& [mount, isFighting, isSkilled] :
         {std::tuple(0u, true, true), {20101, false, false}, {20106, true, false}})
    {
        EntityCreateData data;
        data.MountVnum = mount;
        data.Weapon = 48;
        GameEntity& hero = AddPlayer(data);
        Pass(0.1);
        EXPECT_EQ(hero.IsMountingHorse(), mount != 0);
        EXPECT_EQ(hero.GetHorse().CanAttack(), isFighting) << mount;
        EXPECT_EQ(hero.GetHorse().CanUseSkill(), isSkilled) << mount;
        EXPECT_EQ(hero.GetActorBody()->GetMotionMode(), mount ? MODE_HORSE_BOW : MODE_BOW);
    }
    for (const auto& [race, level, newLevel] :
         {std::tuple(20105u, 2, 0), {20119, 2, 2}, {20256, 0, 0}, {61003, 3, 3}, {20217, 2, 2}})
    {
        EXPECT_EQ(Mount::GetMountLevelByVnum(race, false), level) << race;
        EXPECT_EQ(Mount::GetMountLevelByVnum(race, true), newLevel) << race;
    }
}

TEST_F(EntityLooks, MountMovesAndFadesWithRider)
{
    EntityCreateData data;
    data.MountVnum = Pony;
    GameEntity& hero = AddPlayer(data);
    const auto pony = [](GameEntity& rider) {
        return rider.GetHorse().GetActor()->GetModel(PART_MAIN)->GetRenderers()[0]->Look.y;
    };
    EXPECT_EQ(pony(hero), 1) << "should fade in with its rider";
    hero.PushTCPState(Now(), {0, 0, -6}, 0, FUNC_WAIT, 0);
    Pass(3);
    EXPECT_EQ(pony(hero), 0);
    hero.SetAffect(AFFECT_EUNHYEONG, true);
    EXPECT_EQ(pony(hero), 2) << "should hide with its rider";
    EXPECT_NEAR(hero.GetPixelPosition().z, -6, 0.01f);
    EXPECT_NEAR(hero.GetHorse().GetActor()->GetInternalPosition().z, -6, 0.01f);
    data.IsSeenAlready = true;
    EXPECT_EQ(pony(AddPlayer(data)), 0) << "should be visible at once when the player mounts";
    data.Weapon = 50;
    EXPECT_TRUE(AddPlayer(data).GetActorBody()->GetModel(PART_WEAPON_LEFT)->GetModel()) << "a rider has two fans";
}

// ---- affects

TEST_F(EntityLooks, HiddenEntityStaysHidden)
{
    EntityCreateData data;
    data.AffectFlags.Set(AFFECT_EUNHYEONG, true);
    GameEntity& thief = AddPlayer(data);
    Pass(2);
    EXPECT_EQ(Fading(thief), 2);
    EXPECT_EQ(LabelOf(thief), "");
    thief.ChangeWeapon(17);
    thief.ChangeAcce(1001);
    for (const EnumPart part : {PART_WEAPON, PART_ACCE})
        EXPECT_EQ(thief.GetActorBody()->GetModel(part)->GetRenderers()[0]->Look.y, 2) << EnumName(part);

    AffectFlagContainer both = data.AffectFlags;
    both.Set(AFFECT_INVISIBILITY, true);
    thief.SetAffectFlagContainer(both);
    thief.SetAffectFlagContainer(data.AffectFlags); // one of them ends
    EXPECT_EQ(Fading(thief), 2);
    thief.SetAffectFlagContainer(both);
    thief.SetAffectFlagContainer({}); // both end
    EXPECT_EQ(Fading(thief), 0);
    EXPECT_THAT(LabelOf(thief), testing::HasSubstr("Ilveth"));
    EXPECT_TRUE(thief.CanPickInstance());

    thief.SetAffectFlagContainer(data.AffectFlags);
    Pass(1.1);
    thief.ChangeArmor(11200);
    thief.SetAffectFlagContainer(data.AffectFlags);
    EXPECT_EQ(Body(thief).Share(), 0) << "a change of armour must not show the thief";
    characters.DestroyEntityFade(thief.GetVID());
    EXPECT_EQ(Body(thief).Share(), 0) << "the removal must not show the thief";
}

TEST_F(EntityLooks, RevealedEnemyShowsEmpireSign)
{
    EntityCreateData data;
    data.EmpireID = 1;
    AddMain(data);
    data.EmpireID = 2;
    data.AffectFlags.Set(AFFECT_EUNHYEONG, true);
    GameEntity& foe = AddPlayer(data); // created while hidden, or after mounting
    foe.SetAffectFlagContainer({});
    EXPECT_THAT(TakeEvents(), testing::HasSubstr("show:effect/etc/empire/empire_b.mse"));
}

TEST_F(EntityLooks, DeadBodyStaysDownAfterArmourChange)
{
    GameEntity& hero = AddPlayer();
    hero.Die();
    Pass(1);
    hero.ChangeArmor(11200);
    Pass(0.5);
    EXPECT_NEAR(RightHand(hero.GetActorBody()), 0.5f, 0.001f) << "should lie where the fall has ended";
}

TEST_F(EntityLooks, GameMastersSeeEverybody)
{
    EntityCreateData data;
    data.AffectFlags.Set(AFFECT_DALVENN, true);
    AddMain(data);
    data.AffectFlags.Clear();
    data.AffectFlags.Set(AFFECT_EUNHYEONG, true);
    GameEntity& thief = AddPlayer(data);
    EXPECT_EQ(Fading(thief), 3);
    EXPECT_NE(LabelOf(thief), "");
    EXPECT_TRUE(thief.CanSee() && thief.CanPickInstance());
}

TEST_F(EntityLooks, AffectsCanEndAfterArmourChange)
{
    GameEntity& hero = AddPlayer();
    AffectFlagContainer affects;
    for (const EnumAffect affect : {AFFECT_STUN, AFFECT_CHEONGEUN, AFFECT_GEOMGYEONG, AFFECT_REVIVE_INVISIBILITY})
        affects.Set(affect, true);
    hero.SetAffectFlagContainer(affects);
    EXPECT_TRUE(hero.IsSleep() && hero.GetActorBody()->IsResistFallen());
    hero.ChangeArmor(11200);
    hero.SetAffectFlagContainer({});
    EXPECT_FALSE(hero.IsSleep() || hero.GetActorBody()->IsResistFallen());
    EXPECT_EQ(Fading(hero), 0);
    EXPECT_NE(LabelOf(hero), "");
}

TEST_F(EntityLooks, StarSmokeGrowsAsHealthFalls)
{
    GameEntity& star = AddMob(Star);
    for (const auto& [flags, smoke] : {std::pair(0b0, "effect:smoke1"),
                                       {0b100100, "effect:smoke3"},
                                       {0b100, "effect:smoke2"},
                                       {0b10000000, "effect:smoke4"}})
    {
        TakeEvents();
        star.SetAffectFlagContainer(AffectFlagContainer(uint64_t(flags)));
        EXPECT_THAT(TakeEvents(), testing::HasSubstr(smoke)) << flags;
        EXPECT_EQ(star.GetActorBody()->GetAttachingEffects().size(), 1u);
    }
}

// ---- names

TEST_F(EntityLooks, LabelsShowLevelTitleAndName)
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
    EXPECT_EQ(LabelOf(AddMob(Wolf)), "<color=#98FF33>Lv 35</color> <color=#EB1609>*Wolf</color>");
    EXPECT_EQ(LabelOf(AddMob(Bear)), "<color=#98FF33>Lv 20</color> <color=#EB1609>Bear</color>");
    EXPECT_EQ(LabelOf(AddMob(Smith)), "<color=#7AE75D>Smith</color>");
    EXPECT_EQ(LabelOf(AddMob(Gate)), "<color=#88DAF1>Town</color>");
    const GameEntity& ilveth = AddPlayer(hero);
    EXPECT_EQ(LabelOf(ilveth),
              "<color=#98FF33>Lv 12</color> <color=#9B9BFF>Friendly</color> <color=#FFD74C>&lt;b&gt;Ilveth</color>");
    EXPECT_EQ(labels[ilveth.GetActor().Id()].guild, "<3");
    for (const auto& [name, shown] :
         {std::pair("Shadow", "Shadow"), {"noname", "Pony"}, {"", "Pony"}, {"Ilveth Horse", "Pony"}})
    {
        EntityCreateData pony;
        pony.Name = name;
        EXPECT_EQ(LabelOf(AddMob(Pony, pony)), fmt::format("<color=#7AE75D>{}</color>", shown)) << name;
    }
}

TEST_F(EntityLooks, NameColourShowsRelation)
{
    EntityCreateData mine, friendly, enemy;
    mine.EmpireID = friendly.EmpireID = 2;
    enemy.EmpireID = 1;
    GameEntity &main = AddMain(mine), &other = AddPlayer(friendly), &foreign = AddPlayer(enemy);
    EXPECT_EQ(other.GetNameColor(), Colour(255, 215, 76));
    EXPECT_EQ(foreign.GetNameColor(), Colour(238, 54, 223));
    main.SetDuelMode(DUEL_CANNOTATTACK);
    EXPECT_EQ(foreign.GetNameColor(), Colour(255, 215, 76));
    player.AppendPartyMember(5, "X");
    player.LinkPartyMember(5, other.GetVID());
    main.SetDuelMode(DUEL_NONE);
    EXPECT_EQ(other.GetNameColor(), Colour(128, 192, 255));
    other.SetStateFlags(ADD_CHARACTER_STATE_KILLER);
    EXPECT_EQ(other.GetNameColor(), Colour(180, 100, 0));
    EXPECT_THAT(LabelOf(other), testing::HasSubstr("B46400"));

    EXPECT_EQ(main.GetNameColorIndex(), 4u) << "each empire has an index of its own";
    EXPECT_EQ(GameEntity::GetNameColorCode(4) + " " + GameEntity::GetNameColorCode(6) + " " +
                  GameEntity::GetNameColorCode(41),
              "FFD74C  FFFFFF");
    EXPECT_FALSE(GameEntity::StaticRegisterNameColor(41, {}) || GameEntity::StaticRegisterTitleColor(9, {}));
    EXPECT_TRUE(GameEntity::StaticRegisterNameColor(4, Colour(1, 2, 3)));
    EXPECT_EQ(main.GetNameColor(), Colour(1, 2, 3));
    GameEntity::StaticRegisterNameColor(4, Colour(255, 215, 76));
}

TEST_F(EntityLooks, EntitiesFadeInAndOut)
{
    EntityCreateData data;
    data.StateFlags = ADD_CHARACTER_STATE_SPAWN;
    GameEntity& wolf = AddMob(Wolf, data);
    EXPECT_EQ(wolf.GetActor()->GetMotionName(), NAME_SPAWN);
    EXPECT_EQ(AddPlayer(data).GetActor()->GetMotionName(), NAME_WAIT);
    EXPECT_EQ(Fading(wolf), 1);
    Pass(1.1);
    EXPECT_EQ(Fading(wolf), 0);
    data.StateFlags = ADD_CHARACTER_STATE_DEAD;
    EXPECT_TRUE(AddMob(Wolf, data).IsDead());

    wolf.FadeHide();
    Pass(1.1);
    EXPECT_EQ(Fading(wolf), 2) << "should be invisible";
    const Ref<IGameEntity> gone = wolf;
    characters.DestroyEntityFade(wolf.GetVID());
    Pass(0.9);
    EXPECT_TRUE(gone);
    Pass(0.2);
    EXPECT_FALSE(gone);
    EXPECT_EQ(labels.size(), 2u);
}
