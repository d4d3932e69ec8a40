import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";

/** How a product's card is built in each of the seven shops. Colours, corners and buttons are the store's own. */
export interface CardLook {
  /** Photo first and hardly a word, as in a magazine. Such a card has no ground of its own. */
  isEditorial?: true;
  /** In the store's dark colour, whatever its other cards are like. */
  isDark?: true;
  /** A sign over the photo or beside the price, or words across the card: on the store's colour, in it, or as quiet as the rest. */
  button: "onPhoto" | "besidePrice" | "wide" | "coloured" | "outlined";
  card?: string;
  photo: string;
  text: string;
  name: string;
  description?: string;
  price?: string;
}

export const cardLooks: Record<PremiumStorefrontStyle, CardLook> = {
  /** The shop at the corner: everything at hand. */
  standard: {
    button: "onPhoto",
    card: "p-2",
    photo: "aspect-square rounded-[max(4px,calc(var(--premium-radius)-8px))]",
    text: "gap-1 px-1 pt-2",
    name: "font-semibold",
    description: "line-clamp-2",
  },
  /** A big store: what it costs is read first. */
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
  /** Large pictures in the dark. */
  "immersive-commerce": {
    isDark: true,
    button: "onPhoto",
    card: "border-transparent!",
    photo: "aspect-square",
    text: "gap-1.5 p-3 sm:p-5",
    name: "font-semibold text-input sm:text-title",
    description: "line-clamp-2",
  },
  /** A warehouse: as much as possible in sight, ruled like a list. */
  "structured-commerce": {
    button: "besidePrice",
    card: "-mr-px -mb-px rounded-none! border-gray-200! bg-white! shadow-none!",
    photo: "aspect-[4/3]",
    text: "gap-0.5 p-2 sm:p-3",
    name: "font-semibold text-small",
    description: "line-clamp-1",
  },
  /** Trust: room to read, and the brand's colour above each product. */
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
