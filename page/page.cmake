# The game as a page: index.html, the program, and all that ships in packed files.
set(own_scripts ${CMAKE_CURRENT_LIST_DIR}/user_folder.js ${CMAKE_CURRENT_LIST_DIR}/typing.js)
target_link_options(velkorin PRIVATE -sENVIRONMENT=web -sFORCE_FILESYSTEM -lwebsocket.js)
foreach(script ${own_scripts})
    target_link_options(velkorin PRIVATE "SHELL:--pre-js ${script}")
endforeach()
set_target_properties(velkorin PROPERTIES LINK_DEPENDS "${own_scripts}")
foreach(file index.html portions.js carrier.js)
    configure_file(${CMAKE_CURRENT_LIST_DIR}/${file} ${CMAKE_BINARY_DIR}/${file} COPYONLY)
endforeach()

find_package(Python3 REQUIRED COMPONENTS Interpreter)
set(pack ${Python3_EXECUTABLE} ${CMAKE_CURRENT_LIST_DIR}/pack.py ${CMAKE_BINARY_DIR})
set(shipped)
foreach(folder assets shaders data/source ai view/units)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*)
    list(APPEND shipped ${files})
endforeach()
add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/packs.js VERBATIM COMMENT "Packing the game's files" COMMAND ${pack}
    DEPENDS ${shipped} ${CMAKE_CURRENT_LIST_DIR}/pack.py ${CMAKE_CURRENT_LIST_DIR}/portions.txt)
add_custom_target(packs DEPENDS ${CMAKE_BINARY_DIR}/packs.js)
# With each link, so that the page never pairs a new velkorin.js with an old program.
add_custom_command(TARGET velkorin POST_BUILD VERBATIM COMMENT "Packing the program"
    COMMAND ${pack} ${CMAKE_BINARY_DIR}/velkorin.wasm)

# Apart from the assets: these come from the browser's cache when only the build is new.
add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/build_info.js ${CMAKE_BINARY_DIR}/build_info.data
    DEPENDS ${CMAKE_BINARY_DIR}/${BUILD_INFO} WORKING_DIRECTORY ${CMAKE_BINARY_DIR} VERBATIM
    COMMAND /usr/share/emscripten/tools/file_packager.py build_info.data --js-output=build_info.js
            --preload ${BUILD_INFO}@/${BUILD_INFO})
add_custom_target(packed_build_info DEPENDS ${CMAKE_BINARY_DIR}/build_info.js)
add_dependencies(velkorin packs packed_build_info)
