/*
 * Parses small CSV texts and compares the rows with the expected cells, then checks that written
 * rows are read back unchanged.
 */
#include <gtest/gtest.h>

#include "leveldata/import/csv_parser.h"

using namespace vantorel;

TEST(Csv, SplitsCells) {
    // A trailing comma adds no cell and a blank line no row, but a quoted empty cell counts.
    const std::pair<const char*, CsvRows> cases[] = {
        {"a,,b\n", {{"a", "", "b"}}},
        {"a,b,\r\n\r\n c ,\"\"", {{"a", "b"}, {" c ", ""}}},
        {R"("x,""y\"\n",\n)", {{"x,\"y\"\n", "\\n"}}},
        {"\"two\r\nlines\",z", {{"two\r\nlines", "z"}}},
        {"\xEF\xBB\xBFRank", {{"Rank"}}},
        {"", {}},
    };
    for (const auto& [text, cells] : cases) EXPECT_EQ(CSVParser::ParseCSV(text), cells) << text;
    EXPECT_EQ(CSVParser::ParseCSV("a;b,c", ';'), (CsvRows{{"a", "b,c"}}));
}

TEST(Csv, ReadsBackWhatItHasWritten) {
    // The row with one empty cell must not be written as a blank line, which the parser skips.
    const CsvRows rows{{"a", "say \"hi\", twice"}, {""}, {"", "x\\", "two\nlines"}};
    EXPECT_EQ(CSVParser::ParseCSV(CSVParser::writeCSV(rows)), rows);
}
