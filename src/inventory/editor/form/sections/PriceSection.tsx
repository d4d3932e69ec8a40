import { formatMoney, getCurrencySettings } from "../../../../core/rules/money";
import { getWeightUnit } from "../../../../pos/stock/productWeightPricing";
import type { SectionProps } from "../../editorState";
import { AmountField } from "../AmountField";

/** What it costs the store and what it sells for: a unit, or a kilogram of what is weighed. */
export function PriceSection({ form, change, priceLabel }: SectionProps & { priceLabel: string }) {
  const perUnit = form.weightPricingEnabled ? ` por ${getWeightUnit(form.weightPricingUnit).shortLabel}` : "";
  // Variants can have amounts of their own.
  const isRequired = !form.variants.length;
  const mark = isRequired ? "*" : "(opcional)";
  const profit = Number(form.price) - Number(form.cost);
  const field = { required: isRequired, allowDecimal: form.weightPricingEnabled };
  return (
    <>
      <AmountField
        label={`Costo${perUnit} ${mark}`}
        value={form.cost}
        onType={(cost) => change({ cost: joinThousands(cost, form.cost) })}
        {...field}
      />
      <AmountField
        label={`${form.weightPricingEnabled ? "Venta" : priceLabel}${perUnit} ${mark}`}
        value={form.price}
        onType={(price) => change({ price: joinThousands(price, form.price) })}
        {...field}
      />
      <p className={`col-span-2 -mt-2 text-small tabular-nums ${profit < 0 ? "text-bad" : "text-muted"}`}>
        Utilidad{perUnit}: {formatMoney(profit)}
      </p>
    </>
  );
}

/**
 * A gram can cost 12,5. Yet "12.000" is twelve thousand, as in every other price: where money has no decimals, a third one
 * says that the point was meant for thousands.
 */
function joinThousands(typed: string, before: string): string {
  const gainsThirdDecimal = /^[1-9]\d*\.\d{3}$/.test(typed) && !/\.\d{3}/.test(before);
  return gainsThirdDecimal && !getCurrencySettings().decimalsEnabled ? typed.replace(".", "") : typed;
}
