# qz_add_test(<name> SOURCES <files> [LIBRARIES <targets>] [QT])
# One GoogleTest program, run by ctest as one test. With QT the program brings its own main()
# (a QApplication is needed before the first test), so only the library without one is linked.
function(qz_add_test name)
  cmake_parse_arguments(ARG "QT" "" "SOURCES;LIBRARIES" ${ARGN})
  add_executable(${name} ${ARG_SOURCES})
  target_link_libraries(${name} PRIVATE ${ARG_LIBRARIES})
  if(ARG_QT)
    target_link_libraries(${name} PRIVATE GTest::gtest GTest::gmock)
  else()
    target_link_libraries(${name} PRIVATE GTest::gmock GTest::gtest_main)
  endif()
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
  add_test(NAME ${name} COMMAND ${name})
  # File dialogs keep settings: not among the user's own.
  set_tests_properties(${name} PROPERTIES TIMEOUT 300
    ENVIRONMENT "QT_QPA_PLATFORM=offscreen;XDG_CONFIG_HOME=${CMAKE_BINARY_DIR}/tests/settings")
endfunction()
