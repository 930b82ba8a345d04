# The three kinds of target. Each takes every .cpp below the folder that calls it.

function(quendar_sources_below folder result)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  set(${result} ${sources} PARENT_SCOPE)
endfunction()

# An object library. Whatever links it gets its objects and those of the libraries that it USES, so that the shared
# library, the tests and the benchmarks all run the same code, compiled once. Two libraries share a folder by naming files:
# one takes ONLY those, the other all EXCEPT them.
function(quendar_library name)
  cmake_parse_arguments(arg "" "" "USES;PRIVATE;ONLY;EXCEPT" ${ARGN})
  quendar_sources_below(${CMAKE_CURRENT_SOURCE_DIR} sources)
  foreach(file ${arg_EXCEPT})
    list(REMOVE_ITEM sources ${CMAKE_CURRENT_SOURCE_DIR}/${file})
  endforeach()
  if(arg_ONLY)
    set(sources ${arg_ONLY})
  endif()
  if(NOT sources)
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE ${arg_USES})
    return()
  endif()
  add_library(${name} OBJECT ${sources})
  target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/libs)
  target_link_libraries(${name} PUBLIC ${arg_USES} PRIVATE ${arg_PRIVATE})
  if(NOT QUENDAR_SANITIZER)
    target_compile_options(${name} PRIVATE -O3)  # a day then takes some 3 % less time
  endif()
  # CMake itself hands on only the objects of a library that is linked directly.
  target_sources(${name} INTERFACE
    $<$<NOT:$<STREQUAL:$<TARGET_PROPERTY:TYPE>,OBJECT_LIBRARY>>:$<TARGET_OBJECTS:${name}>>)
endfunction()

# The program test_NAME. It runs in the build tree, so that logs stay out of the sources.
function(quendar_test name)
  cmake_parse_arguments(arg "" "" "USES" ${ARGN})
  quendar_sources_below(${CMAKE_CURRENT_SOURCE_DIR} sources)
  add_executable(test_${name} ${sources})
  target_link_libraries(test_${name} PRIVATE ${arg_USES} test_support GTest::gmock GTest::gtest_main)
  target_compile_definitions(test_${name} PRIVATE TEST_SOURCE_DIR="${CMAKE_CURRENT_SOURCE_DIR}")
  add_test(NAME ${name} COMMAND test_${name})
  set_tests_properties(${name} PROPERTIES TIMEOUT 900)
endfunction()

# The program bench_NAME.
function(quendar_benchmark name)
  cmake_parse_arguments(arg "" "" "USES" ${ARGN})
  quendar_sources_below(${CMAKE_CURRENT_SOURCE_DIR} sources)
  add_executable(bench_${name} ${sources})
  target_include_directories(bench_${name} PRIVATE ${PROJECT_SOURCE_DIR}/bench)
  target_link_libraries(bench_${name} PRIVATE ${arg_USES} test_support)
endfunction()

# Adds every folder below this one that has a CMakeLists.txt.
function(quendar_add_subdirectories)
  file(GLOB lists CONFIGURE_DEPENDS */CMakeLists.txt)
  foreach(list ${lists})
    cmake_path(GET list PARENT_PATH folder)
    add_subdirectory(${folder})
  endforeach()
endfunction()
