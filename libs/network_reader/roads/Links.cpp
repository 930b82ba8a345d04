// The tables Link, Link_Overrides and Restricted_Lanes.

#include <algorithm>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <unordered_set>

#include "core/Fatal_Error.h"
#include "core/Faults.h"
#include "core/Progress_Counter.h"
#include "database_schema/supply/Link_Attributes.h"
#include "database_schema/supply/Roads.h"
#include "io/Inspection.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/roads/Link_Builder.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"

namespace Network_Components::Implementations {
namespace {

// The match is exact, so a type in lower case counts as a road's.
bool is_for_other_modes(std::string_view type) {
  constexpr std::string_view types[] = {"WALKWAY", "BIKEWAY", "FERRY", "LIGHTRAIL", "HEAVYRAIL"};
  return std::ranges::count(types, type) > 0;
}

// Turns the rows of the three tables into links. Overrides come first, restricted lanes last.
class Link_Rows {
 public:
  Link_Rows(Network& network, Link_Builder& builder) : network_(network), builder_(builder) {}

  // The overrides wait here until add_road meets their link, which is why their table is read
  // first. A link may have several, and they keep the order of the table.
  void note_override(const io::Link_Overrides& record) { overrides_.emplace(record.link, record); }
  void add_road(const io::Link& record);
  void add_restricted_lanes(const io::Restricted_Lanes& record);
  // Once all rows have been read: warns of those that do nothing, or less than their writer may think.
  void warn();

 private:
  Link* add_direction(const io::Link& record, int direction);
  void add_override(const io::Link_Overrides& record, Link* ab, Link* ba);
  Link* first_link_of(int id) const;

  Network& network_;
  Link_Builder& builder_;
  // By link id. add_road takes out what it has used, so what is left at the end belongs to no
  // road.
  std::multimap<int, io::Link_Overrides> overrides_;
  // Ids of roads that were read but have no lanes either way, and so no link. They let
  // add_restricted_lanes tell a road that can't be used from one that doesn't exist.
  std::unordered_set<int> roads_without_lanes_;
  Faults without_counterpart_, without_effect_, without_direction_, skipped_lanes_;
};

void Link_Rows::add_road(const io::Link& record) {
  Link* const ab = add_direction(record, 0);
  Link* const ba = add_direction(record, 1);
  if (!ab && !ba) roads_without_lanes_.insert(record.link);
  const Link* const road = ab ? ab : ba;
  // Both directions look up the same counterpart, so checking one of them is enough.
  if (road && record.toll_counterpart > 0 && !road->managed_lane_reference) without_counterpart_.note(record.link);
  const auto [first, last] = overrides_.equal_range(record.link);
  for (auto entry = first; entry != last; ++entry) add_override(entry->second, ab, ba);
  // Whatever stays in overrides_ is reported by warn as having had no effect.
  overrides_.erase(first, last);
}

void Link_Rows::warn() {
  // Without managed lanes, a missing counterpart isn't worth a warning.
  if (the_scenario().managed_lanes)
    without_counterpart_.warn(
        "roads have no managed toll", "link",
        "\"toll_counterpart\" has to name a link that stands in an earlier row of the Link table.");
  // Adds the overrides whose road never came to those that add_override noted for lack of lanes.
  // Running this before the last road would report overrides that are still waiting.
  for (const auto& [link, record] : overrides_) without_effect_.note(record.link_change_id);
  without_effect_.warn("rows of Link_Overrides are skipped", "row",
                       "there is no road with this \"link\" that has lanes in the direction of \"field\".");
  without_direction_.warn(
      "rows of Link_Overrides name no direction", "row",
      "they count from \"node_b\" to \"node_a\" alone. Write speed_ab, speed_ba, lanes_ab or lanes_ba "
      "in \"field\".");
  skipped_lanes_.warn("rows of Restricted_Lanes are skipped", "that of link",
                      "it has no \"lanes\", or its road has none in this \"direction\".");
}

// Null if the road has no lanes this way. Direction 0 runs from node_a to node_b and takes the
// columns ending in _ab; direction 1 swaps the nodes and takes those ending in _ba. Length, type
// and area type are shared. The nodes must have been read before.
Link* Link_Rows::add_direction(const io::Link& record, int direction) {
  const bool ab = direction == 0;
  const int lanes = ab ? record.lanes_ab : record.lanes_ba;
  // Link_Builder divides by the lanes and expects at least one.
  if (lanes < 1) return nullptr;

  const Table_Row row{"Link", record.link};
  Intersection* const a = &row.node(network_, "node_a", record.node_a);
  Intersection* const b = &row.node(network_, "node_b", record.node_b);
  Link& link = builder_.build(
      {.row = row,
       .columns = ab ? Link_Columns{"lanes_ab", "fspd_ab", "cap_ab"} : Link_Columns{"lanes_ba", "fspd_ba", "cap_ba"},
       .id = record.link,
       .direction = direction,
       .from = ab ? a : b,
       .to = ab ? b : a,
       .type = record.type,
       .area_type = record.area_type,
       .bearing = ab ? record.bearing_b : record.bearing_a,
       .lanes = lanes,
       .length = record.length,
       .speed = ab ? record.fspd_ab : record.fspd_ba,
       .capacity = static_cast<double>(ab ? record.cap_ab : record.cap_ba)});
  // A counterpart further down the table isn't found.
  if (record.toll_counterpart > 0) link.managed_lane_reference = first_link_of(record.toll_counterpart);
  // Tested whether or not the scenario uses managed lanes.
  if (link.managed_lane_reference && !link.managed_lane_reference->is_road())
    THROW_FATAL_ERROR(row.at("toll_counterpart") << "link " << record.toll_counterpart << " is no road.");
  return &link;
}

// Attaches one change of speed or lanes to the link of its direction. The field is searched for
// words rather than compared, so any text with \"speed\" or \"lanes\" in it passes.
void Link_Rows::add_override(const io::Link_Overrides& record, Link* ab, Link* ba) {
  const Table_Row row{"Link_Overrides", record.link_change_id};
  const auto mentions = [&](const char* word) { return record.field.find(word) != std::string::npos; };
  if (!mentions("speed") && !mentions("lanes"))
    THROW_FATAL_ERROR(row.at("field") << "Link override field does not match either 'speed' or 'lanes' changes. Field '"
                                      << record.field
                                      << "' is not supported. There are speed_ab, speed_ba, lanes_ab and lanes_ba.");
  if (!mentions("ab") && !mentions("ba")) without_direction_.note(record.link_change_id);
  // A field that names no direction ends up with ba, which is what the warning about it says.
  Link* const link = mentions("ab") ? ab : ba;
  if (!link) return without_effect_.note(record.link_change_id);
  // If a field has both words, lanes win.
  const auto field = mentions("lanes") ? Link_Override::lanes : Link_Override::speed;
  // Called for its check alone; the number it gives isn't used.
  if (field == Link_Override::lanes) row.number("data_value", record.data_value, 0, Link_Builder::most_lanes);
  auto& overrides = network_.extras_of(*link).overrides;
  // Keeps the list sorted by time, with equal times in the order of the table: a new entry for
  // 3600 goes behind one that is already there for 3600.
  const auto later = std::ranges::upper_bound(overrides, record.from_time, {}, &Link_Override::from_time);
  overrides.insert(later, {field, record.data_value, record.from_time});
}

// Builds a link of its own beside the road's link in the same direction. It relies on all roads
// being there: an unknown road is fatal, while a known one without lanes this way is merely noted
// and skipped.
void Link_Rows::add_restricted_lanes(const io::Restricted_Lanes& record) {
  const Table_Row row{"Restricted_Lanes", record.link};
  const Types::Link_ID_Dir key{record.link, record.direction};
  if (!key.is_valid() || !(first_link_of(key.id) || roads_without_lanes_.contains(key.id)))
    THROW_FATAL_ERROR(row.at("link") << "Restricted lanes must use existing links, couldn't find: " << key.id
                                     << " dir: " << key.dir);
  Link* const base = network_.get_link_ptr(key, true);
  if (!base || record.lanes < 1) return skipped_lanes_.note(record.link);

  // The new id is the offset plus the road's: with an offset of 1,000,000, road 42 gets 1,000,042.
  // The sum is made in 64 bits and checked by the builder. The type FREEWAY keeps the link out of
  // the miles for micromobility and pedestrians. The area type is the downstream node's own, so
  // building the link doesn't change that node. The length is the base link's after stretching.
  Link& link = builder_.build({.row = row,
                               .columns = {"lanes", "speed", "capacity"},
                               .id = std::int64_t{the_scenario().restricted_lanes_link_id_offset} + key.id,
                               .direction = key.dir,
                               .from = base->upstream_intersection,
                               .to = base->downstream_intersection,
                               .type = "FREEWAY",
                               .area_type = base->downstream_intersection->area_type,
                               .bearing = base->bearing,
                               .lanes = record.lanes,
                               .length = base->length,
                               .speed = record.speed,
                               .capacity = record.capacity});
  // Has to follow build, which marks each link as general-purpose.
  link.general_purpose_link = base;
  link.use_code = Link_Components::Types::restricted_lane_use;
}

// The link in direction 0 if there is one, otherwise that in direction 1, or null if the road has
// neither.
Link* Link_Rows::first_link_of(int id) const {
  Link* const ab = network_.get_link_ptr({id, 0}, true);
  return ab ? ab : network_.get_link_ptr({id, 1}, true);
}

}  // namespace

// Reads overrides, then roads, then restricted lanes, as each step of Link_Rows relies on the one
// before. The builder writes the miles by zone into this reader's two maps, where _read_zone_data
// finds them later.
void Network_DB_Reader::_read_link_data(Database& db) {
  Link_Builder builder(*_network_reference, _zone_mm_link_density, _zone_ped_link_density);
  Link_Rows rows(*_network_reference, builder);
  io::for_each_row<io::Link_Overrides>(db, "Link_Overrides", [&](const auto& record) { rows.note_override(record); });

  // Room for both directions of each row: 500 rows make at most 1000 links. Restricted lanes come
  // on top and aren't counted here.
  _network_reference->reserve_links(2 * io::count_table(db, "Link") + _count_mm_links(db));
  LogarithmicCountingLogger progress(10000);
  io::for_each_row<io::Link>(db, "Link", [&](const io::Link& record) {
    // An override for a skipped row is later reported as having no effect, and restricted lanes on
    // it are fatal, as for a road that doesn't exist.
    if (!the_scenario().multimodal_network_input && is_for_other_modes(record.type)) return;
    progress.increment();
    rows.add_road(record);
  });

  io::for_each_row<io::Restricted_Lanes>(db, "Restricted_Lanes",
                                         [&](const auto& record) { rows.add_restricted_lanes(record); });
  rows.warn();
  // Restricted lanes went through the same builder, so they are part of the averages and of the
  // stretched lengths.
  builder.store_average_speeds();
  builder.warn_of_stretched_links();
}

}  // namespace Network_Components::Implementations
