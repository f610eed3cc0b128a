# The buildings' check reads the files with the standard library alone.
find_program(PYTHON3 python3)
if(PYTHON3)
    add_test(NAME art.buildings COMMAND ${PYTHON3} ${CMAKE_SOURCE_DIR}/forge/buildings/check_models.py)
    add_test(NAME art.buildings_check COMMAND ${PYTHON3} ${CMAKE_SOURCE_DIR}/forge/buildings/test_check_models.py)
endif()

# Whatever ships must have its place among the page's portions.
if(PYTHON3)
    add_test(NAME art.portions COMMAND ${PYTHON3} ${CMAKE_SOURCE_DIR}/page/pack.py --check)
endif()

# People: the game draws plain boxes when a file fails this check. It needs a Python with numpy and zstandard.
foreach(python python3 /usr/bin/python3)
    if(NOT FORGE_PYTHON)
        execute_process(COMMAND ${python} -c "import numpy, zstandard" RESULT_VARIABLE missing OUTPUT_QUIET ERROR_QUIET)
        if(missing EQUAL 0)
            set(FORGE_PYTHON ${python} CACHE STRING "a Python that has numpy and zstandard")
        endif()
    endif()
endforeach()
if(FORGE_PYTHON)
    add_test(NAME art.people COMMAND ${FORGE_PYTHON} ${CMAKE_SOURCE_DIR}/forge/people/audit.py)
    add_test(NAME art.people_audit COMMAND ${FORGE_PYTHON} ${CMAKE_SOURCE_DIR}/forge/people/test_audit.py)
    execute_process(COMMAND ${FORGE_PYTHON} -c "import PIL" RESULT_VARIABLE missing OUTPUT_QUIET ERROR_QUIET)
    if(missing EQUAL 0)
        add_test(NAME art.people_owners COMMAND ${FORGE_PYTHON} ${CMAKE_SOURCE_DIR}/forge/people/owners.py)
        add_test(NAME art.people_by_hand COMMAND ${FORGE_PYTHON} ${CMAKE_SOURCE_DIR}/forge/people/test_resave_albedo.py)
    endif()
else()
    message(STATUS "no Python with numpy and zstandard: the art of people isn't checked")
endif()

# Machines, ships and planes: what turns must stand where the game turns it.
if(PYTHON3)
    add_test(NAME art.machines COMMAND ${PYTHON3} ${CMAKE_SOURCE_DIR}/forge/machines/check_machines.py)
    add_test(NAME art.machines_check COMMAND ${PYTHON3} ${CMAKE_SOURCE_DIR}/forge/machines/test_check_machines.py)
endif()
