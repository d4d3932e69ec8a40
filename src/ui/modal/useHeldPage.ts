import { useInsertionEffect, useState } from "react";
import { lockBodyScroll } from "./modalEnvironment";

/** Keeps the page beneath from scrolling while this is shown. */
export function useHeldPage(): void {
  // Read before anything is drawn: reading it later would cause another layout.
  const [scrollPlace] = useState(() => ({ scrollX: window.scrollX, scrollY: window.scrollY }));
  // This runs before the content measures itself, for the same reason.
  useInsertionEffect(() => lockBodyScroll(scrollPlace), [scrollPlace]);
}
