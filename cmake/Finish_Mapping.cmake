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

# A row that is looked for by its key goes the same way, and errors name the row that they are about.
string(REGEX REPLACE
  "(st \\(sts\\.find_statement \\(\\)\\);[\n ]*st\\.execute \\(\\);[\n ]*auto_result ar \\(st\\);[\n ]*select_statement::result r) \\(st\\.fetch \\(\\)\\)"
  "\\1 (velmora::io::fetch_found (st, imb, *id))" code "${code}")
string(REPLACE "init (obj, sts.image (), &db);"
  "velmora::io::naming_row (st.handle (), [&] {return id;}, [&] {init (obj, sts.image (), &db);});" code "${code}")
string(REGEX REPLACE
  "if \\(i\\.([A-Za-z0-9_]+)_null\\)([\n ]*v = ptr_traits::pointer_type \\(\\);[^;]*;[^;]*;[^;]*)static_cast<sqlite::database\\*> \\(db\\)->load<[\n ]*obj_traits::object_type > \\(id\\)"
  "if (i.\\1_null)\\2velmora::io::load_reference<obj_traits::object_type> (*static_cast<sqlite::database*> (db), \"\\1\", id)"
  code "${code}")

# A reference that the mapper refuses to store as NULL is refused as NULL from files without constraints too.
set(unchecked "${code}")
set(code "")
while("${unchecked}" MATCHES "i\\.([A-Za-z0-9_]+)_null = is_null;[\n ]*}[\n ]*else[\n ]*throw null_pointer \\(\\);")
  set(member ${CMAKE_MATCH_1})
  string(FIND "${unchecked}" "${CMAKE_MATCH_0}" begin)
  string(LENGTH "${CMAKE_MATCH_0}" length)
  math(EXPR end "${begin} + ${length}")
  string(SUBSTRING "${unchecked}" 0 ${end} checked)
  string(SUBSTRING "${unchecked}" ${end} -1 unchecked)
  string(APPEND code "${checked}")
  # The record is read right after it is written.
  string(FIND "${unchecked}" "if (i.${member}_null)" begin)
  string(SUBSTRING "${unchecked}" 0 ${begin} checked)
  string(SUBSTRING "${unchecked}" ${begin} -1 unchecked)
  string(APPEND code "${checked}if (i.${member}_null) velmora::io::refuse_null (\"${member}\");\n      ")
endwhile()
string(APPEND code "${unchecked}")

# The templates of Rows.h, for every table and view of the header.
string(APPEND code "\n#include \"database_schema/Rows_Definitions.h\"\n\n")
string(REGEX MATCHALL "class access::(object|view)_traits< [A-Za-z0-9_:]+ >" traits "${declarations}")
foreach(trait ${traits})
  string(REGEX MATCH "(object|view)_traits< ([^ ]+) >" trait ${trait})
  set(record ${CMAKE_MATCH_2})
  if(CMAKE_MATCH_1 STREQUAL "object")
    string(APPEND code "template void velmora::io::insert_row(odb::database&, ${record}&);\n")

    # A number finds its row even if a table without types holds the keys as texts.
    if(NOT "${declarations}" MATCHES "typedef ${record} object_type;[^;]*;[^;]*;[^;]*;[\n ]*typedef ::std::string id_type;")
      string(REGEX REPLACE "(object_traits_impl< ${record}, id_sqlite >::find_statement\\[\\] =[^;]*=)\\?\""
        "\\1CAST(? AS INTEGER)\"" code "${code}")
    endif()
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
