/*
 * Groups a card's held lines by course and gives each course that has some a button that fires
 * them together. Nothing is drawn when no line is held. Only the lines handed in are fired, so
 * what the card doesn't show stays held.
 */
import { Flame } from "lucide-react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { KITCHEN_COURSES, type KitchenLine } from "../../kitchen/kitchenLines";
import { isOperationAllowed } from "../../staff/operationCapabilities";
import type { CardPartProps } from "../boardView";

interface HeldCoursesProps extends CardPartProps {
  /** The lines that the card shows. */
  lines: readonly KitchenLine[];
}

/** Under a card's lines: the courses that wait until somebody fires them. */
export function HeldCourses({ order, lines, view, isUpdating }: HeldCoursesProps) {
  const { actions, capabilities, stationId } = view;
  const held = lines.filter(({ kitchen }) => kitchen.status === "held");
  if (held.length === 0) return null;
  // Follows the order of KITCHEN_COURSES, not that of the lines, and drops courses without held
  // lines: two held lines of one course and one of another make two buttons.
  const courses = KITCHEN_COURSES.map((course) => ({
    ...course,
    lines: held.filter(({ kitchen }) => kitchen.courseId === course.id),
  })).filter((course) => course.lines.length > 0);
  return (
    <fieldset className="rounded-control bg-info-ground p-2">
      <legend className="float-left mb-2 w-full font-semibold text-info">Cursos retenidos</legend>
      <div className="flex clear-both flex-wrap gap-2">
        {courses.map((course) => (
          <QuorviSecondaryButton
            key={course.id}
            icon={Flame}
            onClick={() => actions.onTicketUpdate?.(order, course.lines, "fire", stationId, { courseId: course.id })}
            disabled={isUpdating || !actions.onTicketUpdate || !isOperationAllowed(capabilities, "update")}
          >
            Disparar {course.label}
          </QuorviSecondaryButton>
        ))}
      </div>
    </fieldset>
  );
}
