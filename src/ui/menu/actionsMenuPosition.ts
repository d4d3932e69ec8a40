import { clamp } from "../../core/rules/rounding";
import type { MeasuredMenuSpace } from "./FloatingMenu";

const MARGIN_PX = 12;
const GAP_PX = 8;
/** With less room than this below its button, the menu may open above it. */
const ENOUGH_SPACE_PX = 280;

/**
 * Places the menu under its button and aligned to its right edge, or above it if there is more room. It always stays
 * inside the window.
 */
export function placeActionsMenu(space: Omit<MeasuredMenuSpace<"top" | "right" | "bottom">, "menuWidth">) {
  const { windowWidth, windowHeight, menuHeight, button } = space;
  const width = clamp(windowWidth - 2 * MARGIN_PX, 208, 256);
  const spaceBelow = Math.max(0, windowHeight - button.bottom - MARGIN_PX);
  const spaceAbove = Math.max(0, button.top - MARGIN_PX);
  const opensUpwards = spaceBelow < ENOUGH_SPACE_PX && spaceAbove > spaceBelow;
  const maxHeight = clamp(opensUpwards ? spaceAbove : spaceBelow, 160, 500);
  const top = opensUpwards ? button.top - Math.min(menuHeight, maxHeight) - GAP_PX : button.bottom + GAP_PX;
  return {
    top: Math.max(MARGIN_PX, top),
    left: Math.max(MARGIN_PX, Math.min(windowWidth - width - MARGIN_PX, button.right - width)),
    maxHeight,
  };
}
