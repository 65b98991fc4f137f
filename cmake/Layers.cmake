include(GoogleTest)

# corvane_precompiled(name [header...] [OPTIONS option...] [USES library...]): precompiles headers that nearly every source needs, and
# the given ones. Headers of the project are only precompiled for screens and their tests, where they halve the time to compile: a
# change to one of them recompiles all sources that use it.
function(corvane_precompiled name)
  cmake_parse_arguments(HEADERS "" "" "OPTIONS;USES" ${ARGN})
  if(NOT EXISTS ${CMAKE_BINARY_DIR}/${name}.cpp)
    file(WRITE ${CMAKE_BINARY_DIR}/${name}.cpp "")
  endif()
  add_library(${name} OBJECT ${CMAKE_BINARY_DIR}/${name}.cpp)
  target_link_libraries(${name} PRIVATE fmt::fmt Threads::Threads ${HEADERS_USES})
  target_include_directories(${name} PRIVATE src/base src/platform)
  target_compile_options(${name} PRIVATE ${HEADERS_OPTIONS})
  set(headers <algorithm> <array> <atomic> <charconv> <chrono> <cmath> <cstring> <functional> <map> <memory> <mutex> <optional> <span>
    <string> <string_view> <unordered_map> <utility> <variant> <vector> <fmt/format.h> <glm/gtc/quaternion.hpp> <glm/mat4x4.hpp>
    ${HEADERS_UNPARSED_ARGUMENTS})
  target_precompile_headers(${name} PRIVATE ${headers})
  if(CORVANE_CCACHE) # It must tell headers apart that differ in comments alone: the compiler compares their sizes.
    set_target_properties(${name} PROPERTIES CXX_COMPILER_LAUNCHER "env;CCACHE_COMMENTS=1;${CMAKE_CXX_COMPILER_LAUNCHER}")
  endif()

  # The precompiled file contains the path of its folder, so that it differs between worktrees. The compiler cache compares this digest
  # of the headers instead.
  list(TRANSFORM headers PREPEND "#include ")
  list(JOIN headers "\n" lines)
  file(CONFIGURE OUTPUT ${name}.h CONTENT "${lines}\n" @ONLY)
  set(digest CMakeFiles/${name}.dir/cmake_pch.hxx.pch.sum)
  set(target_options "")
  if(CMAKE_CROSSCOMPILING)
    set(target_options --target=${CMAKE_CXX_COMPILER_TARGET} --sysroot=${CMAKE_SYSROOT})
  endif()
  add_custom_command(OUTPUT ${digest}
    COMMAND ${CMAKE_CXX_COMPILER} ${target_options} -std=c++20 -pthread -I${CMAKE_SOURCE_DIR}/src/base -I${CMAKE_SOURCE_DIR}/src/platform
      -E -P -MD -MF ${name}.d -MT ${digest} -x c++ ${name}.h -o ${name}.all
    COMMAND ${CMAKE_COMMAND} -E sha256sum ${name}.all > ${digest}
    DEPENDS ${name}.h DEPFILE ${name}.d WORKING_DIRECTORY ${CMAKE_BINARY_DIR} VERBATIM)
  add_custom_target(${name}_digest DEPENDS ${digest})
endfunction()

# Lets a target use the precompiled headers for its kind. `layers`: those it belongs to or sees; with the layer of the screens it gets
# the headers for screens. `suffix`: "_tests" for tests, else empty
function(corvane_use_precompiled name layers suffix)
  set(precompiled precompiled${suffix})
  if("front" IN_LIST layers)
    set(precompiled precompiled_for_screens${suffix})
    if(CORVANE_DRAFT)
      target_compile_options(${name} PRIVATE -O0)
    endif()
  endif()
  target_precompile_headers(${name} REUSE_FROM ${precompiled})
  add_dependencies(${name} ${precompiled}_digest)
endfunction()

set(screen_headers <runtime/Component.h> <runtime/Object.h> <runtime/Routine.h> <runtime/Find.h> <runtime/Instantiate.h> <drawing/Painter.h>
  <drawing/Theme.h> <ui/Button.h> <ui/Image.h> <ui/Label.h> <ui/ListView.h> <ui/ProgressBar.h> <ui/Toggle.h> <ui/Tween.h> <ui/Input.h>
  <assets/Assets.h> <assets/Template.h> <core/Items.h> <core/EnumHelper.h> <core/Delegate.h> <core/Singleton.h> <core/BusEvent.h>
  <data/ItemData.h> <data/ItemTables.h> <locale/TR.h> <net/Packet.h> <text/Json.h>)
set(for_tests USES GTest::gmock OPTIONS -O0) # as the tests: options have to match
option(CORVANE_DRAFT "Don't optimise screens and programs, so that they build faster" OFF)
corvane_precompiled(precompiled)
corvane_precompiled(precompiled_tests <gmock/gmock.h> ${for_tests})
corvane_precompiled(precompiled_for_screens ${screen_headers} OPTIONS $<$<BOOL:${CORVANE_DRAFT}>:-O0>)
corvane_precompiled(precompiled_for_screens_tests <gmock/gmock.h> ${screen_headers} ${for_tests})

# corvane_layer(name [FOLDER folder] [SEES layer...] [USES library...] [TESTS_SEE layer...]): a static library from src/<name> or the
# folder, and <name>_tests from the tests/ folders below it. Only the layer itself can include headers of USES.
function(corvane_layer name)
  cmake_parse_arguments(LAYER "" "FOLDER" "SEES;USES;TESTS_SEE" ${ARGN})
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
  corvane_use_precompiled(${name} "${name}" "")
  if(tests)
    corvane_tests(${name}_tests "${name};${LAYER_TESTS_SEE}" "${tests}")
  endif()
endfunction()

function(corvane_tests name layers sources)
  add_executable(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${layers} GTest::gmock GTest::gtest_main)
  corvane_use_precompiled(${name} "${layers}" _tests)
  target_compile_options(${name} PRIVATE -O0) # twice as fast to build
  add_dependencies(${name} assets)
  set(timeout 600) # also enough on a busy machine, which takes three times as long
  if(CORVANE_SANITIZE OR CMAKE_CROSSCOMPILING)
    set(timeout 1200) # the playthrough of all windows takes about ten minutes
  endif()
  gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} NO_PRETTY_VALUES PROPERTIES TIMEOUT ${timeout})
endfunction()

# corvane_program(name folder [SEES layer...] [USES library...]): a program from all sources of a folder.
function(corvane_program name folder)
  cmake_parse_arguments(PROGRAM "" "" "SEES;USES" ${ARGN})
  file(GLOB_RECURSE sources RELATIVE ${CMAKE_SOURCE_DIR} CONFIGURE_DEPENDS ${folder}/*.cpp)
  if(sources)
    add_executable(${name} ${sources})
    target_include_directories(${name} PRIVATE ${folder})
    target_link_libraries(${name} PRIVATE ${PROGRAM_SEES} ${PROGRAM_USES} fmt::fmt)
    corvane_use_precompiled(${name} "${PROGRAM_SEES}" "")
    if(NOT name STREQUAL assetc)
      add_dependencies(${name} assets)
    endif()
  endif()
endfunction()

# Tests that start whole programs
function(corvane_program_tests name folder)
  cmake_parse_arguments(PROGRAM "" "" "SEES" ${ARGN})
  file(GLOB_RECURSE sources RELATIVE ${CMAKE_SOURCE_DIR} CONFIGURE_DEPENDS ${folder}/*.cpp)
  if(sources)
    corvane_tests(${name} "${PROGRAM_SEES}" "${sources}")
  endif()
endfunction()
