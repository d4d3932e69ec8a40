/*
 * Draws one product as a button with its photo, name and price, and hands the product to onOpen
 * when it is pressed. The price texts and the badge come from useCardPrice, so that the card
 * itself calculates nothing. The badge goes on to the photo, while the prices stay below it.
 * Whether the product is sold out affects both the photo and the button's spoken name.
 */
import { getItemThumbnailUrl } from "../../../goods/model/productImages";
import { nameWithValues } from "../../../ui/controls/nameWithValues";
import { MarkedPhoto } from "../../photos/MarkedPhoto";
import { getSoldOutText, isCatalogItemSoldOut } from "../products/productState";
import type { StorefrontProduct } from "../storefrontProps";
import { PublicOfferBadge } from "./PublicOfferBadge";
import { useCardPrice } from "./useCardPrice";

interface PublicBestSellerCardProps {
  item: StorefrontProduct;
  /** True when the card is visible at once, so that its photo is loaded before others. */
  priority?: boolean;
  restaurantMode?: boolean;
  watermarkSettings?: unknown;
  onOpen: (item: StorefrontProduct) => void;
}

export function PublicBestSellerCard(props: PublicBestSellerCardProps) {
  const { item, restaurantMode = false, onOpen } = props;
  const { currentLabel, regularLabel, requiresCode, badge } = useCardPrice(item);
  // The same text is shown and spoken, so a price that needs a code is never announced without
  // that condition.
  const price = requiresCode ? `Con código ${currentLabel}` : currentLabel;
  // This is false while the product can be bought. The button's aria-label replaces its contents
  // for screen readers, so the sold-out text on the photo has to be repeated there.
  const lack = isCatalogItemSoldOut(item) && getSoldOutText(restaurantMode);
  return (
    <button
      type="button"
      aria-label={nameWithValues(`Ver ${item.name || (restaurantMode ? "plato" : "producto")}`, lack, price)}
      data-public-catalog-best-sellers-card="true"
      onClick={() => onOpen(item)}
      className="flex size-full flex-col gap-2 rounded-card border border-line bg-surface p-2 text-left"
    >
      <CardPhoto {...props} badge={badge} />
      <span className="line-clamp-2 min-w-0 max-w-full text-small">{item.name}</span>
      <span className="mt-auto tabular-nums">
        {regularLabel && (
          <span className="block text-caption text-muted">
            Antes <s>{regularLabel}</s>
          </span>
        )}
        <span className={`block font-semibold ${regularLabel ? "text-bad" : ""}`}>{price}</span>
      </span>
    </button>
  );
}

/**
 * A sold-out product gets a faded photo with a band across it, and its offer badge is left out
 * even if the offer still runs. The className for the photo stays empty otherwise.
 */
function CardPhoto(props: PublicBestSellerCardProps & { badge: string }) {
  const { item, priority = false, restaurantMode = false, watermarkSettings, badge } = props;
  const isSoldOut = isCatalogItemSoldOut(item);
  return (
    <MarkedPhoto
      src={getItemThumbnailUrl(item)}
      priority={priority}
      watermarkSettings={watermarkSettings}
      variant="compact"
      className="aspect-square w-full rounded-control"
      photoClassName={isSoldOut ? "opacity-45 grayscale" : ""}
    >
      {isSoldOut && (
        <span className="absolute inset-x-0 bottom-0 bg-[#000000]/75 py-1 text-center font-semibold text-[#ffffff] text-caption">
          {getSoldOutText(restaurantMode)}
        </span>
      )}
      {!isSoldOut && badge && <PublicOfferBadge>{badge}</PublicOfferBadge>}
    </MarkedPhoto>
  );
}
