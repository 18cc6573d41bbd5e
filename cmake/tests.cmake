# qz_add_test(<name> SOURCES <files> [LIBRARIES <targets>] [QT])
# One GoogleTest program, run by ctest as one test. QT: it tests windows (tests/support).
function(qz_add_test name)
  cmake_parse_arguments(ARG "QT" "" "SOURCES;LIBRARIES" ${ARGN})
  add_executable(${name} ${ARG_SOURCES})
  target_link_libraries(${name} PRIVATE ${ARG_LIBRARIES})
  if(ARG_QT)
    target_link_libraries(${name} PRIVATE qz_window_test)
  else()
    target_link_libraries(${name} PRIVATE GTest::gmock GTest::gtest_main)
  endif()
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
  add_test(NAME ${name} COMMAND ${name})
  set_tests_properties(${name} PROPERTIES TIMEOUT 300 ENVIRONMENT "QT_QPA_PLATFORM=offscreen")
endfunction()

# qz_add_c_client(<name> <folder> <libraries>)
# A program in plain C from <name>.c, which knows only the public header in that folder.
function(qz_add_c_client name folder)
  add_executable(${name} ${name}.c)
  set_target_properties(${name} PROPERTIES
    C_STANDARD 11 COMPILE_OPTIONS "-Wall;-Wextra;-Wpedantic;-Werror"
    RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
  target_include_directories(${name} PRIVATE ${folder})
  target_link_libraries(${name} PRIVATE ${ARGN})
endfunction()
