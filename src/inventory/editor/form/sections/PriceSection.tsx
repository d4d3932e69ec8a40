import { formatMoney } from "../../../../core/rules/money";
import { getWeightUnit } from "../../../../goods/stock/productWeightPricing";
import { AmountField } from "../AmountField";
import { drawnFor, type FieldProps } from "../drawnFor";

const FIELDS = ["cost", "price", "variants", "weightPricingEnabled", "weightPricingUnit"] as const;

interface PriceSectionProps extends FieldProps<typeof FIELDS> {
  priceLabel: string;
}

/**
 * Edits what a unit costs the store and what it sells for. For goods sold by weight, it is a kilogram or another unit
 * of weight.
 */
export const PriceSection = drawnFor(FIELDS, function PriceSection({ form, change, priceLabel }: PriceSectionProps) {
  const perUnit = form.weightPricingEnabled ? ` por ${getWeightUnit(form.weightPricingUnit).shortLabel}` : "";
  // The amounts are optional if there are variants, since these can have their own.
  const isRequired = !form.variants.length;
  const mark = isRequired ? "*" : "(opcional)";
  const profit = Number(form.price) - Number(form.cost);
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
      </p>
    </>
  );
});
