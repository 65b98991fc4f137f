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
constexpr std::string_view HorseSuffix = " Horse";
bool IsStableHorse(uint32_t race) { return race >= 20101 && race <= 20109; }
bool HasNamedOwner(uint32_t race) { return IsStableHorse(race) || race == 20029 || race == 20030; }
std::string MobName(uint32_t race) { return TR::LocalizeMob(std::to_string(race)); }

std::string CodeOf(Colour colour) { return fmt::format("{:02X}{:02X}{:02X}", colour.r, colour.g, colour.b); }
std::string Coloured(std::string_view code, std::string_view text)
{
    return fmt::format("<color=#{}>{}</color>", code, text);
}

auto nameColours = [] {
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
std::string WarpName(const EntityCreateData& data)
{
    const std::string name = MobName(data.Race);
    const size_t blank = name.find(' ');
    return blank == name.npos || blank == 0 ? data.Name : name.substr(0, blank);
}
}

void GameEntity::SetName(const EntityCreateData& data)
{
    const MobData* row = MobData::GetEntityByKeyKey_Id(int32_t(data.Race));
    if (_actor->GetType() == TYPE_GOTO)
        _name.clear();
    else if (IsWarp())
        _name = WarpName(data);
    else if (IsPC())
        _name = data.Name;
    else if (IsShop())
        _name = _visibleName = data.Name;
    else
    {
        _name = MobName(data.Race);
        _isHorse = HasNamedOwner(data.Race);
        if (_isHorse && data.Name != _name && !data.Name.ends_with(HorseSuffix)) _name = _visibleName = data.Name;
        if (IsEnemy() && row && row->IsAgressive()) _name = "*" + _name;
    }
}

// Sets the name of the race. A horse keeps its name from the server, unless that stands for no name.
void GameEntity::RefreshName()
{
    if (!IsEnemy() && !IsNPC() && !IsResource()) return;
    std::string known = MobName(_race);
    const bool isNameless = _name.empty() || _name == "noname" || _name == "{noname}" || _name == "(noname)";
    if (IsStableHorse(_race) && _name != known && !known.ends_with(HorseSuffix) && !isNameless) return;
    _name = std::move(known);
}

// ---- colour of the name

Colour GameEntity::GetNameColor(uint32_t index) { return index < nameColours.size() ? nameColours[index] : Colour(); }

std::string GameEntity::GetNameColorCode(uint32_t index)
{
    const Colour colour = GetNameColor(index);
    return colour == Colour(0, 0, 0, 0) ? "" : CodeOf(colour);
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
    if (!IsPC()) return IsNPC() ? NAMECOLOR_NPC : IsEnemy() || IsPoly() ? NAMECOLOR_MOB : NAMECOLOR_NUM;
    if (_isKiller) return NAMECOLOR_PK;
    const auto ofEmpire = EnumNameColor(NAMECOLOR_PC + std::min<uint32_t>(_empireId, EMPIRE_C));
    if (const Ref<IGameEntity> main = GetMainEntity(); main && main->GetVID() != _vid)
    {
        const auto fights = [&](const std::set<uint64_t>& pairs, uint32_t a, uint32_t b) {
            return pairs.contains(GetPVPKey(a, b));
        };
        if (main->GetDuelMode() == DUEL_START) return fights(_keyDuel, main->GetVID(), _vid) ? NAMECOLOR_PVP : ofEmpire;
        if (main->GetDuelMode() == DUEL_CANNOTATTACK) return ofEmpire;
        if (!main->IsSameEmpire(*this) || fights(_keyPvp, main->GetVID(), _vid) ||
            fights(_keyGvg, main->GetGuildID(), _guildId))
            return NAMECOLOR_PVP;
    }
    return GamePlayer::Instantiated() && GamePlayer::Instance().IsPartyMemberByVID(_vid) ? NAMECOLOR_PARTY : ofEmpire;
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
    const MobData* row = IsPC() ? nullptr : MobData::GetEntityByKeyKey_Id(int32_t(_race));
    if (IsEnemy() && !row) return Log::Error("MobData is null. Race: {0}", _race);
    RefreshName();

    std::string text;
    if (IsPC() || IsEnemy())
        text += Coloured(CodeOf(Color_Level), fmt::format("Lv {}", IsPC() ? _level : uint32_t(row->GetLevel()))) + " ";
    if (const AlignmentTitle& title = AlignmentTitles[GetAlignmentGrade()]; _alignment < 0 || _alignment >= 1000)
        text += Coloured(CodeOf(title.Tint), TR::LocalizeGame(title.Key)) + " ";
    const bool isWay = IsWarp() || _actor->GetType() == TYPE_GOTO;
    text += Coloured(GetNameColorCode(isWay ? NAMECOLOR_WARP : GetNameColorIndex()),
                     (row && row->IsAgressive() ? "*" : "") + GameChat::RemoveRichText(_name));
    _visibleName = std::move(text);

    if (!_hud) return;
    _hud->SetVisibleName(_visibleName);
    if (_guildId == 0)
        _hud->SetGuildName("");
    else if (const std::string* guild =
                 GameGuild::Instantiated() ? GameGuild::Instance().GetGuildName(_guildId) : nullptr)
        _hud->SetGuildName(*guild);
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
    TargetEvents::Instance().DeleteEntityHUD(_actor.Id());
    TargetEvents::Instance().DeleteEntityHUD(int32_t(_vid));
}

void GameEntity::UpdateTextTailLevel(int32_t)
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
