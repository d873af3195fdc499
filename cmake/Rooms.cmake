# Every build begins by refusing includes against the direction of the rooms.
add_custom_target(rooms COMMAND /usr/bin/python3 ${CMAKE_SOURCE_DIR}/cmake/rooms.py ${CMAKE_SOURCE_DIR} VERBATIM)

# Players get one library. Where tests are built each room is a shared library of its own: a program links it whole,
# in no time, and stays small.
if(BUILD_TESTING)
    set(QZK_ROOM_KIND SHARED)
    set(QZK_WHOLE DEFAULT)
else()
    set(QZK_ROOM_KIND STATIC)
    set(QZK_WHOLE WHOLE_ARCHIVE) # much of a room is found by registration only
endif()

# qzk_precompile(NAME HEADERS header... [OPTIONS option...])
# System headers, compiled once for all targets that name them in qzk_use_precompiled.
function(qzk_precompile name)
    cmake_parse_arguments(PCH "" "" "HEADERS;OPTIONS" ${ARGN})
    file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/generated/empty.cpp CONTENT "")
    add_library(${name} OBJECT EXCLUDE_FROM_ALL ${CMAKE_BINARY_DIR}/generated/empty.cpp)
    target_precompile_headers(${name} PRIVATE ${PCH_HEADERS})
    target_compile_options(${name} PRIVATE ${PCH_OPTIONS})
    set_target_properties(${name} PROPERTIES QZK_OPTIONS "${PCH_OPTIONS}")
endfunction()

function(qzk_use_precompiled target name)
    target_precompile_headers(${target} REUSE_FROM ${name})
    get_target_property(options ${name} QZK_OPTIONS)
    target_compile_options(${target} PRIVATE ${options})
endfunction()

set(QZK_COMMON_HEADERS
    <algorithm> <array> <chrono> <cmath> <cstdint> <cstring> <deque> <functional> <list> <map> <memory> <mutex>
    <numeric> <optional> <ranges> <set> <span> <string> <string_view> <unordered_map> <unordered_set> <utility>
    <variant> <vector> <rapidjson/document.h>)
qzk_precompile(headers HEADERS ${QZK_COMMON_HEADERS})
# For the rooms that seldom change and in which every test spends its time.
qzk_precompile(headers_optimised HEADERS ${QZK_COMMON_HEADERS} OPTIONS $<$<CONFIG:Debug>:-O1>)

# qzk_room(NAME DIRS folder... [EXCEPT folder...] USES target... [OPTIMISED])
# A library of every source below the folders.
function(qzk_room name)
    cmake_parse_arguments(ROOM "OPTIMISED" "" "DIRS;USES;EXCEPT" ${ARGN})
    set(sources)
    foreach(dir ${ROOM_DIRS})
        file(GLOB_RECURSE found RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} CONFIGURE_DEPENDS ${dir}/*.cpp)
        list(APPEND sources ${found})
    endforeach()
    foreach(dir ${ROOM_EXCEPT})
        list(FILTER sources EXCLUDE REGEX "^${dir}(/|$)")
    endforeach()

    add_library(${name} ${QZK_ROOM_KIND} ${sources})
    set_target_properties(${name} PROPERTIES OUTPUT_NAME qzk_${name} DEFINE_SYMBOL "")
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/Classes)
    target_link_libraries(${name} PUBLIC ${ROOM_USES})
    add_dependencies(${name} rooms)
    if(ROOM_OPTIMISED)
        qzk_use_precompiled(${name} headers_optimised)
    else()
        qzk_use_precompiled(${name} headers)
    endif()
endfunction()

# qzk_schemas(NAME schema...)
# Compiles FlatBuffers schemas to <name>_generated.h, included as "schemas/<name>_generated.h".
function(qzk_schemas name)
    set(out ${CMAKE_BINARY_DIR}/generated/schemas)
    set(headers)
    foreach(schema ${ARGN})
        get_filename_component(stem ${schema} NAME_WE)
        get_filename_component(path ${schema} ABSOLUTE)
        add_custom_command(OUTPUT ${out}/${stem}_generated.h
            COMMAND ${FLATC} --cpp --cpp-std c++17 --scoped-enums --gen-mutable --no-warnings -o ${out} ${path}
            DEPENDS ${path} VERBATIM)
        list(APPEND headers ${out}/${stem}_generated.h)
    endforeach()
    add_custom_target(${name}_headers DEPENDS ${headers})
    add_library(${name} INTERFACE)
    add_dependencies(${name} ${name}_headers)
    target_include_directories(${name} SYSTEM INTERFACE ${CMAKE_BINARY_DIR}/generated)
    target_link_libraries(${name} INTERFACE PkgConfig::FlatBuffers)
endfunction()
