# Completes what the mapper generated for one header:
#   cmake -DSTEM=.../X-odb -DOPTIONAL_KEYS=... -DWITHOUT_DEFAULT=... -P this file

file(READ ${STEM}.hxx declarations)
file(READ ${STEM}.cxx code)

# Queries fetch their rows through the classes of Results.h.
string(REPLACE "#include <odb/pre.hxx>" "#include \"database_schema/Results.h\"\n#include <odb/pre.hxx>" code "${code}")
string(REPLACE "(shared) sqlite::object_result_impl<" "(shared) velmora::io::Keyed_Result<" code "${code}")
string(REPLACE "(shared) sqlite::no_id_object_result_impl<" "(shared) velmora::io::Keyless_Result<" code "${code}")
string(REPLACE "(shared) sqlite::view_result_impl<" "(shared) velmora::io::View_Result<" code "${code}")

# The mapper keeps the low bits of an integer that is too wide for its member, which would make one id of another.
string(REGEX REPLACE
  "sqlite::value_traits<[\n ]*(unsigned int|int|::odb::nullable< int >|obj_traits::id_type|value_type),[\n ]*sqlite::id_integer >::set_value \\([\n ]*([a-z]+),[\n ]*i\\.([A-Za-z0-9_]+)_value,"
  "velmora::io::read_narrow (\\2, \"\\3\", i.\\3_value," code "${code}")

# The templates of Rows.h, for every table and view of the header.
string(APPEND code "\n#include \"database_schema/Rows_Definitions.h\"\n\n")
string(REGEX MATCHALL "class access::(object|view)_traits< [A-Za-z0-9_:]+ >" traits "${declarations}")
foreach(trait ${traits})
  string(REGEX MATCH "(object|view)_traits< ([^ ]+) >" trait ${trait})
  set(record ${CMAKE_MATCH_2})
  if(CMAKE_MATCH_1 STREQUAL "object")
    string(APPEND code "template void velmora::io::insert_row(odb::database&, ${record}&);\n")
  endif()
  string(REGEX REPLACE ".*::" "" name ${record})
  if(NOT ";${WITHOUT_DEFAULT};" MATCHES ";${name};")
    string(APPEND code "template void velmora::io::read_rows(odb::database&, const std::string&, "
                       "const std::function<void(const ${record}&)>&);\n")
  endif()
endforeach()

# The mapper sends NULL for every key that the database may assign, even where the caller gave one.
foreach(key ${OPTIONAL_KEYS})
  string(REGEX MATCH "(.+)\\.(.+)" key ${key})
  set(record ${CMAKE_MATCH_1})
  set(member ${CMAKE_MATCH_2})
  if(NOT "${traits}" MATCHES "::${record} >")
    continue()
  endif()
  set(line "im.${member}_null = true;")
  string(FIND "${code}" "${line}" first)
  string(FIND "${code}" "${line}" last REVERSE)
  if(first EQUAL -1 OR NOT first EQUAL last)
    message(FATAL_ERROR "${STEM}.cxx should have exactly one line '${line}', to be corrected for the key ${key}.")
  endif()
  string(REPLACE "${line}" "im.${member}_null = obj.${member}.null ();" code "${code}")
endforeach()

file(WRITE ${STEM}.cxx "${code}")
