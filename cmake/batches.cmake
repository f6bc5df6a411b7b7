# Compiles files in batches, but only in the first build of a folder such as build/.
#
#     compile_in_batches(MODULE LIST)    replaces files of src/MODULE/ in the list by batches of them
#
# A batch is a file in build/batches/ that includes up to eight source files of one folder, so that the compiler reads
# their common headers once. That halves the time of the first build.
#
# A change of one file must not compile eight. Before each build, tools/build therefore deletes the batches that are out
# of date, and their files are compiled one by one from then on. It does the same with batches that don't compile,
# because two files of a folder use the same file-local name. tools/check finds most such names.
function(compile_in_batches module list)
    if(NOT USE_PRECOMPILED_HEADERS) # then each file has to compile by itself
        return()
    endif()
    set(sources ${${list}})
    set(batches ${CMAKE_BINARY_DIR}/batches)
    if(NOT EXISTS ${CMAKE_BINARY_DIR}/build.ninja)
        file(REMOVE_RECURSE ${batches}/${module})
        make_batches(${batches} ${sources})
    endif()

    file(GLOB_RECURSE made CONFIGURE_DEPENDS ${batches}/${module}/*.cpp)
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

function(make_batches batches)
    foreach(source ${ARGN})
        cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${CMAKE_SOURCE_DIR}/src)
        cmake_path(GET source PARENT_PATH folder)
        list(APPEND folders ${folder})
        list(APPEND files_of_${folder} ${source})
    endforeach()
    list(REMOVE_DUPLICATES folders)
    foreach(folder ${folders})
        list(LENGTH files_of_${folder} count)
        math(EXPR batch_count "(${count} + 7) / 8")
        set(position 0)
        foreach(file ${files_of_${folder}})
            math(EXPR number "${position} % ${batch_count} + 1")
            math(EXPR position "${position} + 1")
            file(APPEND ${batches}/${folder}/${number}.cpp "#include \"${file}\"\n")
        endforeach()
    endforeach()
endfunction()
