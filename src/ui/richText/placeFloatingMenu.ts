import type { CSSProperties } from "react";
import type { MenuSpace } from "../menu/FloatingMenu";

export interface PopoverLayout {
  align: "left" | "right";
  width: number;
  maxHeight: number;
}

/** The menus of the editor's toolbar, in pixels. */
export const richTextPopoverLayout = {
  color: { align: "left", width: 224, maxHeight: 430 },
  font: { align: "left", width: 272, maxHeight: 330 },
  size: { align: "right", width: 220, maxHeight: 320 },
} as const satisfies Record<string, PopoverLayout>;

const MARGIN_PX = 12;
const GAP_PX = 8;

/**
 * Places a menu under its button, or above it if a high menu has more room there. It always stays inside the window.
 */
export function placeFloatingMenu(
  { windowWidth, windowHeight, button }: MenuSpace<"top" | "right" | "bottom" | "left">,
  layout: PopoverLayout,
): CSSProperties {
  const width = Math.min(layout.width, windowWidth - 2 * MARGIN_PX);
  const left = layout.align === "right" ? button.right - width : button.left;
  const below = windowHeight - button.bottom - GAP_PX - MARGIN_PX;
  const above = button.top - GAP_PX - MARGIN_PX;
  const opensDownwards = below >= Math.min(layout.maxHeight, above);
  return {
    left: Math.round(Math.max(MARGIN_PX, Math.min(left, windowWidth - width - MARGIN_PX))),
    width,
    maxHeight: Math.round(Math.min(layout.maxHeight, opensDownwards ? below : above)),
    ...(opensDownwards
      ? { top: Math.round(button.bottom + GAP_PX) }
      : { bottom: Math.round(windowHeight - button.top + GAP_PX) }),
  };
}
