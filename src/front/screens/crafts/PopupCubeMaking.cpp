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
    const MetaData::ItemData* kind = ItemManager::Get(item.ItemId);
    if (!kind) return;
    constexpr uint32_t MaxParticles = 20; // per second
    SetImage(effect, kind->GetItemIcon());
    effect.Rate = float(std::min(item.ItemCount, MaxParticles));
    effect.Host()->SetActive(true);
    effect.Play();
}
}

void PopupCube::OnMake()
{
    if (Clock::Time() <= _time) return;
    _time = Clock::Time() + MakeSeconds;
    const auto taken = HeldMaterials();
    if (!taken) return;
    FillMaterials();
    _canvasGroup->Interactable = false;
    HideEffects();
    PlayItemParticles(*_productEffect, {_selectedItem.ItemId, _selectedItem.ItemCount});
    for (size_t i = 0; i < std::min(taken->size(), std::size(_materialEffects)); ++i)
        PlayItemParticles(*_materialEffects[i], (*taken)[i]);
    _effectWait->SetActive(true);
    Stop(_enumerator); // or it would hide the new effects
    Restart(_making, *this, Make());
}

std::optional<std::vector<CubeMaterial>> PopupCube::HeldMaterials() const
{
    const CubeItemRequirement& needed = _selectedItem.Requirement;
    if (!_selectedItem.IsMakeable || GamePlayer::Instance().GetGoldAmount() < needed.Gold ||
        !std::ranges::all_of(needed.Materials, &IsHeld))
        return {};
    std::vector<CubeMaterial> taken = needed.Materials;
    const auto& alternatives = needed.ComplicatedMaterials;
    if (alternatives.empty()) return taken;
    const auto held = std::ranges::find_if(alternatives, &IsHeld);
    if (held == alternatives.end()) return {};
    taken.push_back(*held);
    return taken;
}

int32_t PopupCube::AddToGrid(int32_t bagCell)
{
    const GameItemData& item = *GamePlayer::Instance().GetItemData(ItemPos(bagCell));
    const MetaData::ItemData* kind = ItemManager::Get(item.Vnum);
    const int32_t cell = _inventory.AddItem(ItemPos(bagCell), item, kind ? kind->Size : 1);
    if (cell >= 0) _tempSlots.push_back(uint16_t(cell));
    return item.Count;
}

void PopupCube::FillMaterials()
{
    for (const uint16_t cell : std::exchange(_tempSlots, {}))
        GameRequests::SendCommand(fmt::format("/cube del {}", cell));
    _inventory.Clear();
    const auto bag = GamePlayer::Instance().GetItems().first(ItemSlot_Count);
    for (const auto* materials :
         {&_selectedItem.Requirement.Materials, &_selectedItem.Requirement.ComplicatedMaterials})
        for (const CubeMaterial& material : *materials)
        {
            uint32_t added = 0; // pieces
            for (size_t cell = 0; cell < bag.size() && added < material.ItemCount; ++cell)
                if (bag[cell].Vnum == material.ItemId) added += uint32_t(AddToGrid(int32_t(cell)));
        }
    for (const uint16_t cell : _tempSlots)
        GameRequests::SendCommand(fmt::format("/cube add {} {}", cell, _inventory.GetDstSlot(cell)->Cell));
}

Routine PopupCube::Make()
{
    co_await Seconds{MakeSeconds};
    GameRequests::SendCommand(_makeAll ? "/cube make all" : "/cube make");
    co_await Seconds{MakeSeconds};
    _canvasGroup->Interactable = true;
}
}
