#pragma once

#include <memory>
#include <string>
#include <vector>

#include "database_schema/Column_Rules.h"

namespace velmora {
namespace io {

struct Action;
struct Action_Key;

// A list of road links.
#pragma db object
struct LinkList {
#pragma db id auto
  int id{};
  std::vector<int> links{};
};

// A part of the traffic management system. Loading one that has actions needs a session, which keeps them alive.
#pragma db object
struct Component {
#pragma db id
  int id{};
  std::string name{};
  std::string icon{};
#pragma db inverse(component)
  std::vector<std::weak_ptr<Action>> actions{};
};

// A variable message sign.
#pragma db object
struct VMS {
#pragma db id auto
  int id{};
  int link{};
  int dir{};
  float offset{};
  float setback{};
#pragma db default(-1)
  int initial_event{};
};

// A highway advisory radio.
#pragma db object
struct HAR {
#pragma db id auto
  int id{};
  int link{};
  int dir{};
  float offset{};
  float setback{};
#pragma db default(-1)
  int initial_event{};
};

// A variable speed sign.
#pragma db object
struct VSS {
#pragma db id auto
  int id{};
  int link{};
  int dir{};
  float offset{};
  float setback{};
#pragma db default(35)
  int initial_speed{};
#pragma db default("list(35,40,45,55,60)")
  std::string speed{};
};

// A depot of service vehicles and the links that they cover.
#pragma db object
struct Depot {
#pragma db id auto
  int id{};
#pragma db not_null
  std::shared_ptr<Component> component{};
  int link{};
  int dir{};
  float offset{};
  float setback{};
  std::shared_ptr<LinkList> links{};
#pragma db default(99999)
  int fleet_size{};
#pragma db default(99999)
  int available{};
};

// Links whose shoulder can be opened to traffic.
#pragma db object
struct OpenShoulder {
#pragma db id auto
  int id{};
#pragma db not_null
  std::shared_ptr<Component> component{};
  std::shared_ptr<LinkList> links{};
#pragma db default(0)
  bool open{};
};

// Something that a component can be told to do, with its parameters.
#pragma db object
struct Action {
#pragma db id auto
  int id{};
#pragma db not_null
  std::shared_ptr<Component> component{};
  std::vector<std::shared_ptr<Action_Key>> keys{};
  std::string name{};
  std::string note{};
};

// A parameter of actions.
#pragma db object
struct Action_Key {
#pragma db id
  std::string key{};
  std::string value_type{};
  std::string value_constraint{};
  bool required{};
  std::string note{};
};

}  // namespace io
}  // namespace velmora
