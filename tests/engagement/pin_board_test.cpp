/*
 * Tests the pin puzzle: first its rules on small drawings, then the boards of the mini-games
 * themselves. A drawing becomes a PinBoard, pull removes a pin, and step moves things on until the
 * board is at rest, when outcome tells how the game stands. The last test copies the board for
 * each possible pull and so plays through the orders of pins, to show that a board can be both won
 * and lost.
 */
#include "engagement/minigames/pin_board.h"

#include <gtest/gtest.h>

#include <map>
#include <sstream>

#include "engagement/minigames/minigame_asset_bundle_downloader.h"
#include "engagement/minigames/minigame_data_helper.h"
#include "engine/assets/resource.h"
#include "leveldata/content/pack_cache.h"
#include "support/whole_game_test.h"

namespace vantorel {
namespace {

using Rows = std::vector<std::string>;
using enum PinOutcome;

/// Returns false when the board doesn't come to rest.
bool settle(PinBoard& board) {
    // step returns true as long as something moves. The limit of 200 turns a board that moves
    // forever into a failure.
    for (int steps = 0; steps < 200; steps++)
        if (!board.step()) return true;
    return false;
}

/// Plays every order of pins, and counts how the games end.
void search(const PinBoard& board, std::map<PinOutcome, int>& ends) {
    if (board.outcome() != Playing) ends[board.outcome()]++;
    for (size_t pin = 0; pin < board.pins().size(); pin++) {
        // Each pull is tried on a copy, so the next pin starts from the same position. A refused
        // pull ends its branch, which bounds the depth by the number of pins.
        PinBoard next = board;
        if (!next.pull(pin)) continue;
        ASSERT_TRUE(settle(next));
        search(next, ends);
    }
}

Rows rowsOf(const std::string& drawing) {
    Rows rows;
    // Skips the line break after the opening of the raw string. Leading spaces stay, since the
    // columns of the rows must line up.
    std::istringstream lines(drawing.substr(1));
    for (std::string line; std::getline(lines, line);) rows.push_back(line);
    return rows;
}

// Walls are #, the figure is @, the treasure $, fire * and water ~. Small letters are pins, and
// the capital outside the wall marks the end of the same pin.
constexpr const char* Tower = R"(
    C
    #####
    #...#
    #...#
    #.$.#
    #aaa#A
    #~~~#
    #~~~#
#####bbb#B
#...c***#
#...c***#
#.@.c***#
#########)";

constexpr const char* DryTower = R"(
    B
    #####
    #...#
    #...#
    #.$.#
#####aaa#A
#...b...#
#...b...#
#.@.b***#
#########)";

// Pin a is the floor between b and c. Pulling it opens a gap that the figure can't cross, so "bc"
// wins but "abc" leaves no pin and no win.
constexpr const char* Bridge = R"(
    B   C
#############
#...b...c...#
#...b...c...#
#.@.b...c.$.#
#####aaa#####A
    #...#
    #####)";

// The three signs of fire fit into the shaft of three free places under pin a, which clears the
// way once a is pulled.
constexpr const char* Drain = R"(
    B   C
#############
#...b...c...#
#...b...c...#
#.@.b***c.$.#
######a######A
     #.#
     #.#
     #.#
     ###)";

TEST(PinBoardTest, ThePulledPinsDecideTheGame) {
    const struct {
        const char* what;
        const char* board;
        std::string pins;
        PinOutcome outcome;
    } cases[]{
        {"water puts out the fire, the treasure falls, the figure walks", Tower, "bac", Won},
        {"fire flows to the figure", Tower, "c", FigureBurnt},
        {"the treasure falls into fire", DryTower, "a", TreasureBurnt},
        {"a pin is still in the way", Bridge, "b", Playing},
        {"a win needs not all pins", Bridge, "bc", Won},
        {"the figure doesn't jump a gap", Bridge, "abc", NoPinLeft},
        {"the figure doesn't walk into fire", Drain, "bc", Playing},
        {"fire runs off to a hole", Drain, "bca", Won},
        {"a pin counts once", Bridge, "aaa", Playing},
        {"nothing changes after the end", Tower, "cba", FigureBurnt},
    };
    for (const auto& c : cases) {
        PinBoard board(rowsOf(c.board));
        for (const char letter : c.pins) {
            // Letters become indexes, so "b" pulls pin 1. The result is ignored on purpose,
            // because some cases pull a pin twice or go on after the end.
            board.pull(size_t(letter - 'a'));
            ASSERT_TRUE(settle(board)) << c.what;
        }
        EXPECT_EQ(nameOf(board.outcome()), nameOf(c.outcome)) << c.what;
    }
}

TEST(PinBoardTest, AMalformedBoardIsRefused) {
    // Each case changes one sign of the Bridge, with row and column counted from 0. The message
    // counts rows from 1, so the hole in row 7 is reported as row 8.
    const struct {
        size_t row, column;
        char sign;
        const char* error;
    } cases[]{{2, 1, '?', "unknown sign"},  {4, 2, '.', "exactly one '@'"}, {2, 6, '$', "exactly one '$'"},
              {2, 1, '#', "no room"},       {0, 4, ' ', "exactly one 'B'"}, {2, 6, 'b', "not in line"},
              {7, 6, '.', "leaks in row 8"}};
    for (const auto& c : cases) {
        Rows rows = rowsOf(Bridge);
        rows[c.row][c.column] = c.sign;
        try {
            const PinBoard board(rows);
            ADD_FAILURE() << "accepted: " << c.error;
        } catch (const DataError& error) {
            EXPECT_NE(std::string(error.what()).find(c.error), std::string::npos) << error.what();
        }
    }
}

using MinigameBoardsTest = WholeGameTest;

TEST_F(MinigameBoardsTest, EachCanBeWonAndLost) {
    usePackSources();
    auto& minigames = state<MinigameDataHelper>();
    // Takes the entries straight from the packs' sources, without a download, so that the built-in
    // boards and those of the packs are checked together.
    for (const auto& pack : state<MiniGameAssetBundleDownloader>().miniGameLevelBundleData.miniGameLevelBundleDataInfos)
        minigames.AddBundleMiniGames(resource<MiniGameMetaData>(pack.bundleName).MiniGameMetaDataInfos);
    ASSERT_GE(minigames.TotalMinigames(), 6);

    // Goes through the unlock numbers from 1 to the total, so a gap or a repeated number among the
    // mini-games would fail here too.
    for (int number = 1; number <= minigames.TotalMinigames(); number++) {
        SCOPED_TRACE("mini-game " + std::to_string(number));
        const auto data = minigames.LoadMinigamePrefab(number);
        ASSERT_TRUE(data);
        PinBoard board(data->board);
        EXPECT_FALSE(board.step()) << "it moves before the first tap";
        std::map<PinOutcome, int> ends;
        search(board, ends);
        // An outcome that never occurred counts as 0, so a board without a win or without a loss
        // fails.
        EXPECT_GT(ends[Won], 0);
        EXPECT_GT(ends[FigureBurnt] + ends[TreasureBurnt] + ends[NoPinLeft], 0);
    }
}

}  // namespace
}  // namespace vantorel
