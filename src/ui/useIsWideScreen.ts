import { use, useSyncExternalStore } from "react";
import { rememberPerRecord } from "../core/runtime/rememberPerRecord";
import { ShownWindow } from "./shownWindow";

/** There is room for pictures beside each other. */
export const useIsBroadScreen = followWidth(640);

/** There is room for two parts of a page beside each other. */
export const useIsWideScreen = followWidth(768);

/** There is room for the menu too. */
export const useIsRoomyScreen = followWidth(1_024);

/** There is room for three parts beside the menu. */
export const useIsVastScreen = followWidth(1_280);

function followWidth(leastPx: number): () => boolean {
  const watch = rememberPerRecord((shown: Window) => {
    const query = shown.matchMedia(`(min-width: ${leastPx}px)`);
    const subscribe = (onChange: () => void) => {
      query.addEventListener("change", onChange);
      return () => query.removeEventListener("change", onChange);
    };
    return { subscribe, isWide: () => query.matches };
  });
  return () => {
    const { subscribe, isWide } = watch(use(ShownWindow));
    return useSyncExternalStore(subscribe, isWide);
  };
}
