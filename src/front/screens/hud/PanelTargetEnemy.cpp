#include "core/TextureManager.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "screens/hud/PanelTargetGUI.h"
#include "text/Encoding.h"
#include "ui/Clicks.h"

namespace GameMain
{
using MetaData::EnumMobRank, MetaData::MobData;

// A type (animal, orc ...) or an element (fire, ice ...) of monsters.
struct PanelTargetGUI::MonsterTrait
{
    EnumMobRaceFlag flag;
    const char* icon;        // file in ui/Main
    const char* description; // text key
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
    const MobData* monster = MobData::GetEntityByKeyKey_Id(int32_t(entity->GetRace())); // null for an unknown race
    ShowTraits(monster);
    for (size_t rank = 0; rank < _ranks->ChildCount(); ++rank)
        _ranks->Child(rank)->SetActive(monster && monster->Rank == rank);
    const int64_t level = monster ? int64_t(monster->GetLevel()) : int64_t(entity->GetLevel());
    _textLevel->SetText(fmt::format("Lv. {}", level));
    _textPercent->Host()->SetActive(false); // until SetHP()
    SetTargetName(entity->GetName());
    ShowButtons({});
    _isShowButton = false;
}

// Shows icons for all elements of the monster, and one for the first of its types.
void PanelTargetGUI::ShowTraits(const MobData* monster)
{
    static constexpr MonsterTrait Traits[] = {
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
    static constexpr MonsterTrait UnknownType = {{}, "btn_help", ""};
    std::vector<const MonsterTrait*> shown;
    const MonsterTrait* type = &UnknownType;
    const auto flags = monster ? monster->RaceFlag : std::vector<EnumMobRaceFlag>();
    for (const EnumMobRaceFlag flag : flags)
    {
        const auto trait = std::ranges::find(Traits, flag, &MonsterTrait::flag);
        if (trait == std::end(Traits)) continue;
        if (trait->isElement)
            shown.push_back(trait);
        else if (type == &UnknownType)
            type = trait;
    }
    shown.push_back(type);
    _traitIcons.Fill(shown, [this](const Ref<Object>& button, const MonsterTrait* trait) {
        constexpr float IconSize = 32, UnknownIconSize = 64; // units
        const Ref<Image> icon = button->Find("Icon")->Get<Image>();
        icon->SetPicture(TextureManager::Instance().GetOrCreateSprite(fmt::format("ui/Main/{}.png", trait->icon)));
        icon->GetRectangle().SetSize(glm::vec2(trait == &UnknownType ? UnknownIconSize : IconSize));
        SetClickActions(*button->Get<Button>(), *this, {[this, trait] { ShowDescription(trait->description); }});
    });
}

void PanelTargetGUI::ShowDescription(const char* key)
{
    const std::string text = *key ? TR::LocalizeGame(key) : "";
    if (IsBlank(text)) return;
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
    const auto moveHealth = [bar, fill](float seconds) {
        return Tween::Run(*bar, [bar] { return bar->Value(); }, fill, seconds, [bar](float value) { bar->Set(value); });
    };
    const auto moveLostHealth = [bar, fill](float seconds) {
        return Tween::Run(
            *bar, [bar] { return bar->Behind; }, fill, seconds, [bar](float value) { bar->Behind = value; });
    };
    _seq.Kill();
    _seq = {};
    const bool isDead = percent == 0;
    if (fill >= bar->Value())
        _seq.Append(moveHealth(0.1f)).Append(moveLostHealth(0.1f));
    else
        _seq.Append(moveHealth(0.15f)).Append(moveLostHealth(0.3f).Delay(isDead ? 0 : 0.15f));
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
