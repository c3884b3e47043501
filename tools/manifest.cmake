# cmake -DOUTPUT=FILE -P tools/manifest.cmake: tells which build this is, if the sources come from a repository.
execute_process(COMMAND git rev-parse HEAD OUTPUT_VARIABLE commit OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
execute_process(COMMAND git rev-list --count HEAD OUTPUT_VARIABLE number OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
if(number)
  file(CONFIGURE OUTPUT ${OUTPUT} CONTENT "{\"scmCommitId\": \"${commit}\", \"buildNumber\": \"${number}\"}\n")
endif()
