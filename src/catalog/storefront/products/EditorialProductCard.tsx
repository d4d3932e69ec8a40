/*
 * Renders one product as a large photo, its name with the price, a short row of variant names and
 * a button at the bottom. The photo and the name call `onOpen`, while the bottom button calls
 * `onAdd` or `onOpen`, depending on whether something has to be chosen. The chips and the button
 * both read `getSelectableVariants`, so they agree on whether there are variants. The card keeps
 * no cart or selection of its own and leaves both to its callbacks.
 */
import { memo } from "react";
import { getItemThumbnailUrl } from "../../../goods/model/productImages";
import { getSelectableVariants } from "../../../goods/model/selectableVariants";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { MarkedPhoto, type MarkedPhotoProps } from "../../photos/MarkedPhoto";
import { storefrontAccentButtonStyle } from "../merchandising/accentButtonStyle";
import { MarqueeText } from "../merchandising/MarqueeText";
import { PublicOfferBadge } from "../merchandising/PublicOfferBadge";
import { useCardPrice } from "../merchandising/useCardPrice";
import type { StorefrontProduct } from "../storefrontProps";
import { CardPrice } from "./CardPrice";
import { isCatalogItemSoldOut } from "./productState";
import { SoldOutMark } from "./SoldOutMark";

interface EditorialProductCardProps extends Pick<MarkedPhotoProps, "priority" | "watermarkSettings"> {
  item: StorefrontProduct;
  restaurantMode?: boolean;
  onOpen: (product: StorefrontProduct) => void;
  /** Adds the product to the cart. Missing when the store takes no orders. */
  onAdd?: (product: StorefrontProduct) => void;
}

/** A product's card in the style of a magazine, with a large photo at the top. */
export const EditorialProductCard = memo(function EditorialProductCard(props: EditorialProductCardProps) {
  const { item, priority, restaurantMode = false, watermarkSettings, onOpen, onAdd } = props;
  const isSoldOut = isCatalogItemSoldOut(item);
  // The badge is split off because it lies on the photo. The other labels go on to `CardPrice`
  // unchanged.
  const { badge, ...labels } = useCardPrice(item);
  // The photo's button is out of the tab order because the name's button does the same, so a
  // keyboard stops once for opening the product. A sold-out product loses its add button
  // altogether, but can still be opened.
  return (
    <article data-public-catalog-editorial-card className="flex h-full flex-col gap-2 pb-4">
      <button type="button" tabIndex={-1} aria-label={`Ver ${item.name}`} onClick={() => onOpen(item)}>
        <MarkedPhoto
          src={getItemThumbnailUrl(item)}
          priority={priority}
          watermarkSettings={watermarkSettings}
          iconSize={34}
          className="aspect-[4/5] w-full rounded-control"
          photoClassName={isSoldOut ? "opacity-50 grayscale" : ""}
        >
          {isSoldOut && <SoldOutMark restaurantMode={restaurantMode} />}
          {badge && <PublicOfferBadge>{badge}</PublicOfferBadge>}
        </MarkedPhoto>
      </button>
      <button type="button" onClick={() => onOpen(item)} className="flex flex-col items-start gap-1 text-left">
        <span className="line-clamp-2 max-w-full font-medium text-small uppercase tracking-wide">{item.name}</span>
        <CardPrice {...labels} align="left" />
      </button>
      <VariantChips product={item} restaurantMode={restaurantMode} />
      {onAdd && !isSoldOut && <AddButton item={item} restaurantMode={restaurantMode} onOpen={onOpen} onAdd={onAdd} />}
    </article>
  );
});

const SHOWN_VARIANTS = 4;

function VariantChips({ product, restaurantMode }: { product: StorefrontProduct; restaurantMode: boolean }) {
  const variants = getSelectableVariants(product);
  if (variants.length === 0) return null;
  // Zero or less when the chips have room for all variants: 3 variants give -1 and no extra chip,
  // while 6 give 2, so four names are followed by "+2".
  const hiddenCount = variants.length - SHOWN_VARIANTS;
  const chip = "max-w-24 rounded-control border border-line px-2 py-0.5 text-caption text-muted";
  return (
    <ul
      aria-label={restaurantMode ? "Presentaciones disponibles" : "Variantes disponibles"}
      className="flex flex-wrap gap-1"
    >
      {variants.slice(0, SHOWN_VARIANTS).map(({ id, name }) => (
        <li key={id || name} title={name} className={chip}>
          <MarqueeText>{name}</MarqueeText>
        </li>
      ))}
      {hiddenCount > 0 && <li className={chip}>+{hiddenCount}</li>}
    </ul>
  );
}

/**
 * `Required` takes the `undefined` out of the optional props, so the card has to check `onAdd` and
 * fill in `restaurantMode` before it draws the button.
 */
type AddButtonProps = Required<Pick<EditorialProductCardProps, "item" | "restaurantMode" | "onOpen" | "onAdd">>;

/** Adds the product, or opens it if something has to be chosen first. */
function AddButton({ item, restaurantMode, onOpen, onAdd }: AddButtonProps) {
  // One add-on is enough to count as a choice. The same flag picks the label and the action, so
  // the button can't promise to add and then open the product instead.
  const hasChoices = getSelectableVariants(item).length > 0 || item.addons.length > 0;
  const [choose, add] = restaurantMode ? ["Personalizar", "Agregar al pedido"] : ["Elegir opciones", "Agregar"];
  return (
    <QuorviPrimaryButton
      style={storefrontAccentButtonStyle}
      onClick={() => (hasChoices ? onOpen(item) : onAdd(item))}
      // The margin puts the buttons of a row on one line, whatever the length of the names above them.
      className="mt-auto"
    >
      {hasChoices ? choose : add}
    </QuorviPrimaryButton>
  );
}
