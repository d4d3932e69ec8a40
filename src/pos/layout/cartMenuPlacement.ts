import type { MenuSpace } from "../../ui/menu/FloatingMenu";

const MARGIN_PX = 8;
const GAP_PX = 6;

export const placePaymentMenu = (space: ButtonSpace) => placeAbove(space, { least: 160, most: 224 });

export function placeDiscountMenu(space: ButtonSpace) {
  const place = placeAbove(space, { least: 184, most: 232 });
  return { ...place, maxHeight: `min(${place.maxHeight}px, 70dvh, 28rem)` };
}

type ButtonSpace = MenuSpace<"left" | "width" | "top">;

/** Places the menu over the middle of its button, inside the window. If there is too little room above, it scrolls. */
function placeAbove(
  { windowWidth, windowHeight, button }: ButtonSpace,
  { least, most }: Record<"least" | "most", number>,
) {
  const width = Math.min(most, Math.max(least, windowWidth - 24));
  const centred = button.left + button.width / 2 - width / 2;
  const rightmost = Math.max(MARGIN_PX, windowWidth - width - MARGIN_PX);
  const bottom = Math.max(MARGIN_PX, windowHeight - button.top + GAP_PX);
  return {
    width,
    left: Math.min(Math.max(MARGIN_PX, centred), rightmost),
    bottom,
    maxHeight: windowHeight - bottom - MARGIN_PX,
  };
}
