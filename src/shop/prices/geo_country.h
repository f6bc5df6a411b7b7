// Finds the player's country from the currency in which the store sells, once for each save.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/base/ref.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// state<GeoCountry>()
class GeoCountry : public Mortal {
public:
    std::string CountryName;             // in English; empty while it is unknown
    std::string TwoLetterISORegionName;  // its ISO 3166-1 code

    /// Reads the country from the save, or searches for it.
    void CountryFind();

    /// Stores the region, and whether it is in the first price tier. Offers depend on that.
    static void SetTierKey(const std::string& TwoLetterISORegionName);

private:
    Routine search();
};

}  // namespace vantorel
