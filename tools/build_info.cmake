# Writes which build this is: the title shows it, and only equal builds play together. So it names the commit by its
# moment, which is the same for the desktop and the page, on every machine. What holds changes of its own is "dev".
# An unchanged file stays as it is, and nothing that was made from it is made again.
#   cmake -D VERSION=1.0 -D PLATFORM=linux -D FILE=build/release/boot/build_info.json -P tools/build_info.cmake
set(ENV{TZ} UTC)
set(git git --no-optional-locks -C ${CMAKE_CURRENT_LIST_DIR}/..)
execute_process(COMMAND ${git} status --porcelain OUTPUT_VARIABLE changes RESULT_VARIABLE fault ERROR_QUIET)
execute_process(COMMAND ${git} log -1 --format=%cd --date=format-local:%Y%m%dT%H%M%SZ
    OUTPUT_VARIABLE build OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
if(changes OR NOT fault STREQUAL 0 OR NOT build)
    set(build dev)
    set(VERSION dev)
endif()
file(CONFIGURE OUTPUT ${FILE} @ONLY CONTENT [[{"build": "@build@", "version": "@VERSION@", "platform": "@PLATFORM@"}
]])
