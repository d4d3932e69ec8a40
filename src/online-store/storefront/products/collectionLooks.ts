import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";

/** How much room a list has in each of the seven shops. */
interface CollectionLook {
  gapPx: number;
  /** From this width of the list on, four stand beside each other. */
  fourFromPx: number;
}

export const collectionLooks: Record<PremiumStorefrontStyle, CollectionLook> = {
  standard: { gapPx: 12, fourFromPx: 1_100 },
  "modern-commerce": { gapPx: 12, fourFromPx: 1_100 },
  "fashion-commerce": { gapPx: 16, fourFromPx: 950 },
  "immersive-commerce": { gapPx: 16, fourFromPx: 1_100 },
  // Its cards share their lines.
  "structured-commerce": { gapPx: 0, fourFromPx: 900 },
  "institutional-commerce": { gapPx: 16, fourFromPx: 1_100 },
  "studio-scheduling": { gapPx: 20, fourFromPx: 950 },
};
