import { create } from "zustand";

/** How this device shows the open store to the person who uses it. */
export interface Appearance {
  nightModeEnabled: boolean;
  /** The store's own colour, as "#rrggbb". */
  primaryColor: string;
  textScale: number;
}

/** Until a store opens, as the page was painted before its first frame. */
export const useDeviceAppearance = create<Appearance>(() => ({
  nightModeEnabled: isPageDark(),
  primaryColor: "#000000",
  textScale: 1,
}));

export function isPageDark(): boolean {
  return document.documentElement.dataset.quorviBootTheme === "dark";
}
