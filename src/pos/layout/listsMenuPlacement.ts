import { clamp } from "../../core/rules/rounding";
import type { MenuSpace } from "../../ui/menu/FloatingMenu";

interface ListsMenuSpace extends MenuSpace<"left" | "right" | "bottom"> {
  /** The side menu's right edge; 0 without one. */
  sideMenuRight: number;
}

const MARGIN_PX = 12;
const GAP_PX = 8;
const WIDE_PX = 768;

/** Places the menu under its button, beside the side menu and inside the window. */
export function placeListsMenu({ windowWidth, windowHeight, button, sideMenuRight }: ListsMenuSpace) {
  const width = Math.min(288, Math.max(220, windowWidth - 2 * MARGIN_PX));
  const highest = Math.max(MARGIN_PX, windowWidth - width - MARGIN_PX);
  const isBesideMenu = windowWidth >= WIDE_PX && sideMenuRight > 0;
  const lowest = clamp(isBesideMenu ? sideMenuRight + MARGIN_PX : MARGIN_PX, MARGIN_PX, highest);
  const underRightEdge = button.right - width;
  const fitsUnderLeftEdge = button.left + width <= windowWidth - MARGIN_PX;
  const preferred = underRightEdge < lowest && fitsUnderLeftEdge ? button.left : underRightEdge;
  return {
    width,
    left: clamp(preferred, lowest, highest),
    top: clamp(button.bottom + GAP_PX, MARGIN_PX, windowHeight - MARGIN_PX),
  };
}
