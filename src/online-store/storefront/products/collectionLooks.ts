import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";

/** The spacing of a list in each of the seven styles. */
interface CollectionLook {
  gapPx: number;
  /** The width of the list from which on it has four columns. */
  fourFromPx: number;
}

export const collectionLooks: Record<PremiumStorefrontStyle, CollectionLook> = {
  standard: { gapPx: 12, fourFromPx: 1_100 },
  "modern-commerce": { gapPx: 12, fourFromPx: 1_100 },
  "fashion-commerce": { gapPx: 16, fourFromPx: 950 },
  "immersive-commerce": { gapPx: 16, fourFromPx: 1_100 },
  // Without a gap, since neighbouring cards share their lines.
  "structured-commerce": { gapPx: 0, fourFromPx: 900 },
  "institutional-commerce": { gapPx: 16, fourFromPx: 1_100 },
  "studio-scheduling": { gapPx: 20, fourFromPx: 950 },
};
