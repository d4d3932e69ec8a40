import type { MeasuredMenuSpace } from "../../../ui/menu/FloatingMenu";

const MARGIN_PX = 12;
const GAP_PX = 8;
/** With less space than this below the button, the menu may open above it. */
const ENOUGH_SPACE_PX = 200;

/**
 * Places the menu below its button, aligned to the right, or above it where there is more space. It always stays inside
 * the window.
 */
export function placeAccountsMenu(space: MeasuredMenuSpace<"top" | "right" | "bottom">) {
  const { windowWidth, windowHeight, menuHeight, button } = space;
  const width = Math.min(248, Math.max(180, windowWidth - 2 * MARGIN_PX));
  const maxHeight = Math.max(160, Math.min(280, windowHeight - 2 * MARGIN_PX));
  const height = Math.min(menuHeight, maxHeight);
  const spaceBelow = windowHeight - button.bottom - MARGIN_PX;
  const opensUpwards = spaceBelow < Math.min(height, ENOUGH_SPACE_PX) && button.top > spaceBelow;
  const top = opensUpwards ? button.top - height - GAP_PX : button.bottom + GAP_PX;
  return {
    top: keepInside(top, windowHeight - height),
    left: keepInside(button.right - width, windowWidth - width),
    width,
    maxHeight,
  };
}

const keepInside = (place: number, end: number) => Math.max(MARGIN_PX, Math.min(place, end - MARGIN_PX));
