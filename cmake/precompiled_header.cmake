# Precompiled headers that let ccache share object files between checkouts.
#
#     add_precompiled_header(NAME HEADER [COMPILE_OPTION...])
#     use_precompiled_header(TARGET NAME)
#
# A precompiled header contains absolute paths, so each checkout compiles its own. ccache hashes NAME.pch.sum,
# a checksum of the header's preprocessed text, in its place. target_precompile_headers() can do neither.

# The settings are part of the compile command, so that they hold however the build is started. The sloppiness must not
# include include_file_mtime: when a header changes during a build, ccache would take the old object files for the new ones.
if(CMAKE_CXX_COMPILER_LAUNCHER MATCHES "ccache$")
    list(PREPEND CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1
         CCACHE_PCH_EXTSUM=1 CCACHE_SLOPPINESS=pch_defines,time_macros)
endif()

function(add_precompiled_header name header)
    set(pch ${CMAKE_BINARY_DIR}/${name}.pch)
    string(TOUPPER "${CMAKE_BUILD_TYPE}" config)
    separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS} ${CMAKE_CXX_FLAGS_${config}}")
    set(compile ${CMAKE_CXX_COMPILER} -std=c++${CMAKE_CXX_STANDARD} ${flags} ${LIBRARIES_CFLAGS} ${ARGN}
                -I${CMAKE_SOURCE_DIR}/src -x c++-header ${CMAKE_SOURCE_DIR}/${header})
    add_custom_command(
        OUTPUT ${pch}
        BYPRODUCTS ${pch}.sum
        COMMAND ${compile} -E -P -dD -o ${pch}.txt
        COMMAND sha256sum <${pch}.txt >${pch}.sum
        COMMAND ${compile} -fpch-instantiate-templates -Xclang -fno-pch-timestamp -MD -MF ${pch}.d -o ${pch}
        DEPENDS ${CMAKE_SOURCE_DIR}/${header}
        DEPFILE ${pch}.d
        COMMENT "Precompiling ${header}")
    add_custom_target(${name}_pch DEPENDS ${pch})
    set_target_properties(${name}_pch PROPERTIES PCH_FILE ${pch} PCH_OPTIONS "${ARGN}")
endfunction()

function(use_precompiled_header target name)
    get_target_property(pch ${name}_pch PCH_FILE)
    get_target_property(options ${name}_pch PCH_OPTIONS)
    target_compile_options(${target} PRIVATE ${options})
    if(NOT USE_PRECOMPILED_HEADERS)
        return()
    endif()
    add_dependencies(${target} ${name}_pch)
    target_compile_options(${target} PRIVATE "SHELL:-include-pch ${pch}")
    get_target_property(sources ${target} SOURCES)
    list(FILTER sources INCLUDE REGEX "\\.cpp$")
    set_property(SOURCE ${sources} APPEND PROPERTY OBJECT_DEPENDS ${pch})
endfunction()
