/*
 * Edits the quantity, cost and price of one intake in a dialog. The three inputs live as text in
 * local state, and submitting passes them, unconverted, to save along with the entry they belong
 * to. Whether a save is running and what went wrong come from the shared changes object, so the
 * dialog stays open with its text until that object drops the entry.
 */
import { useState } from "react";
import { UNIT_COST_DECIMALS } from "../../../core/rules/money";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { isKeptInWholeUnits, labelWithUnit } from "../../../goods/stock/productWeightPricing";
import type { StockLotEntry } from "../../../goods/stock/stockLotBreakdown";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { LotChanges } from "./useLotChanges";

interface StockLotEditorProps {
  product: InventoryProduct;
  entry: StockLotEntry;
  changes: LotChanges;
}

/** Corrects how many units came in, and what they cost and sell for. */
export function StockLotEditor({ product, entry, changes: { save, close, isBusy, fault } }: StockLotEditorProps) {
  // Runs once, when the dialog opens, so a newer entry arriving meanwhile doesn't overwrite what
  // was typed. An entry without a recorded quantity starts from what is left: null with 2
  // remaining gives "2".
  const [values, setValues] = useState(() => ({
    quantity: String(entry.quantity ?? entry.remaining),
    cost: String(entry.cost),
    price: String(entry.price),
  }));
  // The names double as keys of the state above, and "as const" keeps them literal so that
  // values[name] passes the type check.
  const fields = [
    {
      name: "quantity",
      label: labelWithUnit(entry.legacy ? "Saldo anterior disponible" : "Cantidad ingresada", product),
      isCount: isKeptInWholeUnits(product, entry.remaining),
    },
    { name: "cost", label: "Capital unitario", isMoney: true },
    { name: "price", label: "Venta unitaria", isMoney: true },
  ] as const;
  // Closing is ignored while a save runs, since the outcome still has to be shown here.
  return (
    <FormDialog
      title="Editar ingreso de stock"
      mobileFull
      maxWidth="sm:max-w-md"
      backLayerId="inventory:stock-lot-edit"
      backLayerPriority={900}
      submitLabel={isBusy ? "Guardando…" : "Guardar ingreso"}
      isSaving={isBusy}
      fault={fault}
      onSubmit={() => save(entry, values)}
      onClose={() => isBusy || close()}
    >
      {entry.legacy && (
        <p className="text-muted text-small">
          Editas el saldo anterior que queda disponible. No se reconstruyen cantidades ni consumos anteriores.
        </p>
      )}
      {fields.map(({ name, ...field }) => (
        <QuorviNumberField
          key={name}
          {...field}
          allowDecimal
          moneyDecimals={UNIT_COST_DECIMALS}
          required
          disabled={isBusy}
          value={values[name]}
          onChange={({ target }) => setValues((latest) => ({ ...latest, [name]: target.value }))}
        />
      ))}
    </FormDialog>
  );
}
