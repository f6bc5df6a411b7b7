/*
 * Simulates one shift in steps of .05 seconds and adds up what the cook earns. The constructor
 * turns the menu's dishes into recipes and the stations that cook them. Then run() lets guests in,
 * wait() moves patience and machines on, and tap() spends the cook's one pair of hands on the most
 * advanced job there is. The methods share the guests, stations and clock of the Shift, and refer
 * to recipes and stations by their index. expect() repeats such shifts with one random generator
 * and averages them.
 */
#include "shift.h"

#include <algorithm>
#include <optional>
#include <vector>

using namespace vantorel;

namespace {

constexpr float Step = .05f, WalkIn = 4, WalkAway = .7f, ComboTime = 3;

/// How a dish is made: cooked in one place, then finished with some taps.
struct Recipe {
    // Points into the menu's dishes, so the menu has to outlive the Shift.
    const FoodItem* dish;
    int station;
    int toppings;
    int price;
};

struct Slot {
    // Both are points in time on the shift's clock, not durations. Food waits in its slot from
    // cooked on, and is spoilt once the clock has passed burnt.
    float cooked = -1, burnt = -1;  // when; -1: empty
};
struct Plate {
    bool full = false;
    // Food without toppings can still become any recipe of its station. The first topping settles
    // it.
    int recipe = -1;  // that it becomes; -1: whichever is wanted
    int toppings = 0;
};
struct Station {
    std::string id;
    float cookTime, burnTime;
    bool machine;  // fills its plates by itself
    std::vector<Slot> slots;
    std::vector<Plate> plates;
};
struct Guest {
    // Shrinks with each dish served. The same recipe can be in it twice.
    std::vector<int> wants;  // recipes
    float active = -1;       // since when at the counter
    // Falls from 1 to 0 while the guest waits at the counter.
    float patience = 1;
    // When the guest was served or gave up; negative while neither has happened. Guests stay in
    // the list afterwards, so its size is the number of arrivals so far.
    float gone = -1;
};

class Shift {
public:
    Shift(const LevelConfig& level, const TruckMenu& menu, const UpgradeLevels& upgrades, const Cook& cook,
          engine::Random& random)
        : level_(level), cook_(cook), random_(random) {
        for (const FoodItem& dish : menu.dishes) recipes_.push_back(learn(dish, menu, upgrades));
    }

    Earnings run() {
        bool timed = level_.mainConstraint == MainConstraint::TIME;
        // A timed level has more guests than can come, and ends after constraintValue seconds. In
        // other levels constraintValue is the number of guests, and the 600 seconds only stop a
        // shift that would drag on.
        size_t coming = timed ? 1000 : size_t(level_.constraintValue);
        float limit = timed ? float(level_.constraintValue) : 600;
        float nextGuest = 0, hands = 0;
        for (now_ = 0; now_ < limit; now_ += Step) {
            if (guests_.size() < coming && now_ >= nextGuest && present() < places()) {
                Guest guest;
                // The orders start again when they run out: with 5 orders, the sixth guest has
                // index 5 and gets order 0.
                for (const OrderItem& item : level_.orders[guests_.size() % level_.orders.size()].orderItems)
                    guest.wants.push_back(recipeOf(item.code()));
                float pause = level_.firstCustomerSpawnTime;
                guest.active = now_ + pause + WalkIn;
                guests_.push_back(guest);
                if (int(guests_.size()) > level_.initialCustomerSpawns) pause += level_.nextCustomerTime;
                nextGuest = now_ + pause;
            }
            // Comes before the tap, so a guest who gives up in this step can't be served in it any
            // more.
            wait();
            if (now_ >= hands) {
                bool slipped = random_.chance(cook_.slips);
                // A slip costs as much time as a useful tap. If there is nothing to do, hands
                // stays as it is and the cook looks again in the next step. With a reaction of
                // .75, the next tap comes .6 to .9 seconds later.
                if (slipped || tap()) hands = now_ + cook_.reaction * random_.range(.8f, 1.2f);
            }
            if (guests_.size() == coming && present() == 0) break;
        }
        earned_.seconds = now_;
        // Turns the sum into a mean for each served guest. The 1 avoids a division by zero when
        // nobody was served.
        earned_.waited /= std::max(1.f, earned_.served);
        return earned_;
    }

private:
    Recipe learn(const FoodItem& dish, const TruckMenu& menu, const UpgradeLevels& upgrades) {
        auto levelOf = [&](const std::string& id) { return upgrades.contains(id) ? upgrades.at(id) : 0; };
        // Toppings start at -1 because the first ITEM is the food that the station cooks. A dish
        // with three ITEMs therefore needs two toppings.
        Recipe recipe{&dish, 0, -1, menu.price(dish, upgrades)};
        const ItemMaster *stove = nullptr, *plates = nullptr;
        for (const std::string& id : dish.items) {
            const ItemMaster* item = menu.item(id);
            if (item->type == UpgradeType::EQUIPMENT) stove = item;
            if (item->type == UpgradeType::PLATE) plates = item;
            if (item->type == UpgradeType::ITEM) recipe.toppings++;
        }
        // Dishes with the same equipment share one station. If none matches, the loop ends with
        // the index that the new station is about to get.
        for (; recipe.station < int(stations_.size()); recipe.station++)
            if (stations_[size_t(recipe.station)].id == stove->ItemID) return recipe;
        int level = levelOf(stove->ItemID), slots = ItemMaster::at(stove->numberOfServing, level);
        // A dish without a PLATE item belongs to a machine: it has one slot, and its servings are
        // the number of plates that a run fills. The first dish of a station settles its plates
        // for the later ones.
        stations_.push_back(
            {stove->ItemID, float(ItemMaster::at(stove->CookTime, level)),
             float(ItemMaster::at(stove->BurnTime, level)), !plates, std::vector<Slot>(size_t(plates ? slots : 1)),
             std::vector<Plate>(
                 size_t(plates ? ItemMaster::at(plates->numberOfServing, levelOf(plates->ItemID)) : slots))});
        return recipe;
    }

    int recipeOf(const std::string& code) const {
        for (size_t i = 0; i < recipes_.size(); i++)
            if (recipes_[i].dish->ItemCode == code) return int(i);
        throw engine::DataError("no dish has the code " + code);
    }

    int places() const { return level_.GlobleLevel <= 3 ? 2 : 4; }
    int present() const {
        // Guests who are still walking in count already, and those who leave keep their place for
        // another .7 seconds.
        return int(
            std::ranges::count_if(guests_, [&](const Guest& g) { return g.gone < 0 || now_ < g.gone + WalkAway; }));
    }
    bool atCounter(const Guest& g) const { return g.gone < 0 && now_ >= g.active; }

    void wait() {
        for (Guest& guest : guests_) {
            if (!atCounter(guest)) continue;
            // A full wait takes customerWaitTime seconds: with 30, each step takes 1/600 away.
            guest.patience = std::max(0.f, guest.patience - Step / level_.customerWaitTime);
            // Up to level 5 guests stay at zero patience until they are served.
            if (guest.patience > 0 || level_.GlobleLevel <= 5) continue;
            guest.gone = now_;
            earned_.lost++;
        }
        for (Station& station : stations_) {
            if (!station.machine || station.slots[0].cooked < 0 || now_ < station.slots[0].cooked) continue;
            station.slots[0] = {};
            // Fills all plates at once. No food is overwritten, because fry() starts a machine
            // only when all of its plates are empty.
            for (Plate& plate : station.plates) plate.full = true;
        }
    }

    /// The least patient guest at the counter who wants this.
    Guest* whoWants(int recipe) {
        Guest* found = nullptr;
        for (Guest& guest : guests_)
            if (atCounter(guest) && std::ranges::count(guest.wants, recipe) &&
                (!found || guest.patience < found->patience))
                found = &guest;
        return found;
    }

    /// The most urgent dish from this station that no plate is becoming yet.
    std::optional<int> wanted(const Station& station) {
        // Each plate that already has a recipe covers one guest's wish for it, the least patient
        // first. If two guests want the same dish and one plate is becoming it, the second wish is
        // returned.
        std::vector<int> planned;
        for (const Plate& plate : station.plates)
            if (plate.full && plate.recipe >= 0) planned.push_back(plate.recipe);
        std::vector<const Guest*> waiting;
        for (const Guest& guest : guests_)
            if (atCounter(guest)) waiting.push_back(&guest);
        std::ranges::sort(waiting, {}, &Guest::patience);
        for (const Guest* guest : waiting)
            for (int recipe : guest->wants) {
                // Compares addresses, so the caller has to pass the element of stations_ itself
                // and not a copy.
                if (&stations_[size_t(recipes_[size_t(recipe)].station)] != &station) continue;
                if (auto one = std::ranges::find(planned, recipe); one != planned.end())
                    planned.erase(one);
                else
                    return recipe;
            }
        return {};
    }

    // The first job that succeeds uses up the tap, so the order is the cook's priority: dishes
    // close to a guest come before new food, and waste goes last.
    bool tap() { return serve() || finish() || plate() || fry() || throwAway(); }

    bool serve() {
        for (Station& station : stations_)
            for (Plate& plate : station.plates) {
                if (!plate.full || plate.recipe < 0 || plate.toppings < recipes_[size_t(plate.recipe)].toppings)
                    continue;
                Guest* guest = whoWants(plate.recipe);
                if (!guest) continue;
                pay(*guest, plate.recipe);
                plate = {};
                return true;
            }
        return false;
    }

    void pay(Guest& guest, int recipe) {
        // The guest must want the recipe, which whoWants() has ensured.
        guest.wants.erase(std::ranges::find(guest.wants, recipe));
        earned_.dishes++;
        earned_.coins += float(recipes_[size_t(recipe)].price);
        // Dishes served within 3 seconds of each other form a chain that counts from 1 to 5 and
        // then starts again at 1. Five quick dishes bring 10 + 25 + 40 = 75 extra coins.
        chain_ = now_ < chainEnds_ ? chain_ % 5 + 1 : 1;
        chainEnds_ = now_ + ComboTime;
        constexpr float Prizes[]{0, 0, 0, 10, 25, 40};
        earned_.coins += Prizes[chain_];
        if (!guest.wants.empty()) {
            // A part of the order restores all patience, so the tip and the like below depend only
            // on the wait since the previous dish.
            guest.patience = 1;
            return;
        }
        earned_.served++;
        earned_.waited += now_ - guest.active;
        if (guest.patience > .55f) earned_.coins++;
        if (guest.patience >= .5f) earned_.likes++;
        guest.gone = now_;
    }

    bool finish() {
        for (Station& station : stations_)
            for (Plate& plate : station.plates) {
                if (!plate.full) continue;
                // Nothing has been added yet, so the food is free for another recipe when its
                // guest has gone.
                if (plate.recipe >= 0 && !plate.toppings && !whoWants(plate.recipe)) plate.recipe = -1;
                if (plate.recipe < 0) {
                    auto recipe = wanted(station);
                    if (!recipe) continue;
                    plate.recipe = *recipe;
                }
                if (plate.toppings >= recipes_[size_t(plate.recipe)].toppings) continue;
                plate.toppings++;
                return true;
            }
        // Choosing a recipe takes no tap. The serve() in tap() ran before the choice, so a dish
        // without toppings gets its chance here.
        return serve();  // what became a dish without a topping
    }

    bool plate() {
        for (Station& station : stations_) {
            if (station.machine) continue;
            for (Slot& slot : station.slots) {
                if (slot.cooked < 0 || now_ < slot.cooked) continue;
                // Clearing burnt food takes a tap too. A burnTime of 0 means that food doesn't
                // burn.
                if (station.burnTime > 0 && now_ > slot.burnt) {
                    slot = {};
                    earned_.burnt++;
                    return true;
                }
                // If no plate is free, the food stays in its slot and may burn there.
                for (Plate& plate : station.plates)
                    if (!plate.full) {
                        plate.full = true;
                        slot = {};
                        return true;
                    }
            }
        }
        return false;
    }

    /// A dish whose guest has left, when others wait for something else from there.
    bool throwAway() {
        for (Station& station : stations_)
            for (Plate& plate : station.plates) {
                // Food without toppings is left alone, since finish() can give it another recipe.
                if (!plate.toppings || whoWants(plate.recipe) || !wanted(station)) continue;
                plate = {};
                return true;
            }
        return false;
    }

    /// What is wanted, and one more.
    bool fry() {
        for (size_t s = 0; s < stations_.size(); s++) {
            Station& station = stations_[s];
            int wants = 0, ready = 0;
            for (const Guest& guest : guests_)
                if (atCounter(guest))
                    for (int recipe : guest.wants) wants += recipes_[size_t(recipe)].station == int(s);
            for (const Plate& plate : station.plates) ready += plate.full;
            for (const Slot& slot : station.slots) ready += slot.cooked >= 0;
            // Cooks until one more is ready or cooking than is wanted: with 2 wishes, it starts
            // food at 0, 1 and 2, and stops at 3.
            if (!wants || ready > wants) continue;
            if (station.machine && ready) continue;
            for (Slot& slot : station.slots)
                if (slot.cooked < 0) {
                    slot.cooked = now_ + station.cookTime;
                    slot.burnt = slot.cooked + station.burnTime;
                    return true;
                }
        }
        return false;
    }

    const LevelConfig& level_;
    const Cook& cook_;
    engine::Random& random_;
    std::vector<Recipe> recipes_;
    std::vector<Station> stations_;
    std::vector<Guest> guests_;
    Earnings earned_;
    float now_ = 0, chainEnds_ = 0;
    int chain_ = 0;
};

}  // namespace

float Earnings::of(LevelTarget target) const {
    return target == LevelTarget::COINS ? coins : target == LevelTarget::DISHES ? dishes : likes;
}

Earnings& Earnings::operator+=(const Earnings& other) {
    coins += other.coins, dishes += other.dishes, likes += other.likes;
    served += other.served, lost += other.lost, burnt += other.burnt;
    seconds += other.seconds, waited += other.waited;
    return *this;
}

Earnings Earnings::operator/(float by) const {
    // The values are matched by position, so they have to keep the order of the fields in
    // Earnings.
    return {coins / by, dishes / by, likes / by, served / by, lost / by, burnt / by, seconds / by, waited / by};
}

Earnings work(const LevelConfig& level, const TruckMenu& menu, const UpgradeLevels& upgrades, const Cook& cook,
              engine::Random& random) {
    return Shift(level, menu, upgrades, cook, random).run();
}

Earnings expect(const LevelConfig& level, const TruckMenu& menu, const UpgradeLevels& upgrades, const Cook& cook,
                engine::Random& random, int shifts) {
    Earnings sum;
    // The shifts share the generator, so each one continues its sequence and turns out
    // differently. There has to be at least one shift, or the division gives no number.
    for (int i = 0; i < shifts; i++) sum += work(level, menu, upgrades, cook, random);
    return sum / float(shifts);
}
