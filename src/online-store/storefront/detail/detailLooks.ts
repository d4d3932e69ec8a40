import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";

/**
 * How an opened product looks in each of the seven styles. Colours, fonts, corners and buttons come from the store's
 * theme.
 */
export interface DetailLook {
  /** True for the layout of a large store, which tells more about a product; false for that of a small one. */
  isWide: boolean;
  /** True when the store's dark colour is the background. */
  isDark?: true;
  /** The columns for photos and texts on large screens. */
  columns: string;
  photos: string;
  eyebrow: string;
  name: string;
  /** The text style of the price. */
  price: string;
  /** The box around the store's promises. */
  promises: string;
  promise: string;
  /** The box around each text that can be collapsed. */
  fold: string;
}

const SMALL_CAPITALS = "text-caption font-semibold uppercase tracking-[0.14em]";

/** Rounds the photos where they don't reach the edges of the screen. */
const ROUNDED = "lg:*:first:rounded-card";

const compact: DetailLook = {
  isWide: false,
  columns: "lg:grid-cols-[minmax(0,1fr)_24rem] lg:gap-10",
  photos: ROUNDED,
  eyebrow: `${SMALL_CAPITALS} text-muted`,
  name: "text-title font-bold leading-snug sm:text-amount",
  price: "text-title font-bold",
  promises: "",
  promise: "",
  fold: "border-line border-t",
};

const wide: DetailLook = {
  isWide: true,
  columns: "lg:grid-cols-2 lg:gap-10",
  photos: ROUNDED,
  eyebrow: "text-small text-muted",
  name: "text-title font-bold leading-snug sm:text-amount",
  price: "text-amount font-bold",
  promises: "gap-2",
  promise: "rounded-control bg-surface-2 p-3",
  fold: "rounded-card border border-line px-4",
};

export const detailLooks: Record<PremiumStorefrontStyle, DetailLook> = {
  standard: compact,
  /** Like a large store: the price is read first. */
  "modern-commerce": {
    ...wide,
    name: "text-title font-semibold leading-snug sm:text-[1.625rem]",
    price: "text-[2rem] font-extrabold leading-none",
  },
  /** Much white space, thin lines and small capitals. */
  "fashion-commerce": {
    ...wide,
    columns: "lg:grid-cols-2 lg:gap-16 lg:*:last:max-w-[28rem]",
    eyebrow: "text-caption uppercase tracking-[0.2em] text-muted",
    name: "text-input font-medium uppercase leading-snug tracking-[0.1em] sm:text-title",
    price: "text-input font-medium",
    promises: "gap-x-6 border-line border-y py-4",
    promise: "py-1.5",
    fold: "border-line border-b",
  },
  /** Large pictures on a dark background. */
  "immersive-commerce": {
    ...wide,
    isDark: true,
    columns: "lg:grid-cols-[minmax(0,1.5fr)_minmax(22rem,1fr)] lg:gap-12",
    photos: "lg:*:first:rounded-card lg:*:first:max-w-[calc(86dvh*var(--photo-ratio))]!",
    eyebrow: "text-small tracking-wide text-muted",
    name: "text-[1.5rem] font-semibold leading-[1.1] sm:text-[2.375rem]",
    price: "text-amount font-semibold",
    promises: "gap-px overflow-hidden rounded-card border border-line",
    promise: "bg-surface-2 p-4",
    fold: "rounded-card bg-surface-2 px-5",
  },
  /** Like a warehouse: dense, with lines as in a list. */
  "structured-commerce": {
    ...wide,
    columns: "lg:grid-cols-2 lg:gap-6",
    eyebrow: "text-caption font-bold uppercase tracking-wide text-muted",
    name: "text-title font-bold leading-snug",
    price: "text-amount font-bold",
    promises: "border-line border-t border-l",
    promise: "border-line border-r border-b p-2.5",
    fold: "border border-line bg-surface px-3",
  },
  /** Trustworthy: the brand's colour at the edge, and space for reading. */
  "institutional-commerce": {
    ...wide,
    eyebrow: SMALL_CAPITALS,
    name: "border-(--premium-primary) border-l-4 pl-4 text-title font-bold leading-snug sm:text-amount",
    promise: "rounded-control border border-line bg-surface p-3",
    fold: "rounded-control border border-line border-l-4 border-l-(--premium-primary) bg-surface px-4",
  },
  /** Calm and personal. */
  "studio-scheduling": {
    ...compact,
    eyebrow: "text-small text-muted",
    name: "text-[1.5rem] font-normal leading-tight sm:text-[2rem]",
    price: "text-title font-normal",
  },
};
