import type { MouseEvent } from "react";

/** The mouse's second button shows what is known of a product. A finger that rests on it brings up nothing at all. */
export function showDetailsInsteadOfMenu(event: MouseEvent, showDetails: () => void): void {
  event.preventDefault();
  if (matchMedia("(hover: hover) and (pointer: fine)").matches) showDetails();
}
