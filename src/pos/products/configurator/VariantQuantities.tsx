/*
 * Lists a product's selectable variants, each with its price, what can still be added and a
 * stepper that changes the cart at once. The parent reads the cart and the remaining units and
 * hands each row the lines of its own variant. The row sends a change through the cart actions,
 * and the changed cart comes back as new counts. No quantity is kept in component state, so the
 * counts can't drift from the cart.
 */
import { formatMoney } from "../../../core/rules/money";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getVariantAmount } from "../../../goods/model/variantAmount";
import type { CartLine } from "../../../sales/records/cartLine";
import { Stepper } from "../../../ui/controls/Stepper";
import { getCartLineKey } from "../../cart/cartLines";
import { useCartActions } from "../../cart/useCartActions";
import { usePosSale } from "../../state/PosSaleProvider";
import { useRemainingUnits, type VariantUnits } from "./useRemainingUnits";

/** Two red ones and a blue one: each variant is counted in its own row, and nothing closes in between. */
export function VariantQuantities({ product }: { product: InventoryProduct }) {
  // A line belongs to the product by its `productId`, or by its `id` where that is empty. Its
  // `variantId` must equal the row's key, which is also what `addProduct` is given, so units added
  // here are counted here.
  const cart = usePosSale((sale) => sale.cart);
  const units = useRemainingUnits(product);
  return (
    <>
      <p className="font-medium text-input">{product.name}</p>
      <p className="text-muted text-small">Agrega las cantidades que necesites. Esta ventana permanecerá abierta.</p>
      <h3 className="mt-4 font-medium text-small">Variable</h3>
      <ul className="divide-y divide-line">
        {units.map((each) => (
          <VariantRow
            key={each.key}
            product={product}
            units={each}
            lines={cart.filter((line) => (line.productId || line.id) === product.id && line.variantId === each.key)}
          />
        ))}
      </ul>
    </>
  );
}

interface VariantRowProps {
  product: InventoryProduct;
  units: VariantUnits;
  /** The cart's lines with this variant. Different codes and campaigns keep them apart. */
  lines: readonly CartLine[];
}

function VariantRow({ product, units: { key, variant, remaining, isMadeToOrder }, lines }: VariantRowProps) {
  const { addProduct, changeQuantity } = useCartActions();
  const name = variant.name || "variable";
  // Less takes from the last line in the cart's order that has units: with lines of 2 and 1, the
  // line of 1 is lowered first. Without such a line there is no handler for less.
  const newest = lines.findLast(({ quantity }) => quantity > 0);
  // Only exactly 1 takes the singular, so an empty stock reads "0 disponibles".
  const available = `${remaining} ${remaining === 1 ? "disponible" : "disponibles"}`;
  return (
    <li className="flex items-center gap-3 py-2">
      <div className="min-w-0 flex-1">
        <p className="font-medium">{variant.name || "Variable"}</p>
        <p className="text-muted text-small tabular-nums">
          {formatMoney(getVariantAmount("price", product, variant))} · {isMadeToOrder ? "Por encargo" : available}
        </p>
      </div>
      <Stepper
        name={name}
        onLess={newest && (() => changeQuantity(getCartLineKey(newest), -1))}
        onMore={remaining > 0 ? () => addProduct(product, { variantId: key }) : undefined}
      >
        <output
          aria-label={`Cantidad de ${name}`}
          className="min-w-8 text-center font-semibold text-input tabular-nums"
        >
          {lines.reduce((sum, { quantity }) => sum + quantity, 0)}
        </output>
      </Stepper>
    </li>
  );
}
