import type { CSSProperties } from "react";

const ACCENT = "var(--premium-primary, var(--catalog-accent-color, var(--store-primary-color, #000000)))";
const CONTRAST =
  "var(--premium-primary-contrast, var(--catalog-accent-contrast, var(--store-primary-contrast, #ffffff)))";

/** Of a main action on a buyers' page: the online store's colour, else the catalog's, else the store's. */
export const storefrontAccentButtonStyle: CSSProperties = {
  backgroundColor: ACCENT,
  borderColor: ACCENT,
  color: CONTRAST,
  // Around a colour as light as the page.
  boxShadow: "inset 0 0 0 1px var(--store-primary-line, transparent)",
};
