// Tests the CSV reader and the folder of spreadsheets.
#include "engine/platform/storage.h"
#include "leveldata/import/design_sheets.h"
#include "leveldata/import/spreadsheets.h"
#include "leveldata/item_master.h"
#include "support/game_test.h"
#include "support/temp_folder.h"

using namespace vantorel;

namespace {

struct Sample {
    int waittime = 7, Count = 0;
    std::vector<int> prices;
    UpgradeType type = UpgradeType::ITEM;
    std::string levelTarget;
    bool key = false;
    RECORD(Sample, waittime, Count, prices, type, levelTarget, key)
};

}  // namespace

TEST(Csv, SplitsCells) {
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

TEST_F(GameTest, CsvColumnsFillTheFieldsOfTheirName) {
    const auto read = [](const char* text) { return CSVParser::Deserialize<Sample>(CSVParser::ParseCSV(text)); };
    const auto rows =
        read("Wait-Time,Count,prices,type,Level Target,LevelTarget,Key\n2.5,3.5,\"4, 5\",PLATE,x,y,TRUE\n, 1");
    ASSERT_EQ(rows.size(), 2);
    EXPECT_EQ(toJson(rows[0]), toJson(Sample{2, 4, {4, 5}, UpgradeType::PLATE, "", true}));
    EXPECT_EQ(toJson(rows[1]), toJson(Sample{7, 1, {}, UpgradeType::ITEM, ""}));
    for (const char* bad : {"Key,key\n1,2", "Count\nmany", "type\nplate"}) EXPECT_THROW(read(bad), DataError) << bad;

    const auto sample = CSVParser::DeserializeIdValue<Sample>(CSVParser::ParseCSV("id,value\nCount  ,9\nwaittime"));
    EXPECT_EQ(sample.Count, 9);
    EXPECT_EQ(sample.waittime, 7);
}

TEST_F(GameTest, ASheetsParserRunsItsActionOnlyAfterASuccess) {
    OrderDataCSVParser parser;
    int runs = 0;
    parser.OnParseCSVData("MAIN,SUB,Order_1\n3,1,12",
                          [&] { runs += parser.jsonDataModel.jsonObjectModel.at(0).Order_1 == "12"; });
    EXPECT_THROW(parser.OnParseCSVData("MAIN,MAIN", [&] { runs++; }), DataError);
    EXPECT_FALSE(parser.csvParseData.isOperationSuccessful);
    EXPECT_EQ(runs, 1);
}

TEST_F(GameTest, WorksheetsAreReadAndWrittenInAFolder) {
    const TempFolder folder;
    std::filesystem::create_directory(folder.path / "game");
    writeFile(folder.path / "game/levels.csv", "a,b\n");
    provide<SpreadsheetClient>(std::make_unique<SpreadsheetFolder>(folder.path));
    WorksheetReply reply;
    const auto keep = [&](const WorksheetReply& answer) { reply = answer; };
    const SheetDataSo sheet{"game", "levels"};

    GoogleSheetSetData::AppendToSheet(sheet, {"say \"hi\", twice", ""}, keep);
    GoogleSheetSetData::WriteToSheet(sheet, std::vector<std::string>{"x\\", "\\n"}, "B4", "C4", keep);
    GoogleSheetSetData::AppendToSheet(sheet, {"one, two\\"}, keep);
    EXPECT_NE(reply.error, "");
    GoogleSheetSetData::WriteToSheet(sheet, CsvRows{{"too", "wide"}}, "A1", "A9", keep);
    EXPECT_NE(reply.error, "");
    GoogleSheetGetData::UpdateStats(sheet, keep);
    EXPECT_EQ(reply.rows, (CsvRows{{"a", "b"}, {"say \"hi\", twice", ""}, {""}, {"", "x\\", "\\n"}}));

    GoogleSheetGetData::UpdateStats({"game/../game", "levels"}, keep);
    EXPECT_NE(reply.error, "");
}
