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

// What an entity is called, and the label over it.
namespace GameMain
{
namespace
{
constexpr std::string_view HorseSuffix = " Horse";
bool IsStableHorse(uint32_t race) { return race >= 20101 && race <= 20109; }
bool HasNamedOwner(uint32_t race) { return IsStableHorse(race) || race == 20029 || race == 20030; }
std::string MobName(uint32_t race) { return TR::LocalizeMob(std::to_string(race)); }

std::string Coloured(Colour colour, std::string_view text) { return fmt::format("<color=#{:02X}{:02X}{:02X}>{}</color>", colour.r, colour.g, colour.b, text); }

// "Town Gate" is the way to Town.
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
    if (_actor->GetType() == TYPE_GOTO) _name.clear();
    else if (IsWarp()) _name = WarpName(data);
    else if (IsPC()) _name = data.Name;
    else if (IsShop()) _name = _visibleName = data.Name;
    else
    {
        _name = MobName(data.Race);
        _isHorse = HasNamedOwner(data.Race);
        if (_isHorse && data.Name != _name && !data.Name.ends_with(HorseSuffix)) _name = _visibleName = data.Name;
        if (IsEnemy() && row && row->IsAgressive()) _name = "*" + _name;
    }
}

// What the server calls a horse is its own name, unless it says that it has none.
void GameEntity::RefreshName()
{
    if (!IsEnemy() && !IsNPC() && !IsResource()) return;
    std::string known = MobName(_race);
    const bool isNameless = _name.empty() || _name == "noname" || _name == "{noname}" || _name == "(noname)";
    if (IsStableHorse(_race) && _name != known && !known.ends_with(HorseSuffix) && !isNameless) return;
    _name = std::move(known);
}

Colour GameEntity::GetNameColor() const
{
    if (!IsPC()) return IsNPC() ? NameColours::Npc : IsEnemy() || IsPoly() ? NameColours::Enemy : Colour();
    if (_isKiller) return NameColours::Killer;
    if (const Ref<IGameEntity> main = GetMainEntity(); main && main->GetVID() != _vid)
    {
        const auto fights = [&](const std::set<uint64_t>& pairs, uint32_t a, uint32_t b) { return pairs.contains(GetPVPKey(a, b)); };
        if (main->GetDuelMode() == DUEL_START) return fights(_keyDuel, main->GetVID(), _vid) ? NameColours::Fighting : NameColours::Player;
        if (main->GetDuelMode() == DUEL_CANNOTATTACK) return NameColours::Player;
        if (!main->IsSameEmpire(*this) || fights(_keyPvp, main->GetVID(), _vid) || fights(_keyGvg, main->GetGuildID(), _guildId)) return NameColours::Fighting;
    }
    return GamePlayer::Instantiated() && GamePlayer::Instance().IsPartyMemberByVID(_vid) ? NameColours::Party : NameColours::Player;
}

// ---- the label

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
    if (IsPC() || IsEnemy()) text += Coloured(NameColours::Level, fmt::format("Lv {}", IsPC() ? _level : uint32_t(row->GetLevel()))) + " ";
    if (const AlignmentTitle& title = AlignmentTitles[GetAlignmentGrade()]; _alignment < 0 || _alignment >= 1000)
        text += Coloured(title.Tint, TR::LocalizeGame(title.Key)) + " ";
    const bool isWay = IsWarp() || _actor->GetType() == TYPE_GOTO;
    text += Coloured(isWay ? NameColours::Warp : GetNameColor(), (row && row->IsAgressive() ? "*" : "") + GameChat::RemoveRichText(_name));
    _visibleName = std::move(text);

    if (!_hud) return;
    _hud->SetVisibleName(_visibleName);
    if (_guildId == 0) _hud->SetGuildName("");
    else if (const std::string* guild = GameGuild::Instantiated() ? GameGuild::Instance().GetGuildName(_guildId) : nullptr)
        _hud->SetGuildName(GameChat::RemoveRichText(*guild));
}

void GameEntity::AttachTextTail()
{
    if (_isSoul || IsNameHidden() || (_hud && _isTextTail)) return;
    if (_hud) RefreshTextTail();
    else if (TargetEvents::Instantiated()) _hud = TargetEvents::Instance().CreateEntityHUD(*this);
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
