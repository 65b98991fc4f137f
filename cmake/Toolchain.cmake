# Compiler options of all sources
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_ENABLE_EXPORTS ON) # so that the stack trace of a crash has function names

# Results must not depend on the machine: no fused operations, no fast-math.
add_compile_options(-pthread -Wall -Wextra -Wnon-virtual-dtor -Woverloaded-virtual -Wcomma -Werror
  -ffp-contract=off -fno-omit-frame-pointer -fno-math-errno
  -U__DEPRECATED) # the standard library uses deprecated functions in stable_sort
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -g1")
set(CMAKE_CXX_FLAGS_DEBUG "-O0 -g")

set(CORVANE_SANITIZE "" CACHE STRING "Sanitizers to build with, as in -fsanitize=")
if(CORVANE_SANITIZE)
  add_compile_options(-fsanitize=${CORVANE_SANITIZE} -fno-sanitize-recover=all)
  add_link_options(-fsanitize=${CORVANE_SANITIZE})
  if(CORVANE_SANITIZE MATCHES thread) # it defines operator new, and so do programs that count allocations
    add_link_options(-Wl,-z,muldefs)
  endif()
endif()

find_program(CORVANE_LINKER NAMES ld.lld-22 ld.lld)
if(CORVANE_LINKER)
  add_link_options(--ld-path=${CORVANE_LINKER})
endif()

find_program(CORVANE_CCACHE ccache)
if(CORVANE_CCACHE)
  # Worktrees share the cache, so commands mustn't contain their paths. CMake's own command for precompiled headers does.
  set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -Xclang -include-pch -Xclang <PCH_FILE>)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
    CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CORVANE_CCACHE})
  add_compile_options($<$<COMPILE_LANGUAGE:CXX>:SHELL:-Xclang$<SEMICOLON>-fno-pch-timestamp>)
endif()
