#pragma once
#include "core/Delegate.h"
#include "core/Items.h"
#include "data/ItemData.h"
#include "screens/items/TooltipSidePanels.h"
#include "ui/Button.h"
#include "ui/Group.h"
#include "ui/Label.h"
#include "ui/ScrollArea.h"
#include "ui/Tween.h"
#include "ui/logic/UILogicRuvekSocket.h"
#include "ui/slots/UISlot.h"
#include <functional>
#include <map>
#include <span>

namespace GameMain
{
struct TradeItem;

// Converts the sockets of an item for a tooltip, which takes signed numbers.
inline std::array<int32_t, ITEM_SOCKET_SLOT_MAX_NUM>
ToTooltipSockets(const std::array<uint32_t, ITEM_SOCKET_SLOT_MAX_NUM>& sockets)
{
    return {int32_t(sockets[0]), int32_t(sockets[1]), int32_t(sockets[2])};
}

// Describes an item or a skill. The text is composed line by line, and appears with ShowTooltip().
//
// A screen takes the whole panel, `<use address="UserInterface/GUI/Item/TooltipPanel.xml" name="TooltipPanel"/>`, and
// binds UITooltip::PathBelow("TooltipPanel"). Colours are red, green, blue, alpha, each 0 to 1; all zero is
// NORMAL_COLOR.
class UITooltip final : public Component
{
public:
    static constexpr glm::vec4 TITLE_COLOR{0.949f, 0.9058f, 0.7568f, 1};
    static constexpr glm::vec4 SPECIAL_TITLE_COLOR{1, 0.7843f, 0, 1}; // of items with bonuses
    static constexpr glm::vec4 NORMAL_COLOR{0.7607f, 0.7607f, 0.7607f, 1}, FONT_COLOR = NORMAL_COLOR;
    static constexpr glm::vec4 HIGH_PRICE_COLOR = SPECIAL_TITLE_COLOR, MIDDLE_PRICE_COLOR{0.85f, 0.85f, 0.85f, 1};
    static constexpr glm::vec4 LOW_PRICE_COLOR{0.7f, 0.7f, 0.7f, 1};
    static constexpr glm::vec4 ENABLE_COLOR = NORMAL_COLOR, DISABLE_COLOR{0.9f, 0.4745f, 0.4627f, 1};
    static constexpr glm::vec4 NEGATIVE_COLOR = DISABLE_COLOR, POSITIVE_COLOR{0.5411f, 0.7254f, 0.5568f, 1};
    static constexpr glm::vec4 SPECIAL_POSITIVE_COLOR{0.6911f, 0.8754f, 0.7068f, 1};
    static constexpr glm::vec4 SPECIAL_POSITIVE_COLOR2{0.8824f, 0.9804f, 0.8824f, 1};
    static constexpr glm::vec4 CONDITION_COLOR{0.745f, 0.7058f, 0.4901f, 1};
    static constexpr glm::vec4 CAN_LEVEL_UP_COLOR{0.5568f, 0.7607f, 0.5725f, 1};
    using Sockets = std::span<const int32_t>;                // up to 3
    using Attributes = std::span<const PlayerItemAttribute>; // up to 7

    static UITooltip& Shared(); // beside the pointer, for windows without a tooltip of their own

    static void InitializeStatic(); // builds the tables below; call it once, before any tooltip is shown
    static const std::map<EnumApplyTypes, std::string>& GetApplyNames();
    static const std::map<int32_t, EnumItemAntiFlag>& GetAntiFlags(); // by job: the flag that forbids an item to it
    static std::string GetAffectString(EnumApplyTypes type, int32_t value); // empty for none
    // Returns the part of a value that an accessory absorbs, by its absorption in percent. Of a positive value it is at
    // least 1.
    static int32_t CalcAcceValue(int32_t value, int32_t percent);
    static std::string Coloured(std::string_view text, glm::vec4 colour); // as rich text

    // ---- show the item in a cell of a window. An empty or unknown cell leaves the tooltip cleared and hidden.
    void SetInventoryItem(int32_t cell, EnumWindow window);
    void SetShopItem(int32_t slot);
    void SetSafeboxItem(int32_t slot);
    void SetSafeboxMallItem(int32_t slot);
    void SetExchangeOwnerItem(int32_t slot);
    void SetExchangeTargetItem(int32_t slot);
    void SetPrivateShopBuilderItem(EnumWindow window, int32_t cell);
    void SetCustomInventoryItem(uint32_t itemId, const GameItemData& item, int64_t price = 0,
                                std::string_view seller = {}, std::string_view shop = {},
                                bool isCollectionItem = false);
    // Describes an item in an upgrade window: its result, or the item itself. Replaces the text, but keeps side panels
    // and sockets, unlike Clear(). The caller shows the tooltip.
    void AddRefineItemData(uint32_t itemId, Sockets sockets, Attributes attributes);
    // Describes a skill of the player: `slot` is its slot, `grade` and `level` are the player's, and the level is
    // counted within the grade. Skill 0 changes nothing.
    void SetSkill(int32_t slot, int32_t skillId, int32_t grade, int32_t level);

    // ---- compose a text: first Clear(), then the lines, at last ShowTooltip()
    void Initialize(); // removes the text
    void Clear();      // also removes sockets and side panels
    void AddItemData(uint32_t itemId, Sockets sockets, Attributes attributes);
    void CreateText(std::string_view text, glm::vec4 colour); // adds a line; ignores a blank text
    void AppendSpace() { _stringBuilder += "<br>"; }
    void AppendDescription(std::string_view text, glm::vec4 colour = {});
    void SetTitle(std::string_view text, glm::vec4 colour = TITLE_COLOR);
    void ShowTooltip();
    void HideTooltip();
    void HidePanel(); // hides the tooltip and the panel around it; does nothing if that is hidden
    void PlayRefineEffect();

    void SetCloseButtonActive(bool isActive) { _buttonClose->Host()->SetActive(isActive); }
    void SetAppendItemName(bool isAppended) { _appendItemName = isAppended; } // whether the text begins with the title
    const std::string& GetItemName() const { return _itemName; }
    const std::string& GetText() const { return _stringBuilder; }
    // Returns one of the three sockets below the text. They are hidden until they are filled.
    UILogicRuvekSocket& GetSocket(size_t i) const { return *_sockets.at(i); }
    Delegate<> OnShow, OnHide;     // Clear() also raises OnHide
    std::function<void()> OnClose; // called before OnHide; may be empty

    // ---- the panel around it, which is its third ancestor
    static std::string PathBelow(std::string_view panel)
    {
        return std::string(panel) + "/TooltipScroller/Content/Tooltip";
    }
    Ref<Object> GetPanel() const { return Host()->Ancestor(3); }
    void SetPanelActive(bool isActive) { GetPanel()->SetActive(isActive); }
    void ScrollToTop();

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind(".", _group);
        bind("Text", _templateText);
        bind("Socket1", _sockets[0]);
        bind("Socket2", _sockets[1]);
        bind("Socket3", _sockets[2]);
    }
    static void Fields(auto& self, auto&& field)
    {
        field("AppendItemName", self._appendItemName);
        field("Close", self._buttonClose);
        field("HeaderName", self._headerName);
        field("HeaderIcon", self._headerIcon);
        field("SidePanels", self._sidePanels);
    }

private:
    // Describes an item below the lines that `writeFirstLines` adds. Returns false if there is no item. The caller
    // shows the tooltip.
    bool Describe(const GameItemData* item, const std::function<void()>& writeFirstLines = {});
    void AppendPrice(std::string_view key, int64_t price);
    void AppendSellingPrice(int64_t price);
    void SetExchangeItem(const TradeItem* offer);
    void OfferChestContents(const GameItemData& item); // does nothing unless the item is a gift box

    Ref<Group> _group;
    // `_templateText` is the label with the whole text: despite its name, it isn't copied. A panel may have a header
    // with the title and the item's picture.
    Ref<Label> _templateText, _headerName;
    Ref<UISlot> _headerIcon;
    Ref<Button> _buttonClose;
    Ref<TooltipSidePanels> _sidePanels;            // null if the panel has none
    int32_t _itemId = 0;                           // 0 = no item
    const MetaData::ItemData* _itemData = nullptr; // its kind
    std::array<Ref<UILogicRuvekSocket>, 3> _sockets;
    std::string _stringBuilder, _itemName;
    glm::vec4 _titleColour = TITLE_COLOR;
    Sequence _tweenRefine;
    bool _appendItemName = true;
    bool _isCollectionItem = false; // an item of the collection book, described without the values of a single item
};
}
