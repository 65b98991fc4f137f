#include "core/UIExtensions.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "runtime/Clock.h"
#include "screens/crafts/PopupCube.h"
#include "session/GameRequests.h"

// Crafting the selected recipe in PopupCube.
namespace GameMain
{
namespace
{
constexpr float MakeSeconds = 1; // delay before the command to craft, and again until the window can be used

void PlayItemParticles(Particles& effect, const CubeMaterial& item)
{
    const MetaData::ItemData* itemData = ItemManager::Get(item.ItemId);
    if (!itemData) return;
    constexpr uint32_t MaxParticles = 20; // per second
    SetImage(effect, itemData->GetItemIcon());
    effect.Rate = float(std::min(item.ItemCount, MaxParticles));
    effect.Host()->SetActive(true);
    effect.Play();
}
}

void PopupCube::OnMake()
{
    if (Clock::Time() <= _time) return;
    _time = Clock::Time() + MakeSeconds;
    const auto materials = FindMaterials();
    if (!materials) return;
    FillMaterials();
    _canvasGroup->Interactable = false;
    HideEffects();
    PlayItemParticles(*_productEffect, {_selectedItem.ItemId, _selectedItem.ItemCount});
    for (size_t i = 0; i < std::min(materials->size(), std::size(_materialEffects)); ++i)
        PlayItemParticles(*_materialEffects[i], (*materials)[i]);
    _effectWait->SetActive(true);
    Stop(_enumerator); // else it would hide the new effects
    Restart(_making, *this, Make());
}

std::optional<std::vector<CubeMaterial>> PopupCube::FindMaterials() const
{
    const CubeItemRequirement& needed = _selectedItem.Requirement;
    const bool hasGold = GamePlayer::Instance().GetGoldAmount() >= needed.Gold;
    if (!_selectedItem.IsMakeable || !hasGold || !std::ranges::all_of(needed.Materials, &HasInBag)) return {};
    std::vector<CubeMaterial> materials = needed.Materials;
    const auto& alternatives = needed.ComplicatedMaterials;
    if (alternatives.empty()) return materials;
    const auto available = std::ranges::find_if(alternatives, &HasInBag);
    if (available == alternatives.end()) return {};
    materials.push_back(*available);
    return materials;
}

int32_t PopupCube::AddToGrid(int32_t bagCell)
{
    const GameItemData& item = *GamePlayer::Instance().GetItemData(ItemPos(bagCell));
    const MetaData::ItemData* itemData = ItemManager::Get(item.Vnum);
    const int32_t gridCell = _inventory.AddItem(ItemPos(bagCell), item, itemData ? itemData->Size : 1);
    if (gridCell >= 0) _tempSlots.push_back(uint16_t(gridCell));
    return item.Count;
}

void PopupCube::FillMaterials()
{
    for (const uint16_t gridCell : std::exchange(_tempSlots, {}))
        GameRequests::SendCommand(fmt::format("/cube del {}", gridCell));
    _inventory.Clear();
    const auto bag = GamePlayer::Instance().GetItems().first(ItemSlot_Count);
    // Enough for one product: with "/cube make all", the server finds the other stacks itself.
    const auto addStacks = [this, bag](const CubeMaterial& material) {
        uint32_t addedCount = 0; // pieces
        for (size_t cell = 0; cell < bag.size() && addedCount < material.ItemCount; ++cell)
            if (bag[cell].Vnum == material.ItemId) addedCount += uint32_t(AddToGrid(int32_t(cell)));
    };
    std::ranges::for_each(_selectedItem.Requirement.Materials, addStacks);
    // All alternatives that the player has: the server uses up only one of them.
    std::ranges::for_each(_selectedItem.Requirement.ComplicatedMaterials, addStacks);
    for (const uint16_t gridCell : _tempSlots)
        GameRequests::SendCommand(fmt::format("/cube add {} {}", gridCell, _inventory.GetDstSlot(gridCell)->Cell));
}

Routine PopupCube::Make()
{
    co_await Seconds{MakeSeconds};
    GameRequests::SendCommand(_makeAll ? "/cube make all" : "/cube make");
    co_await Seconds{MakeSeconds};
    _canvasGroup->Interactable = true;
}
}
