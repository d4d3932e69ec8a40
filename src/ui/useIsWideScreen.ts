import { useSyncExternalStore } from "react";

const wideScreen = matchMedia("(min-width: 768px)");

function subscribe(onChange: () => void): () => void {
  wideScreen.addEventListener("change", onChange);
  return () => wideScreen.removeEventListener("change", onChange);
}

/** There is room for the menu beside the page. */
export function useIsWideScreen(): boolean {
  return useSyncExternalStore(subscribe, () => wideScreen.matches);
}
