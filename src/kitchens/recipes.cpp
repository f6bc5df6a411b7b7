/*
 * Turns the kitchen in the scene into a small graph of plate contents and the steps that lead from
 * one to another. cookingPlaces() gathers the running buttons once, then builds a CookingPlace for
 * each running station that owns its plates, with the topping, stove and machine steps of the
 * stations that share those plates. The constructor works out which contents can be reached and
 * what each step makes of them. Route queries rest on that table and on distances cached per dish,
 * while a step's button and portion queries read the live stove or machine.
 */
#include "kitchens/recipes.h"

#include <algorithm>
#include <utility>

#include "engine/scene/world.h"
#include "levelplay/serving/move_to_destination_item.h"
#include "levelplay/stations/states.h"

namespace vantorel {
namespace {

/// An unlocked object of the kitchen with its entry in the table.
struct Tappable {
    KitchenButton* button;
    const KitchenTap* tap;
    KitchenStation* station;
};

// The station of an entry isn't checked here. inspect() skips the null ones before addStep()
// dereferences them.
std::vector<Tappable> findTappables() {
    std::vector<Tappable> found;
    for (KitchenButton* button : findAll<KitchenButton>())
        if (const KitchenTap* tap = button->running() ? button->rule() : nullptr)
            found.push_back({button, tap, button->stationFor(*tap)});
    return found;
}

Object* supplyOf(const KitchenStation* source, const std::vector<Tappable>& tappables) {
    for (const auto& [button, tap, station] : tappables)
        if (station == source && (tap->does == KitchenOperation::Fry || tap->does == KitchenOperation::StartMachine))
            return &button->object();
    return nullptr;
}

Object* serverOf(const KitchenStation& owner, const std::vector<Tappable>& tappables) {
    for (const auto& [button, tap, station] : tappables)
        if (tap->does == KitchenOperation::Serve && std::ranges::count(button->servingMachines(), &owner))
            return &button->object();
    return nullptr;
}

/// Adds the tap's step, or adds its button to the step of the same stove or machine.
void addStep(std::vector<PlateStep>& steps, const Tappable& tappable, const std::vector<Tappable>& all) {
    const auto& [button, tap, station] = tappable;
    PlateStep step{.rows = tap->rowsOn(*station), .buttons = {button}, .stove = {}, .machine = {}, .supply = {}};
    if (step.rows.empty()) return;
    if (tap->does == KitchenOperation::Plate) step.stove = dynamic_cast<NonAutoItemScript*>(station);
    if (tap->does == KitchenOperation::MovePortion) step.machine = button->object().getInParents<AutoMachine>();
    if (!step.needsCooking()) return steps.push_back(std::move(step));

    // The slots of one stove, or the holders of one machine, form a single step: three slots give
    // one step with three buttons. The rows and the supply of the first stand for them all.
    for (PlateStep& other : steps)
        if (other.stove == step.stove && other.machine == step.machine) return other.buttons.push_back(step.buttons[0]);
    step.supply = step.stove ? supplyOf(step.stove.get(), all) : supplyOf(step.machine.get(), all);
    // Without a supply no running button starts the food, so the step is dropped and no route goes
    // through it.
    if (step.supply) steps.push_back(std::move(step));
}

CookingPlace inspect(KitchenStation& owner, const std::vector<Tappable>& tappables) {
    std::vector<PlateStep> steps;
    // A machine that owns the plates fills them without a tap, so no button describes its step. It
    // is written out here instead: an Idle plate becomes ItemInPlate with the machine's serve
    // code.
    if (auto* machine = dynamic_cast<AutoMachine*>(&owner))
        steps.push_back({.rows = {{{States::Idle}, States::ItemInPlate, machine->ItemServeCode, {}}},
                         .buttons = {},
                         .stove = {},
                         .machine = machine,
                         .supply = supplyOf(machine, tappables)});
    // Stations belong together when their rows of plates are equal, so a tray or a stove that
    // lends to this row adds its step here.
    for (const Tappable& tappable : tappables)
        if (tappable.station && tappable.station->Plates == owner.Plates) addStep(steps, tappable, tappables);
    return {owner.Plates, std::move(steps), serverOf(owner, tappables)};
}

/// False for a station that only lends its food to another's plates, or that fills holders.
bool ownsDishes(const KitchenStation& station) {
    if (station.Plates.empty()) return false;
    const Object& plate = station.Plates.front()->object();
    return plate.get<MoveToDestinationItem>() && plate.getInParents<KitchenStation>() == &station;
}

}  // namespace

PlateContent contentOf(const Animator& plate) {
    // A plate in ItemMakingPlate counts as the empty plate. For the others, the object's name
    // serves as the dish code, but only while there is food on them.
    if (plate.is(States::ItemMakingPlate)) return {};
    return {plate.playing(), hasFood(plate) ? plate.object().name : ""};
}

// ---- steps

Object* PlateStep::readyButton() const {
    const auto isReady = [this](const Ref<KitchenButton>& button) {
        if (stove) return stove->IsWorkingOn(button->object());
        return !machine || button->portionFor(*button->rule());
    };
    // A topping has neither stove nor machine, so its first button is ready at once. A machine
    // that fills its own plates has no buttons, so the result is null.
    auto found = std::ranges::find_if(buttons, isReady);
    return found == buttons.end() ? nullptr : &(*found)->object();
}

Object* PlateStep::startButton() const {
    const bool canStart =
        stove ? stove->CanPutOnFryer() : machine && machine->CanStartMachine() && machine->hasFreePlate();
    return canStart ? supply.get() : nullptr;
}

int PlateStep::portions() const {
    if (stove) return stove->portions();
    if (!machine) return 0;
    // With holders, one filled and two usable empty ones make 1 + 2 = 3 portions while the timer
    // runs. Without buttons, the same machine counts only the 2 that are cooking.
    const bool isRunning = machine->Timer->isRunning();
    return int(std::ranges::count_if(machine->Plates, [&](const Ref<Animator>& plate) {
        if (isIn(plate, States::ItemInPlate)) return !buttons.empty();  // only a holder's food still waits for a plate
        return isRunning && isUsable(plate) && !hasFood(*plate);
    }));
}

// ---- places

CookingPlace::CookingPlace(PlateRow plates, std::vector<PlateStep> steps, Ref<Object> server)
    : plates_(std::move(plates)), steps_(std::move(steps)), server_(server), contents_(1) {
    // The loop runs over contents_ while it grows, so the elements are read by index. Only the
    // empty plate is there at first, at index 0, and each new result is appended and gets its own
    // turn later. This ends because states and codes come from the finite rows of the steps.
    for (size_t i = 0; i < contents_.size(); i++) {
        next_.emplace_back();
        for (const PlateStep& step : steps_) {
            const ToppingRow* row = rowFor(step.rows, contents_[i].state);
            // A row without a code keeps the code of the food already there, so a bun on an Idle
            // plate changes the state and leaves the code empty.
            const PlateContent result =
                row ? PlateContent{row->to, row->code.empty() ? contents_[i].code : row->code} : PlateContent{};
            if (indexOf(result) == None) contents_.push_back(result);
            // Each step adds one entry, even if it is None, because after() uses the step's
            // position as the column.
            next_[i].push_back(row ? indexOf(result) : None);
        }
    }
}

int CookingPlace::indexOf(const PlateContent& content) const {
    auto found = std::ranges::find(contents_, content);
    return found == contents_.end() ? None : int(found - contents_.begin());
}

// The step must be an element of this place's own steps_, not a copy, since its address gives the
// column.
int CookingPlace::after(int content, const PlateStep& step) const {
    return content == None ? None : next_[size_t(content)][size_t(&step - steps_.data())];
}

const std::vector<int>& CookingPlace::distancesTo(const std::string& dish) const {
    auto [entry, isNew] = distances_.try_emplace(dish, contents_.size(), None);
    std::vector<int>& distances = entry->second;
    // Pass 0 marks the contents that hold the dish, and pass n those with a step to a content
    // marked n - 1. For empty, bun, sausage in bun, the distances of the last one's dish become 2,
    // 1, 0, and a fourth pass finds nothing and ends the loop. A cached dish skips it, as isNew
    // starts false.
    for (int distance = 0; std::exchange(isNew, false); distance++) {
        const auto isOneCloser = [&](int next) { return next != None && distances[size_t(next)] == distance - 1; };
        for (size_t i = 0; i < contents_.size(); i++) {
            if (distances[i] != None) continue;
            if (distance == 0 ? contents_[i].code != dish : std::ranges::none_of(next_[i], isOneCloser)) continue;
            distances[i] = distance;
            isNew = true;
        }
    }
    return distances;
}

std::optional<int> CookingPlace::stepsTo(const std::string& dish, const PlateContent& from) const {
    const int content = indexOf(from), distance = content == None ? None : distancesTo(dish)[size_t(content)];
    return distance == None ? std::nullopt : std::optional(distance);
}

bool CookingPlace::advances(const PlateStep& step, const std::string& dish, const PlateContent& from) const {
    const int content = indexOf(from), result = after(content, step);
    // None also covers an unknown starting content, so both indexes are valid below.
    if (result == None) return false;
    const std::vector<int>& distances = distancesTo(dish);
    // If the result is d steps away, the content is at most d + 1 away, so its own distance can't
    // be None here.
    return distances[size_t(result)] != None && distances[size_t(result)] < distances[size_t(content)];
}

std::vector<const PlateStep*> CookingPlace::nextSteps(const std::string& dish, const PlateContent& from) const {
    std::vector<const PlateStep*> found;
    for (const PlateStep& step : steps_)
        if (advances(step, dish, from)) found.push_back(&step);
    return found;
}

std::vector<const PlateStep*> CookingPlace::pathTo(const std::string& dish, const PlateContent& from) const {
    std::vector<const PlateStep*> path;
    // Every step taken lowers the distance, so the walk ends at the dish, where no step advances
    // any more. An unreachable dish ends it at once with an empty path.
    for (int content = indexOf(from); content != None;) {
        const auto next = nextSteps(dish, contents_[size_t(content)]);
        if (next.empty()) break;
        path.push_back(next.front());
        content = after(content, *next.front());
    }
    return path;
}

const PlateStep* CookingPlace::bunFor(const PlateStep& food) const {
    for (const PlateStep& step : steps_) {
        // Index 0 is the empty plate. A bun is recognised by leaving the code empty while giving a
        // state from which the food can be added.
        const int bun = after(0, step);
        if (bun != None && contents_[size_t(bun)].code.empty() && after(bun, food) != None) return &step;
    }
    return nullptr;
}

std::vector<CookingPlace> cookingPlaces() {
    const std::vector<Tappable> tappables = findTappables();
    std::vector<CookingPlace> places;
    for (KitchenStation* station : findAll<KitchenStation>())
        if (station->running() && ownsDishes(*station)) places.push_back(inspect(*station, tappables));
    return places;
}

}  // namespace vantorel
