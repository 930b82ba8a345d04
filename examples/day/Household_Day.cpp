/*
 * Prints one household's day as a table, read back from the demand database. One query picks the
 * household, then each member's plans and done activities are merged by their sequence number into
 * items and sorted by time. Printing starts once the members are complete, because the remark on
 * an escort looks through the whole household for the child. An item without a start was planned
 * and not carried out, and that decides how its time and remark are written.
 */
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "Travel_Summary.h"
#include "activity_simulator/activities/Activity_Types.h"
#include "core/Time_Utilities.h"
#include "io/Statement.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"

namespace day {
namespace {

using velmora::io::Statement;

// A household with a PICKUP-DROPOFF by SOV comes first, then the one with more modes, where four
// or more count alike, then the one with fewer activities. So 5 modes in 12 activities beat 6
// modes in 30. The lowest id settles a tie.
constexpr const char* most_telling_household = R"(
    SELECT household FROM Activity JOIN Person USING (person) GROUP BY household
    ORDER BY max(type = 'PICKUP-DROPOFF' AND mode = 'SOV') DESC, min(count(DISTINCT mode), 4) DESC, count(*), household
    LIMIT 1)";
constexpr const char* members_of = "SELECT person, age FROM Person WHERE household = ? ORDER BY person";
constexpr const char* plans_of = R"(
    SELECT seq_num, type, location_id, start_time, status FROM Planned_Activity WHERE person = ? ORDER BY id)";
// An activity without a trip of the same number is left out. `?1` stands here twice but is bound
// once.
constexpr const char* activities_of = R"(
    SELECT seq_num, Activity.type, location_id, start_time, Activity.duration, Activity.mode, start, vehicle
    FROM Activity JOIN Trip ON Trip.person = ?1 AND Trip.trip = seq_num WHERE Activity.person = ?1)";

constexpr int age_of_going_alone = 16;
constexpr float minute = 60;

// An activity as it was planned and as it went. Times are seconds of the day.
struct Item {
  // One of the two is there, because each query that makes an item sets its own time at once.
  float time() const { return start ? *start : *planned_start; }

  std::string type;
  std::int64_t location = 0;
  std::optional<float> planned_start;
  PLANNING_STATUS status = PLANNING_STATUS::SCHEDULED;
  std::optional<float> start;  // empty unless it was done
  float duration = 0;
  float departure = 0;
  std::string mode;
  std::int64_t car = 0;
};

struct Member {
  std::string id;
  std::int64_t age;
  std::vector<Item> items;  // by time
};

std::vector<Item> read_items(odb::connection& database, const std::string& person) {
  std::map<std::int64_t, Item> by_number;
  const auto item_of = [&](const Statement& row) -> Item& {
    // The same number finds the planned item again, so the activity's type and place replace those
    // of the plan.
    Item& item = by_number[row.integer(0)];
    item.type = row.text(1);
    item.location = row.integer(2);
    return item;
  };
  for (Statement row(database, plans_of, {person}); row.step();) {
    Item& item = item_of(row);
    item.planned_start = row.number(3);
    item.status = static_cast<PLANNING_STATUS>(row.integer(4));
  }
  for (Statement row(database, activities_of, {person}); row.step();) {
    Item& item = item_of(row);
    item.start = row.number(3);
    item.duration = row.number(4);
    item.mode = row.text(5);
    item.departure = row.number(6);
    item.car = row.integer(7);
  }
  std::vector<Item> items;
  for (const auto& [number, item] : by_number) items.push_back(item);
  // Items at the same time keep the order of their numbers, which the map has given them.
  std::ranges::stable_sort(items, {}, &Item::time);
  return items;
}

std::string clock(float seconds) {
  const std::string text = velmora::convert_seconds_to_hhmmss(seconds);
  // 07:30:59 becomes 07:30: the seconds are cut off, not rounded.
  return text.substr(0, text.rfind(':'));
}

// The records don't say whom an escort brings, but the child gets to the same place at about the same time.
const Member* child_brought(const Item& drop_off, const std::vector<Member>& members) {
  if (drop_off.type != "PICKUP-DROPOFF") return nullptr;
  // Starts are compared: for a drop-off at 8:00, a child at the same place at 8:15 counts, and one
  // at 8:20 doesn't.
  const auto is_there = [&](const Item& item) {
    return item.location == drop_off.location && std::abs(item.time() - drop_off.time()) < 20 * minute;
  };
  const auto child = std::ranges::find_if(members, [&](const Member& member) {
    return member.age < age_of_going_alone && std::ranges::any_of(member.items, is_there);
  });
  return child == members.end() ? nullptr : &*child;
}

std::string remarks_on(const Item& item, const std::vector<Member>& members) {
  // An item that still has SCHEDULED was not turned down, it just didn't happen. Another status
  // holds the reason for the refusal.
  if (!item.start && item.status == PLANNING_STATUS::SCHEDULED) return "not done";
  if (!item.start) return "refused: " + std::string(reason_of(item.status));
  std::string text = "left " + clock(item.departure) + ", " + item.mode;
  if (item.car != 0) text += " in car " + std::to_string(item.car);
  if (const Member* child = child_brought(item, members)) text += "; with person " + child->id;
  if (item.planned_start && std::abs(*item.planned_start - *item.start) >= 5 * minute)
    text += "; moved from " + clock(*item.planned_start);
  return text;
}

void print(const Item& item, const std::vector<Member>& members) {
  const std::string when =
      item.start ? clock(*item.start) + " to " + clock(*item.start + item.duration) : '(' + clock(item.time()) + ')';
  const std::string what = item.type + (item.location < 0 ? "" : " at " + std::to_string(item.location));
  std::printf("    %-15s %-24s %s\n", when.c_str(), what.c_str(), remarks_on(item, members).c_str());
}

}  // namespace

void print_day_of_a_household() {
  const odb::connection_ptr database = velmora::io::connection_of(*the_run_files().demand_db);
  Statement choice(*database, most_telling_household);
  // Without activities there is no household to choose, and nothing is printed.
  if (!choice.step()) return;
  const std::string household = choice.text(0);

  std::vector<Member> members;
  for (Statement row(*database, members_of, {household}); row.step();)
    members.push_back({row.text(0), row.integer(1), read_items(*database, row.text(0))});

  std::printf("\nThe day of household %s\n", household.c_str());
  for (const Member& member : members) {
    std::printf("  Person %s, aged %ld\n", member.id.c_str(), member.age);
    for (const Item& item : member.items) print(item, members);
  }
}

}  // namespace day
