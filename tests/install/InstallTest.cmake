# Installs for a prefix of its own, into a folder that stands for the machine's root: the links and the services' units lead
# to the programs below that prefix.
set(prefix /opt/plant)
file(REMOVE_RECURSE ${STAGE})
execute_process(COMMAND ${CMAKE_COMMAND} -E env DESTDIR=${STAGE} ${CMAKE_COMMAND} --install ${BUILD} --prefix ${prefix}
    OUTPUT_QUIET COMMAND_ERROR_IS_FATAL ANY)

set(programs ${prefix}/bin/NVTalvik_Client ${prefix}/bin/NVTalvik_Watch ${prefix}/bin/NVTalvik_Admin)
foreach(service IN ITEMS exporter browsers handhelds)
    file(STRINGS ${STAGE}${prefix}/lib/systemd/system/nvtalvik-${service}.service start REGEX "^ExecStart=")
    string(REPLACE "ExecStart=" "" program "${start}")
    list(APPEND programs "${program}")
endforeach()
foreach(program IN LISTS programs)
    file(REAL_PATH "${STAGE}${program}" real)
    if(NOT EXISTS "${real}" OR NOT real MATCHES "^${STAGE}${prefix}/libexec/nvtalvik/NVTalvik_")
        message(SEND_ERROR "${program} leads to ${real}")
    endif()
endforeach()
file(REMOVE_RECURSE ${STAGE})
