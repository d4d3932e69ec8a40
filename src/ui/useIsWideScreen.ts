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

/** A narrow window on a computer, and no phone. */
export const useIsCompactDesktop = followMedia("(max-width: 767px) and (hover: hover) and (pointer: fine)");

function followWidth(leastPx: number): () => boolean {
  return followMedia(`(min-width: ${leastPx}px)`);
}

function followMedia(media: string): () => boolean {
  const watch = rememberPerRecord((shown: Window) => {
    const query = shown.matchMedia(media);
    const subscribe = (onChange: () => void) => {
      query.addEventListener("change", onChange);
      return () => query.removeEventListener("change", onChange);
    };
    return { subscribe, matches: () => query.matches };
  });
  return () => {
    const { subscribe, matches } = watch(use(ShownWindow));
    return useSyncExternalStore(subscribe, matches);
  };
}
