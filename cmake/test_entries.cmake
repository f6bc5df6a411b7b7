# Lists the entries for CTest. CTest reads this file at each run, so new tests and journeys are found automatically.
# CMakeLists.txt provides SOURCE_DIR and BINARY_DIR.
cmake_policy(VERSION 3.25)

set(failed_before)
if(EXISTS ${BINARY_DIR}/failed_tests.txt)
    file(STRINGS ${BINARY_DIR}/failed_tests.txt failed_before)
endif()

# add_entry(NAME COMMAND...) runs the command in the repository's root, with an empty home folder and a time limit.
function(add_entry name)
    add_test(${name} ${SOURCE_DIR}/tools/run_isolated ${ARGN})
    set_tests_properties(${name} PROPERTIES WORKING_DIRECTORY ${SOURCE_DIR} TIMEOUT 600)
    if(name IN_LIST failed_before)
        set_tests_properties(${name} PROPERTIES LABELS failed)
    endif()
endfunction()

add_entry(check/sources ${SOURCE_DIR}/tools/check)
add_entry(check/sounds ${BINARY_DIR}/tools/check_sounds assets/sounds ${BINARY_DIR}/sounds)
add_entry(check/unlocks ${BINARY_DIR}/tools/check_unlocks)
add_entry(check/texts ${BINARY_DIR}/tools/collect_texts --check)
add_entry(tests/tools/texts_test.sh ${SOURCE_DIR}/tests/tools/texts_test.sh ${BINARY_DIR}/tools)
add_entry(tests/tools/content_test.sh ${SOURCE_DIR}/tests/tools/content_test.sh ${BINARY_DIR}/tools)
add_entry(tests/tools/documents_test.sh ${SOURCE_DIR}/tests/tools/documents_test.sh ${BINARY_DIR}/vantorel)
add_entry(tests/tools/kills ${BINARY_DIR}/kills 6)
add_entry(tools/devices ${SOURCE_DIR}/tools/devices --build ${BINARY_DIR} --first 5 --seeds 2 --jobs 2)
add_entry(tools/endurance ${SOURCE_DIR}/tools/endurance --sample ${BINARY_DIR} taps keys files players)
add_entry(tools/server_endurance ${BINARY_DIR}/server_endurance --sample)

file(GLOB_RECURSE journeys RELATIVE ${SOURCE_DIR} ${SOURCE_DIR}/tests/journeys/*.play)
foreach(journey ${journeys})
    add_entry(${journey} ${BINARY_DIR}/vantorel --play ${journey})
endforeach()

# GoogleTest prints "Suite." and below it the indented names, each possibly followed by a comment.
# The listing runs in the same folder as the tests, because some suites have one case for each data file that they find.
execute_process(COMMAND ${BINARY_DIR}/tests --gtest_list_tests WORKING_DIRECTORY ${SOURCE_DIR} OUTPUT_VARIABLE listing
                COMMAND_ERROR_IS_FATAL ANY)
string(REGEX REPLACE " *#[^\n]*" "" listing "${listing}")
string(REPLACE "\n" ";" lines "${listing}")
foreach(line ${lines})
    if(line MATCHES "^  (.+)")
        set(name ${suite}${CMAKE_MATCH_1})
        add_entry(${name} ${BINARY_DIR}/tests --gtest_filter=${name} --gtest_brief=1)
        set_tests_properties(${name} PROPERTIES SKIP_REGULAR_EXPRESSION "\\[  SKIPPED \\];YOU HAVE 1 DISABLED TEST")
        set_tests_properties(${name} PROPERTIES FAIL_REGULAR_EXPRESSION " 0 tests from 0 test suites ran")
    else()
        set(suite ${line})
    endif()
endforeach()
