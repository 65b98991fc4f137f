#pragma once
#include "ui/ListView.h"

// A line of the list: a packet, or an event of a connection.
struct SeenPacket
{
    std::string connection; // "Login", "Game"
    double time = 0;        // seconds since the list was created
    std::string title{};    // name of the header or of the event
    std::string fields{};   // secrets as stars; or why the connection has ended
    int header = -1;        // -1: no packet
    size_t size = 0;        // bytes
    bool sent = false, enciphered = false, failed = false;

    bool operator==(const SeenPacket&) const = default;
};

class PacketRow final : public Platform::ListRow<SeenPacket>
{
public:
    void SetData(const SeenPacket& packet) override;
};

// Lists everything that this program's connections to servers send and receive, the latest at the end. Any page may
// show it with gallery/packets.xml. The fields of the selected packet are shown beside the list.
class PacketList final : public Platform::ListView<SeenPacket>
{
public:
    static constexpr size_t Longest = 1000; // older ones are removed

    void Created() override;
    void SelectLast(std::string_view title);
    static void Fields(auto& self, auto&& field)
    {
        ListViewBase::Fields(self, field);
        field("Chosen", self._chosen);
    }

private:
    void Add(SeenPacket packet);
    void ShowChosen();

    Platform::Ref<Platform::Object> _chosen; // shows the selected packet
    double _start = 0;
};

void RegisterPacketList();
