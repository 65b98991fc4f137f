#pragma once
#include <string>

// Return a model without bones as a binary glTF file. Gear.h explains the descriptions.
std::string WriteGear(const std::string& description);   // `sword steel=#C4CEDA`
std::string WriteObject(const std::string& description); // `flag #9C3B35`
