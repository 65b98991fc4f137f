# Installs the game as bin/corvane, with its data in share/corvane.
include(GNUInstallDirs)
install(PROGRAMS $<TARGET_FILE:client> DESTINATION ${CMAKE_INSTALL_BINDIR} RENAME corvane)
install(DIRECTORY ${CMAKE_BINARY_DIR}/assets DESTINATION share/corvane PATTERN keys.txt EXCLUDE)
install(FILES CREDITS.md DESTINATION share/doc/corvane)

# Data of the local server
install(FILES devserver/world.json DESTINATION share/corvane/server/devserver)
install(DIRECTORY devserver/pictures DESTINATION share/corvane/server/devserver)
install(DIRECTORY assets/maps DESTINATION share/corvane/server/assets FILES_MATCHING PATTERN "*.txt")
install(FILES assets/tables/AtlasInfo.csv assets/tables/AtlasConfig.csv DESTINATION share/corvane/server/assets/tables)

# Menu entry, data for software centres, icons and manual: assetc writes them with the game's texts
install(CODE "get_filename_component(prefix \${CMAKE_INSTALL_PREFIX} ABSOLUTE)
execute_process(COMMAND ${CMAKE_CROSSCOMPILING_EMULATOR} $<TARGET_FILE:assetc> desktop \$ENV{DESTDIR}\${prefix}/share \${prefix}/${CMAKE_INSTALL_BINDIR}/corvane
  WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMAND_ERROR_IS_FATAL ANY)")
