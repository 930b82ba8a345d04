# The mapping between records and tables, generated into the build tree from the annotated headers.

set(QUENDAR_GENERATED ${PROJECT_BINARY_DIR}/generated)
set(QUENDAR_FINISH_MAPPING ${CMAKE_CURRENT_LIST_DIR}/Finish_Mapping.cmake)

# Adds the schema unit NAME to the library database_schema.
#   FOLDER           where its headers lie, below libs/database_schema
#   HEADERS          without ".h", in the order in which their tables are created; no two units may use the same name
#   OPTIONAL_KEYS    RECORD.MEMBER for each key that the database assigns only if the caller gives none
#   WITHOUT_DEFAULT  the records that have no default constructor, and so no `read_rows`
# Each header X.h gives "database_schema/FOLDER/X-odb.hxx" and a source of its own, so that all cores share the work.
# One more source creates, drops and migrates the unit as a whole.
function(quendar_schema_unit name)
  cmake_parse_arguments(arg "" "FOLDER" "HEADERS;OPTIONAL_KEYS;WITHOUT_DEFAULT" ${ARGN})
  set(folder database_schema/${arg_FOLDER})
  set(output ${QUENDAR_GENERATED}/${folder})
  list(TRANSFORM arg_HEADERS REPLACE ".+" "${PROJECT_SOURCE_DIR}/libs/${folder}/\\0.h" OUTPUT_VARIABLE headers)
  set(inputs ${headers} ${PROJECT_SOURCE_DIR}/libs/database_schema/Column_Rules.h)
  set(mapper ${ODB_COMPILER} --database sqlite --std c++14 --default-pointer std::shared_ptr --generate-query
      -I ${PROJECT_SOURCE_DIR}/libs --output-dir ${output})
  file(MAKE_DIRECTORY ${output})

  foreach(header ${arg_HEADERS})
    set(stem ${output}/${header}-odb)
    add_custom_command(OUTPUT ${stem}.cxx ${stem}.hxx ${stem}.ixx
      COMMAND ${mapper} --generate-session --include-prefix ${folder}
              ${PROJECT_SOURCE_DIR}/libs/${folder}/${header}.h
      COMMAND ${CMAKE_COMMAND} -DHEADER=${PROJECT_SOURCE_DIR}/libs/${folder}/${header}.h -DSTEM=${stem}
              "-DOPTIONAL_KEYS=${arg_OPTIONAL_KEYS}" "-DWITHOUT_DEFAULT=${arg_WITHOUT_DEFAULT}"
              -P ${QUENDAR_FINISH_MAPPING}
      DEPENDS ${inputs} ${QUENDAR_FINISH_MAPPING}
      COMMENT "Mapping ${folder}/${header}.h" VERBATIM)
    list(APPEND sources ${stem}.cxx)
  endforeach()

  # Version 1 of every unit is empty, so the migration to version 2 creates all tables.
  file(CONFIGURE OUTPUT ${output}/Version.h CONTENT "#pragma db model version(1, 2)\n")
  file(CONFIGURE OUTPUT ${output}/Version_1.xml CONTENT [[
<changelog xmlns="http://www.codesynthesis.com/xmlns/odb/changelog" database="sqlite" schema-name="@name@" version="1">
  <model version="1"/>
</changelog>
]])
  add_custom_command(OUTPUT ${output}/${name}-schema.cxx
    COMMAND ${mapper} --generate-schema-only --schema-format separate --schema-name ${name} --at-once
            --input-name ${name} --changelog-in ${output}/Version_1.xml --changelog-out ${output}/Version_2.xml
            ${output}/Version.h ${headers}
    DEPENDS ${inputs}
    COMMENT "Mapping the unit ${name}" VERBATIM)
  list(APPEND sources ${output}/${name}-schema.cxx)

  set_source_files_properties(${sources} PROPERTIES COMPILE_OPTIONS -w)
  target_sources(database_schema PRIVATE ${sources})
endfunction()
