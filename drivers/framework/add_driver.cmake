# qz_add_driver(tgt_a59xx)
# A target driver: the library tgt_a59xx from driver.cpp (DefineDriver) and the device database
# devices.ini in the same folder. The driver's row in profiles.cpp says which optional exports it has.
set(QZ_DRIVER_FRAMEWORK ${CMAKE_CURRENT_LIST_DIR})
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${QZ_DRIVER_FRAMEWORK}/profiles.cpp)

function(qz_add_driver name)
  file(STRINGS ${QZ_DRIVER_FRAMEWORK}/profiles.cpp profile REGEX "{\"${name}\",")
  if(NOT profile)
    message(FATAL_ERROR "${name} has no row in drivers/framework/profiles.cpp")
  endif()
  set(exports)
  foreach(export IN ITEMS HasMemoryInfo EmptyMemoryInfo HasDeviceInfo HasLayout)
    if(profile MATCHES "[ ,]${export}[ ,]")
      list(APPEND exports QZ_${export})
    endif()
  endforeach()

  # The database is kept with plain line ends and embedded with those that its format asks for.
  set(database ${CMAKE_CURRENT_BINARY_DIR}/${name}.ini)
  add_custom_command(
    OUTPUT ${database}
    COMMAND ${CMAKE_COMMAND} -DIN=${CMAKE_CURRENT_SOURCE_DIR}/devices.ini -DOUT=${database}
            -P ${QZ_DRIVER_FRAMEWORK}/database_lines.cmake
    DEPENDS devices.ini ${QZ_DRIVER_FRAMEWORK}/database_lines.cmake VERBATIM)
  configure_file(${QZ_DRIVER_FRAMEWORK}/database.S.in ${name}_database.S @ONLY)
  set(embedded ${CMAKE_CURRENT_BINARY_DIR}/${name}_database.S)
  set_source_files_properties(${embedded} PROPERTIES OBJECT_DEPENDS ${database})

  add_library(${name} MODULE driver.cpp ${QZ_DRIVER_FRAMEWORK}/exports.cpp ${embedded})
  set_target_properties(${name} PROPERTIES PREFIX "")
  target_compile_definitions(${name} PRIVATE QZ_DRIVER="${name}" ${exports})
  target_link_libraries(${name} PRIVATE qz_driver_framework)
  # Nothing but the interface is visible: a shared symbol of the standard library would keep the
  # driver and its state in memory after a host has freed it.
  target_link_options(${name} PRIVATE -Wl,--version-script,${QZ_DRIVER_FRAMEWORK}/exports.map)
  add_custom_command(TARGET ${name} POST_BUILD
    COMMAND driver_check $<TARGET_FILE:${name}> ${CMAKE_CURRENT_SOURCE_DIR}/devices.ini VERBATIM)
  set_property(GLOBAL APPEND PROPERTY QZ_DRIVERS ${name})
endfunction()
