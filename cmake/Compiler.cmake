# Language, warnings and code generation, the same for every target.

set(QUENDAR_SANITIZER "" CACHE STRING "The value of -fsanitize, or empty for the optimised build")

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_CXX_SCAN_FOR_MODULES OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Routes depend on single-precision rounding, so no operations are fused.
set(QUENDAR_NUMBER_FLAGS -ffp-contract=off)

# -g1 gives stack traces their lines. A host's compiler may know warnings that ours doesn't.
add_compile_options(-Wall -Wextra ${QUENDAR_NUMBER_FLAGS} -g1 -fmacro-prefix-map=${PROJECT_SOURCE_DIR}/=)
if(PROJECT_IS_TOP_LEVEL)
  add_compile_options(-Werror)
endif()

if(QUENDAR_SANITIZER)
  add_compile_options(-O1 -fsanitize=${QUENDAR_SANITIZER} -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_compile_definitions(_GLIBCXX_ASSERTIONS)
  # Instrumented code makes g++ warn about paths that don't exist; the optimised build keeps these warnings.
  add_compile_options(-Wno-maybe-uninitialized -Wno-array-bounds -Wno-stringop-overflow -Wno-restrict)
  add_link_options(-fsanitize=${QUENDAR_SANITIZER})
else()
  add_compile_options(-O2)
  add_compile_definitions(NDEBUG)
endif()

# g++ 12 sees an overlap in every `"text" + std::string` (its bug 105651).
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU" AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
  add_compile_options(-Wno-restrict)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
endif()

find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()
