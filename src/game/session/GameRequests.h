#pragma once
#include "core/ItemPos.h"
#include "core/Log.h"
#include "net/NetworkStream.h"
#include <glm/vec3.hpp>

namespace VuriZaz
{
struct ShopItemTable;
struct OfflineshopFilterInfo;
struct OfflineshopPriceInfo;
struct OfflineshopShopInfo;
struct OfflineshopShopItemInfo;
}

namespace GameMain
{
// Requests to the game server, such as `GameRequests::Instance().SendShopEndPacket()`. The models change only when the
// server replies.
//
// Requests return false and log an error if they can't be sent. While the character can't act, most requests are
// dropped and return true; dropping an item and offline shops return false. If an item can't be used, moved or
// dropped, the player is told why.
//
// Names: `vid` identifies a character in the world, `pid` a character in the database. `pos`, `slotPos` and `cell` are
// cells of a window; a plain number is a cell of the bag. Cells above 255 are refused where the packet has only one
// byte for them.
class GameRequests : public NetworkStream
{
public:
    using NetworkStream::NetworkStream;
    static GameRequests& Instance();  // the GameNetworkStream
    static bool CanActMainInstance(); // false while the character is missing, a soul or unable to act

    // ---- movement and combat (GameRequestsWorld.cpp), in scene positions
    // `func` is the kind of movement, an EnumFunc; `arg` belongs to it.
    bool SendCharacterStatePacket(glm::vec3 destination, float rotation, uint8_t func, uint8_t arg);
    bool SendAttackPacket(uint32_t skill, uint32_t victimVid);
    bool SendTargetPacket(uint32_t vid);
    bool SendShootPacket(uint32_t skillIndex);
    bool SendFlyTargetingPacket(uint32_t vid, glm::vec3 position);
    bool SendAddFlyTargetingPacket(uint32_t vid, glm::vec3 position);
    bool SendUseSkillPacket(int32_t skillIndex, uint32_t targetVid);
    bool SendOnClickPacket(uint32_t victimVid);
    bool SendFishingPacket(int32_t rotation);                     // degrees
    bool SendPickPetCommandPacket(uint32_t petVid, uint32_t vid); // `vid`: the item on the ground

    // ---- chat (GameRequestsChat.cpp). The server knows only Latin-1. Messages with other letters are sent, and the
    // player is told which letters are lost.
    static bool ValidateName(std::string_view name);        // false if the server can't store it; tells the player why
    static std::string ToServerName(std::string_view name); // the name as the server stores it: "Lukasz" for "Łukasz"
    // Ignores empty messages and those above 511 characters. "/" repeats the last command.
    bool SendChatPacket(const std::string& message, EnumChatType type);
    static void SendCommand(const std::string& command); // such as "/logout"; does nothing without a session
    bool SendWhisperPacket(const std::string& name, const std::string& message);
    bool SendEmoticon(EnumEmoticon emoticon);
    // Emoticons are registered in the order of EnumEmoticon.
    void RegisterEmoticon(std::string text) { _emotionStrings.push_back(std::move(text)); }
    std::string GetEmoticon(uint32_t index) const
    {
        return index < _emotionStrings.size() ? _emotionStrings[index] : "";
    }

    // ---- items and quick slots (GameRequestsItems.cpp)
    bool SendItemPickUpPacket(uint32_t itemVid);
    bool SendItemUsePacket(ItemPos pos);
    bool SendItemUsePacket(int32_t slotIndex) { return SendItemUsePacket(ItemPos(slotIndex)); }
    bool SendItemMovePacket(ItemPos srcPos, ItemPos dstPos, uint8_t itemCount);
    bool SendItemMovePacket(int32_t srcPos, int32_t dstPos, uint8_t count)
    {
        return SendItemMovePacket(ItemPos(srcPos), ItemPos(dstPos), count);
    }
    bool SendItemUseToItemPacket(ItemPos src, ItemPos dst);
    bool SendItemUseToItemPacket(int32_t srcPos, int32_t dstPos)
    {
        return SendItemUseToItemPacket(ItemPos(srcPos), ItemPos(dstPos));
    }
    bool SendItemDropPacket(EnumWindow window, uint16_t slotPos, uint8_t count);
    bool SendGiveItemPacket(uint32_t vid, ItemPos pos, uint8_t attachedItemCount);
    bool SendRefinePacket(uint16_t targetItemPos, uint8_t type);
    bool SendCollectionAddPacket(uint32_t collectionId, uint16_t itemPos);
    bool SendQuickSlotAddPacket(uint8_t pos, EnumSlotType slotType, uint16_t slotPos);
    bool SendQuickSlotDelPacket(uint8_t pos);
    bool SendQuickSlotMovePacket(uint8_t pos, uint8_t changePos);

    // ---- shops, storage and exchange (GameRequestsTrade.cpp)
    bool SendShopBuyPacket(uint16_t pos);
    bool SendShopSellPacket(int32_t slotNumber, uint8_t itemCount, EnumWindow type);
    bool SendShopEndPacket();
    bool SendBuildPrivateShopPacket(const std::string& name, const std::vector<ShopItemTable>& stocks);
    // `safeboxPos` is a cell of the safebox, the other one a cell of the window `type`.
    bool SendSafeboxCheckInPacket(EnumWindow type, int32_t srcPos, int32_t safeboxPos);
    bool SendSafeboxCheckoutPacket(EnumWindow type, int32_t dstPos, int32_t safeboxPos);
    bool SendSafeboxCheckoutPacket(int32_t bagPos, int32_t safeboxPos)
    {
        return SendSafeboxCheckoutPacket(INVENTORY, bagPos, safeboxPos);
    }
    bool SendSafeboxItemMovePacket(int32_t srcPos, int32_t dstPos, uint8_t count);
    bool SendSafeboxWithdrawMoneyPacket(int32_t /*amount*/) { return false; } // the server has no such request
    bool SendMallCheckoutPacket(uint16_t mallPos, int32_t bagPos); // unlike the safebox, the source comes first
    bool SendExchangeStartPacket(uint32_t vid);
    bool SendExchangeItemAddPacket(ItemPos pos, uint8_t displayPos);
    bool SendExchangeItemRemovePacket(uint8_t displayPos);
    bool SendExchangeGoldAddPacket(uint32_t goldAmount);
    bool SendExchangeAcceptPacket();
    bool SendExchangeEndPacket();

    // ---- party, guild and friends (GameRequestsCommunity.cpp)
    bool SendPartyInvitePacket(uint32_t vid);
    bool SendPartyInviteAnswerPacket(uint32_t vid, bool answer);
    bool SendPartyRemovePacket(uint32_t pid);
    bool SendPartyRemovePacketVID(uint32_t vid); // false if no party member has this VID
    bool SendPartyExitPacket();
    bool SendPartyParameterPacket(EnumPartyExpDistributionType type);
    bool SendPartySetStatePacket(uint32_t pid, EnumPartyRole state, bool flag); // true = assigns the role
    bool SendGuildAddMemberPacket(uint32_t vid);
    bool SendGuildRemoveMemberPacket(uint32_t pid);
    bool SendGuildChangeGradeNamePacket(uint8_t grade, const std::string& text);
    bool SendGuildChangeGradeAuthorityPacket(uint8_t grade, uint8_t authorityFlag);
    bool SendGuildOfferPacket(uint64_t exp);
    bool SendGuildBoardAddCommentRequest(const std::string& comment);
    bool SendGuildBoardDeleteCommentRequest(uint32_t commentId);
    bool SendGuildBoardRefreshCommentsRequest(uint32_t highestIndex);
    bool SendGuildChangeMemberGradePacket(uint32_t playerId, uint8_t grade);
    bool SendGuildInviteAnswerPacket(uint32_t guildId, bool answer);
    bool SendAnswerMakeGuildPacket(const std::string& text);
    bool SendMessengerAddByVIDPacket(uint32_t vid);
    bool SendMessengerAddByNamePacket(const std::string& name);
    // The server identifies the friend by the key, which is the name, too.
    bool SendMessengerRemovePacket(const std::string& key, const std::string& name);

    // ---- quests and their dialogs (GameRequestsQuests.cpp)
    bool SendScriptAnswerPacket(uint8_t id);
    bool SendScriptButtonPacket(int32_t id);
    bool SendQuestInputStringPacket(const std::string& text);
    bool SendQuestConfirmPacket(uint32_t pid, bool accept);
    bool SendScriptSelectItemPacket(uint16_t slotPos);
    bool SendScriptEventRewardSelectPacket(uint8_t index); // 1 = the first reward; 0 = none, ends the dialog

    // ---- shops that stay open while their owner is away (GameRequestsOfflineShop.cpp). `itemId` is the ID of an offer
    // or of a returned item; `refItemId` is the kind of item that the buyer sees.
    bool SendOfflineShopClick(uint32_t vid);
    bool SendOfflineShopClickOwner();
    bool SendOfflineShopBuyItem(uint32_t ownerId, uint32_t itemId, uint64_t price, uint32_t refItemId, bool isSearch);
    bool SendOfflineShopEditItem(uint32_t itemId, const OfflineshopPriceInfo& priceInfo);
    bool SendOfflineShopRemoveItem(uint32_t itemId);
    bool SendOfflineShopAddItem(const OfflineshopShopItemInfo& itemInfo);
    bool SendOfflineShopCreate(const OfflineshopShopInfo& shopInfo, const std::vector<OfflineshopShopItemInfo>& items);
    bool SendOfflineShopClose();
    bool SendOfflineShopSafeboxOpen();
    bool SendOfflineShopSafeboxClose();
    bool SendOfflineShopTakeMoney(uint64_t goldAmount);
    bool SendOfflineShopTakeItem(uint32_t itemId);
    bool SendOfflineFilterRequest(const OfflineshopFilterInfo& info);

protected:
    static bool LogFailure(std::string_view error) // always returns false
    {
        Log::Error(error);
        return false;
    }
    template<class Request> bool SendOrLog(const Request& request, std::string_view error)
    {
        return Send(request) || LogFailure(error);
    }

private:
    // Drops the request and returns true while the character can't act.
    template<class Request> bool SendIfCanAct(const Request& request, std::string_view error)
    {
        return !CanActMainInstance() || SendOrLog(request, error);
    }
    // Sends a request that contains this name, unless the server can't store the name.
    template<class Request> bool SendNamed(std::string_view name, const Request& request, std::string_view error)
    {
        return ValidateName(name) && SendOrLog(request, error);
    }

    std::string _lastCommand;
    uint32_t _castId = 0; // number of the current combo step; attacks send it, too
    std::vector<std::string> _emotionStrings;
};
}
