# Writes CodeDigests.h, with a digest of each source that affects the content of assets. When one changes, assetc makes the assets of
# the steps that use it again.
cmake_minimum_required(VERSION 3.25)
get_filename_component(root ${CMAKE_CURRENT_LIST_DIR} DIRECTORY)

if(CMAKE_SCRIPT_MODE_FILE) # cmake -DOUTPUT=FILE "-DSOURCES=..." -P cmake/CodeDigests.cmake
  set(lines "")
  foreach(source ${SOURCES})
    file(MD5 ${root}/${source} digest)
    string(REGEX REPLACE "^(tools/assetc|src)/" "" name ${source})
    string(APPEND lines "    {\"${name}\", \"${digest}\"},\n")
  endforeach()
  file(CONFIGURE OUTPUT ${OUTPUT} @ONLY CONTENT "#pragma once\n#include <string_view>\n#include <utility>\n
inline constexpr std::pair<std::string_view, std::string_view> CodeDigests[] = {\n${lines}};\n")
  return()
endif()

set(shared_sources base/locale/Translations base/map/SectorGrids platform/animation/AnimationClip platform/drawing/LowPoly platform/drawing/ModelWriter platform/drawing/PathShape
  platform/drawing/PictureFile platform/drawing/ThemeReader platform/land/Landscape platform/tables/Csv platform/tables/TableFile
  platform/tables/TableText)
list(TRANSFORM shared_sources PREPEND ${root}/src/)
list(TRANSFORM shared_sources APPEND .cpp)
file(GLOB_RECURSE sources RELATIVE ${root} CONFIGURE_DEPENDS ${root}/tools/assetc/*.h ${root}/tools/assetc/*.cpp ${shared_sources})
set(header ${CMAKE_BINARY_DIR}/digests/CodeDigests.h)
add_custom_command(OUTPUT ${header} COMMAND ${CMAKE_COMMAND} -DOUTPUT=${header} "-DSOURCES=${sources}" -P ${CMAKE_CURRENT_LIST_FILE}
  DEPENDS ${sources} ${CMAKE_CURRENT_LIST_FILE} WORKING_DIRECTORY ${root} COMMENT "Digests of the asset compiler" VERBATIM)
target_sources(assetc PRIVATE ${header})
target_include_directories(assetc PRIVATE ${CMAKE_BINARY_DIR}/digests)
