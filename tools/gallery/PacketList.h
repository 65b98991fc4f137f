#pragma once
#include "ui/ListView.h"

// A line of the list: a packet, or an event of a connection such as its end.
struct PacketLine
{
    std::string connection; // "Login" or "Game"
    double time = 0;        // seconds since the list was created
    std::string title{};    // name of the header or of the event
    std::string fields{};   // of a packet, with stars for secrets; or the reason why the connection has ended
    int header = -1;        // -1 = not a packet
    size_t size = 0;        // bytes
    bool isSent = false;    // to the server; false = received
    bool isEncrypted = false;
    bool isFailure = false;

    bool IsPacket() const { return header >= 0; }
    bool operator==(const PacketLine&) const = default;
};

class PacketRow final : public Platform::ListRow<PacketLine>
{
public:
    void SetData(const PacketLine& packet) override;
};

// Lists everything that this program's connections to servers send and receive, the latest at the end. Any page may
// show it with gallery/packets.xml. The fields of the selected packet are shown beside the list.
class PacketList final : public Platform::ListView<PacketLine>
{
public:
    static constexpr size_t MaxCount = 1000; // older ones are removed

    void Created() override;
    void SelectLast(std::string_view title); // selects the latest packet with this title
    static void Fields(auto& self, auto&& field)
    {
        ListViewBase::Fields(self, field);
        field("Chosen", self._details);
    }

private:
    void Add(PacketLine line);
    void ShowDetails();

    Platform::Ref<Platform::Object> _details; // shows the selected packet
    double _start = 0;                        // real time of the list's creation
};

void RegisterPacketList();
