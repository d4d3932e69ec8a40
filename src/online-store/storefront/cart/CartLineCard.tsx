/*
 * Draws one row of the cart: photo, name, chosen options, a notice when stock falls short, price
 * and quantity. It holds no state of its own: the texts are worked out from the line on each
 * render, and presses go back to the cart through onOpen and onSetQuantity.
 */
import { MarkedPhoto } from "../../../catalog/photos/MarkedPhoto";
import { type CartRowProps, describeLineChoice, describeShortage } from "../../../catalog/storefront/cart/CartRow";
import { canSellWithoutStock } from "../../../core/rules/productCodes";
import { getItemThumbnailUrl } from "../../../goods/model/productImages";
import { describePrice } from "../../../goods/stock/productWeightPricing";
import { QuantityStepper } from "../../../ui/controls/QuantityStepper";

/** One product in the cart. A press outside its quantity opens the product with the buyer's choices. */
export function CartLineCard({ line, watermarkSettings, onOpen, onSetQuantity }: CartRowProps) {
  // The stepper gets the stock as max in either case, but as available only if the line can't be
  // sold without stock; otherwise that is null.
  const { name, quantity, price, stock } = line;
  const choice = describeLineChoice(line);
  const shortage = describeShortage(line);
  // The name's button spreads an invisible layer over the whole list item, which is relative for
  // that reason. The stepper's wrapper is relative too and comes later, so it lies above the
  // layer; otherwise a press on the stepper would open the product.
  return (
    <li className="relative flex gap-3 py-4 first:pt-0">
      <MarkedPhoto
        src={getItemThumbnailUrl(line)}
        watermarkSettings={watermarkSettings}
        variant="compact"
        iconSize={24}
        className="size-20 shrink-0 rounded-control"
      />
      <div className="flex min-w-0 flex-1 flex-col">
        <button
          type="button"
          onClick={onOpen}
          className="truncate text-left font-semibold after:absolute after:inset-0"
        >
          {name}
        </button>
        {choice && <p className="line-clamp-2 text-muted text-small">{choice}</p>}
        {shortage && <p className="text-small text-warn">{shortage}</p>}
        <div className="mt-auto flex items-center justify-between gap-2 pt-1">
          <span className="font-medium tabular-nums">{describePrice(price, line.weightUnit)}</span>
          <div className="relative">
            <QuantityStepper
              name={name}
              quantity={quantity}
              max={stock}
              available={canSellWithoutStock(line) ? null : stock}
              onChange={onSetQuantity}
            />
          </div>
        </div>
      </div>
    </li>
  );
}
