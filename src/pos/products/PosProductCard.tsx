import { Plus } from "lucide-react";
import type { MouseEvent } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { describeCodes, describeProduct, type ProductTexts } from "../../goods/model/productTexts";
import { InventoryMediaImage } from "../../inventory/media/InventoryMediaImage";
import { WholeText } from "../../ui/feedback/WholeText";
import { showDetailsInsteadOfMenu } from "./showDetailsInsteadOfMenu";

export interface PosProductCardProps {
  product: InventoryProduct;
  availableStock: number;
  /** True if it can't be sold now. The card still reacts to a tap, so that somebody learns why. */
  disabled?: boolean;
  restaurantMode?: boolean;
  photoAspectRatio?: "1:1" | "3:4";
  /** The keyboard reaches one card of a grid; arrows lead to the others. */
  tabIndex?: number;
  onAdd: () => void;
  onShowDetails: () => void;
  /** Shops count units by the codes that stand on them. */
  onShowCodes: () => void;
}

/** A product where there is room for all that is known of it. Every card of a store is equally high. */
export function PosProductCard({
  product,
  availableStock,
  disabled = false,
  restaurantMode = false,
  photoAspectRatio = "1:1",
  tabIndex,
  onAdd,
  onShowDetails,
  onShowCodes,
}: PosProductCardProps) {
  const texts = describeProduct(product, availableStock);
  const isInactive = disabled || (restaurantMode && texts.isSoldOut);
  const detail = restaurantMode ? product.categoryName : describeCodes(product);
  const addOnce = (event: MouseEvent) => {
    event.stopPropagation();
    onAdd();
  };
  const showCodes = (event: MouseEvent) => {
    event.stopPropagation();
    onShowCodes();
  };
  const footer = { name: product.name, texts, isInactive, tabIndex, onAdd: addOnce };
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the button inside does the same by keyboard
    // biome-ignore lint/a11y/noStaticElementInteractions: as above
    <div
      onClick={onAdd}
      onContextMenu={(event) => showDetailsInsteadOfMenu(event, onShowDetails)}
      className="cursor-pointer rounded-card border border-line bg-surface p-2 hover:border-muted"
    >
      <InventoryMediaImage
        product={product}
        alt={product.name}
        className={`w-full ${photoAspectRatio === "3:4" ? "aspect-3/4" : "aspect-square"} ${isInactive ? "opacity-50" : ""}`}
      />
      <div className="relative h-[3lh]">
        {/* A third line covers the picture's edge: it would make a whole row of cards higher. */}
        <div className={`absolute inset-x-0 bottom-0 min-h-full bg-surface pt-1 ${isInactive ? "text-muted" : ""}`}>
          <p className="line-clamp-3 text-pretty font-medium">{product.name}</p>
          {detail && <p className="truncate text-caption text-muted">{detail}</p>}
        </div>
      </div>
      {restaurantMode ? <DishFooter {...footer} /> : <ProductFooter {...footer} onShowCodes={showCodes} />}
    </div>
  );
}

interface FooterProps {
  name: string;
  texts: ProductTexts;
  isInactive: boolean;
  tabIndex: number | undefined;
  onAdd: (event: MouseEvent) => void;
}

interface ProductFooterProps extends FooterProps {
  onShowCodes: (event: MouseEvent) => void;
}

/** The arrow keys lead to a card's first button, which adds it. */
function ProductFooter({ name, texts, isInactive, tabIndex, onAdd, onShowCodes }: ProductFooterProps) {
  return (
    <div className="mt-1 flex flex-row-reverse items-center gap-1 tabular-nums">
      <button
        type="button"
        tabIndex={tabIndex}
        aria-label={`Agregar ${name} al carrito`}
        aria-disabled={isInactive}
        onClick={onAdd}
        className="grid size-9 shrink-0 place-items-center rounded-full border border-line hover:border-ink aria-disabled:cursor-not-allowed aria-disabled:border-line aria-disabled:text-muted aria-disabled:opacity-50 pointer-coarse:size-11"
      >
        <Plus size={18} aria-hidden />
      </button>
      <div className="@container min-w-0 flex-1">
        <p className={`font-semibold ${isInactive ? "text-muted" : ""}`}>
          <WholeText text={texts.price} unit={texts.priceUnit} />
        </p>
        <button
          type="button"
          tabIndex={tabIndex}
          onClick={onShowCodes}
          className={`-mb-2 block pb-2 text-caption hover:underline ${texts.isSoldOut ? "text-bad" : "text-muted"}`}
        >
          <WholeText text={`Stock: ${texts.stock}`} />
        </button>
      </div>
    </div>
  );
}

function DishFooter({ name, texts, isInactive, tabIndex, onAdd }: FooterProps) {
  const { isSoldOut, availability } = texts;
  return (
    <div className="@container mt-1 tabular-nums">
      <div className="flex items-baseline justify-between gap-1">
        <p className={`shrink-0 font-semibold ${isInactive ? "text-muted" : ""}`}>
          <WholeText text={texts.price} unit={texts.priceUnit} />
        </p>
        <p
          role="note"
          aria-label={`Disponibilidad: ${availability}`}
          className={`truncate text-caption ${isSoldOut ? "text-bad" : "text-good"}`}
        >
          {availability}
        </p>
      </div>
      <button
        type="button"
        tabIndex={tabIndex}
        aria-label={isSoldOut ? `${name} agotado` : `Agregar ${name} al pedido`}
        aria-disabled={isInactive}
        onClick={onAdd}
        className="mt-2 min-h-9 w-full truncate rounded-control border border-line px-2 font-medium text-small hover:border-ink aria-disabled:cursor-not-allowed aria-disabled:border-line aria-disabled:text-muted pointer-coarse:min-h-11"
      >
        {isSoldOut ? "Agotado" : "Agregar al pedido"}
      </button>
    </div>
  );
}
