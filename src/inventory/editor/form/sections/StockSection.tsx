import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { isKeptInWholeUnits, labelWithUnit } from "../../../../goods/stock/productWeightPricing";
import { LabelledField } from "../../../../ui/controls/LabelledField";
import type { SectionProps } from "../../editorState";
import { AmountField } from "../AmountField";
import type { ProductFormTexts } from "../formTexts";
import { describeStockSource } from "../stockSource";

interface StockSectionProps extends SectionProps {
  texts: ProductFormTexts;
  /** The stored product. Null for a new one. */
  opened: InventoryProduct | null;
  inventory: readonly InventoryProduct[];
}

/** Shows the stock. It can only be typed here if it doesn't follow from something else. */
export function StockSection({ form, change, texts, opened, inventory }: StockSectionProps) {
  const source = describeStockSource(form, opened, inventory, texts.parts.variants.count);
  if (source) {
    return (
      <LabelledField label="Stock">
        <p className="flex min-h-11 items-center text-muted tabular-nums">{source}</p>
      </LabelledField>
    );
  }
  return (
    <AmountField
      label={labelWithUnit(texts.stock, form)}
      aria-label="Stock del producto"
      allowDecimal={form.weightPricingEnabled}
      isCount={isKeptInWholeUnits(form)}
      value={form.stock}
      onType={(stock) => change({ stock })}
    />
  );
}
