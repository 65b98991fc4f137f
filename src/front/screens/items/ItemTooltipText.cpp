#include "screens/items/ItemTooltipText.h"
#include "core/GameTypes.h"
#include "data/SkillData.h"
#include "model/GameSkill.h"

// The order of the tooltip's lines, and those that all items have.
namespace GameMain
{
namespace
{
// Item IDs.
constexpr int32_t MoneyBag = 50026, SkillBook = 50300, ForgetBook = 70037, ForgetPage = 70055;
constexpr int32_t FirstMask = 70103, LastMask = 70106; // they polymorph the player into a monster
}

void ItemTooltipText::AddItemData()
{
    if (AppendSpecialItem()) return;
    AppendItemTitle();
    AppendAllLimitInfo();
    AppendTexts();
    AppendTypeData();
    if (!_isCollectionItem) AppendAntiFlagInfo();
}

bool ItemTooltipText::AppendSpecialItem()
{
    const bool isForgetBook = _item.Id == ForgetBook || _item.Id == ForgetPage;
    if (_item.Id != MoneyBag && _item.Id != SkillBook && !isForgetBook) return false;
    if (!HasSockets()) return true; // the result of a recipe, whose content isn't known yet

    if (_item.Id == MoneyBag)
    {
        const int32_t money = Socket(0);
        _tooltip.SetTitle(money >= 1 ? Name() + " " + ToMoneyStr(money) : Name());
        AppendAllLimitInfo();
        _tooltip.AppendDescription(Description());
    }
    else
    {
        AppendAllLimitInfo();
        SetSkillBookToolTip(isForgetBook ? "TOOLTIP_SKILL_FORGET_BOOK_NAME" : "TOOLTIP_SKILLBOOK_NAME", isForgetBook);
        // This shows a page's description twice if its skill is known: the line above has appended it, too.
        if (_item.Id == ForgetPage) _tooltip.AppendDescription(Description());
    }
    if (_item.Id != SkillBook) _tooltip.AppendDescription(Summary(), UITooltip::CONDITION_COLOR);
    _tooltip.ShowTooltip(); // not needed by the present callers, which do the same
    return true;
}

void ItemTooltipText::SetSkillBookToolTip(std::string_view bookKey, bool isForgetBook)
{
    const int32_t skill = Socket(0);
    const bool isRandom = skill == 0 || skill == -1;
    if (isRandom)
        _tooltip.SetTitle(TR::LocalizeInterface(isForgetBook ? "COLLECTION_RANDOM_SKILL_FORGET_BOOK"
                                                             : "COLLECTION_RANDOM_SKILL_BOOK"));
    else if (const MetaData::SkillData* data = GameSkill::GetSkillData(skill)) // 1 = its name at the lowest grade
        _tooltip.SetTitle(TR::LocalizeSkill(data->GetNameLocalizedKey(1)) + " " + TR::LocalizeGame(bookKey));
    else
        return;
    _tooltip.AppendDescription(Description());
}

void ItemTooltipText::AppendItemTitle()
{
    const bool isMask = _item.Id >= FirstMask && _item.Id <= LastMask;
    const int32_t monster = Socket(0); // 0 = none yet
    if (isMask && monster) return _tooltip.SetTitle(TR::LocalizeMob(std::to_string(monster)) + " " + Name());
    const bool hasBonus = std::ranges::any_of(_attributes, [](const auto& a) { return a.Type != APPLY_NONE; });
    _tooltip.SetTitle(Name(), hasBonus ? UITooltip::SPECIAL_TITLE_COLOR : UITooltip::TITLE_COLOR);
}

void ItemTooltipText::AppendTexts()
{
    // Some tables repeat a key or the name instead of a text.
    const auto append = [&](const std::string& text, const std::string& key, glm::vec4 colour) {
        if (!IsBlank(text) && text != _item.GetLocaleName() && text != key && text != Name())
            _tooltip.AppendDescription(text, colour);
    };
    append(Description(), _item.GetLocaleDesc(), UITooltip::FONT_COLOR);
    append(Summary(), _item.GetLocaleSummary(), UITooltip::CONDITION_COLOR);
}

void ItemTooltipText::AppendTypeData()
{
    switch (_item.Type)
    {
    case ITEM_TYPE_WEAPON: return AppendWeapon();
    case ITEM_TYPE_ARMOR: return AppendArmor();
    case ITEM_TYPE_USE: return AppendUse();
    case ITEM_TYPE_LOTTERY:
        if (!HasSockets()) return;
        Space();
        Write({}, "TOOLTIP_LOTTERY_STEP_NUMBER", Socket(1));
        return Write({}, "TOOLTIP_LOTTO_NUMBER", Socket(0));
    case ITEM_TYPE_RUVEK:
        if (_isCollectionItem) return;
        AppendRuvekInfo();
        return AppendRuvekWearInfo();
    case ITEM_TYPE_FISH:
        if (_isCollectionItem || Socket(0) < 1) return;
        Space();
        return Write({}, "TOOLTIP_FISH_LEN", Socket(0) / 100.0); // stored in hundredths
    case ITEM_TYPE_ROD:
    case ITEM_TYPE_PICK:
        if (!HasSockets()) return;
        AppendLimitInfo();
        return AppendRodInfo();
    case ITEM_TYPE_UNIQUE:
    case ITEM_TYPE_QUEST: return;
    case ITEM_TYPE_BLEND: return AppendBlend();
    case ITEM_TYPE_COSTUME:
        if (_item.GetCostumeType() == COSTUME_ACCE) return AppendAccessory();
        AppendAffectInfo();
        AppendAttributeInfo();
        return AppendWearableInfo();
    case ITEM_TYPE_DS: AppendDragonSoulStep(); return AppendAttributeInfo();
    case ITEM_TYPE_PET: return AppendAffectInfo();
    case ITEM_TYPE_RING:
    case ITEM_TYPE_BELT:
        AppendLimitInfo();
        AppendAffectInfo();
        AppendAttributeInfo();
        if (_item.Type == ITEM_TYPE_BELT)
            AppendAccessoryRuvekSlotInfo(GetBeltMaterialId(uint32_t(_item.Id), _item.SubType));
        return;
    default: AppendLimitInfo();
    }
}

void ItemTooltipText::AppendAntiFlagInfo()
{
    static constexpr std::pair<EnumItemAntiFlag, std::string_view> flags[] = {{ANTI_DROP, "TOOLTIP_ANTI_DROP"},
                                                                              {ANTI_SELL, "TOOLTIP_ANTI_SELL"},
                                                                              {ANTI_GIVE, "TOOLTIP_ANTI_GIVE"},
                                                                              {ANTI_MYSHOP, "TOOLTIP_ANTI_MYSHOP"}};
    std::string line;
    for (const auto& [flag, key] : flags)
        if (_item.IsAntiFlag(flag)) line += (line.empty() ? "" : " | ") + TR::LocalizeGame(key);
    _tooltip.AppendDescription(line, UITooltip::DISABLE_COLOR);
}
}
