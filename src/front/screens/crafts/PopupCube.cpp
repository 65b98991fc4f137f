#include "screens/crafts/PopupCube.h"
#include "core/GameTypes.h"
#include "core/UIExtensions.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/ItemEvents.h"
#include "runtime/Clock.h"
#include "session/GameNetworkStream.h"
#include "ui/Clicks.h"

namespace GameMain
{
namespace
{
constexpr float RowMargin = 12; // units, added to the height of the product

std::string InColour(std::string_view colour, std::string_view text)
{
    return fmt::format("<color={}>{}</color>", colour, text);
}
uint32_t CountInBag(uint32_t itemId) { return GamePlayer::Instance().GetItemCountById(itemId); }
}

bool PopupCube::HasInBag(const CubeMaterial& material) { return CountInBag(material.ItemId) >= material.ItemCount; }

// ---- the list

void CubeRowCellView::SetData(const CubeItemData& item)
{
    const bool isKnown = ItemManager::Get(item.ItemId);
    if (isKnown)
        _item->SetItem(int32_t(item.ItemId), 0, false);
    else
        _item->Clear();
    _textName->SetText(isKnown ? TR::LocalizeItem(item.ItemId) : "");
    _textCount->Host()->SetActive(isKnown && item.ItemCount >= 2);
    _textCount->SetText(fmt::format("{}x", item.ItemCount));
}

float CubeRowList::HeightOf(int index) const
{
    const MetaData::ItemData* product = ItemManager::Get((*DataSource())[size_t(index)].ItemId);
    const int cells = product ? std::max<int>(product->Size, 1) : 1;
    return RowMargin + float(UISlot::ITEM_HEIGHT * cells);
}

void PopupCube::Refresh()
{
    const std::vector<CubeItem>* recipes = CubeRecipes::Of(_npcId);
    std::vector<CubeItemData> rows;
    if (recipes)
        for (const CubeItem& recipe : *recipes)
            rows.push_back({recipe.ItemId, recipe.ItemCount});
    const int selected = _recipes->SelectedIndex();
    _recipes->SetDataSource(std::make_shared<ObservableList<CubeItemData>>(std::move(rows)));
    if (selected >= 0)
        _recipes->Select(selected); // shows materials that have arrived since
    else
        _recipes->ScrollTo(0);
}

// ---- opening and closing

void PopupCube::Created()
{
    _alternativeLines = Rows(_alternativeLine);
    // MakeSingle() and MakeAll() only choose how often OnMake() crafts.
    SetClickActions(*_buttonMake, *this, {[this] { MakeSingle(); }, [this] { OnMake(); }});
    SetClickActions(*_buttonMakeAll, *this, {[this] { MakeAll(); }, [this] { OnMake(); }});
    SetClickActions(*_buttonCancel, *this, {[this] { OnCancel(); }});
    SetClickActions(*_buttonClose, *this, {[this] { OnCancel(); }});
    _recipes->ItemSelected.Add(*this, [this](int index) { CellViewSelected(index); });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] {
        // Only if the buttons change, because redrawing scrolls the tooltip to its top.
        const bool isRecipeShown = IsActive() && _recipes->SelectedIndex() >= 0;
        if (isRecipeShown && _buttonMake->Interactable != FindMaterials().has_value()) RefreshSelected();
    });
    CubeRecipes::DropPendingRequests();
    ConnectionEvents::Instance().EventPhaseChanged.Add(*this,
                                                       [](EnumPhaseNetwork) { CubeRecipes::DropPendingRequests(); });
}

void PopupCube::RequestRecipes() const
{
    for (const std::string& command : CubeRecipes::MakeRequests(_npcId))
        GameRequests::SendCommand(command);
}

void PopupCube::Activated()
{
    _canvasGroup->Interactable = true;
    _recipes->SetDataSource(nullptr);
    HideAll();
    HideEffects();
    if (CubeRecipes::Of(_npcId)) Refresh();
    RequestRecipes();
    _inventory.Clear();
}

void PopupCube::Deactivated()
{
    _inventory.Clear();
    // The window also closes when the player leaves the game; the server needs no command then.
    const bool isPlaying = GameNetworkStream::Instantiated() && GameNetworkStream::Instance().GetPhase() == Phase_Game;
    if (isPlaying) GameRequests::SendCommand("/cube close");
}

void PopupCube::HideAll()
{
    for (const Ref<Object>& hideable : _hideables)
        hideable->SetActive(false);
    _tooltipScroller->SetActive(false);
    _hint->SetActive(true);
    _buttonMake->Interactable = _buttonMakeAll->Interactable = false;
}

void PopupCube::ShowAll()
{
    for (const Ref<Object>& hideable : _hideables)
        hideable->SetActive(true);
}

// ---- the selected recipe

void PopupCube::CellViewSelected(int index)
{
    const std::vector<CubeItem>* recipes = CubeRecipes::Of(_npcId);
    if (!recipes || index < 0 || size_t(index) >= recipes->size()) return;
    _selectedItem = (*recipes)[size_t(index)];
    ShowAll();
    RefreshSelected();
}

void PopupCube::RefreshSelected()
{
    const CubeItem& recipe = _selectedItem;
    _tooltipScroller->SetActive(true);
    _hint->SetActive(false);
    _tooltip->Clear();
    _product->Clear();
    _tooltip->AddItemData(recipe.ItemId, {}, {});
    _tooltip->ShowTooltip();
    _tooltip->ScrollToTop();
    _buttonMake->Interactable = _buttonMakeAll->Interactable = false;
    for (const Ref<Object>& hideable : _hideables)
        hideable->SetActive(ItemManager::Get(recipe.ItemId));
    if (!ItemManager::Get(recipe.ItemId)) return;
    _product->SetItem(int32_t(recipe.ItemId), Saturate<int32_t>(recipe.ItemCount), false);
    const CubeItemRequirement& needed = recipe.Requirement;
    ShowCost(needed.Gold);
    ShowAlternatives(needed.ComplicatedMaterials);
    ShowMaterials(needed.Materials, needed.ComplicatedMaterials.empty() ? 0 : 1); // alternatives cover the first row
    _buttonMake->Interactable = _buttonMakeAll->Interactable = FindMaterials().has_value();
}

void PopupCube::ShowCost(uint32_t gold)
{
    const bool isAffordable = GamePlayer::Instance().GetGoldAmount() >= gold;
    _textCost->SetText(gold ? InColour(isAffordable ? "green" : "red", ToMoneyStr(gold))
                            : TR::LocalizeInterface("CUBE_REQUIRE_MATERIAL")); // "No gold needed"
}

void PopupCube::ShowAlternatives(const std::vector<CubeMaterial>& alternatives)
{
    const MetaData::ItemData* first = alternatives.empty() ? nullptr : ItemManager::Get(alternatives.front().ItemId);
    _alternatives->SetActive(first);
    if (!first) return;
    SetImage(*_alternativesIcon, first->GetItemIcon());
    std::vector<const CubeMaterial*> lines; // null for the line "or" between two alternatives
    for (const CubeMaterial& alternative : alternatives)
    {
        if (!lines.empty()) lines.push_back(nullptr);
        lines.push_back(&alternative);
    }
    _alternativeLines.Fill(lines, [](const Ref<Object>& line, const CubeMaterial* material) {
        const bool isInBag = material && HasInBag(*material);
        const std::string text = material ? InColour(isInBag ? "green" : "red", TR::LocalizeItem(material->ItemId))
                                          : InColour("grey", TR::LocalizeInterface("CUBE_REQUIRE_MATERIAL_OR"));
        SetText(line, "Name", text);
        line->Find("Held")->SetActive(isInBag);
        line->Find("Missing")->SetActive(material && !isInBag);
    });
    constexpr float MinHeight = 60, LineHeight = 24, Margins = 12; // units
    Rectangle::GetOrAdd(*_alternatives).SetSize(1, std::max(MinHeight, LineHeight * float(lines.size()) + Margins));
}

void PopupCube::ShowMaterials(const std::vector<CubeMaterial>& materials, size_t firstRow)
{
    for (size_t row = 0; row < MaxMaterials; ++row)
    {
        const bool hasMaterial = row >= firstRow && row - firstRow < materials.size();
        const CubeMaterial* material = hasMaterial ? &materials[row - firstRow] : nullptr;
        const MetaData::ItemData* item = material ? ItemManager::Get(material->ItemId) : nullptr;
        _materials[row]->Host()->SetActive(item);
        if (!item) continue;
        const bool isInBag = HasInBag(*material);
        const std::string count = material->ItemCount >= 2 ? fmt::format(" x {}", material->ItemCount) : "";
        std::string text = InColour(isInBag ? "green" : "red", TR::LocalizeItem(material->ItemId) + count);
        const uint32_t countInBag = CountInBag(material->ItemId);
        if (countInBag) text += fmt::format(" <color=yellow>({})</color>", countInBag);
        _materials[row]->Initialize(item->GetItemIcon(), text);
        _materials[row]->SetAvailable(isInBag);
    }
}

// ---- replies of the server

void PopupCube::OnCubeResult(uint32_t npcId, std::string_view result)
{
    CubeRecipes::StoreList(npcId, result);
    if (IsActive() && npcId == _npcId) RequestRecipes();
}

void PopupCube::OnCubeMaterialInfo(uint32_t requestStartIndex, uint32_t, std::string_view result)
{
    CubeRecipes::StoreMaterials(requestStartIndex, result);
    if (IsActive()) Refresh();
}

// The server tells what the materials in its grid would give. The window knows that already, as it has put them there.
void PopupCube::OnCubeInfo(uint32_t gold, uint32_t itemId, uint32_t itemCount)
{
    Log::Info(" {0} {1} {2}", gold, itemId, itemCount);
}
void PopupCube::OnCubeSuccess(uint32_t, uint32_t)
{
    ShowResult(_effectSuccess, "yellow", "GUILD_DRAGONLAIR_RANKING_SUCCESS"); // the text is just "Success"
}
void PopupCube::OnCubeFailed() { ShowResult(_effectFailure, "red", "GUILD_DRAGONLAIR_RANKING_FAIL"); }

void PopupCube::ShowResult(const Ref<Object>& effect, std::string_view colour, const char* text)
{
    if (!IsActive()) return;
    _canvasGroup->Interactable = true;
    if (_recipes->SelectedIndex() >= 0) RefreshSelected(); // nothing is selected if the window was reopened meanwhile
    _effectWait->SetActive(false);
    effect->SetActive(true);
    _textResult->SetText(InColour(colour, TR::LocalizeGame(text)));
    _textResult->Host()->SetActive(true);
    StopEffects(); // after a second
}

void PopupCube::HideEffects()
{
    for (const Ref<Object>& effect :
         {_effectWait, _effectSuccess, _effectFailure, _textResult->Host(), _productEffect->Host()})
        effect->SetActive(false);
    for (const Ref<Particles>& effect : _materialEffects)
        effect->Host()->SetActive(false);
}

void PopupCube::StopEffects() { Restart(_enumerator, *this, HideEffectsLater()); }
Routine PopupCube::HideEffectsLater()
{
    constexpr float Delay = 1; // seconds
    co_await Seconds{Delay};
    HideEffects();
}
}
