/*
 * Draws a product either as an upright card for a grid or as a flat row for a list, chosen by
 * `layout`. Both forms take the same props, ask `useCardPrice` for the price and
 * `isCatalogItemSoldOut` for the stock, and wrap photo and text in a `ProductLink` that opens the
 * product. Both end with the same `AddButton`, which decides by itself whether it appears and
 * whether it can be pressed. No state is kept here, so what a card shows follows from its props
 * and from the price hook.
 */
import { Plus } from "lucide-react";
import { type ComponentProps, memo } from "react";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import type { PhotoAspectRatio } from "../../../ui/images/logoFrame";
import { getPhotoAspectClass } from "../../displayStyle";
import { MarkedPhoto, type MarkedPhotoProps } from "../../photos/MarkedPhoto";
import { storefrontAccentButtonStyle } from "../merchandising/accentButtonStyle";
import { PublicOfferBadge } from "../merchandising/PublicOfferBadge";
import { useCardPrice } from "../merchandising/useCardPrice";
import type { StorefrontProduct } from "../storefrontProps";
import { CardPrice } from "./CardPrice";
import { ProductLink } from "./ProductLink";
import { isCatalogItemSoldOut } from "./productState";
import { SoldOutMark } from "./SoldOutMark";

export interface ProductCardProps extends Pick<MarkedPhotoProps, "priority" | "watermarkSettings"> {
  item: StorefrontProduct;
  /**
   * If this is missing or empty, `ProductLink` draws a button, and the product can still be opened
   * but has no address to follow.
   */
  productUrl?: string;
  photoAspectRatio?: PhotoAspectRatio;
  restaurantMode?: boolean;
  /** True when the card stands among the offers, where there is less room. */
  promotionRail?: boolean;
  /**
   * Anything but "list" gives the grid card, also when it is missing.
   */
  layout?: "grid" | "list";
  onOpen: (product: StorefrontProduct) => void;
  /** Adds the product to the cart. Missing when the store takes no orders. */
  onAdd?: (product: StorefrontProduct) => void;
}

/** A product's card in the catalog. */
export const PublicProductCard = memo(function PublicProductCard(props: ProductCardProps) {
  // The two forms are separate components, so each calls its own hooks, and a change of layout
  // mounts a new card instead of reusing the old one.
  return props.layout === "list" ? <ListCard {...props} /> : <GridCard {...props} />;
});

function GridCard(props: ProductCardProps) {
  const { item, productUrl = "", photoAspectRatio, priority, watermarkSettings, onOpen, onAdd } = props;
  const { restaurantMode = false, promotionRail = false } = props;
  const isSoldOut = isCatalogItemSoldOut(item);
  // The badge is taken out here because it is drawn over the photo, and only while the product can
  // still be bought. A sold-out product on offer shows the sold-out mark alone.
  const { badge, ...labels } = useCardPrice(item);
  // Used for 3:4 photos only, where the card also fills the height of its row. Cards with other
  // ratios are as tall as their content. The rail's cards are lower, as they reserve two lines for
  // the name instead of three and leave out "Ver más...".
  const tallHeight = promotionRail ? "min-h-[19.5rem]" : "min-h-[23rem]";
  // The add button stands beside the link and not inside it. Nested in the link, it would be
  // invalid HTML, and a click on it would also open the product.
  return (
    <article
      className={`flex flex-col overflow-hidden rounded-card border border-line bg-surface hover:border-ink ${photoAspectRatio === "3:4" ? `h-full ${tallHeight}` : ""}`}
    >
      <ProductLink productUrl={productUrl} open={() => onOpen(item)} className="flex flex-1 flex-col">
        <MarkedPhoto
          src={item.thumbnail || item.image}
          priority={priority}
          watermarkSettings={watermarkSettings}
          variant={promotionRail ? "compact" : "default"}
          className={`w-full ${getPhotoAspectClass(photoAspectRatio)}`}
          photoClassName={isSoldOut ? "opacity-40 grayscale" : ""}
        >
          {isSoldOut && <SoldOutMark restaurantMode={restaurantMode} />}
          {badge && !isSoldOut && <PublicOfferBadge>{badge}</PublicOfferBadge>}
        </MarkedPhoto>
        <span className="flex flex-1 flex-col items-center gap-1 p-3 text-center">
          <span className={`max-w-full ${promotionRail ? "min-h-[2lh]" : "min-h-[3lh]"}`}>
            <span className="line-clamp-2 font-medium">{item.name}</span>
            {!promotionRail && (
              <span aria-hidden className="text-caption text-muted">
                Ver más...
              </span>
            )}
          </span>
          {/* Reserves room for a second line, so that all prices of a row are aligned. */}
          <span className="mt-auto flex items-end in-data-has-offers:min-h-10">
            <CardPrice {...labels} align="center" />
          </span>
        </span>
      </ProductLink>
      <AddButton item={item} onAdd={onAdd} className="mx-2 mb-2 px-2 text-small sm:text-body">
        {restaurantMode ? "Agregar al pedido" : "Agregar"}
      </AddButton>
    </article>
  );
}

function ListCard({ item, productUrl = "", priority, watermarkSettings, onOpen, onAdd }: ProductCardProps) {
  const isSoldOut = isCatalogItemSoldOut(item);
  // The price is passed on whole, since no badge is laid over the small photo of a row.
  const price = useCardPrice(item);
  // As in the grid card, the add button is kept outside the link. It has no text here, just the
  // icon, so it needs the `aria-label`, which falls back to a general one for a product without a
  // name.
  return (
    <article
      data-public-catalog-product-layout="list"
      className="flex items-center gap-2 rounded-card border border-line bg-surface p-2 hover:border-ink"
    >
      <ProductLink productUrl={productUrl} open={() => onOpen(item)} className="flex min-w-0 flex-1 items-center gap-3">
        <MarkedPhoto
          src={item.thumbnail || item.image}
          priority={priority}
          watermarkSettings={watermarkSettings}
          variant="compact"
          iconSize={28}
          className="size-24 shrink-0 rounded-control sm:size-28"
          photoClassName={isSoldOut ? "opacity-40 grayscale" : ""}
        >
          {isSoldOut && (
            <span className="absolute inset-x-0 bottom-0 bg-ink py-0.5 text-center font-semibold text-app text-caption">
              Agotado
            </span>
          )}
        </MarkedPhoto>
        {/* Where there is room, all prices stand in a column of their own, as in a price list. */}
        <span className="flex min-w-0 flex-1 flex-col gap-1 sm:flex-row sm:items-center sm:gap-4">
          <span className="flex min-w-0 flex-1 flex-col gap-1">
            {item.categoryName && <span className="truncate text-caption text-muted">{item.categoryName}</span>}
            <span className="line-clamp-2 font-medium">{item.name}</span>
          </span>
          <span className="sm:w-44 sm:shrink-0">
            <CardPrice {...price} align="left" />
          </span>
        </span>
      </ProductLink>
      <AddButton
        item={item}
        onAdd={onAdd}
        aria-label={item.name ? `Agregar ${item.name}` : "Agregar producto"}
        className="size-11 shrink-0 px-0"
      />
    </article>
  );
}

/**
 * Takes whatever the primary button takes, so that each layout can give it its own text, label and
 * size.
 */
type AddButtonProps = Pick<ProductCardProps, "item" | "onAdd"> & ComponentProps<typeof QuorviPrimaryButton>;

/**
 * `button` is spread first, so the icon, the disabled state, the style and the click handler set
 * below win over anything a caller passes under these names.
 */
function AddButton({ item, onAdd, ...button }: AddButtonProps) {
  // A store that takes no orders passes no `onAdd`, and its cards then have no button at all.
  if (!onAdd) return null;
  // A sold-out product keeps its button, but disabled and without the accent style, so cards
  // beside each other keep the same shape.
  const isSoldOut = isCatalogItemSoldOut(item);
  return (
    <QuorviPrimaryButton
      {...button}
      icon={Plus}
      disabled={isSoldOut}
      style={isSoldOut ? undefined : storefrontAccentButtonStyle}
      onClick={() => onAdd(item)}
    />
  );
}
