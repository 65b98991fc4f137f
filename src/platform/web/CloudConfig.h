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
    static void Use(std::string json); // uses this instead of the file, for programs with a server of their own
    static bool Reachable();           // is there anything to read?
    static Task<> Init(std::string environment);
    static Task<> SignIn(); // anonymously
    static bool SignedIn();

    // Reads the values again. `done` gets their origin: Remote from the file, else Cached from the last time, or
    // Default. The attributes are ignored; they would choose between values for groups of players.
    template<Owner O, class F>
    static Task<ConfigOrigin> Fetch(HttpHeaders /*user*/, HttpHeaders /*app*/, const O& owner, F done)
    {
        const auto fetched = Read();
        fetched.OnEnd(owner, [done = std::move(done)](const Task<ConfigOrigin>& task) mutable { done(task.Result()); });
        return fetched;
    }

    // Returns `otherwise` if the key is missing or has a value of another kind.
    static bool Get(std::string_view key, bool otherwise);
    static int32_t Get(std::string_view key, int32_t otherwise);
    static float Get(std::string_view key, float otherwise);
    static std::string Get(std::string_view key, std::string otherwise);
    static std::string Get(std::string_view key, const char* otherwise) { return Get(key, std::string(otherwise)); }
    static std::string GetJson(std::string_view key, std::string otherwise); // any value, as JSON text

private:
    static Task<ConfigOrigin> Read();
};
}
