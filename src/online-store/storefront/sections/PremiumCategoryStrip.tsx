/*
 * Draws the store's categories as a sideways row of buttons, each with a photo, a name and its
 * number of products. No selection is kept here: a press reports the category's id to the store's
 * handler, and the selected id comes back through the props. The store's style picks the tile's
 * classes from the table below, and the shared section looks decide whether the row is centred.
 */
import { use } from "react";
import { ProgressiveImage } from "../../../catalog/photos/ProgressiveImage";
import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";
import type { SectionProps } from "../storefrontProps";
import { StoreLook } from "../storeLook";
import { SectionHeading, StoreSection } from "./StoreSection";
import { sectionLooks } from "./sectionLooks";
import { chooseWords } from "./sectionWords";

/** The classes of a tile and of its photo. The selected tile is dark in every style. */
const TILES: Record<PremiumStorefrontStyle, { tile: string; photo: string }> = {
  standard: {
    tile: "w-36 rounded-[max(8px,var(--premium-radius))] border border-current/15 p-2",
    photo: "rounded-[max(6px,calc(var(--premium-radius)-6px))]",
  },
  "modern-commerce": {
    tile: "w-28 rounded-[max(8px,var(--premium-radius))] p-2 text-center sm:w-32",
    photo: "rounded-full",
  },
  "fashion-commerce": { tile: "w-44 pb-3 text-center uppercase sm:w-60", photo: "" },
  "immersive-commerce": { tile: "w-56 rounded-(--premium-radius) pb-3 sm:w-72", photo: "rounded-(--premium-radius)" },
  "structured-commerce": {
    tile: "grid w-52 grid-cols-[3.5rem_1fr] items-center gap-x-3 rounded-(--premium-radius) border border-current/20 p-1.5",
    photo: "row-span-2 rounded-[inherit]",
  },
  "institutional-commerce": {
    tile: "w-40 rounded-(--premium-radius) border border-current/15 p-3 text-center",
    photo: "rounded-[inherit]",
  },
  "studio-scheduling": { tile: "w-36 rounded-(--premium-radius) p-3 text-center sm:w-44", photo: "rounded-full" },
};

/** Shows the categories as tiles that are easy to press on a phone. */
export function PremiumCategoryStrip({ settings, store }: SectionProps<"categories">) {
  const { categories, selectedCategoryId, restaurantMode, onShowCategory, onClearCategory } = store;
  const { storefrontStyle } = use(StoreLook);
  const words = chooseWords("categories", settings, {
    eyebrow: "Explora por categoria",
    title: "Encuentra mas rapido",
  });
  // A title alone, as templates give one, would announce tiles that aren't there.
  if (categories.length === 0 && !words.text) return null;
  // The row is centred with automatic margins on its first and last tile instead of centred
  // content. Such margins shrink to zero when the tiles are wider than the screen, so the first
  // tile stays within reach of scrolling.
  const { isCentred } = sectionLooks[storefrontStyle];
  // The table is a Record over the styles, so a new style doesn't compile until it has an entry.
  // In "structured-commerce" the photo takes a column of 3.5rem and spans two rows, which puts the
  // name and the count beside it instead of below.
  const look = TILES[storefrontStyle];
  return (
    <StoreSection>
      <SectionHeading {...words}>
        {selectedCategoryId && (
          <button
            type="button"
            onClick={onClearCategory}
            className="min-h-11 px-2 font-semibold underline underline-offset-4"
          >
            Ver todo
          </button>
        )}
      </SectionHeading>
      {/* Reaches both edges of a phone's screen: tiles that are cut off there show that there are more. */}
      <ul className="premium-columns sideways-row -mx-4 flex gap-3 px-4 pb-2 sm:gap-4">
        {categories.map(({ id, name, imageUrl, productCount }) => (
          <li key={id} className={`flex shrink-0 ${isCentred ? "first:ml-auto last:mr-auto" : ""}`}>
            <button
              type="button"
              aria-pressed={id === selectedCategoryId}
              onClick={() => onShowCategory(id)}
              className={`premium-tile flex-col text-left aria-pressed:bg-gray-950 aria-pressed:text-white ${look.tile}`}
            >
              <ProgressiveImage
                src={imageUrl}
                alt=""
                iconSize={24}
                className={`aspect-square w-full object-cover ${look.photo}`}
                fallbackClassName={`grid aspect-square w-full place-items-center bg-current/8 text-current/50 ${look.photo}`}
              />
              <span className="mt-2 block w-full truncate font-semibold text-body">{name}</span>
              <span className="block text-caption text-current/75">
                {productCount} {getUnit(productCount, restaurantMode)}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </StoreSection>
  );
}

/**
 * Returns the noun alone, since the caller writes the number before it. Zero takes the plural, as
 * in "0 productos".
 */
function getUnit(count: number, restaurantMode: boolean): string {
  if (restaurantMode) return count === 1 ? "plato o bebida" : "platos y bebidas";
  return count === 1 ? "producto" : "productos";
}
