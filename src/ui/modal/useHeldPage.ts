import { useInsertionEffect, useState } from "react";
import { lockBodyScroll } from "./modalEnvironment";

/** While this is shown, the page beneath stays where it is. */
export function useHeldPage(): void {
  // Before anything of it is drawn: asking then would have the page laid out twice.
  const [scrollPlace] = useState(() => ({ scrollX: window.scrollX, scrollY: window.scrollY }));
  // Before what is in there measures itself, for the same reason.
  useInsertionEffect(() => lockBodyScroll(scrollPlace), [scrollPlace]);
}
