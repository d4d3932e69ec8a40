import { formatMoney, formatUnitPrice } from "../../../core/rules/money";
import { canSellWithoutStock } from "../../../core/rules/productCodes";
import { getItemThumbnailUrl } from "../../../goods/model/productImages";
import { describeUnits } from "../../../goods/stock/productWeightPricing";
import { QuantityStepper } from "../../../ui/controls/QuantityStepper";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { MarkedPhoto, type MarkedPhotoProps } from "../../photos/MarkedPhoto";
import type { CartWish } from "./buyerCart";
import type { CatalogCartLine } from "./catalogCartLine";

export interface CartRowProps extends Pick<MarkedPhotoProps, "watermarkSettings"> {
  line: CatalogCartLine;
  /** True when any line has a photo. Lines without one then leave room for it. */
  hasPhoto: boolean;
  onOpen: () => void;
  /** Changes the quantity. 0 removes the line. */
  onSetQuantity: (quantity: number) => void;
}

/** Returns a text such as "Mediana | Queso, Bolsa". */
export const describeLineChoice = ({ variantName, addonNames }: CatalogCartLine): string =>
  [variantName, addonNames.join(", ")].filter(Boolean).join(" | ");

/** Says how many are left. Empty when the buyer gets as many as they wanted. */
export function describeShortage({ quantity, missing, weightUnit }: CatalogCartLine): string {
  if (missing === 0) return "";
  return `${quantity === 1 ? "Solo queda" : "Solo quedan"} ${describeUnits(quantity, weightUnit)}`;
}

/** A line of the cart. A tap opens the product with what was chosen. */
export function CartRow({ line, hasPhoto, watermarkSettings, onOpen, onSetQuantity }: CartRowProps) {
  const { name, quantity, price, stock } = line;
  const details = describeLineChoice(line);
  const shortage = describeShortage(line);
  return (
    <li className="flex items-center gap-2 py-3">
      <button type="button" onClick={onOpen} className="flex min-w-0 flex-1 items-center gap-3 text-left">
        {hasPhoto && (
          <MarkedPhoto
            src={getItemThumbnailUrl(line)}
            watermarkSettings={watermarkSettings}
            variant="compact"
            iconSize={20}
            className="size-12 shrink-0 rounded-control"
          />
        )}
        <span className="min-w-0">
          <span className="line-clamp-2 font-medium">{name}</span>
          {details && <span className="block text-muted text-small">{details}</span>}
          <span className="block text-muted text-small tabular-nums">
            {describeUnits(quantity, line.weightUnit)} x {line.weightUnit ? formatUnitPrice(price) : formatMoney(price)}
          </span>
          {shortage && <span className="block text-small text-warn">{shortage}</span>}
        </span>
      </button>
      <QuantityStepper
        name={name}
        quantity={quantity}
        max={stock}
        available={canSellWithoutStock(line) ? null : stock}
        onChange={onSetQuantity}
      />
    </li>
  );
}

/** A line whose product, variant or add-on the store no longer has. */
export function GoneRow({ wish, onRemove }: { wish: CartWish; onRemove: () => void }) {
  return (
    <li className="flex items-center gap-3 py-3">
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 font-medium text-muted">{wish.name}</span>
        <span className="block text-small text-warn">Ya no está disponible</span>
      </span>
      <QuorviSecondaryButton aria-label={`Quitar ${wish.name}`} onClick={onRemove}>
        Quitar
      </QuorviSecondaryButton>
    </li>
  );
}
