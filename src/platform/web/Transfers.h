#pragma once
#include "web/Http.h"

namespace Platform
{
// Carries out web requests on a thread of its own, so that neither a slow name server nor a flood costs a frame.
class Transfers
{
public:
    static void Carry(HttpCall call, std::shared_ptr<HttpRequest> request);
};
}
