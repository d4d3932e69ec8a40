import { matchesMedia } from "./longPressInput";

/** Whoever asked for less motion, or has a browser without animations, sees the result at once. */
export function canAnimate(element: Element): boolean {
  return typeof element.animate === "function" && !matchesMedia("(prefers-reduced-motion: reduce)");
}
