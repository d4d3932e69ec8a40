import { useLayoutEffect, useState } from "react";
import { lockBodyScroll } from "./modalEnvironment";

/** While this is shown, the page beneath stays where it is. */
export function useHeldPage(): void {
  // Before anything of it is drawn: asking then would have the page laid out twice.
  const [scrollPlace] = useState(() => ({ scrollX: window.scrollX, scrollY: window.scrollY }));
  useLayoutEffect(() => lockBodyScroll(scrollPlace), [scrollPlace]);
}
