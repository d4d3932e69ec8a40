import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";

/**
 * How a product's card is built in each of the seven styles. Colours, corners and buttons come from the store's theme.
 */
export interface CardLook {
  /** True for cards as in a magazine: a large photo, little text and no background. */
  isEditorial?: true;
  /** True when the card has the store's dark colour, even if its other cards are light. */
  isDark?: true;
  /**
   * "onPhoto" and "besidePrice" are icons. The others are as wide as the card: "wide" is filled with the store's
   * colour, "coloured" has its text in that colour, and "outlined" is as plain as the rest.
   */
  button: "onPhoto" | "besidePrice" | "wide" | "coloured" | "outlined";
  card?: string;
  photo: string;
  text: string;
  name: string;
  description?: string;
  price?: string;
}

export const cardLooks: Record<PremiumStorefrontStyle, CardLook> = {
  /** Like a corner shop: everything at hand. */
  standard: {
    button: "onPhoto",
    card: "p-2",
    photo: "aspect-square rounded-[max(4px,calc(var(--premium-radius)-8px))]",
    text: "gap-1 px-1 pt-2",
    name: "font-semibold",
    description: "line-clamp-2",
  },
  /** Like a large store: the price is read first. */
  "modern-commerce": {
    button: "wide",
    photo: "aspect-square",
    text: "gap-1 p-3",
    name: "font-medium",
    description: "line-clamp-1",
    price: "-order-1",
  },
  "fashion-commerce": {
    isEditorial: true,
    button: "outlined",
    photo: "aspect-[4/5]",
    text: "gap-1 pt-3",
    name: "font-medium text-small uppercase tracking-[0.08em]",
  },
  /** Large pictures on a dark background. */
  "immersive-commerce": {
    isDark: true,
    button: "onPhoto",
    card: "border-transparent!",
    photo: "aspect-square",
    text: "gap-1.5 p-3 sm:p-5",
    name: "font-semibold text-input sm:text-title",
    description: "line-clamp-2",
  },
  /** Like a warehouse: as many products as possible in sight, with lines as in a list. */
  "structured-commerce": {
    button: "besidePrice",
    card: "-mr-px -mb-px rounded-none! border-gray-200! bg-white! shadow-none!",
    photo: "aspect-[4/3]",
    text: "gap-0.5 p-2 sm:p-3",
    name: "font-semibold text-small",
    description: "line-clamp-1",
  },
  /** Trustworthy: space for reading, and the brand's colour above each product. */
  "institutional-commerce": {
    button: "wide",
    card: "border-t-4 border-t-(--premium-primary)!",
    photo: "aspect-square",
    text: "gap-1.5 p-3 sm:p-4",
    name: "font-semibold sm:text-input",
    description: "line-clamp-2",
  },
  /** Calm and personal. */
  "studio-scheduling": {
    isEditorial: true,
    button: "coloured",
    photo: "aspect-[4/3] rounded-(--premium-radius)",
    text: "gap-1 px-1 pt-3",
    name: "font-semibold text-input",
  },
};
