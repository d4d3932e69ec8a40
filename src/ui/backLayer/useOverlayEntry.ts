import { useEffectEvent, useLayoutEffect } from "react";
import { addOverlayEntry } from "./overlayEntries";

/** While this is open over a buyers' page, "back" closes it. */
export function useOverlayEntry(mark: string, isOpen: boolean, onClose: () => void): void {
  const close = useEffectEvent(onClose);
  useLayoutEffect(() => (isOpen ? addOverlayEntry(mark, () => close()) : undefined), [mark, isOpen]);
}
