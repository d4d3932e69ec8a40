import type { MenuSpace } from "../../ui/menu/FloatingMenu";

const MARGIN_PX = 8;
const GAP_PX = 6;

/** Over the middle of its button, and never past the window: where there is too little room above, it scrolls. */
export function placePaymentMenu({ windowWidth, windowHeight, button }: MenuSpace<"left" | "width" | "top">) {
  const width = Math.min(224, Math.max(160, windowWidth - 24));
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
