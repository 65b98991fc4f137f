#include "core/TextureManager.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "screens/hud/PanelTargetGUI.h"
#include "ui/Clicks.h"

namespace GameMain
{
using MetaData::EnumMobRank, MetaData::MobData;

struct PanelTargetGUI::RaceKind
{
    EnumMobRaceFlag flag;
    const char *picture, *description;
    bool isElement = false;
};

void PanelTargetGUI::SetEnemyVID(uint32_t vid)
{
    const auto entity = CharacterManager::Instance().GetEntity(vid);
    if (!entity)
    {
        ResetGui();
        return Hide();
    }
    SetTargetVID(vid);
    const MobData* row = MobData::GetEntityByKeyKey_Id(int32_t(entity->GetRace()));
    ShowKinds(row);
    for (size_t rank = 0; rank < _ranks->ChildCount(); ++rank)
        _ranks->Child(rank)->SetActive(row && row->Rank == rank);
    _textLevel->SetText(fmt::format("Lv. {}", row ? int64_t(row->GetLevel()) : int64_t(entity->GetLevel())));
    _textPercent->Host()->SetActive(false);
    SetTargetName(entity->GetName());
    ShowButtons({});
    _isShowButton = false;
}

// Shows all elements of the monster, then the first of its types.
void PanelTargetGUI::ShowKinds(const MobData* row)
{
    static constexpr RaceKind Kinds[] = {
        {RACEFLAG_ANIMAL, "ico_mob_type_animal", "TARGET_INFO_RACE_ANIMAL"},
        {RACEFLAG_UNDEAD, "ico_mob_type_undead", "TARGET_INFO_RACE_UNDEAD"},
        {RACEFLAG_DEVIL, "ico_mob_type_devil", "TARGET_INFO_RACE_DEVIL"},
        {RACEFLAG_HUMAN, "ico_mob_type_human", "TARGET_INFO_RACE_HUMAN"},
        {RACEFLAG_ORC, "ico_mob_type_orc", "TARGET_INFO_RACE_ORC"},
        {RACEFLAG_MILGYO, "ico_mob_type_mystic", "TARGET_INFO_RACE_MILGYO"},
        {RACEFLAG_INSECT, "ico_mob_type_insect", "TARGET_INFO_NEWRACE_INSECT"},
        {RACEFLAG_FIRE, "ico_mob_type_fire", "TARGET_INFO_RACE_FIRE"},
        {RACEFLAG_ICE, "ico_mob_type_ice", "TARGET_INFO_RACE_ICE"},
        {RACEFLAG_ATT_ELEC, "ico_mob_ele_lightning", "TARGET_INFO_RACE_ELEC", true},
        {RACEFLAG_ATT_FIRE, "ico_mob_ele_fire", "TARGET_INFO_RACE_FIRE", true},
        {RACEFLAG_ATT_ICE, "ico_mob_ele_ice", "TARGET_INFO_RACE_ICE", true},
        {RACEFLAG_ATT_WIND, "ico_mob_ele_wind", "TARGET_INFO_RACE_WIND", true},
        {RACEFLAG_ATT_EARTH, "ico_mob_ele_earth", "TARGET_INFO_RACE_EARTH", true},
        {RACEFLAG_ATT_DARK, "ico_mob_ele_dark", "TARGET_INFO_RACE_DARK", true},
    };
    static constexpr RaceKind Unknown = {{}, "btn_help", ""};
    std::vector<const RaceKind*> shown;
    const RaceKind* type = &Unknown;
    if (row)
        for (const EnumMobRaceFlag flag : row->RaceFlag)
        {
            const auto kind = std::ranges::find(Kinds, flag, &RaceKind::flag);
            if (kind == std::end(Kinds)) continue;
            if (kind->isElement)
                shown.push_back(kind);
            else if (type == &Unknown)
                type = kind;
        }
    shown.push_back(type);
    _shownKinds.Fill(shown, [this](const Ref<Object>& sign, const RaceKind* kind) {
        const Ref<Image> icon = sign->Find("Icon")->Get<Image>();
        icon->SetPicture(TextureManager::Instance().GetOrCreateSprite(fmt::format("ui/Main/{}.png", kind->picture)));
        icon->GetRectangle().SetSize(glm::vec2(kind == &Unknown ? 64 : 32));
        SetClicks(*sign->Get<Button>(), *this, {[this, kind] { ShowDescription(kind->description); }});
    });
}

void PanelTargetGUI::ShowDescription(const char* key)
{
    const std::string text = *key ? TR::LocalizeGame(key) : "";
    if (text.find_first_not_of(' ') == text.npos) return;
    _textDescription->SetText(text);
    _description->SetActive(true);
}

// Animates the health bar. Lost health stays visible behind it for a moment.
void PanelTargetGUI::SetHP(uint8_t percent)
{
    _textPercent->SetText(fmt::format("{}%", percent));
    _textPercent->Host()->SetActive(true);
    const Ref<ProgressBar> bar = _hp;
    const float fill = float(percent) / 100;
    const auto front = [bar, fill](float seconds) {
        return Tween::Run(*bar, [bar] { return bar->Value(); }, fill, seconds, [bar](float value) { bar->Set(value); });
    };
    const auto back = [bar, fill](float seconds) {
        return Tween::Run(
            *bar, [bar] { return bar->Behind; }, fill, seconds, [bar](float value) { bar->Behind = value; });
    };
    _seq.Kill();
    _seq = {};
    if (fill >= bar->Value())
        _seq.Append(front(0.1f)).Append(back(0.1f));
    else
        _seq.Append(front(0.15f)).Append(back(0.3f).Delay(percent ? 0.15f : 0));
    _seq.Play();
}

void PanelTargetGUI::ShowTarget()
{
    _centre->SetActive(false);
    _top->SetActive(true);
    _hpBar->SetActive(true);
    Host()->SetActive(true);
}

const char* PanelTargetGUI::GetRankName(EnumMobRank rank)
{
    constexpr const char* Names[] = {"TARGET_LEVEL_PAWN",     "TARGET_LEVEL_S_PAWN", "TARGET_LEVEL_KNIGHT",
                                     "TARGET_LEVEL_S_KNIGHT", "TARGET_LEVEL_BOSS",   "TARGET_LEVEL_KING"};
    return size_t(rank) < std::size(Names) ? Names[size_t(rank)] : "";
}
}
