import type { CSSProperties } from "react";

const ACCENT = "var(--premium-primary, var(--catalog-accent-color, var(--store-primary-color, #000000)))";
const CONTRAST =
  "var(--premium-primary-contrast, var(--catalog-accent-contrast, var(--store-primary-contrast, #ffffff)))";

/**
 * The style of the main action on a buyers' page. It has the online store's colour, or else the catalog's or the
 * store's.
 */
export const storefrontAccentButtonStyle: CSSProperties = {
  backgroundColor: ACCENT,
  borderColor: ACCENT,
  color: CONTRAST,
  // A thin line keeps the button visible when its colour is as light as the page.
  boxShadow: "inset 0 0 0 1px var(--store-primary-line, transparent)",
};
