include(GoogleTest)

# Headers of others that nearly every source reads, parsed once: a third of the time to compile. Our own are not here, or
# a change to one would build everything.
function(corvane_precompiled name)
  file(WRITE ${CMAKE_BINARY_DIR}/${name}.cpp "")
  add_library(${name} OBJECT ${CMAKE_BINARY_DIR}/${name}.cpp)
  target_link_libraries(${name} PRIVATE fmt::fmt Threads::Threads)
  target_precompile_headers(${name} PRIVATE <algorithm> <array> <atomic> <charconv> <chrono> <cmath> <cstring> <functional> <map>
    <memory> <mutex> <optional> <span> <string> <string_view> <unordered_map> <utility> <variant> <vector> <fmt/format.h>
    <glm/gtc/quaternion.hpp> <glm/mat4x4.hpp> ${ARGN})
endfunction()
corvane_precompiled(precompiled)
corvane_precompiled(precompiled_for_tests <gmock/gmock.h>)
target_compile_options(precompiled_for_tests PRIVATE -O0)
target_link_libraries(precompiled_for_tests PRIVATE GTest::gmock)

# corvane_layer(name [FOLDER folder] [SEES layer...] [USES library...]): one static library from src/<name> or the
# folder, and <name>_tests from the tests/ folders below it. Headers of USES stay inside the layer.
function(corvane_layer name)
  cmake_parse_arguments(LAYER "" "FOLDER" "SEES;USES" ${ARGN})
  if(NOT LAYER_FOLDER)
    set(LAYER_FOLDER src/${name})
  endif()
  file(GLOB_RECURSE sources RELATIVE ${CMAKE_SOURCE_DIR} CONFIGURE_DEPENDS ${LAYER_FOLDER}/*.cpp)
  set(tests ${sources})
  list(FILTER tests INCLUDE REGEX "/tests/")
  list(FILTER sources EXCLUDE REGEX "/tests/|/main/")
  if(NOT sources)
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE ${LAYER_SEES})
    target_include_directories(${name} INTERFACE ${LAYER_FOLDER})
    return()
  endif()
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC ${LAYER_FOLDER})
  target_link_libraries(${name} PUBLIC ${LAYER_SEES} fmt::fmt Threads::Threads PRIVATE ${LAYER_USES})
  target_precompile_headers(${name} REUSE_FROM precompiled)
  if(tests)
    corvane_tests(${name}_tests ${name} "${tests}")
  endif()
endfunction()

function(corvane_tests name library sources)
  add_executable(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${library} GTest::gmock GTest::gtest_main)
  target_precompile_headers(${name} REUSE_FROM precompiled_for_tests)
  target_compile_options(${name} PRIVATE -O0) # twice as fast to build
  gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} PROPERTIES TIMEOUT 120)
endfunction()

# corvane_program(name folder [SEES layer...] [USES library...]): a program from all sources of a folder.
function(corvane_program name folder)
  cmake_parse_arguments(PROGRAM "" "" "SEES;USES" ${ARGN})
  file(GLOB_RECURSE sources RELATIVE ${CMAKE_SOURCE_DIR} CONFIGURE_DEPENDS ${folder}/*.cpp)
  if(sources)
    add_executable(${name} ${sources})
    target_include_directories(${name} PRIVATE ${folder})
    target_link_libraries(${name} PRIVATE ${PROGRAM_SEES} ${PROGRAM_USES} fmt::fmt)
    target_precompile_headers(${name} REUSE_FROM precompiled)
  endif()
endfunction()

# Tests that start whole programs.
function(corvane_program_tests name folder)
  cmake_parse_arguments(PROGRAM "" "" "SEES" ${ARGN})
  file(GLOB_RECURSE sources RELATIVE ${CMAKE_SOURCE_DIR} CONFIGURE_DEPENDS ${folder}/*.cpp)
  if(sources)
    corvane_tests(${name} "${PROGRAM_SEES}" "${sources}")
  endif()
endfunction()
