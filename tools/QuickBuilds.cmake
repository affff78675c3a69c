find_program(CCACHE ccache)
if(CCACHE AND NOT DEFINED CMAKE_CXX_COMPILER_LAUNCHER)
    # With these, clones side by side share the compiler cache.
    set(CMAKE_CXX_COMPILER_LAUNCHER env
        CCACHE_BASEDIR=${CMAKE_SOURCE_DIR}
        CCACHE_NOHASHDIR=1
        CCACHE_DEPEND=1
        CCACHE_SLOPPINESS=pch_defines,time_macros
        ${CCACHE})
endif()

# Most of a file's time goes into headers: reading them, and making their templates. A precompiled header saves
# only the reading, so it holds only the standard library's; compiling several files as one saves both.

function(precompile_standard_headers target)
    target_precompile_headers(${target} PRIVATE
        <algorithm> <array> <atomic> <chrono> <cmath> <deque> <filesystem> <functional> <map> <memory> <mutex>
        <numeric> <optional> <ranges> <set> <span> <string> <unordered_map> <variant> <vector> ${ARGN})
endfunction()

# Compiles neighbours in a folder as one, so the names in their unnamed namespaces must differ. Fewer at a time
# where the tests wait for a single changed file. The units name their files from the root: so they are the same in
# every clone, and clones share the compiler cache.
function(compile_by_folder target)
    set(batch 16)
    if(CMAKE_BUILD_TYPE STREQUAL "Sanitize" AND target STREQUAL "game")
        set(batch 6)
    endif()

    get_target_property(sources ${target} SOURCES)
    foreach(source IN LISTS sources)
        cmake_path(ABSOLUTE_PATH source)
        set_source_files_properties(${source} PROPERTIES HEADER_FILE_ONLY ON)
        cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${PROJECT_SOURCE_DIR})
        cmake_path(GET source PARENT_PATH folder)
        string(MAKE_C_IDENTIFIER ${folder} folder)
        list(LENGTH earlier_${folder} place)
        list(APPEND earlier_${folder} ${source})
        math(EXPR part "${place} / ${batch}")
        list(APPEND units ${folder}_${part})
        string(APPEND files_${folder}_${part} "#include \"${source}\"\n")
    endforeach()

    list(REMOVE_DUPLICATES units)
    foreach(unit IN LISTS units)
        file(GENERATE OUTPUT units/${unit}.cpp CONTENT "${files_${unit}}")
        target_sources(${target} PRIVATE ${CMAKE_CURRENT_BINARY_DIR}/units/${unit}.cpp)
    endforeach()
    precompile_standard_headers(${target})
endfunction()
