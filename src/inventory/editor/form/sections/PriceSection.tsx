import { formatMoney } from "../../../../core/rules/money";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { getWeightUnit } from "../../../../goods/stock/productWeightPricing";
import { getStockLotScope, listCostLayers } from "../../../../goods/stock/stockLots";
import { AmountField } from "../AmountField";
import { drawnFor, type FieldProps } from "../drawnFor";

const FIELDS = ["cost", "price", "variants", "weightPricingEnabled", "weightPricingUnit"] as const;

interface PriceSectionProps extends FieldProps<typeof FIELDS> {
  priceLabel: string;
  /** The stored product. Null for a new one. */
  opened: InventoryProduct | null;
}

/**
 * The product's cost is that of the units that are sold now. Returns what the dearest of the others have cost, which wait for
 * their turn; 0 where none have cost more.
 */
function findDearerCost(product: InventoryProduct): number {
  const scope = getStockLotScope(product);
  const dearer = listCostLayers(product.stockLots ?? [], scope).filter((layer) => layer.unitCost > scope.cost);
  return Math.max(...dearer.filter(({ units }) => units > 0).map(({ unitCost }) => unitCost), 0);
}

/**
 * Edits what a unit costs the store and what it sells for. For goods sold by weight, it is a kilogram or another unit
 * of weight.
 */
export const PriceSection = drawnFor(FIELDS, function PriceSection(props: PriceSectionProps) {
  const { form, change, priceLabel, opened } = props;
  const perUnit = form.weightPricingEnabled ? ` por ${getWeightUnit(form.weightPricingUnit).shortLabel}` : "";
  // The amounts are optional if there are variants, since these can have their own.
  const isRequired = !form.variants.length;
  const mark = isRequired ? "*" : "(opcional)";
  const profit = Number(form.price) - Number(form.cost);
  const dearerCost = opened && isRequired ? findDearerCost(opened) : 0;
  const field = { required: isRequired, allowDecimal: form.weightPricingEnabled, isMoney: true };
  return (
    <>
      <AmountField label={`Costo${perUnit} ${mark}`} value={form.cost} onType={(cost) => change({ cost })} {...field} />
      <AmountField
        label={`${form.weightPricingEnabled ? "Venta" : priceLabel}${perUnit} ${mark}`}
        value={form.price}
        onType={(price) => change({ price })}
        {...field}
      />
      <p className={`col-span-2 -mt-2 text-small tabular-nums ${profit < 0 ? "text-bad" : "text-muted"}`}>
        Utilidad{perUnit}: {formatMoney(profit)}
        {dearerCost > 0 && `. Las unidades más caras costaron ${formatMoney(dearerCost)}.`}
      </p>
    </>
  );
});
