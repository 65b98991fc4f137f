#include "core/GameTypes.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Numbers.h"
#include "server/Fights.h"
#include "server/GameConnection.h"
#include "server/Leveling.h"

// Attacks, targets, experience, death and revival.
namespace DevServer
{
namespace
{
constexpr float ArmLength = 7, BowRange = 40; // units, with a margin, as positions aren't exact
constexpr Moment MinInterval = 150;           // ms between two hits on the same target
}

void GameConnection::OpenFight()
{
    On<PacketCGAttack>([this](const PacketCGAttack& request) { Strike(request._type, request._vid); });
    On<PacketCGShoot>([this](const PacketCGShoot& request) { Shoot(request._type); });
    On<PacketCGTarget>([this](const PacketCGTarget& request) {
        _target = request._vid;
        if (const WorldEntity* target = _world.FindEntity(_target))
            TellHealth(*target);
        else
            Send(PacketGCTarget{0, 0});
    });
    On<PacketCGFlyTargeting>([this](const PacketCGFlyTargeting& request) {
        _flyTargets = {request._vid};
        _shots = 0;
        _world.SendToViewers(*_body,
                             PacketGCFlyTargeting{_body->Vid(), request._vid, WrapMultiply(request._x, 100),
                                                  WrapMultiply(request._y, 100)},
                             this);
    });
    On<PacketCGAddFlyTargeting>([this](const PacketCGAddFlyTargeting& request) { // x and y are scene coordinates
        constexpr size_t Most = 16;
        if (request._vid && _flyTargets.size() < Most) _flyTargets.push_back(request._vid);
        const glm::vec2 base = _world.atlas.BaseAt(_body->Goal());
        PacketGCAddFlyTargeting told;
        told.ShooterVID = _body->Vid();
        told.TargetVID = request._vid;
        told.X = Truncate<int32_t>((base.x - float(request._x)) * 100);
        told.Y = Truncate<int32_t>((base.y + float(request._y)) * 100);
        _world.SendToViewers(*_body, told, this);
    });
    On(&GameConnection::Push);
    On(&GameConnection::UseSkill);
    _world.TellRevenge(_body->Vid());
}

// Moves creatures that a hit has pushed, and tells all other clients, including that of a pushed player.
void GameConnection::Push(const PacketCGSyncPosition& request)
{
    const Moment now = Now();
    for (const PacketCGSyncPositionElement& one : request._positions)
    {
        WorldEntity* victim = _world.FindEntity(one.VID);
        // Truncated to whole units, as in PlaceOf().
        const glm::vec2 to = glm::vec2(float(one.X), float(one.Y)) / 100.0f + 0.5f;
        const bool canMove = victim && (victim->type == TYPE_PC || (victim->type == TYPE_ENEMY && victim->ai));
        if (!canMove || glm::distance(to, victim->PlaceAt(now)) > 6 ||
            glm::distance(to, _body->PlaceAt(now)) > BowRange || !Fights::MayHurt(_world, *_body, *victim))
            continue;
        victim->Stand(_world.atlas.Reach(victim->PlaceAt(now), to));
        _world.SendToViewers(*victim, PacketGCSyncPosition{{{one.VID, to.x, to.y}}}, this);
    }
}

// ---- attacks

BattleStatusSnapshot GameConnection::Fighting()
{
    BattleStatusSnapshot status(_character->points, _character->info.Job);
    status.SetWeapon(Weapon());
    return status;
}

const ItemData* GameConnection::Weapon()
{
    const GameItemData* item = ItemAt(ItemPos(Equipment_Weapon));
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    return kind && kind->Type == ITEM_TYPE_WEAPON ? kind : nullptr;
}

bool GameConnection::HasBow()
{
    const ItemData* weapon = Weapon();
    return weapon && weapon->SubType == WEAPON_BOW;
}

// Each shot takes the next fly target. A skill that hits several also hits the other fly targets, then the creatures
// nearest to the first one.
void GameConnection::Shoot(uint32_t skill)
{
    constexpr float Around = 4;
    if (_flyTargets.empty()) return;
    const uint32_t aim = _flyTargets[_shots++ % _flyTargets.size()];
    const Moment now = Now();
    const Cast* cast = skill ? FindCast(skill, now) : nullptr;
    const WorldEntity* first = _world.FindEntity(aim);
    std::vector<std::pair<float, uint32_t>> victims{{-1.0f, aim}};
    if (first && cast && cast->most > 1)
        for (const auto& [vid, one] : _world.entities)
        {
            const float away =
                std::ranges::count(_flyTargets, vid) ? 0 : glm::distance(one->PlaceAt(now), first->PlaceAt(now));
            if (vid != aim && away < Around) victims.emplace_back(away, vid);
        }
    std::ranges::sort(victims);
    for (const auto& [away, vid] : victims)
        Strike(skill, vid);
}

void GameConnection::Strike(uint32_t skill, uint32_t vid)
{
    WorldEntity* victim = _world.FindEntity(vid);
    const Moment now = Now();
    if (!victim || !Fights::MayHurt(_world, *_body, *victim)) return;
    const float far = glm::distance(victim->PlaceAt(now), _body->PlaceAt(now));
    if (far > (skill || HasBow() ? BowRange : ArmLength)) return;
    Fights::End(_world, *_body, NEW_AFFECT_INVISIBILITY);
    Moment& last = _struck[{vid, skill != 0}]; // skills and normal attacks have separate intervals
    if (last && now - last < MinInterval) return;
    if (skill)
    {
        Cast* cast = FindCast(skill, now);
        if (!cast || (cast->most && cast->met.size() >= cast->most && !cast->met.contains(vid))) return;
        cast->met.insert(vid);
        last = now;
        return StrikeWith(*cast, *victim);
    }
    if (HasBow() && !UseArrow()) return;
    last = now;
    const BattleStatusSnapshot status = Fighting();
    const int32_t attack = _world.monsters.Between(status[POINT_MIN_ATK], status[POINT_MAX_ATK]) +
                           Point(POINT_ATT_BONUS) + Point(POINT_PARTY_ATT_GRADE);
    Fights::Hit(_world, *_body, *victim, attack + attack * Point(POINT_NORMAL_HIT_DAMAGE_BONUS) / 100);
}

// Takes one arrow. After the last one, equips the next stack from the bag.
bool GameConnection::UseArrow()
{
    const ItemPos arrows(Equipment_Start + WEAR_ARROW);
    const GameItemData* item = ItemAt(arrows);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!kind || kind->SubType != WEAPON_ARROW) return kind;
    Take(arrows, 1);
    if (ItemAt(arrows)) return true;
    const auto isMore = [](const auto& one) {
        const ItemData* other = one.first < Equipment_Start ? FindItemKind(one.second.Vnum) : nullptr;
        return other && other->Type == ITEM_TYPE_WEAPON && other->SubType == WEAPON_ARROW;
    };
    if (const auto more = std::ranges::find_if(_character->items.Items, isMore); more != _character->items.Items.end())
        Wear(ItemPos(more->first));
    return true;
}

void GameConnection::TellHealth(const WorldEntity& entity)
{
    if (entity.Vid() != _target) return;
    const int64_t most = std::max(Fights::MostHealthOf(entity), 1), health = Fights::HealthOf(entity);
    Send(PacketGCTarget{_target, uint8_t(std::clamp<int64_t>((health * 100 + most - 1) / most, 0, 100))});
}

// ---- experience

// Party members who see the enemy share its experience, by level or equally.
void GameConnection::EarnExperience(const WorldEntity& from)
{
    std::vector<GameConnection*> all{this};
    const Party* party = _world.PartyOf(Id());
    if (party)
        for (GameConnection* player : _world.players)
            if (player != this && party->members.contains(player->Id()) && player->Sees(from)) all.push_back(player);
    const auto share = [&](const GameConnection* player) {
        return party && party->mode == PARTY_EXP_DISTRIBUTION_PARITY ? 1 : player->Point(POINT_LEVEL);
    };
    int64_t shares = 0;
    for (const GameConnection* player : all)
        shares += share(player);
    constexpr uint32_t MaxLevelsAbove = 5; // enemies further above the player give no more experience
    for (GameConnection* player : all)
    {
        const auto highest = uint32_t(player->Point(POINT_LEVEL)) + MaxLevelsAbove;
        const double worth = from.level <= highest ? 1
                                                   : double(Fights::LevelStats::Experience(highest)) /
                                                         Fights::LevelStats::Experience(from.level);
        const int32_t times = player->IsLucky(POINT_EXP_DOUBLE_BONUS) ? 2 : 1;
        player->Learn(times * int32_t(from.experience * worth * share(player) * (100 + player->PartyExperience()) /
                                      100 / double(std::max<int64_t>(shares, 1))));
        player->CountKill(from.race);
    }
}

bool GameConnection::IsLucky(EnumPointTypes chance) const
{
    return _world.monsters.Happens(uint32_t(std::max(Point(chance), 0)));
}

void GameConnection::Learn(int32_t experience)
{
    constexpr int32_t HighestLevel = 99;
    int32_t level = Point(POINT_LEVEL), all = std::max(Point(POINT_EXP), 0) + experience;
    for (; level < HighestLevel && all >= Point(POINT_NEXT_EXP); ++level)
    {
        all -= Point(POINT_NEXT_EXP);
        SetPoint(POINT_NEXT_EXP, Fights::LevelStats::NextLevel(uint32_t(level + 1)));
        SetPoint(POINT_STAT, Point(POINT_STAT) + 3);
        // Half a level for each skill, the rate of predefined characters.
        if (const int32_t useful = LeftToLearn(*_character) - Point(POINT_SKILL); useful > 0)
            SetPoint(POINT_SKILL, Point(POINT_SKILL) + std::min(useful, 3));
        SetPoint(POINT_SUB_SKILL, Point(POINT_SUB_SKILL) + 1);
        if (_character->skills[SkillIndex_Riding].Level) SetPoint(POINT_HORSE_SKILL, Point(POINT_HORSE_SKILL) + 1);
        RaiseLevel(level + 1);
        if (level == 1 && _character->wantsHints) Inform("HINT_POINTS");
    }
    SetPoint(POINT_EXP, all);
}

void GameConnection::RaiseLevel(int32_t level)
{
    const int32_t old = Point(POINT_LEVEL);
    _character->info.Level = uint8_t(level);
    SetPoint(POINT_LEVEL, level);
    _world.SendToViewers(*_body, PacketGCPointChange{_body->Vid(), false, POINT_LEVEL, level - old, level}, this);
    _body->level = uint32_t(level);
    if (Guild* guild = _world.GuildOf(Id()))
    {
        PacketGCGuildSubMember& member = *guild->Member(Id());
        member.Level = uint8_t(level);
        _world.SendToGuild(*guild, {.Subheader = GUILD_SUBHEADER_GC_LIST, .GuildList = {member}});
    }
    UpdateDefence();
    Heal(Point(POINT_MAX_HP), Point(POINT_MAX_SP));
    if (LearnToRide(*_character))
    {
        SendSkills();
        if (_character->mount) Ride(true); // changes to the better horse
    }
    _pathDue = Now();
    if (!_dialog.quest) OfferPath(); // otherwise the quest's own dialog comes first
}

// Opens the dialog for choosing a skill path. Waits until a fight is over: a tap meant for the attack button could pick
// an answer.
void GameConnection::OfferPath()
{
    constexpr int32_t Grown = 5;
    constexpr Moment Calm = 3000;
    const auto hasStruck = [now = Now()](const auto& one) { return now - one.second < Calm; };
    const bool isBusy =
        IsTalking() ||
        (!_huntsAlone && (_world.monsters.AreAfter(_world, *_body) || std::ranges::any_of(_struck, hasStruck)));
    _pathDue = isBusy ? Now() : 0;
    if (isBusy) return;
    if (Point(POINT_LEVEL) < Grown || _character->info.SkillGroup || _world.training.empty()) return;
    _choosesSince = Now();
    OpenDialog(_world.training, 0, nullptr, RaceToJob(_character->info.Job));
}

void GameConnection::RemindOfPath(Moment now)
{
    constexpr Moment Stands = 8000;
    if (_pathDue && now > _pathDue + Stands) OfferPath();
}

// ---- death

// Revives the player on the spot or in the home village; wars have their own places. Death costs nothing.
void GameConnection::Revive(bool isInTown)
{
    if (!Fights::IsDead(*_body)) return;
    constexpr Moment Unseen = 5000;
    _shop = nullptr; // the client closed the shop window at death, without a packet
    const auto place = _world.wars.RisesAt(_world, Id(), isInTown);
    const glm::vec2 home = place.value_or(_world.atlas.StartOf(_account->empire));
    isInTown = isInTown || place;
    // Must come first: while the player is a soul, the client ignores health and new announcements.
    Command("CloseRestartWindow");
    SetPoint(POINT_HP, isInTown ? Point(POINT_MAX_HP) : std::max(Point(POINT_MAX_HP) / 10, 1));
    Fights::EndAtDeath(_world, *_body);
    _body->looks.StateFlag &= uint8_t(~ADD_CHARACTER_STATE_DEAD);
    for (const auto& [vid, other] : _world.entities)
        if (other->ai && other->ai->victim == _body->Vid())
            other->ai->victim = 0; // the killer doesn't attack again at once
    if (isInTown && _world.atlas.MapAt(home) != _world.atlas.MapAt(_body->Goal())) return Warp(home);
    if (isInTown)
    {
        _body->Stand(home);
        Wars::FaceField(_world, *_body);
    }
    Fights::Begin(_world, *_body,
                  {.type = NEW_AFFECT_REVIVE_INVISIBLE, .flag = AFFECT_REVIVE_INVISIBILITY, .end = Now() + Unseen});
    ClearGround(_body->Goal(), 2, TYPE_ENEMY);
    Reappear();
}

// Announces the player anew. The client then forgets the items on the ground, so they have to be sent again.
void GameConnection::Reappear()
{
    _body->Reappear();
    std::erase_if(_known, [](const Known& known) { return known.isItem; });
    _world.RefreshViews();
}
}
