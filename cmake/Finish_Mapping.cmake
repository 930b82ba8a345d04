# Completes what the mapper generated for one header:
#   cmake -DHEADER=.../X.h -DSTEM=.../X-odb -DOPTIONAL_KEYS=... -DWITHOUT_DEFAULT=... -P this file

file(READ ${HEADER} records)
file(READ ${STEM}.hxx declarations)
file(READ ${STEM}.cxx code)

# What a header says if the mapper has to have written the code that is replaced for it.
set(a_table "#pragma db object")
set(a_key "#pragma db id")
set(no_key "#pragma db object no_id")
set(a_view "#pragma db view")
set(an_integer "\n  (unsigned )?int |nullable<int>")
set(a_reference "  std::shared_ptr<")
set(a_container "  std::vector<")

# Replaces all that matches `pattern`. Another version of the mapper may word its code differently: that fails the build.
function(replace_for kind pattern replacement)
  string(REGEX REPLACE "${pattern}" "${replacement}" replaced "${code}")
  if("${records}" MATCHES "${${kind}}" AND "${replaced}" STREQUAL "${code}")
    message(FATAL_ERROR "${HEADER} has ${kind}, but ${STEM}.cxx has nothing like '${pattern}'.")
  endif()
  set(code "${replaced}" PARENT_SCOPE)
endfunction()

# Queries fetch their rows through the classes of Results.h.
replace_for(a_table "#include <odb/pre.hxx>" "#include \"database_schema/Results.h\"\n#include <odb/pre.hxx>")
replace_for(a_key "\\(shared\\) sqlite::object_result_impl<" "(shared) velmora::io::Keyed_Result<")
replace_for(no_key "\\(shared\\) sqlite::no_id_object_result_impl<" "(shared) velmora::io::Keyless_Result<")
replace_for(a_view "\\(shared\\) sqlite::view_result_impl<" "(shared) velmora::io::View_Result<")

# The mapper keeps the low bits of an integer that is too wide for its member, which would make one id of another.
replace_for(an_integer
  "sqlite::value_traits<[\n ]*(unsigned int|int|::odb::nullable< int >|obj_traits::id_type|value_type),[\n ]*sqlite::id_integer >::set_value \\([\n ]*([a-z]+),[\n ]*i\\.([A-Za-z0-9_]+)_value,"
  "velmora::io::read_narrow (\\2, \"\\3\", i.\\3_value,")

# A row that is looked for by its key goes the same way, and errors name the row that they are about.
replace_for(a_key
  "(st \\(sts\\.find_statement \\(\\)\\);[\n ]*st\\.execute \\(\\);[\n ]*auto_result ar \\(st\\);[\n ]*select_statement::result r) \\(st\\.fetch \\(\\)\\)"
  "\\1 (velmora::io::fetch_found (st, imb, *id))")
replace_for(a_key "init \\(obj, sts\\.image \\(\\), &db\\);"
  "velmora::io::naming_row (st.handle (), [&] {return id;}, [&] {init (obj, sts.image (), &db);});")
replace_for(a_container "init \\(i, v, di, &sts\\.connection \\(\\)\\.database \\(\\)\\);"
  "velmora::io::naming_element (sts, [&] {init (i, v, di, &sts.connection ().database ());});")
replace_for(a_reference
  "if \\(i\\.([A-Za-z0-9_]+)_null\\)([\n ]*v = ptr_traits::pointer_type \\(\\);[^;]*;[^;]*;[^;]*)static_cast<sqlite::database\\*> \\(db\\)->load<[\n ]*obj_traits::object_type > \\(id\\)"
  "if (i.\\1_null)\\2velmora::io::load_reference<obj_traits::object_type> (*static_cast<sqlite::database*> (db), \"\\1\", id)")

# The templates of Rows.h, for every table and view of the header.
string(APPEND code "\n#include \"database_schema/Rows_Definitions.h\"\n\n")
string(REGEX MATCHALL "class access::(object|view)_traits< [A-Za-z0-9_:]+ >" traits "${declarations}")
foreach(trait ${traits})
  string(REGEX MATCH "(object|view)_traits< ([^ ]+) >" trait ${trait})
  set(record ${CMAKE_MATCH_2})
  if(CMAKE_MATCH_1 STREQUAL "object")
    string(APPEND code "template void velmora::io::insert_row(odb::database&, ${record}&);\n")

    # A number finds its row even if a table without types holds the keys as texts.
    if(NOT "${declarations}" MATCHES
        "typedef ${record} object_type;[^;]*;[^;]*;[^;]*;[\n ]*typedef (void|::std::string) id_type;")
      replace_for(a_key "(object_traits_impl< ${record}, id_sqlite >::find_statement\\[\\] =[^;]*=)\\?\""
        "\\1CAST(? AS INTEGER)\"")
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
