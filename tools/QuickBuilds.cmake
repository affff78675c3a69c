# Most of a file's time goes into headers: reading them, and making their templates. A precompiled header saves
# only the reading, so it holds only the standard library's; compiling several files as one saves both.

function(precompile_standard_headers target)
    target_precompile_headers(${target} PRIVATE
        <algorithm> <array> <atomic> <chrono> <cmath> <deque> <filesystem> <functional> <map> <memory> <mutex>
        <numeric> <optional> <ranges> <set> <span> <string> <unordered_map> <variant> <vector> ${ARGN})
endfunction()

# Compiles neighbours in a folder as one, so the names in their unnamed namespaces must differ. Fewer at a time
# where the tests wait for a single changed file.
function(compile_by_folder target)
    set(batch 16)
    if(CMAKE_BUILD_TYPE STREQUAL "Sanitize" AND target STREQUAL "game")
        set(batch 6)
    endif()

    get_target_property(sources ${target} SOURCES)
    foreach(source IN LISTS sources)
        cmake_path(ABSOLUTE_PATH source)
        cmake_path(GET source PARENT_PATH folder)
        cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${PROJECT_SOURCE_DIR})
        string(MAKE_C_IDENTIFIER ${folder} group)
        list(LENGTH earlier_${group} place)
        list(APPEND earlier_${group} ${source})
        math(EXPR part "${place} / ${batch}")
        set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${group}_${part})
    endforeach()
    set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
    precompile_standard_headers(${target})
endfunction()
