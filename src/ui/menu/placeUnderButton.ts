import type { CSSProperties } from "react";
import type { MenuSpace } from "./FloatingMenu";

const MARGIN_PX = 12;
const GAP_PX = 4;
const WIDEST_MENU_PX = 304;

/** Aligned with the button's right edge where there is room, and above it for one that stands low. */
export function placeUnderButton({ windowWidth, windowHeight, button }: MenuSpace): CSSProperties {
  const hasRoomAtLeft = button.right >= WIDEST_MENU_PX + MARGIN_PX;
  const side = hasRoomAtLeft
    ? { right: Math.max(MARGIN_PX, windowWidth - button.right) }
    : { left: Math.max(MARGIN_PX, button.left) };
  const above = button.top - GAP_PX - MARGIN_PX;
  const below = windowHeight - button.bottom - GAP_PX - MARGIN_PX;
  const opensUpwards = below < windowHeight / 3 && above > below;
  return opensUpwards
    ? { ...side, bottom: windowHeight - button.top + GAP_PX, maxHeight: above }
    : { ...side, top: button.bottom + GAP_PX, maxHeight: below };
}
