import type { GestureTraceFields } from "./gestureTraceEntry";

/** What a press should bring to the screen: the element itself, or a selector that finds it. */
export type VisualTarget = Element | string | null | undefined;

const ROLE_ATTRIBUTE = "data-quorvi-long-press-visual-role";

/** The first of several elements that is visible. None if the selector or the caller's function fails. */
export function findVisualTarget(getTarget: () => VisualTarget): Element | undefined {
  try {
    const target = getTarget();
    if (typeof target !== "string") return target ?? undefined;
    const found = [...document.querySelectorAll(target)];
    return found.find(isVisible) ?? found[0];
  } catch {
    return undefined;
  }
}

export function isVisible(element: Element): boolean {
  const { width, height, top, left, bottom, right } = element.getBoundingClientRect();
  const isOnScreen = width > 0 && height > 0 && bottom > 0 && right > 0 && top < innerHeight && left < innerWidth;
  return isOnScreen && isShown(element);
}

function isShown(element: Element | null): boolean {
  if (!element) return true;
  const { display, visibility, opacity } = getComputedStyle(element);
  return display !== "none" && visibility !== "hidden" && Number(opacity) !== 0 && isShown(element.parentElement);
}

export function readVisualRole(element: Element | null | undefined): string {
  return element?.getAttribute(ROLE_ATTRIBUTE) ?? "";
}

/** Whether something lies over the middle of the element, and what. */
export function describeVisual(element: Element): GestureTraceFields {
  const { top, left, width, height } = element.getBoundingClientRect();
  const x = Math.min(innerWidth - 1, Math.max(0, left + width / 2));
  const y = Math.min(innerHeight - 1, Math.max(0, top + height / 2));
  const topmost = document.elementFromPoint?.(x, y);
  return {
    visualTargetFound: true,
    visualTargetRole: readVisualRole(element),
    visualTargetOccluded: Boolean(topmost && !element.contains(topmost)),
    visualTopRole: readVisualRole(topmost?.closest(`[${ROLE_ATTRIBUTE}]`)),
    visible: true,
  };
}
