import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";

/** How the cart looks in each of the seven styles. Colours, fonts and corners come from the store's theme. */
interface CartLook {
  /** True when the cart has the store's dark colour as its background. */
  isDark?: true;
  /** The corners on the side of the page. */
  panel: string;
  eyebrow: string;
  title: string;
  /** The box with the totals. */
  totals: string;
}

const plain: CartLook = {
  panel: "rounded-t-sheet sm:rounded-none sm:rounded-l-sheet",
  eyebrow: "text-caption font-semibold uppercase tracking-[0.14em]",
  title: "text-title font-bold",
  totals: "rounded-card bg-surface-2 p-3",
};

export const cartLooks: Record<PremiumStorefrontStyle, CartLook> = {
  standard: plain,
  "modern-commerce": { ...plain, eyebrow: "text-small", title: "text-title font-extrabold" },
  "fashion-commerce": {
    panel: "rounded-none",
    eyebrow: "text-caption uppercase tracking-[0.2em]",
    title: "text-input font-medium uppercase tracking-[0.12em]",
    totals: "",
  },
  "immersive-commerce": {
    ...plain,
    isDark: true,
    eyebrow: "text-small tracking-wide",
    title: "text-amount font-semibold",
  },
  "structured-commerce": {
    panel: "rounded-t-card sm:rounded-none",
    eyebrow: "text-caption font-bold uppercase tracking-wide",
    title: "text-title font-bold",
    totals: "border border-line p-2.5",
  },
  "institutional-commerce": {
    ...plain,
    totals: "rounded-control border border-line border-l-4 border-l-(--premium-primary) p-3",
  },
  "studio-scheduling": { ...plain, eyebrow: "text-small", title: "text-amount font-normal leading-tight" },
};
