import { matchesMedia } from "./longPressInput";

/**
 * Whether the element may be animated. People who asked for less motion, and browsers without animations, get the
 * result at once.
 */
export function canAnimate(element: Element): boolean {
  return typeof element.animate === "function" && !matchesMedia("(prefers-reduced-motion: reduce)");
}
