#include "screens/market/OfflineShopFilterRowCellView.h"
#include "core/GameTypes.h"
#include "core/TextureManager.h"
#include "data/SkillData.h"
#include "locale/TR.h"
#include "model/GameOfflineShop.h"
#include "model/ItemManager.h"

namespace GameMain
{
std::string OfflineShopFilterRowCellView::TitleOf(const OfflineshopItemInfoEx& item)
{
    constexpr uint32_t Purse = 50026, SkillBook = 50300, ForgetBooks[] = {70037, 70055}; // item IDs
    const uint32_t socket = item.Sockets[0]; // the skill of a book, or the gold in a purse
    const bool isForgetBook = std::ranges::count(ForgetBooks, item.Vnum) > 0;
    if (item.Vnum == SkillBook || isForgetBook)
    {
        const auto* skill = MetaData::SkillData::GetEntityByKeySkillData_Key_Id(int32_t(socket));
        const char* book = isForgetBook ? "TOOLTIP_SKILL_FORGET_BOOK_NAME" : "TOOLTIP_SKILLBOOK_NAME";
        // A book has no grade: -1 gives the skill's first name.
        return skill ? TR::LocalizeSkill(skill->GetNameLocalizedKey(-1)) + " " + TR::LocalizeGame(book) : "";
    }
    const MetaData::ItemData* kind = ItemManager::Get(item.Vnum);
    if (!kind) return {};
    const std::string name = TR::LocalizeItem(kind->GetLocaleName(), false);
    return item.Vnum == Purse && socket ? name + " " + ToMoneyStr(socket) : name;
}

void OfflineShopFilterRowCellView::SetData(int32_t dataIndex, std::shared_ptr<FilterItemData> data)
{
    if (_data) _data->SelectedChanged.Remove(*this);
    DataIndex = dataIndex;
    _data = std::move(data);
    const std::vector<OfflineshopItemInfo>& offers = GameOfflineShop::Instance().GetShop().Items;
    const OfflineshopItemInfo* offer = size_t(dataIndex) < offers.size() ? &offers[size_t(dataIndex)] : nullptr;
    const MetaData::ItemData* kind = offer ? ItemManager::Get(offer->Item.Vnum) : nullptr;
    if (!kind) return;
    _textName->SetText(TitleOf(offer->Item));
    _textPrice->SetText(ToMoneyStr(offer->PriceInfo.Gold));
    _textCount->Host()->SetActive(offer->Item.Count > 1);
    _textCount->SetText(fmt::format("{}x", offer->Item.Count));
    _picture->SetPicture(TextureManager::Instance().GetOrCreateSprite(kind->GetItemIcon()));
    constexpr float BagCellSize = 64;
    const glm::vec2 size(BagCellSize, BagCellSize * float(kind->Size));
    _picture->GetRectangle().SetSize(size);
    Rectangle::GetOrAdd(*Host()).SetSize(size);
    _selectedMarker->SetActive(_data->IsSelected());
    _data->SelectedChanged.Add(*this, [this](bool isSelected) { _selectedMarker->SetActive(isSelected); });
}
}
