#include "server/player/quests/QuestGuide.h"
#include "data/MobTables.h"
#include "net/packets/GCWorld.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include <deque>

namespace DevServer
{
using GameMain::MetaData::EnumMobRank;
using GameMain::MetaData::MobData;

namespace
{
constexpr uint32_t Mark = 1, Arrows = 2; // IDs of the client's targets

constexpr int32_t Ahead = 4; // levels by which enemies may be above the player

int32_t LevelOf(uint32_t race)
{
    const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(race));
    return kind ? kind->Level : 0;
}

EnumMobRank RankOf(uint32_t race) // PAWN for all but enemies
{
    const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(race));
    return kind && kind->Type == TYPE_ENEMY ? kind->GetRank() : EnumMobRank::PAWN;
}

bool IsStar(uint32_t race)
{
    const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(race));
    return kind && kind->Type == TYPE_STONE;
}
}

void QuestGuide::Start()
{
    OnCommand("autoplay_on", [this](const CommandWords&) { SetAutoHunt(true); });
    OnCommand("autoplay_off", [this](const CommandWords&) { SetAutoHunt(false); });
}

void QuestGuide::Update(Milliseconds now)
{
    if (now < _nextUpdate || _player.travel.IsLeaving()) return;
    _nextUpdate = now + 1000;
    for (const Quest& quest : _world.quests)
    {
        if ((!quest.Level && quest.CounterName.empty()) || !_player.quests.IsUnderWay(quest)) continue;
        const uint32_t missing = _player.quests.CountMissing(quest);
        const bool isTooHard = missing && IsTooHard(quest);
        const std::pair counter(Token(isTooHard ? "QUEST_FROM"
                                      : missing ? "QUEST_LEFT"
                                                : "QUEST_PAY"),
                                isTooHard ? uint32_t(quest.Level) : missing);
        const auto [told, isNew] = _counters.try_emplace(quest.Index, counter);
        if (!isNew && std::exchange(told->second, counter) == counter) continue;
        const auto tell = [&](const std::string& what) {
            Send(PacketGCChat{.Type = CHAT_TYPE_NOTICE, .Message = quest.Title + ": " + what, .Buffer = {}});
        };
        if (isTooHard)
            tell(fmt::format("{} {}", counter.first, counter.second));
        else if (!isNew && !missing)
            tell(Token("QUEST_DONE"));
        Send(PacketGCQuestInfo{quest.Index, QUEST_SEND_COUNTER_NAME | QUEST_SEND_COUNTER_VALUE,
                               QUEST_PACKET_TYPE_UPDATE, "", "", 0, counter.first,
                               int32_t(missing ? counter.second : quest.Pages.back().Gold)});
    }
    const Quest* quest = _player.quests.TrackedQuest();
    std::optional<Goal> goal = quest ? GoalOf(*quest) : std::nullopt;
    if (_isAutoHunting && quest) TellByHand(*quest);
    if (_isAutoHunting && (!goal || !goal->isToEnemies)) goal = OwnField();
    ShowWay(goal);
}

void QuestGuide::SetAutoHunt(bool isOn)
{
    _isAutoHunting = isOn;
    _nextUpdate = 0;
    _toldByHand = 0;
}

// ---- what is sent to the client

// The text behind the quest's button: the request, what is missing, how to do it, who gives the reward, and the next
// gate on the way.
std::string QuestGuide::HintOf(const Quest& quest)
{
    const auto named = [](uint32_t race) { return fmt::format("[MOB value;{}]", race); };
    const DialogPage& last = quest.Pages.back();
    std::string lines, things;
    const auto add = [&](const std::string& line) { lines += "\n" + line; };
    for (const Kills& wanted : last.Kills)
        if (const uint32_t left = _player.quests.KillsLeft(quest, wanted))
            add(Token("QUEST_NUMBER", {named(wanted.Race), std::to_string(left)}));
    for (const GivenItem& item : last.Needs)
        if (const int32_t left = int32_t(item.Count) - int32_t(_player.inventory.CountOwned(item.Vnum)); left > 0)
            things += fmt::format("[INSERT_IMAGE idx;{}|total;{}]", item.Vnum, left);
    constexpr QuestObjective Explained[] = {QuestObjective::COLLECT, QuestObjective::PET,  QuestObjective::RIDE,
                                            QuestObjective::STONE,   QuestObjective::READ, QuestObjective::BONUS,
                                            QuestObjective::JEWEL}; // NPCs explain the others
    if (std::ranges::count(Explained, last.Did) && !_character->objectives.contains(last.Did))
        add(Token(fmt::format("QUEST_HOW_{}", EnumName(last.Did))));
    add(Token("QUEST_FOR", {named(quest.Race)}));
    const auto goal = GoalOf(quest);
    for (const Gate& gate : _world.gates)
        if (goal && goal->isGate && _world.atlas.Find(gate.Place)->position == goal->place.position)
            add(Token("QUEST_WAY", {named(gate.Race)}));
    constexpr std::string_view Done = "[DONE]";
    const std::string_view words = quest.Hint;
    return fmt::format("{}\n{}{}{}", words.substr(0, words.rfind(Done)), lines, things, Done);
}

std::optional<QuestGuide::Goal> QuestGuide::GoalOf(const Quest& quest)
{
    const DialogPage& last = quest.Pages.back();
    if (IsTooHard(quest) && _player.quests.CountMissing(quest)) return OwnField();
    for (const Kills& wanted : last.Kills)
        if (_player.quests.KillsLeft(quest, wanted))
            return LevelOf(wanted.Race) > Point(POINT_LEVEL) + Ahead ? OwnField()
                   : _isAutoHunting                                  ? HuntFor(wanted.Race)
                                                                     : FieldOf(wanted.Race);
    for (const GivenItem& item : last.Needs)
    {
        if (_player.inventory.CountOwned(item.Vnum) >= item.Count) continue;
        const auto isGradeBelow = [&](const auto& entry) {
            const ItemData* kind = FindItemKind(entry.second.Vnum);
            return kind && kind->RefinedId == int32_t(item.Vnum);
        };
        if (std::ranges::any_of(_player.inventory.ContainerOf(INVENTORY)->Items, isGradeBelow))
            return {}; // the player can refine it anywhere; worn items count, too
        return SourceOf(item.Vnum);
    }
    constexpr uint32_t StoneOfStrength = 28030;
    const auto isStone = [](const auto& entry) {
        const ItemData* kind = FindItemKind(entry.second.Vnum);
        return kind && kind->IsRuvek() && kind->WearFlags; // a broken stone has no WearFlags
    };
    if (last.Did == QuestObjective::STONE && _player.quests.CountMissing(quest) &&
        std::ranges::none_of(_player.inventory.ContainerOf(INVENTORY)->Items, isStone))
        return SourceOf(StoneOfStrength);
    constexpr std::pair<QuestObjective, uint32_t> Helpers[] = {
        {QuestObjective::SHOP, 9010}, {QuestObjective::GUILD, 9007}, {QuestObjective::REFINE_6, 20016}};
    if (_player.quests.CountMissing(quest))
    {
        const auto helper = std::ranges::find(Helpers, last.Did, &std::pair<QuestObjective, uint32_t>::first);
        if (helper == std::end(Helpers)) return {}; // the player can do it anywhere
        return NearestNpc([&](const Npc& npc) { return npc.Race == helper->second; });
    }
    return NearestNpc([&](const Npc& npc) { return npc.Race == quest.Race; });
}

// A quest may be a few levels above the player, but not if it asks for strong enemies.
bool QuestGuide::IsTooHard(const Quest& quest) const
{
    const bool isFight = std::ranges::any_of(quest.Pages.back().Kills,
                                             [](const Kills& one) { return RankOf(one.Race) >= EnumMobRank::KNIGHT; });
    return quest.Level > Point(POINT_LEVEL) + (isFight ? 0 : Ahead);
}

// Where the player gets an item. Tries in this order: enemies, ore veins, a craftsman (but missing materials first),
// fishing, the market. `wantedFor` has the products that need the item: a craftsman who asks for one of them can't
// help.
std::optional<QuestGuide::Goal> QuestGuide::SourceOf(uint32_t vnum, std::set<uint32_t> wantedFor)
{
    const auto leaves = [&](uint32_t race) {
        const struct Drop* drop = FindBy(_world.monsters.drops, race, &Drop::Race);
        const DropItem* found = drop ? FindBy(drop->Items, vnum, &DropItem::Vnum) : nullptr;
        return found && found->Percent >= 10 && LevelOf(race) <= Point(POINT_LEVEL) + Ahead;
    };
    if (const auto field = NearestField([&](const Spawn& spawn) { return leaves(spawn.Race) ? 0.0f : -1.0f; }))
        return field;
    if (const auto vein = NearestNpc([&](const Npc& npc) { return leaves(npc.Race); })) return vein;
    const auto makes = [&](const Npc& npc) { return std::ranges::count(npc.Recipes, vnum, &Recipe::Vnum) > 0; };
    if (const auto maker = std::ranges::find_if(_world.npcs, makes); maker != _world.npcs.end())
    {
        const std::vector<GivenItem>& materials = FindBy(maker->Recipes, vnum, &Recipe::Vnum)->Materials;
        const auto isMissing = [&](const GivenItem& material) {
            return _player.inventory.ContainerOf(INVENTORY)->Count(material.Vnum) < int32_t(material.Count);
        };
        wantedFor.insert(vnum);
        const auto missing = std::ranges::find_if(materials, isMissing);
        if (missing == materials.end())
        {
            if (const auto craftsman = NearestNpc(makes)) return craftsman;
        }
        else if (!wantedFor.contains(missing->Vnum))
        {
            if (const auto source = SourceOf(missing->Vnum, wantedFor)) return source;
        }
    }
    if (FindBy(_world.fishes, vnum, &DropItem::Vnum)) return NearestBank();
    const auto sells = [&](const auto& shop) {
        return std::ranges::any_of(shop.second.Items, [&](const auto& one) { return one.Item.Vnum == vnum; });
    };
    if (std::ranges::none_of(_world.offlineShops, sells)) return {};
    return NearestNpc([](const Npc& npc) { return npc.Command == "ShowOfflineShop"; }); // the market's trader
}

// Stars don't move, so their goal is the star itself, not the middle of its field.
std::optional<QuestGuide::Goal> QuestGuide::FieldOf(uint32_t race) const
{
    constexpr float InSight = 8;
    const auto field = NearestField([&](const Spawn& spawn) { return spawn.Race == race ? 0.0f : -1.0f; });
    if (field && field->isHunt)
        for (const auto& [vid, one] : _world.entities)
            if (one->race == race && one->type == TYPE_STONE && !Fights::IsDead(*one) &&
                glm::distance(one->Destination(), field->place.position) <= field->place.radius)
                return Goal{.place = {one->Destination(), InSight}, .isHunt = true, .isToEnemies = true};
    return field;
}

// Auto-hunt leaves bosses and stars to the player, unless the land has no other suitable enemies.
std::optional<QuestGuide::Goal> QuestGuide::HuntFor(uint32_t race) const
{
    const auto field = FieldOf(race);
    if (RankOf(race) < EnumMobRank::BOSS && !IsStar(race)) return field;
    const auto own = OwnField();
    return field && !field->isGate && (!own || own->isGate) ? field : own;
}

// The spawn with the lowest sum of `cost`, walking distance and `perGate` for each gate on the way. In another land,
// the goal is the first gate.
std::optional<QuestGuide::Goal> QuestGuide::NearestField(auto cost, float perGate) const
{
    const auto lands = Reachable();
    const glm::vec2 here = _body->Destination();
    std::optional<Goal> best;
    float least = std::numeric_limits<float>::max();
    for (const Spawn& spawn : _world.monsters.spawns)
    {
        const float own = cost(spawn);
        const auto place = own < 0 ? std::nullopt : _world.atlas.Find(spawn.Place);
        const auto* land = place ? FindIn(lands, _world.atlas.AreaAt(place->position)) : nullptr;
        if (!land) continue;
        const auto& [gates, first] = *land;
        const glm::vec2 next = first ? first->place.position : place->position;
        const float all = own + perGate * float(gates) + glm::distance(next, here);
        if (all < least)
        {
            least = all;
            best = first ? Goal{.place = first->place, .isToEnemies = true, .isGate = true}
                         : Goal{.place = *place, .isHunt = true, .isToEnemies = true};
        }
    }
    return best;
}

// A field of common enemies at the player's level or one below, without strong ones among them, if possible in the same
// land. Auto-hunt leaves a land only if all its enemies are too strong.
std::optional<QuestGuide::Goal> QuestGuide::OwnField() const
{
    constexpr float PerLevel = 300, Never = 100'000;
    const int32_t level = Point(POINT_LEVEL);
    std::set<std::string> dangerous;
    for (const Spawn& spawn : _world.monsters.spawns)
        if (RankOf(spawn.Race) >= EnumMobRank::KNIGHT) dangerous.insert(spawn.Place);
    return NearestField(
        [&](const Spawn& spawn) {
            const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(spawn.Race));
            if (!kind || kind->Type != TYPE_ENEMY || dangerous.contains(spawn.Place)) return -1.0f;
            const bool isTooStrong = _isAutoHunting && kind->Level > level + 1;
            return PerLevel * float(std::max(level - 1 - kind->Level, 0) + 5 * std::max(kind->Level - level, 0)) +
                   (isTooStrong ? 10 * Never : 0);
        },
        _isAutoHunting ? Never : PerGate);
}

std::optional<QuestGuide::Goal> QuestGuide::NearestNpc(auto test) const
{
    const auto lands = Reachable();
    const WorldEntity* nearest = nullptr;
    const World::Passage* way = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const auto& [vid, entity] : _world.entities)
        if (const auto* land =
                entity->npc && test(*entity->npc) ? FindIn(lands, _world.atlas.AreaAt(entity->Destination())) : nullptr)
            if (const float away =
                    PerGate * float(land->first) + glm::distance(entity->Destination(), _body->Destination());
                away < least)
            {
                least = away;
                nearest = entity.get();
                way = land->second;
            }
    if (!nearest) return {};
    return Goal{.place = way ? way->place : Atlas::Place{nearest->Destination(), 2}, .isGate = way != nullptr};
}

std::optional<QuestGuide::Goal> QuestGuide::NearestBank() const
{
    const glm::vec2 here = _body->Destination();
    std::optional<Goal> nearest;
    for (int i = 1;; ++i)
    {
        const auto bank = _world.atlas.Find(fmt::format("{}/bank-{}", _world.atlas.MapAt(here), i));
        if (!bank) return nearest;
        if (!nearest || glm::distance(bank->position, here) < glm::distance(nearest->place.position, here))
            nearest = Goal{*bank};
    }
}

std::map<std::string, std::pair<uint32_t, const World::Passage*>> QuestGuide::Reachable() const
{
    const std::string here = _world.atlas.AreaAt(_body->Destination());
    std::map<std::string, std::pair<uint32_t, const World::Passage*>> lands{{here, {0, nullptr}}};
    for (std::deque<std::string> open{here}; !open.empty(); open.pop_front())
        for (const World::Passage& passage : _world.passages)
            if (const auto [gates, first] = lands[open.front()];
                passage.from == open.front() && !lands.contains(passage.to))
            {
                lands[passage.to] = {gates + 1, first ? first : &passage};
                open.push_back(passage.to);
            }
    return lands;
}

// Tells the player, once, that auto-hunt won't attack the next enemy of the quest.
void QuestGuide::TellByHand(const Quest& quest)
{
    const std::vector<Kills>& all = quest.Pages.back().Kills;
    const auto next =
        std::ranges::find_if(all, [&](const Kills& one) { return _player.quests.KillsLeft(quest, one) > 0; });
    if (next == all.end() || IsTooHard(quest) || LevelOf(next->Race) > Point(POINT_LEVEL) + Ahead) return;
    if (std::exchange(_toldByHand, next->Race) == next->Race) return;
    if (IsStar(next->Race)) return Inform("SAY_STARS_BY_HAND");
    const auto there = FieldOf(next->Race), hunted = HuntFor(next->Race);
    if (there && (!hunted || hunted->place.position != there->place.position)) Inform("SAY_BOSSES_BY_HAND");
}

// Hides the arrows when the player arrives, and shows them again when the player leaves.
void QuestGuide::ShowWay(const std::optional<Goal>& goal)
{
    constexpr float Margin = 15;
    if (_goal && (!goal || goal->place.position != _goal->place.position))
    {
        Send(PacketGCTargetDelete{Mark});
        if (std::exchange(_isOnWay, false)) Send(PacketGCTargetDelete{Arrows});
    }
    const bool isNew = goal && (!_goal || goal->place.position != _goal->place.position);
    _goal = goal;
    if (!goal) return;
    const glm::vec2 to = goal->place.position;
    using enum Network::EnumCreateTargetType;
    if (isNew)
    {
        Send(PacketGCTargetCreateNew{Mark, "", 0, 0, CREATE_TARGET_TYPE_LOCATION});
        Send(PacketGCTargetUpdate{Mark, to.x, to.y});
    }
    const float away = glm::distance(_body->PositionAt(Now()), to), near = goal->isHunt   ? goal->place.radius * 0.7f
                                                                           : goal->isGate ? 0
                                                                                          : 5;
    if (_isOnWay && away < near)
    {
        _isOnWay = false;
        Send(PacketGCTargetDelete{Arrows});
    }
    else if (!_isOnWay && away > near + (isNew ? 0 : Margin))
    {
        _isOnWay = true;
        Send(PacketGCTargetCreateNew{Arrows, "", uint32_t(to.x * 100), uint32_t(to.y * 100),
                                     CREATE_TARGET_TYPE_TUTORIAL});
    }
}
}
