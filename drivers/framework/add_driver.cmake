# qz_add_driver(tgt_a59xx)
# A target driver: the library tgt_a59xx from driver.cpp (DefineDriver) and the device database
# devices.ini in the same folder. The driver's row in profiles.cpp says which optional exports it has.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_CURRENT_LIST_DIR}/profiles.cpp)

function(qz_add_driver name)
  add_library(${name}_definition OBJECT driver.cpp)
  target_link_libraries(${name}_definition PRIVATE qz_driver_framework)
  qz_add_driver_library(${name} ${name} ${CMAKE_CURRENT_SOURCE_DIR}/devices.ini)
  qz_add_driver_check(${name} ${name})
  add_custom_command(TARGET ${name}_check POST_BUILD COMMAND ${name}_check VERBATIM)
  add_dependencies(${name} ${name}_check)
  set_property(GLOBAL APPEND PROPERTY QZ_DRIVERS ${name})
endfunction()

# The object library <target>_database: a database in its plain form, and the name of its driver.
function(qz_add_driver_database target name devices)
  set(database ${CMAKE_CURRENT_BINARY_DIR}/${target}.ini)
  cmake_path(GET devices PARENT_PATH folder)
  file(GLOB family CONFIGURE_DEPENDS ${folder}/../family.ini)
  add_custom_command(
    OUTPUT ${database}
    COMMAND write_database ${devices} ${database} ${name} ${family}
    DEPENDS ${devices} ${family} VERBATIM)
  configure_file(${CMAKE_CURRENT_FUNCTION_LIST_DIR}/database.S.in ${target}_database.S @ONLY)
  set(embedded ${CMAKE_CURRENT_BINARY_DIR}/${target}_database.S)
  set_source_files_properties(${embedded} PROPERTIES OBJECT_DEPENDS ${database})
  add_library(${target}_database OBJECT ${embedded})
endfunction()

# The driver `name` with any database. Tests use it for devices that are not shipped.
function(qz_add_driver_library target name devices)
  set(framework ${CMAKE_CURRENT_FUNCTION_LIST_DIR})
  file(STRINGS ${framework}/profiles.cpp profile REGEX "{\"${name}\",")
  if(NOT profile)
    message(FATAL_ERROR "${name} has no row in drivers/framework/profiles.cpp")
  endif()
  set(hidden "")
  if(profile MATCHES "NoMemoryInfo")
    string(APPEND hidden "QZ_DRV_DEV_GetMemoryInfo; ")
  endif()
  if(profile MATCHES "NoDeviceInfo")
    string(APPEND hidden "QZ_DRV_PROG_CMD_GetDeviceInfo; ")
  endif()
  if(profile MATCHES "NoLayout")
    string(APPEND hidden "QZ_DRV_CNT_GetLayout; QZ_DRV_CNT_GetMaxSites; ")
  endif()

  qz_add_driver_database(${target} ${name} ${devices})
  add_library(${target} MODULE $<TARGET_OBJECTS:${name}_definition>
              $<TARGET_OBJECTS:qz_driver_exports> $<TARGET_OBJECTS:${target}_database>)
  set_target_properties(${target} PROPERTIES PREFIX "")
  target_link_libraries(${target} PRIVATE qz_driver_framework)
  # Nothing but the interface is visible: a shared symbol of the standard library would keep the
  # driver and its state in memory after a host has freed it.
  configure_file(${framework}/exports.map ${target}.map @ONLY)
  target_link_options(${target} PRIVATE
                      -Wl,--version-script,${CMAKE_CURRENT_BINARY_DIR}/${target}.map)
endfunction()

# The program <target>_check, which looks for mistakes in the driver `name` with the database that
# qz_add_driver_database made for `target`.
function(qz_add_driver_check target name)
  add_executable(${target}_check $<TARGET_OBJECTS:${name}_definition> $<TARGET_OBJECTS:driver_check>
                 $<TARGET_OBJECTS:${target}_database>)
  target_link_libraries(${target}_check PRIVATE qz_driver_framework)
  set_target_properties(${target}_check PROPERTIES
    RUNTIME_OUTPUT_DIRECTORY ${CMAKE_CURRENT_BINARY_DIR})
endfunction()
