#include "screens/items/PanelRefineInformation.h"
#include "core/GameTypes.h"
#include "core/UIExtensions.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "screens/items/BagItem.h"
#include "session/GameRequests.h"
#include "ui/EventSystem.h"

namespace GameMain
{
namespace
{
constexpr uint8_t SureRefine = 5, Certain = 100; // a type and a chance that need no question
constexpr uint8_t NoCell = 255;                  // makes the server drop its offer

std::string InColour(std::string_view colour, std::string_view text)
{
    return fmt::format("<color={}>{}</color>", colour, text);
}

std::string Warning(uint8_t type)
{
    const auto lines = [](const char* first, const char* second) {
        return TR::LocalizeGame(first) + "<br>" + TR::LocalizeGame(second);
    };
    switch (type)
    {
    case 2: return lines("REFINE_DOWN_GRADE_WARNING", "REFINE_WARNING2");
    case 3: return lines("REFINE_DESTROY_WARNING_WITH_BONUS_PERCENT_1", "REFINE_DESTROY_WARNING_WITH_BONUS_PERCENT_2");
    default: return lines("REFINE_DESTROY_WARNING", "REFINE_WARNING2");
    }
}
}

void UIRefineMaterial::Initialize(std::string_view icon, std::string_view materialName)
{
    SetImage(*_imageIcon, icon);
    _textMaterialName->SetText(materialName);
}

void UIRefineMaterial::SetAvailable(bool isHeld)
{
    _held->SetActive(isHeld);
    _missing->SetActive(!isHeld);
}

void PanelRefineInformation::Created()
{
    SetClicks(*_btnOk, *this, {[this] { OpenQuestionWindow(); }});
    SetClicks(*_btnCancel, *this, {[this] { CancelRefine(); }});
    SetClicks(*_btnClose, *this, {[this] { CancelRefine(); }});
}

std::span<const RefineMaterial> PanelRefineInformation::Needed() const
{
    return std::span(_table.Materials).first(std::min<size_t>(_table.MaterialCount, _table.Materials.size()));
}
bool PanelRefineInformation::IsHeld(const RefineMaterial& material)
{
    return GamePlayer::Instance().GetItemCountById(material.Vnum) >= material.Count;
}
bool PanelRefineInformation::IsAffordable() const { return GamePlayer::Instance().GetGoldAmount() >= _table.Cost; }

void PanelRefineInformation::SetRefineInformation(uint8_t type, uint8_t pos, const RefineTable& table)
{
    _type = type;
    _target = BagItemSnapshot::At(pos);
    _table = table;
    _percentage = uint8_t(table.Prob);
    Host()->SetActive(true);                                                // the first activation creates its widgets
    EventSystem::Current()->CancelPresses(*Host(), EventSystem::TimeToSee); // ignores a quick second tap on "Upgrade"
    _questionDialog->Close();
    ShowOffer(true);

    const BagItem item = BagItem::At(pos);
    _itemIcon->SetItem(int32_t(table.ResultVnum), 0, false);
    _tooltip->Clear();
    _tooltip->AddRefineItemData(table.ResultVnum, item.Sockets(), item.Attributes());
    _tooltip->ShowTooltip();
    _tooltip->ScrollToTop();

    _textProbality->SetText(TR::LocalizeGame("REFINE_SUCCESS_PROBALITY", _percentage));
    const std::string cost = ToMoneyStr(table.Cost);
    _textCost->SetText(TR::LocalizeGame("REFINE_COST", IsAffordable() ? cost : InColour("red", cost)));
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
    _refineResult->StartRefine(_table.ResultVnum, [this] { AskServer(); }, cancel);
}

void PanelRefineInformation::ShowMaterials()
{
    const std::span<const RefineMaterial> needed = Needed();
    for (size_t i = 0; i < _materials.size(); ++i)
    {
        UIRefineMaterial& row = *_materials[i];
        const MetaData::ItemData* material = i < needed.size() ? ItemManager::Get(needed[i].Vnum) : nullptr;
        row.Host()->SetActive(material);
        if (!material) continue;
        const bool isHeld = IsHeld(needed[i]);
        const std::string text =
            fmt::format("{} x {}", TR::LocalizeItem(material->GetLocaleName(), false), needed[i].Count);
        row.Initialize(material->GetItemIcon(), InColour(isHeld ? "green" : "red", text));
        row.SetAvailable(isHeld);
    }
}

void PanelRefineInformation::OpenQuestionWindow()
{
    if (_percentage == Certain || _type == SureRefine) return Accept();
    const std::string title = TR::LocalizeGame("MESSAGE");
    if (std::ranges::all_of(Needed(), &IsHeld) && IsAffordable())
    {
        _questionDialog->SetQuestionDialog(title, Warning(_type), TR::LocalizeInterface("YES"),
                                           TR::LocalizeInterface("NO"));
        _questionDialog->SetButtonEvent([this] { Accept(); }, [this] { _questionDialog->Close(); });
    }
    else
    {
        _questionDialog->SetQuestionDialog(title, TR::LocalizeSystem("774"), TR::LocalizeInterface("OK"), {});
        _questionDialog->SetButtonEvent([this] { CancelRefine(); }, {});
    }
    _questionDialog->Host()->SetActive(true);
}

void PanelRefineInformation::Accept()
{
    AskServer();
    Close();
}

// Drops the offer if another item is in the cell by now, such as one from a trade.
void PanelRefineInformation::AskServer()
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
