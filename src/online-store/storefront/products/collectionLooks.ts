import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";
import type { PremiumStorefrontTheme } from "../../../store-design/storefrontTheme";

/** How a whole list stands on the page of each of the seven shops. */
export interface CollectionLook {
  /** Around everything, across the page. */
  band: string;
  /** As wide as the store's sections, unless it needs more room. */
  width: string;
  head: string;
  eyebrow: string;
  title: string;
  gapPx: number;
  /** From this width of the list on, four stand beside each other. */
  fourFromPx: number;
}

const plain: CollectionLook = {
  band: "",
  width: "",
  head: "",
  eyebrow: "font-semibold text-(--premium-primary) text-small",
  title: "font-bold text-title sm:text-amount",
  gapPx: 12,
  fourFromPx: 1_100,
};

export const collectionLooks: Record<PremiumStorefrontStyle, CollectionLook> = {
  standard: plain,
  "modern-commerce": { ...plain, eyebrow: "sr-only", title: "font-extrabold text-title sm:text-amount" },
  "fashion-commerce": {
    ...plain,
    width: "max-w-[90rem]",
    head: "items-center text-center",
    eyebrow: "text-caption uppercase tracking-[0.2em] opacity-70",
    title: "text-title uppercase tracking-[0.08em] sm:text-amount",
    gapPx: 16,
    fourFromPx: 950,
  },
  "immersive-commerce": {
    ...plain,
    eyebrow: "text-caption uppercase tracking-[0.16em] opacity-70",
    title: "font-extrabold text-amount sm:text-[2.5rem] sm:leading-tight",
    gapPx: 16,
  },
  "structured-commerce": {
    ...plain,
    band: "bg-(--premium-background)",
    head: "rounded-(--premium-radius) border border-gray-200 bg-white px-4 py-3 text-ink",
    title: "font-bold text-title",
    gapPx: 0,
    fourFromPx: 900,
  },
  "institutional-commerce": {
    ...plain,
    head: "border-(--premium-primary) border-l-4 pl-4",
    gapPx: 16,
  },
  "studio-scheduling": {
    ...plain,
    width: "max-w-[90rem]",
    head: "items-center text-center",
    eyebrow: "text-(--premium-primary) text-small",
    title: "font-semibold text-amount",
    gapPx: 20,
    fourFromPx: 950,
  },
};

export const getListWidthClass = ({ storefrontStyle, sectionWidthClassName }: PremiumStorefrontTheme): string =>
  collectionLooks[storefrontStyle].width || sectionWidthClassName;
