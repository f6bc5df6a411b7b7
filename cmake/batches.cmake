# Compiles files in batches, but only in the first build of a folder such as build/.
#
#     compile_in_batches(TARGET LIST)    replaces source files in the list by batches of them
#
# A batch is a file in build/batches/TARGET/ that includes up to twelve source files, so that the compiler reads their
# common headers once. That takes less than half the time.
#
# A change of one file must not compile twelve. Before each build, tools/build therefore deletes the batches that are out
# of date, and their files are compiled one by one from then on. It does the same with batches that don't compile.
# make_batches keeps files apart that define the same file-local name.
#
# To switch this off, delete the folder build/batches and build again: each file is then compiled by itself.
function(compile_in_batches target list)
    if(NOT USE_PRECOMPILED_HEADERS) # then each file has to compile by itself
        return()
    endif()
    set(sources ${${list}})
    set(batches ${CMAKE_BINARY_DIR}/batches/${target})
    if(NOT EXISTS ${CMAKE_BINARY_DIR}/build.ninja)
        file(REMOVE_RECURSE ${batches})
        file(MAKE_DIRECTORY ${batches})
        list(TRANSFORM sources REPLACE "^${CMAKE_SOURCE_DIR}/src/" "" OUTPUT_VARIABLE files)
        execute_process(COMMAND ${CMAKE_SOURCE_DIR}/cmake/make_batches ${batches} ${files}
                        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}/src COMMAND_ERROR_IS_FATAL ANY)
    endif()

    file(GLOB_RECURSE made CONFIGURE_DEPENDS ${batches}/*.cpp)
    foreach(batch ${made})
        file(STRINGS ${batch} included)
        list(TRANSFORM included REPLACE "^#include \"(.*)\"$" "${CMAKE_SOURCE_DIR}/src/\\1")
        set(missing ${included})
        list(REMOVE_ITEM missing ${sources})
        if(NOT missing) # otherwise a file was moved or deleted
            list(REMOVE_ITEM sources ${included})
            list(APPEND sources ${batch})
        endif()
    endforeach()
    set_source_files_properties(${made} PROPERTIES COMPILE_OPTIONS -w) # one file's names may shadow those of another
    set(${list} ${sources} PARENT_SCOPE)
endfunction()
