/*
 * Shows a picture, price and chosen options for either a plain product or a cart line. The caller
 * controls it through item: null closes the dialog, and a value opens it. Both kinds go through
 * the same rendering, where details that a product doesn't have simply drop out.
 */
import { formatMoney } from "../../../core/rules/money";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { InventoryMediaImage } from "../../../inventory/media/InventoryMediaImage";
import type { CartLine } from "../../../sales/records/cartLine";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { usePosShell } from "../../state/PosSaleProvider";

interface ProductInfoDialogProps {
  /** A product, or a row of the cart with what was chosen for it. */
  item: InventoryProduct | CartLine | null;
  /**
   * Has to set item back to null, as the dialog keeps no open state of its own.
   */
  onClose: () => void;
}

/** A larger picture, to be sure that it is the right one. */
export function ProductInfoDialog({ item, onClose }: ProductInfoDialogProps) {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const title = restaurantMode ? "Detalle del plato" : "Información del producto";
  return (
    <QuorviModal
      isOpen={item !== null}
      onClose={onClose}
      title={title}
      maxWidth="sm:max-w-md"
      backLayerId="pos:cart-product-info"
      backLayerPriority={900}
    >
      {item && <ProductInfo item={item} restaurantMode={restaurantMode} />}
    </QuorviModal>
  );
}

/**
 * Separate from the dialog so that it can count on an item being there.
 */
function ProductInfo({ item, restaurantMode }: { item: InventoryProduct | CartLine; restaurantMode: boolean }) {
  const photoAspectRatio = usePosShell(({ settings }) => settings.photoAspectRatio);
  // Seen as a partial line, a plain product can be read for variantName, quantity and the like,
  // which are then undefined.
  const line: Partial<CartLine> = item;
  // Rows without a value are filtered out. The code that was picked for the line comes before the
  // product's own barcode, and restaurant mode shows neither.
  const chosen = [
    { label: restaurantMode ? "Presentación:" : "Variable:", value: line.variantName },
    { label: restaurantMode ? "Adiciones y opciones:" : "Opcionales:", value: describeAddons(line) },
    { label: "Código:", value: restaurantMode ? "" : line.barcodeCode || item.barcode },
  ].filter(({ value }) => value);
  // The price is that of one unit and isn't multiplied: a line of 3 at 2,600 shows 2,600 x 3.
  // Without a quantity, as for a plain product, it shows x 1.
  return (
    <div className="flex flex-col gap-4">
      <InventoryMediaImage
        product={item}
        src={item.image || undefined}
        mode="detail"
        alt={item.name}
        iconSize={64}
        className={`mx-auto w-full max-w-80 ${photoAspectRatio === "3:4" ? "aspect-3/4" : "aspect-square"}`}
      />
      <div>
        <p className="font-semibold text-input">{item.name}</p>
        <p className="text-muted tabular-nums">
          {formatMoney(item.price)} x {line.quantity ?? 1}
        </p>
      </div>
      {chosen.length > 0 && (
        <dl className="flex flex-col gap-1 rounded-control bg-surface-2 px-3 py-2">
          {chosen.map(({ label, value }) => (
            <div key={label} className="flex gap-2">
              <dt className="text-muted">{label}</dt>
              <dd className="min-w-0">{value}</dd>
            </div>
          ))}
        </dl>
      )}
    </div>
  );
}

/**
 * Puts the typed description in brackets after the name, for example "Queso (sin sal), Salsa".
 * Without add-ons the result is empty, which removes the row above.
 */
function describeAddons({ addonsSelected = [] }: Partial<CartLine>): string {
  return addonsSelected
    .map(({ name, customDescription }) => (customDescription ? `${name} (${customDescription})` : name))
    .join(", ");
}
