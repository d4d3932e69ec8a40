import { useRef } from "react";
import { describeProduct } from "../../goods/model/productTexts";
import { InventoryMediaImage } from "../../inventory/media/InventoryMediaImage";
import { WholeText } from "../../ui/feedback/WholeText";
import type { PosProductCardProps } from "./PosProductCard";
import { showDetailsInsteadOfMenu } from "./showDetailsInsteadOfMenu";
import { usePressFeedback } from "./usePressFeedback";

interface CompactProductCardProps extends Omit<PosProductCardProps, "photoAspectRatio"> {
  /** The number of its units in the cart. */
  cartQuantity?: number;
}

/** A product in the search: on a phone its picture and name are all that fits. */
export function CompactProductCard({
  product,
  availableStock,
  disabled = false,
  restaurantMode = false,
  cartQuantity = 0,
  tabIndex,
  onAdd,
  onShowDetails,
  onShowCodes,
}: CompactProductCardProps) {
  const { name, categoryName } = product;
  const texts = describeProduct(product, availableStock);
  const { stock, isMadeToOrder, isSoldOut, availability } = texts;
  const isInactive = disabled || (restaurantMode && isSoldOut);
  const price = `${texts.price}${texts.priceUnit}`;
  const dishName = isSoldOut ? `${name}. ${price}. Agotado` : `${name}. ${price}. ${availability}. Agregar al pedido`;
  const stockText = isMadeToOrder && availableStock <= 0 ? "Por encargo" : `Stock ${stock}`;
  const inStockColours = restaurantMode ? "bg-good-ground text-good" : "bg-surface-2 text-muted";
  const chipColours = isSoldOut ? "bg-bad-ground text-bad" : inStockColours;
  const chip = `max-w-full truncate rounded-control px-2 py-0.5 text-caption tabular-nums ${chipColours}`;
  const card = useRef<HTMLButtonElement>(null);
  usePressFeedback(card, cartQuantity);
  return (
    <div className="relative">
      <button
        ref={card}
        type="button"
        tabIndex={tabIndex}
        aria-label={restaurantMode ? dishName : undefined}
        aria-disabled={isInactive}
        data-quorvi-pos-add-feedback="true"
        onClick={onAdd}
        onContextMenu={(event) => showDetailsInsteadOfMenu(event, onShowDetails)}
        className="relative w-full rounded-card border border-line bg-surface p-2 text-left hover:border-muted aria-disabled:cursor-not-allowed aria-disabled:text-muted"
      >
        <InventoryMediaImage
          product={product}
          alt={name}
          iconSize={34}
          className={`aspect-square w-full ${isInactive ? "opacity-50" : ""}`}
        />
        {isInactive && (
          <span aria-hidden={restaurantMode} className={`absolute top-3 left-3 sm:hidden ${chip}`}>
            Agotado
          </span>
        )}
        {cartQuantity > 0 && <CartCount quantity={cartQuantity} />}
        <span className="mt-1.5 line-clamp-2 text-pretty h-[2lh] font-medium max-sm:text-center">{name}</span>
        <span className="@container block tabular-nums max-sm:hidden">
          {restaurantMode && <span className="block h-[1lh] truncate text-caption text-muted">{categoryName}</span>}
          <span className="block font-semibold">
            <WholeText text={texts.price} unit={texts.priceUnit} />
          </span>
          {restaurantMode ? (
            <>
              <span className={`mt-1 inline-block align-top ${chip}`}>{availability}</span>
              <span className="block h-[1lh] text-caption">{!isSoldOut && "Agregar al pedido"}</span>
            </>
          ) : (
            // Room for the button that lies over the card: one can't be part of another.
            <span className="mt-1 block h-[1lh] py-0.5 box-content text-caption" />
          )}
        </span>
      </button>
      {!restaurantMode && (
        <button
          type="button"
          tabIndex={tabIndex}
          onClick={onShowCodes}
          className={`absolute bottom-2 left-2 hover:underline max-sm:hidden ${chip}`}
        >
          {stockText}
        </button>
      )}
    </div>
  );
}

function CartCount({ quantity }: { quantity: number }) {
  return (
    <span
      role="img"
      aria-label={`${quantity} ${quantity === 1 ? "unidad agregada" : "unidades agregadas"} al carrito`}
      data-quorvi-pos-cart-count="true"
      className="absolute top-1 right-1 grid h-6 min-w-6 place-items-center rounded-full bg-ink px-1.5 font-semibold text-app text-small tabular-nums"
    >
      {quantity}
    </span>
  );
}
