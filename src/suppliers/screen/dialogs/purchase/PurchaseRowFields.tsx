import { UNIT_COST_DECIMALS } from "../../../../core/rules/money";
import { toAmount } from "../../../../core/rules/recordAmounts";
import { earnsNothing } from "../../../../goods/model/goodsToPrice";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { findProductById } from "../../../../goods/stock/findProduct";
import {
  formatUnitAmount,
  getWeightUnit,
  isKeptInWholeUnits,
  isWeightPricedProduct,
  labelWithUnit,
} from "../../../../goods/stock/productWeightPricing";
import { LabelledField } from "../../../../ui/controls/LabelledField";
import { QuorviNumberField } from "../../../../ui/controls/QuorviNumberField";
import type { SupplierPurchaseLineError } from "../../../purchaseLines";
import { PurchaseItemField } from "./PurchaseItemField";
import { chooseForRow, type PurchaseRow } from "./purchaseForm";
import type { PurchaseItems } from "./usePurchaseItems";

interface PurchaseRowFieldsProps {
  items: PurchaseItems;
  row: PurchaseRow;
  onChange: (row: PurchaseRow) => void;
  pickerTitle: string;
  /** The faults of the row, besides missing values. */
  findings?: readonly SupplierPurchaseLineError[];
}

/** Edits the product, the quantity and the cost of one line. */
export function PurchaseRowFields(props: PurchaseRowFieldsProps) {
  const { items, row, onChange, pickerTitle, findings = [] } = props;
  const { texts } = items;
  const chosen = items.find(row);
  const product: Partial<InventoryProduct> = findProductById(items.inventory, row.productId) ?? {};
  const costUnit = isWeightPricedProduct(product)
    ? `por ${getWeightUnit(product.weightPricingUnit).shortLabel}`
    : "unitario";
  const price = chosen?.price ?? 0;
  const findFault = (field: SupplierPurchaseLineError["field"]) =>
    findings.find((finding) => finding.field === field)?.message;
  return (
    <>
      <LabelledField label={texts.itemFieldLabel}>
        <PurchaseItemField
          items={items}
          title={pickerTitle}
          chosen={chosen}
          fault={findFault("productId")}
          onChoose={(choice) => onChange(chooseForRow(row, choice, chosen))}
        />
      </LabelledField>
      <div className="grid grid-cols-2 gap-3">
        <QuorviNumberField
          isProposed
          mustBePositive
          fault={findFault("quantity")}
          allowDecimal
          isCount={isKeptInWholeUnits(product, chosen?.stock)}
          label={labelWithUnit(texts.quantityLabel, product)}
          hint={chosen?.componentId && "En unidades del inventario, no en bultos."}
          value={row.quantity}
          onChange={({ target }) => onChange({ ...row, quantity: target.value })}
        />
        <QuorviNumberField
          isProposed
          required
          fault={findFault("unitCost")}
          allowDecimal
          isMoney
          moneyDecimals={UNIT_COST_DECIMALS}
          label={`Costo ${costUnit}`}
          hint={
            earnsNothing({ price, cost: toAmount(row.unitCost) }) && (
              <span className="text-warn">Se vende a {formatUnitAmount(product, price)}: no deja ganancia.</span>
            )
          }
          value={row.unitCost}
          onChange={({ target }) => onChange({ ...row, unitCost: target.value })}
        />
      </div>
    </>
  );
}
