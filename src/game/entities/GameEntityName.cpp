#include "core/Log.h"
#include "data/MobTables.h"
#include "entities/CommonColours.h"
#include "entities/EntityHUD.h"
#include "entities/GameEntity.h"
#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/GameEventToUI.h"
#include "model/GameGuild.h"
#include "model/GamePlayer.h"

// The name of an entity, and the label above it.
namespace GameMain
{
namespace
{
constexpr std::string_view UnnamedHorseSuffix = " Horse"; // "Ilveth Horse" stands for a horse without a name
bool IsRidingHorse(uint32_t race) { return race >= 20101 && race <= 20109; }
bool IsPlayersHorse(uint32_t race) { return IsRidingHorse(race) || race == 20029 || race == 20030; }

std::string GetRaceName(uint32_t race) { return TR::LocalizeMob(std::to_string(race)); }

std::string ToHex(Colour colour) { return fmt::format("{:02X}{:02X}{:02X}", colour.r, colour.g, colour.b); }
std::string Coloured(std::string_view hexColour, std::string_view text)
{
    return fmt::format("<color=#{}>{}</color>", hexColour, text);
}

auto nameColours = [] { // by EnumNameColor
    std::array<Colour, NAMECOLOR_NUM> all;
    all.fill({0, 0, 0, 0});                                             // unused indices
    std::fill(&all[NAMECOLOR_PC], &all[NAMECOLOR_PC_END], CHR_NAME_PC); // one for each empire
    all[NAMECOLOR_MOB] = all[NAMECOLOR_NORMAL_MOB] = CHR_NAME_MOB;
    all[NAMECOLOR_NPC] = all[NAMECOLOR_NORMAL_NPC] = CHR_NAME_NPC;
    all[NAMECOLOR_NORMAL_PC] = CHR_NAME_PC;
    all[NAMECOLOR_EMPIRE_MOB] = CHR_NAME_EMPIRE_MOB;
    all[NAMECOLOR_EMPIRE_NPC] = CHR_NAME_EMPIRE_NPC;
    Colour* const ofEmpire = &all[NAMECOLOR_EMPIRE_PC];
    ofEmpire[EMPIRE_A] = CHR_NAME_EMPIRE_PC_A;
    ofEmpire[EMPIRE_B] = CHR_NAME_EMPIRE_PC_B;
    ofEmpire[EMPIRE_C] = CHR_NAME_EMPIRE_PC_C;
    all[NAMECOLOR_PK] = CHR_NAME_PK;
    all[NAMECOLOR_PVP] = CHR_NAME_PVP;
    all[NAMECOLOR_PARTY] = CHR_NAME_PARTY;
    all[NAMECOLOR_WARP] = CHR_NAME_WARP;
    all[NAMECOLOR_WAYPOINT] = CHR_NAME_WAYPOINT;
    return all;
}();

// Returns the destination of a gate: "Town" for "Town Gate".
std::string GetGateName(const EntityCreateData& data)
{
    const std::string name = GetRaceName(data.Race);
    const size_t space = name.find(' ');
    return space == name.npos || space == 0 ? data.Name : name.substr(0, space);
}
}

void GameEntity::SetName(const EntityCreateData& data)
{
    if (_actor->GetType() == TYPE_GOTO)
        _name.clear();
    else if (IsWarp())
        _name = GetGateName(data);
    else if (IsPC())
        _name = data.Name;
    else if (IsShop())
        _name = _visibleName = data.Name;
    else
    {
        _name = GetRaceName(data.Race);
        _isHorse = IsPlayersHorse(data.Race);
        if (_isHorse && data.Name != _name && !data.Name.ends_with(UnnamedHorseSuffix))
            _name = _visibleName = data.Name;
        const MobData* mob = MobData::GetEntityByKeyKey_Id(int32_t(data.Race));
        if (IsEnemy() && mob && mob->IsAgressive()) _name = "*" + _name;
    }
}

// Sets the name of the race. A horse keeps its name from the server, unless that stands for no name.
void GameEntity::RefreshName()
{
    if (!IsEnemy() && !IsNPC() && !IsResource()) return;
    std::string raceName = GetRaceName(_race);
    const bool isNameless = _name.empty() || _name == "noname" || _name == "{noname}" || _name == "(noname)";
    // Horses of a race that is itself called "... Horse" always show the name of the race.
    const bool hasOwnName = _name != raceName && !raceName.ends_with(UnnamedHorseSuffix) && !isNameless;
    if (IsRidingHorse(_race) && hasOwnName) return;
    _name = std::move(raceName);
}

// ---- colour of the name

Colour GameEntity::GetNameColor(uint32_t index) { return index < nameColours.size() ? nameColours[index] : Colour(); }

std::string GameEntity::GetNameColorCode(uint32_t index)
{
    const Colour colour = GetNameColor(index);
    return colour == Colour(0, 0, 0, 0) ? "" : ToHex(colour);
}

bool GameEntity::StaticRegisterNameColor(uint32_t index, Colour colour)
{
    if (index >= nameColours.size()) return false;
    nameColours[index] = colour;
    return true;
}

bool GameEntity::StaticRegisterTitleColor(uint32_t grade, Colour colour)
{
    if (grade >= std::size(AlignmentTitles)) return false;
    AlignmentTitles[grade].Tint = colour;
    return true;
}

EnumNameColor GameEntity::GetNameColorIndex() const
{
    if (IsNPC()) return NAMECOLOR_NPC;
    if (!IsPC()) return IsEnemy() || IsPoly() ? NAMECOLOR_MOB : NAMECOLOR_NUM; // NAMECOLOR_NUM = none, shown white
    if (_isKiller) return NAMECOLOR_PK;
    const auto empireColour = EnumNameColor(NAMECOLOR_PC + std::min<uint32_t>(_empireId, EMPIRE_C));
    if (const Ref<IGameEntity> player = GetMainBody(); player && player->GetVID() != _vid)
    {
        if (player->GetDuelMode() == DUEL_CANNOTATTACK) return empireColour;
        if (player->GetDuelMode() == DUEL_START)
            return _keyDuel.contains(GetPVPKey(player->GetVID(), _vid)) ? NAMECOLOR_PVP : empireColour;
        if (!player->IsSameEmpire(*this) || player->IsPVPEntity(*this)) return NAMECOLOR_PVP;
    }
    const bool isInParty = GamePlayer::Instantiated() && GamePlayer::Instance().IsPartyMemberByVID(_vid);
    return isInParty ? NAMECOLOR_PARTY : empireColour;
}

// ---- label

void GameEntity::RefreshTextTail()
{
    if (IsShop() || IsBuilding())
    {
        if (!_hud) return;
        _hud->SetType(_race, _raceType);
        return _hud->SetVisibleName(IsShop() ? _visibleName : "");
    }
    const MobData* mob = IsPC() ? nullptr : MobData::GetEntityByKeyKey_Id(int32_t(_race));
    if (IsEnemy() && !mob) return Log::Error("MobData is null. Race: {0}", _race);
    RefreshName();
    _visibleName = MakeVisibleName(mob);

    if (!_hud) return;
    _hud->SetVisibleName(_visibleName);
    if (_guildId == 0) return _hud->SetGuildName("");
    const std::string* guild = GameGuild::Instantiated() ? GameGuild::Instance().GetGuildName(_guildId) : nullptr;
    if (guild) _hud->SetGuildName(*guild);
}

// Returns level, title and name as rich text. `mob` is null for players.
std::string GameEntity::MakeVisibleName(const MobData* mob) const
{
    std::string text;
    if (IsPC() || IsEnemy())
    {
        const uint32_t level = IsPC() ? _level : uint32_t(mob->GetLevel());
        text += Coloured(ToHex(Color_Level), fmt::format("Lv {}", level)) + " ";
    }
    if (GetAlignmentType() != ALIGNMENT_TYPE_NORMAL)
    {
        const AlignmentTitle& title = AlignmentTitles[GetAlignmentGrade()];
        text += Coloured(ToHex(title.Tint), TR::LocalizeGame(title.Key)) + " ";
    }
    const bool isGate = IsWarp() || _actor->GetType() == TYPE_GOTO;
    const std::string aggressiveMark = mob && mob->IsAgressive() ? "*" : ""; // RefreshName() has removed SetName()'s
    return text + Coloured(GetNameColorCode(isGate ? NAMECOLOR_WARP : GetNameColorIndex()),
                           aggressiveMark + GameChat::RemoveRichText(_name));
}

void GameEntity::AttachTextTail()
{
    if (_isSoul || IsNameHidden() || (_hud && _isTextTail)) return;
    if (_hud)
        RefreshTextTail();
    else if (TargetEvents::Instantiated())
        _hud = TargetEvents::Instance().CreateEntityHUD(*this);
    _isTextTail = bool(_hud);
}

void GameEntity::DetachTextTail()
{
    if (!std::exchange(_isTextTail, false)) return;
    _hud = {};
    if (!TargetEvents::Instantiated()) return;
    // Listeners may know the label by either number.
    TargetEvents::Instance().DeleteEntityHUD(_actor.Id());
    TargetEvents::Instance().DeleteEntityHUD(int32_t(_vid));
}

void GameEntity::UpdateTextTailLevel(int32_t) // callers have set the level with SetLevel() already
{
    RefreshTextTail();
    AttachTextTail();
}

void GameEntity::ChatMessage(const std::string& message)
{
    if (!_hud) return;
    _hud->SetMessageBubbleActive(false);
    _hud->SetMessageBubbleText(message);
    _hud->SetMessageBubbleActive(true);
}
}
