#pragma once
#include "runtime/Enumeration.h"
#include "runtime/Task.h"
#include "web/Http.h"

namespace Platform
{
ENUMERATION(ConfigOrigin, uint8_t, Default, Cached, Remote)

// Switches, links and limits that the operators set without a new build. There is no cloud here: the values are the
// members of one JSON object in the player's settings folder, `cloud-production.json` for the environment "production".
class CloudConfig
{
public:
    static void Use(std::string json); // uses this text instead of the file; empty = the file again
    static bool Reachable();           // true if there is a text or a file to read
    static Task<> Init(std::string environment);
    static Task<> SignIn(); // anonymously
    static bool SignedIn();

    // Reads the values again. `done` gets their origin: Remote = read now; Cached = this failed, and the values of the
    // last time stay; Default = there are none. The attributes are ignored; they would choose between values for groups
    // of players.
    template<Owner O, class F>
    static Task<ConfigOrigin> Fetch(HttpHeaders /*user*/, HttpHeaders /*app*/, const O& owner, F done)
    {
        const auto fetched = Read();
        fetched.OnEnd(owner, [done = std::move(done)](const Task<ConfigOrigin>& task) mutable { done(task.Result()); });
        return fetched;
    }

    // Returns the default if the key is missing or has a value of another type.
    static bool Get(std::string_view key, bool byDefault);
    static int32_t Get(std::string_view key, int32_t byDefault);
    static float Get(std::string_view key, float byDefault);
    static std::string Get(std::string_view key, std::string byDefault);
    static std::string Get(std::string_view key, const char* byDefault) { return Get(key, std::string(byDefault)); }
    static std::string GetJson(std::string_view key, std::string byDefault); // any value, as JSON text

private:
    static Task<ConfigOrigin> Read();
};
}
