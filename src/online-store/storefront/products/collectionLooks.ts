import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";
import type { PremiumStorefrontTheme } from "../../../store-design/storefrontTheme";

/** How a whole list stands on the page of each of the seven shops. */
export interface CollectionLook {
  /** Around everything, across the page. */
  band: string;
  /** As wide as the store's sections, unless it needs more room. */
  width: string;
  gapPx: number;
  /** From this width of the list on, four stand beside each other. */
  fourFromPx: number;
}

const plain: CollectionLook = {
  band: "",
  width: "",
  gapPx: 12,
  fourFromPx: 1_100,
};

export const collectionLooks: Record<PremiumStorefrontStyle, CollectionLook> = {
  standard: plain,
  "modern-commerce": plain,
  "fashion-commerce": {
    ...plain,
    width: "max-w-[90rem]",
    gapPx: 16,
    fourFromPx: 950,
  },
  "immersive-commerce": {
    ...plain,
    gapPx: 16,
  },
  "structured-commerce": {
    ...plain,
    band: "bg-(--premium-background)",
    gapPx: 0,
    fourFromPx: 900,
  },
  "institutional-commerce": {
    ...plain,
    gapPx: 16,
  },
  "studio-scheduling": {
    ...plain,
    width: "max-w-[90rem]",
    gapPx: 20,
    fourFromPx: 950,
  },
};

export const getListWidthClass = ({ storefrontStyle, sectionWidthClassName }: PremiumStorefrontTheme): string =>
  collectionLooks[storefrontStyle].width || sectionWidthClassName;
