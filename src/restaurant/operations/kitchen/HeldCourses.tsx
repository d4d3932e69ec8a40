import type { KitchenLine } from "../../kitchen/kitchenLines";
import type { CardPartProps } from "../boardView";

interface HeldCoursesProps extends CardPartProps {
  /** Those that the card shows. */
  lines: readonly KitchenLine[];
}

/** Under a card's lines: the courses that wait until somebody fires them. */
export function HeldCourses(_props: HeldCoursesProps) {
  return null;
}
