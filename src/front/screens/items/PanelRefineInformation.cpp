#include "screens/items/PanelRefineInformation.h"
#include "core/GameTypes.h"
#include "core/UIExtensions.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "session/GameRequests.h"
#include "ui/EventSystem.h"

namespace GameMain
{
namespace
{
// Types of offers that don't get the usual warning, as the server numbers them.
constexpr uint8_t LosesLevelOnFailure = 2, HasRaisedChance = 3, NeedsNoWarning = 5;
constexpr uint8_t NoCell = 255; // as cell and type of a request, makes the server drop its offer

std::string InColour(std::string_view colour, std::string_view text)
{
    return fmt::format("<color={}>{}</color>", colour, text);
}

std::string GetWarning(uint8_t type)
{
    const auto lines = [](const char* firstKey, const char* secondKey) {
        return TR::LocalizeGame(firstKey) + "<br>" + TR::LocalizeGame(secondKey);
    };
    switch (type)
    {
    case LosesLevelOnFailure: return lines("REFINE_DOWN_GRADE_WARNING", "REFINE_WARNING2");
    case HasRaisedChance:
        return lines("REFINE_DESTROY_WARNING_WITH_BONUS_PERCENT_1", "REFINE_DESTROY_WARNING_WITH_BONUS_PERCENT_2");
    default: return lines("REFINE_DESTROY_WARNING", "REFINE_WARNING2");
    }
}
}

void UIRefineMaterial::Initialize(std::string_view icon, std::string_view materialName)
{
    SetImage(*_imageIcon, icon);
    _textMaterialName->SetText(materialName);
}

void UIRefineMaterial::SetAvailable(bool isAvailable)
{
    _held->SetActive(isAvailable);
    _missing->SetActive(!isAvailable);
}

void PanelRefineInformation::Created()
{
    SetClickActions(*_btnOk, *this, {[this] { OpenQuestionWindow(); }});
    SetClickActions(*_btnCancel, *this, {[this] { CancelRefine(); }});
    SetClickActions(*_btnClose, *this, {[this] { CancelRefine(); }});
}

std::span<const RefineMaterial> PanelRefineInformation::GetMaterials() const
{
    // The server may send a count that is too high.
    const size_t count = std::min<size_t>(_table.MaterialCount, _table.Materials.size());
    return std::span(_table.Materials).first(count);
}
bool PanelRefineInformation::HasEnough(const RefineMaterial& material)
{
    return GamePlayer::Instance().GetItemCountById(material.Vnum) >= material.Count;
}
bool PanelRefineInformation::HasEnoughGold() const { return GamePlayer::Instance().GetGoldAmount() >= _table.Cost; }

void PanelRefineInformation::SetRefineInformation(uint8_t type, uint8_t pos, const RefineTable& table)
{
    _type = type;
    _target = BagItemSnapshot::At(pos);
    _table = table;
    _percentage = uint8_t(table.Prob);
    Host()->SetActive(true); // the first activation creates its widgets
    // Ignores a quick second tap on "Upgrade".
    EventSystem::Current()->CancelPresses(*Host(), EventSystem::ExpectedContentDelay);
    _questionDialog->Close();
    ShowOffer(true);

    _itemIcon->SetItem(int32_t(table.ResultVnum), 0, false);
    _tooltip->Clear();
    _tooltip->AddRefineItemData(table.ResultVnum, ToTooltipSockets(_target.Item.Sockets), _target.Item.Attr);
    _tooltip->ShowTooltip();
    _tooltip->ScrollToTop();

    _textProbality->SetText(TR::LocalizeGame("REFINE_SUCCESS_PROBALITY", _percentage));
    const std::string cost = ToMoneyStr(table.Cost);
    _textCost->SetText(TR::LocalizeGame("REFINE_COST", HasEnoughGold() ? cost : InColour("red", cost)));
    ShowMaterials();
}

void PanelRefineInformation::ShowOffer(bool isShown)
{
    _trRequirements->SetActive(isShown);
    _buttons->SetActive(isShown);
    _refineResult->Host()->SetActive(!isShown);
}

void PanelRefineInformation::StartRefine()
{
    ShowOffer(false);
    _refineResult->OnClose = [this] { Close(); };
    const auto cancel = [this] {
        CancelRefine();
        ShowOffer(true);
    };
    _refineResult->StartRefine(_table.ResultVnum, [this] { SendRequest(); }, cancel);
}

void PanelRefineInformation::ShowMaterials()
{
    const std::span<const RefineMaterial> materials = GetMaterials();
    for (size_t i = 0; i < _materials.size(); ++i)
    {
        UIRefineMaterial& row = *_materials[i];
        const MetaData::ItemData* kind = i < materials.size() ? ItemManager::Get(materials[i].Vnum) : nullptr;
        row.Host()->SetActive(kind);
        if (!kind) continue;
        const bool hasEnough = HasEnough(materials[i]);
        const std::string text =
            fmt::format("{} x {}", TR::LocalizeItem(kind->GetLocaleName(), false), materials[i].Count);
        row.Initialize(kind->GetItemIcon(), InColour(hasEnough ? "green" : "red", text));
        row.SetAvailable(hasEnough);
    }
}

void PanelRefineInformation::OpenQuestionWindow()
{
    if (_percentage == 100 || _type == NeedsNoWarning) return Accept(); // the server reports missing materials
    const std::string title = TR::LocalizeGame("MESSAGE");
    if (std::ranges::all_of(GetMaterials(), &HasEnough) && HasEnoughGold())
    {
        _questionDialog->SetQuestionDialog(title, GetWarning(_type), TR::LocalizeInterface("YES"),
                                           TR::LocalizeInterface("NO"));
        _questionDialog->SetButtonEvent([this] { Accept(); }, [this] { _questionDialog->Close(); });
    }
    else
    {
        constexpr const char* NotEnoughKey = "774"; // the player lacks materials or gold
        _questionDialog->SetQuestionDialog(title, TR::LocalizeSystem(NotEnoughKey), TR::LocalizeInterface("OK"), {});
        _questionDialog->SetButtonEvent([this] { CancelRefine(); }, {});
    }
    _questionDialog->Host()->SetActive(true);
}

void PanelRefineInformation::Accept()
{
    SendRequest();
    Close();
}

// Drops the offer instead if another item is in the cell by now, such as one from a trade.
void PanelRefineInformation::SendRequest()
{
    if (_target.IsStillThere())
        GameRequests::Instance().SendRefinePacket(uint8_t(_target.Cell), _type);
    else
        GameRequests::Instance().SendRefinePacket(NoCell, NoCell);
}

void PanelRefineInformation::CancelRefine()
{
    GameRequests::Instance().SendRefinePacket(NoCell, NoCell);
    Close();
}
}
