// What a plan holds, and the rules by which it changes.
#include "activity_simulator/activities/Activity_Plan.h"

#include <algorithm>
#include <utility>

#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "core/Logging.h"
#include "core/World.h"

namespace velmora {
namespace {

// No activity is chosen or cut to last less than these seconds.
constexpr float shortest_activity = 330;

}  // namespace

// `mode()` alone can't tell a chosen SOV from the initial one, so the stage is asked first.
Vehicle_Type_Keys Activity_Plan::planned_mode_or(Vehicle_Type_Keys otherwise) const {
  return _Mode_Is_Planned() ? mode() : otherwise;
}

Activity_Location* Activity_Plan::destination() const {
  Activity_Location* const chosen = location();
  return chosen ? chosen : _person.home();
}

void Activity_Plan::_Start_Time(float start) {
  // The timing is copied, changed and stored whole, so a reader never sees half a change. Two
  // writers could still lose one, which is why only the person's turn may do this.
  Timing changed = timing();
  changed.start_at(start);
  timing(changed);
}

void Activity_Plan::_Duration(float duration) {
  Timing changed = timing();
  changed.last_for(duration);
  timing(changed);
  if (_initial_duration < 0) _initial_duration = duration;
}

void Activity_Plan::_End_Time(float end, bool keep_duration) {
  if (keep_duration) {
    // An end of 5000 with a duration of 1200 asks for a start at 3800. If that is already past,
    // the start is set just ahead of now instead, and the end isn't kept.
    const float start = end - duration();
    _Start_Time(start < now() ? Future_Time(Seconds(1)).value() : start);
    return;
  }
  _Duration(end - start_time());
  // This is still negative only if the end lay before the start. The duration that the timing now
  // holds then replaces the negative difference.
  if (_initial_duration < 0) _initial_duration = duration();
}

void Activity_Plan::become_part(Timing part) {
  timing(part);
  // Set outright, so that a part of 2000 s may be cut to 1000 s, whatever the whole was planned to
  // last.
  _initial_duration = part.duration;
}

// A first duration of 1000 s allows 500 s; one of 400 s, or none yet, allows 330 s.
float Activity_Plan::shortest_duration() const { return std::max(0.5f * _initial_duration, shortest_activity); }

// An escort's stop is planned to be shorter than the shortest activity.
float Activity_Plan::least_duration() const {
  constexpr float shortest_stop = 150;
  // A stop of 200 s that was planned so is below its shortest duration of 330 s, and may shrink to
  // 150 s. One of 120 s stays as it is.
  return duration() >= shortest_duration() ? shortest_duration() : std::min(duration(), shortest_stop);
}

void Activity_Plan::fix(ACTIVITY_TYPES type, Activity_Location* location, float start, float duration) {
  _activity_type = type;
  this->location(location);
  // Zero isn't negative, so `_Duration` below doesn't record the first duration, and half of it
  // never exceeds the shortest activity.
  _initial_duration = 0;
  _Duration(duration);
  _Start_Time(start);
  _planning_times.mark_all_done();
}

void Activity_Plan::_Copy(const Activity_Plan& source) {
  is_valid_ = source.is_valid();
  _activity_plan_id = source._activity_plan_id;
  _activity_type = source._activity_type;
  _meta_attributes = source._meta_attributes;
  location(source.location());
  mode(source.mode());
  _Start_Time(source.start_time());
  // `_initial_duration` isn't copied. A fresh plan takes the source's present duration as its
  // first.
  _Duration(source.duration());
  _involved_person = source._involved_person;
  _escorted_plan = source._escorted_plan;
  _planning_times = source._planning_times;
}

void Activity_Plan::Display_Activity(std::string_view) const {
  constexpr std::pair<const char*, Stage> stages[] = {
      {"person:       ", Stage::involved_persons}, {"mode:         ", Stage::mode},
      {"duration:     ", Stage::duration},         {"location:     ", Stage::location},
      {"start:        ", Stage::start_time},       {"route:        ", Stage::route}};

  const Revision now = World::Instance().revision();
  Log::noticeStream() << "current_step: Step(" << now.iteration << ")," << now.sub_iteration;
  Log::noticeStream() << "act_id:       " << _activity_plan_id << "/" << _internal_id;
  Log::noticeStream() << "type:         " << activityTypeToString(_activity_type);
  Log::noticeStream() << "valid:        " << is_valid();
  for (const auto& [label, stage] : stages) Log::noticeStream() << label << to_string(_planning_times.revision(stage));
  Log::noticeStream() << "Duration:     " << duration() << " s";
  Log::noticeStream() << "Start time:   " << start_time() << " s";
  Log::noticeStream() << "Mode:         " << static_cast<int>(mode());
}

}  // namespace velmora
