#include "runtime/Clock.h"
#include "testing/Testing.h"
#include "text/Crypto.h"
#include "web/Http.h"
#include "web/TcpSocket.h"
#include "web/WebAddress.h"
#include <dlfcn.h>
#include <netdb.h>

using namespace Platform;
using testing::HasSubstr;

namespace
{
std::atomic<bool> nameServerAnswers = true, isLookingUp = false;
}

// Replaces all name look-ups of this program; those of "slow.test" wait for the name server.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found)
{
    static const auto system = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (name != std::string_view("slow.test")) return system(name, service, hints, found);
    isLookingUp = true;
    for (int i = 0; i < 3000 && !nameServerAnswers; ++i) // at most 30 seconds
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return EAI_NONAME;
}

namespace
{
// The behaviour of a server, and the requests that it has received. Its connections share this.
struct ServerState
{
    std::string reply;         // to every request; empty = the client waits for ever
    bool repeatsReply = false; // sends it again and again
    bool keepsAlive = false;   // closes the connection at the next request, not right after the reply
    std::mutex lock;
    std::vector<std::string> requests;
    std::atomic<size_t> sentBytes = 0;
};

struct Connection : std::enable_shared_from_this<Connection>
{
    Connection(std::shared_ptr<ServerState> state, std::shared_ptr<TcpSocket> socket)
        : server(std::move(state)), socket(std::move(socket))
    {
    }
    void Read()
    {
        socket->BeginReceive(buffer, [self = shared_from_this()](SocketResult r) {
            if (!r.bytes) return self->socket->Close();
            self->request.append(self->buffer.begin(), self->buffer.begin() + ptrdiff_t(r.bytes));
            const bool isComplete = self->request.ends_with("\r\n\r\n") || self->request.ends_with("}");
            if (!isComplete || self->server->reply.empty()) return self->Read();
            const std::lock_guard hold(self->server->lock);
            self->server->requests.push_back(std::exchange(self->request, {}));
            if (self->hasReplied) return self->socket->Close();
            self->Write();
        });
    }
    void Write()
    {
        constexpr size_t MaxSentBytes = 1'000'000'000; // so that a test with a fault ends, too
        socket->BeginSend(BytesOf(server->reply), [self = shared_from_this()](SocketResult r) {
            if (r.error) return;
            self->server->sentBytes += r.bytes;
            if (self->server->repeatsReply && self->server->sentBytes < MaxSentBytes) return self->Write();
            self->hasReplied = true;
            if (self->server->keepsAlive) return self->Read();
            self->socket->Shutdown();
            self->socket->Close();
        });
    }
    std::shared_ptr<ServerState> server;
    std::shared_ptr<TcpSocket> socket;
    std::vector<uint8_t> buffer = std::vector<uint8_t>(4096);
    std::string request;
    bool hasReplied = false;
};

// An HTTP server on this machine.
struct Server
{
    explicit Server(std::string reply = "", bool repeatsReply = false)
    {
        state->reply = std::move(reply);
        state->repeatsReply = repeatsReply;
        listener = TcpListener::Listen(
            {}, [shared = state](auto socket) { std::make_shared<Connection>(shared, socket)->Read(); });
    }
    std::string Address() const { return "http://127.0.0.1:" + std::to_string(listener->Port()); }
    std::string FirstRequest() const { return Requests().at(0); }
    std::vector<std::string> Requests() const
    {
        const std::lock_guard hold(state->lock);
        return state->requests;
    }
    std::shared_ptr<ServerState> state = std::make_shared<ServerState>();
    std::unique_ptr<TcpListener> listener;
};

struct Transfers : testing::Test
{
    // Runs frames until the request is done.
    std::shared_ptr<HttpRequest> Send(HttpCall call)
    {
        const auto request = Http::Send(std::move(call));
        EXPECT_FALSE(request->Done());
        const double start = Clock::RealTime();
        while (!request->Done() && Clock::RealTime() < start + 10)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            if (!request->Done()) Testing::Frames(1, 0.001);
        }
        EXPECT_TRUE(request->Done());
        return request;
    }
    Testing::CapturedLog log;
};
}

TEST_F(Transfers, RequestIsSentWithHeadersInOrder)
{
    const Server server("HTTP/1.1 404 Not Found\r\nContent-Length: 5\r\n\r\nh\xC3\xA9y!");
    const auto request = Send({.method = "POST",
                               .url = server.Address() + "/farm?id=1",
                               .headers = {{"deviceId", "corvane"},
                                           {"bad", "a\r\nX: 1"},
                                           {"version", ""},
                                           {"Content-Type", "application/json"}},
                               .body = "{}",
                               .maxBytes = 100});
    EXPECT_EQ(request->Status(), 404) << "an answer of the server is no error of the transfer";
    EXPECT_EQ(request->Text(), "h\xC3\xA9y!");
    EXPECT_EQ(request->Error(), "");
    const std::string received = server.FirstRequest();
    EXPECT_THAT(received, testing::StartsWith("POST /farm?id=1 HTTP/1.1\r\n"));
    EXPECT_THAT(received, HasSubstr("\r\ndeviceId: corvane\r\nversion:\r\nContent-Type: application/json\r\n"));
    EXPECT_THAT(received, testing::EndsWith("\r\n\r\n{}"));
    EXPECT_THAT(received, testing::Not(testing::AnyOf(HasSubstr("Expect"), HasSubstr("X: 1"))));
}

TEST_F(Transfers, HostileServersEndAsErrorsAndAreNotReadToTheEnd)
{
    const std::string block(65536, 'x');
    const struct
    {
        std::string reply, error;
        bool repeatsReply = false;
    } rows[] = {
        {"", "timed out"},
        {"HTTP/1.1 200 OK\r\nContent-Le", "in the middle of the headers"},
        {"HTTP/1.1 200 OK\r\nContent-Length: 50\r\n\r\nshort", "closed with 45 bytes remaining"},
        {"HTTP/1.1 200 OK\r\n\r\n" + block, "The answer is longer than 100000 bytes", true},
        // The colon makes the repeated status line a valid header.
        {"HTTP/1.1 200 a: b\r\nX: " + block.substr(0, 60000) + "\r\n", "The headers are too long", true},
        {"HTTP/1.1 302 Found\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n", "not supported"},
    };
    for (const auto& row : rows)
    {
        const Server server(row.reply, row.repeatsReply);
        const auto request = Send({.method = "GET", .url = server.Address(), .maxBytes = 100'000, .timeout = 0.5});
        EXPECT_THAT(request->Error(), testing::ContainsRegex(row.error));
        EXPECT_EQ(request->Text(), "");
        EXPECT_LT(server.state->sentBytes, 20'000'000u) << "the client must stop reading";
    }
}

TEST_F(Transfers, AbortedRequestIgnoresLateAnswer)
{
    const Server silent;
    const auto request = Http::Send({.method = "GET", .url = silent.Address(), .maxBytes = 10});
    request->Abort();
    EXPECT_FALSE(request->Done()) << "changes only in the main queue";
    Testing::Frames(1);
    EXPECT_TRUE(request->Done());
    request->End(200, "late", "");
    Testing::Frames(1);
    EXPECT_EQ(request->Error() + request->Text(), "Aborted");

    // This server answers and closes long before it has read all.
    const Server hasty("HTTP/1.1 413 Too Large\r\nContent-Length: 0\r\n\r\n");
    EXPECT_EQ(
        Send({.method = "POST", .url = hasty.Address(), .body = std::string(4'000'000, '}'), .maxBytes = 100})->Text(),
        "");
    EXPECT_EQ(hasty.Requests().size(), 1u);
}

TEST_F(Transfers, RequestWithBodyIsSentOnceAndToOneHostOnly)
{
    const Server shop("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\n{}");
    shop.state->keepsAlive = true;
    Send({.method = "GET", .url = shop.Address(), .maxBytes = 100});
    EXPECT_EQ(Send({.method = "POST", .url = shop.Address(), .body = "{1}", .maxBytes = 100})->Text(), "{}");
    EXPECT_EQ(shop.Requests().size(), 2u) << "a reused connection would have closed, and the purchase been sent again";

    const Server other("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\n{}");
    const std::string port = std::to_string(other.listener->Port());
    const auto redirect = [&](const std::string& host, const std::string& status) {
        const Server server("HTTP/1.1 " + status + " Moved\r\nLocation: http://" + host + ":" + port +
                            "/\r\nContent-Length: 0\r\n\r\n");
        return Send({.method = "POST", .url = server.Address(), .body = "{digest}", .maxBytes = 100});
    };
    for (const char* status : {"302", "307"})
        EXPECT_EQ(redirect("localhost", status)->Error(), "The server sends us to another one");
    EXPECT_TRUE(other.Requests().empty());
    EXPECT_EQ(redirect("127.0.0.1", "307")->Text(), "{}");
    EXPECT_THAT(other.FirstRequest(), testing::EndsWith("{digest}"));
}

TEST_F(Transfers, EachAnswerMustCompleteItsHeaders)
{
    const Server chunked("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n2\r\nhi\r\n0\r\nSum: 1\r\n\r\n");
    const auto complete = Send({.method = "GET", .url = chunked.Address(), .maxBytes = 100});
    EXPECT_EQ(complete->Text() + complete->Error(), "hi");
    const Server broken("HTTP/1.1 200 OK\r\nContent-Le");
    const Server redirects("HTTP/1.1 302 Found\r\nLocation: " + broken.Address() + "\r\nContent-Length: 0\r\n\r\n");
    EXPECT_THAT(Send({.method = "GET", .url = redirects.Address(), .maxBytes = 100})->Error(),
                HasSubstr("in the middle of the headers"));
}

TEST_F(Transfers, RequestsDoNotWaitForDeadNameServer)
{
    nameServerAnswers = false;
    const auto slow = Http::Send({.method = "GET", .url = "http://slow.test", .maxBytes = 100});
    ASSERT_TRUE(Testing::FramesUntil([] { return isLookingUp.load(); }));
    slow->Abort();
    const double start = Clock::RealTime();
    EXPECT_EQ(Send({.method = "GET",
                    .url = Server("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nhi").Address(),
                    .maxBytes = 100})
                  ->Text(),
              "hi");
    EXPECT_LT(Clock::RealTime() - start, 3);

    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto exitDuringLookUp = [] {
        nameServerAnswers = isLookingUp = false;
        (void)Http::Send({.method = "GET", .url = "http://slow.test", .maxBytes = 100});
        while (!isLookingUp)
            std::this_thread::yield();
        std::exit(7);
    };
    const double exitStart = Clock::RealTime();
    EXPECT_EXIT(exitDuringLookUp(), testing::ExitedWithCode(7), "");
    EXPECT_LT(Clock::RealTime() - exitStart, 15);
    nameServerAnswers = true;
}

TEST_F(Transfers, OnlyAbsoluteWebAddressesAreRequested)
{
    const std::pair<const char*, const char*> rows[] = {
        // "" = refused
        {"https://corvane.example/help?key=1#a", "https://corvane.example/help"},
        {"HTTP://user:word@host:81/a", "http://host:81/a"},
        {"", ""},
        {"corvane.example", ""},
        {"/etc/passwd", ""},
        {"//host/a", ""},
        {"file:///etc/passwd", ""},
        {"javascript:alert(1)", ""},
        {"http://", ""},
        {"http://good.example\\@bad.example/", ""},
        {"http://host/a b", ""},
        {"http://host/\n", ""},
        {"-x http://host", ""},
    };
    for (const auto& [url, withoutQuery] : rows)
    {
        const auto address = WebAddress::Parse(url);
        EXPECT_EQ(address ? address->withoutQuery : "", withoutQuery) << url;
    }
    EXPECT_EQ(Send({.method = "GET", .url = "file:///etc/passwd?key=1", .maxBytes = 10})->Error(),
              "No absolute http or https address");
    EXPECT_THAT(log.Take(), testing::ElementsAre("Http.Send(GET) - No absolute http or https address"));
}
