import { formatMoney } from "../../../core/rules/money";
import { earnsNothing } from "../../../goods/model/goodsToPrice";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { roundStock } from "../../../goods/stock/availableStock";
import {
  formatUnitAmount,
  formatWeightQuantity,
  getWeightUnit,
  isKeptInWholeUnits,
  isWeightPricedProduct,
  labelWithUnit,
} from "../../../goods/stock/productWeightPricing";
import { formatStock } from "../../../inventory/counts/countTexts";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { findPurchaseChoice } from "../../purchaseChoices";
import type { InvoiceLineMapping } from "../scannerPanel";
import { readPackageUnits } from "./packagedLines";

interface PackageQuestionProps {
  mapping: InvoiceLineMapping;
  product: InventoryProduct;
  /** How many packages there are. */
  quantity: number;
  /** What one of them costs the store. */
  cost: number;
  onAnswer: (unitsPerPackage: string) => void;
}

/**
 * Asks how many of the store's units one of the invoice's brings, where it would cost as much as it is sold for, or where
 * that can't be said. Nobody has to answer: some goods are sold at their cost.
 */
export function PackageQuestion({ mapping, product, quantity, cost, onAnswer }: PackageQuestionProps) {
  const choice = findPurchaseChoice([product], mapping);
  const isDear = choice !== undefined && earnsNothing({ price: choice.price, cost });
  // Most invoices count in kilograms what the store may sell by the pound, even where a pound is dearer than their kilogram.
  const isWeighedOtherwise =
    cost > 0 && isWeightPricedProduct(product) && getWeightUnit(product.weightPricingUnit).id !== "kg";
  // A component has no price that would tell a sack from a kilogram. Whoever reads what one costs can.
  const isComponent = cost > 0 && choice?.componentId !== undefined;
  if (!choice || !(isDear || isWeighedOtherwise || isComponent || mapping.wasPackage)) return null;
  const units = readPackageUnits(mapping);
  const total = roundStock(quantity * units);
  const written = isWeightPricedProduct(product)
    ? formatWeightQuantity(total, product.weightPricingUnit)
    : formatStock(total);
  return (
    <div className="flex flex-col gap-2">
      {isDear && (
        <p className={units > 1 ? "text-muted" : "text-warn"}>
          Costó {formatMoney(cost)}, se vende a {formatUnitAmount(product, choice.price)}.
        </p>
      )}
      <QuorviNumberField
        isProposed
        allowDecimal
        isCount={isKeptInWholeUnits(product, choice.stock)}
        label={labelWithUnit("¿Cuántas unidades trae?", product)}
        hint={(units > 1 || isComponent) && `En total ${written}, a ${formatSmallCost(cost / units)}.`}
        value={mapping.unitsPerPackage}
        onChange={({ target }) => onAnswer(target.value)}
      />
    </div>
  );
}

/** A screw for 54,74 isn't one for 55 when there are thousands. */
const formatSmallCost = (cost: number) => formatMoney(cost, undefined, cost < 100 ? 2 : 0);
