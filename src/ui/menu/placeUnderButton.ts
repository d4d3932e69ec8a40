import type { CSSProperties } from "react";
import type { MeasuredMenuSpace } from "./FloatingMenu";

const MARGIN_PX = 12;
const GAP_PX = 4;

/** Aligned with the button's right edge as far as the window allows, and above it for one that stands low. */
export function placeUnderButton(space: MeasuredMenuSpace<"top" | "bottom" | "right">): CSSProperties {
  const { windowWidth, windowHeight, menuWidth, button } = space;
  const farthest = Math.max(MARGIN_PX, windowWidth - menuWidth - MARGIN_PX);
  const right = Math.min(farthest, Math.max(MARGIN_PX, windowWidth - button.right));
  const above = button.top - GAP_PX - MARGIN_PX;
  const below = windowHeight - button.bottom - GAP_PX - MARGIN_PX;
  const opensUpwards = below < windowHeight / 3 && above > below;
  return opensUpwards
    ? { right, bottom: windowHeight - button.top + GAP_PX, maxHeight: above }
    : { right, top: button.bottom + GAP_PX, maxHeight: below };
}

const LEAST_WIDTH_PX = 256;

/** Places a list under its field, with the same left edge and width, unless that is too narrow for the options. */
export function placeUnderField({ button, ...space }: MeasuredMenuSpace): CSSProperties {
  const { left, top, bottom } = button;
  const width = Math.max(LEAST_WIDTH_PX, button.width);
  return { ...placeUnderButton({ ...space, menuWidth: width, button: { top, bottom, right: left + width } }), width };
}
