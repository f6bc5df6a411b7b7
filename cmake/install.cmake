# `cmake --install build` and the Debian packages: docs/packages.md.
include(GNUInstallDirs)

install(TARGETS vantorel COMPONENT game)
set(data ${CMAKE_INSTALL_DATADIR}/vantorel) # gameOptions() in src/app/app.cpp looks here
install(DIRECTORY assets DESTINATION ${data} COMPONENT game
        PATTERN assets/texts EXCLUDE PATTERN assets/sounds EXCLUDE) # the build has merged and rendered these
install(DIRECTORY ${CMAKE_BINARY_DIR}/sounds ${CMAKE_BINARY_DIR}/content DESTINATION ${data} COMPONENT game)
install(FILES packaging/vantorel.desktop DESTINATION ${CMAKE_INSTALL_DATADIR}/applications COMPONENT game)
install(FILES assets/art/icon_main.svg DESTINATION ${CMAKE_INSTALL_DATADIR}/icons/hicolor/scalable/apps
        RENAME vantorel.svg COMPONENT game)

if(BUILD_SERVER)
    install(TARGETS vantorel-server COMPONENT server)
    install(FILES docs/server.md DESTINATION ${CMAKE_INSTALL_DATADIR}/doc/vantorel-server COMPONENT server)
endif()

file(STRINGS src/core/platform.h version REGEX "appVersion = ")
string(REGEX REPLACE ".*\"(.*)\".*" "\\1" CPACK_PACKAGE_VERSION "${version}")
set(CPACK_GENERATOR DEB)
set(CPACK_PACKAGE_NAME vantorel)
set(CPACK_PACKAGE_CONTACT "Vantorel <vantorel@localhost>")
set(CPACK_PACKAGING_INSTALL_PREFIX /usr)
set(CPACK_STRIP_FILES ON)
set(CPACK_COMPONENTS_ALL game server)
set(CPACK_DEB_COMPONENT_INSTALL ON)
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)

set(CPACK_DEBIAN_GAME_PACKAGE_NAME vantorel)
set(CPACK_DEBIAN_GAME_PACKAGE_SECTION games)
# For secure servers, web pages such as the sign-in, and drawing by the graphics card: SDL loads OpenGL when it starts.
set(CPACK_DEBIAN_GAME_PACKAGE_RECOMMENDS "ca-certificates, xdg-utils, libegl1, libgl1")
set(CPACK_COMPONENT_GAME_DESCRIPTION [[
cooking game
Fry, glaze and serve what the customers of 22 food trucks order, before they
run out of patience. The coins from 820 levels buy better kitchens. The game
needs no account and no internet connection.]])
# The fonts are those of tools/packages.txt.
file(STRINGS tools/packages.txt fonts REGEX "^fonts-")
list(JOIN fonts ", " CPACK_DEBIAN_GAME_PACKAGE_DEPENDS)

set(CPACK_DEBIAN_SERVER_PACKAGE_NAME vantorel-server)
set(CPACK_DEBIAN_SERVER_PACKAGE_SECTION games)
set(CPACK_DEBIAN_SERVER_PACKAGE_RECOMMENDS "ca-certificates, postgresql")
set(CPACK_COMPONENT_SERVER_DESCRIPTION [[
server of the cooking game Vantorel
Players on different machines meet on it in teams, chats and leaderboards. It
needs a PostgreSQL database. /usr/share/doc/vantorel-server/server.md says how
to set it up.]])
include(CPack)

if(BUILD_SERVER AND OPTIMISE_ALL)
    add_custom_target(packages COMMAND cpack --config ${CMAKE_BINARY_DIR}/CPackConfig.cmake -B ${CMAKE_BINARY_DIR}/packages
                      WORKING_DIRECTORY ${CMAKE_BINARY_DIR} COMMENT "Making the Debian packages" VERBATIM)
    add_dependencies(packages vantorel vantorel-server)
endif()
