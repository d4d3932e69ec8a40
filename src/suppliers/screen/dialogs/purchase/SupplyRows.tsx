import { Plus, Trash2 } from "lucide-react";
import { formatMoney } from "../../../../core/rules/money";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { MOST_PURCHASE_LINES, type validateSupplierPurchaseLines } from "../../../purchaseLines";
import { PurchaseRowFields } from "./PurchaseRowFields";
import { createPurchaseRow, type PurchaseRow } from "./purchaseForm";
import type { PurchaseItems } from "./usePurchaseItems";

interface SupplyRowsProps {
  items: PurchaseItems;
  rows: readonly PurchaseRow[];
  check: ReturnType<typeof validateSupplierPurchaseLines>;
  onChange: (rows: readonly PurchaseRow[]) => void;
}

/** Edits all lines of a supplier's invoice. */
export function SupplyRows({ items, rows, check, onChange }: SupplyRowsProps) {
  const remove = (id: string) => {
    const others = rows.filter((row) => row.id !== id);
    onChange(others.length > 0 ? others : [createPurchaseRow()]);
  };
  return (
    <section aria-label="Insumos recibidos" className="flex flex-col gap-3">
      <div>
        <h3 className="font-semibold">Insumos recibidos</h3>
        <p className="text-muted text-small">
          Registra toda la factura en una sola compra para conservar el costo y la deuda correctos.
        </p>
      </div>
      {rows.map((row, index) => (
        <SupplyRow
          key={row.id}
          items={items}
          row={row}
          number={index + 1}
          findings={check.errors.filter((error) => error.index === index)}
          subtotal={row.productId ? check.previewItems[index]?.subtotal : undefined}
          onChange={(changed) => onChange(rows.map((each) => (each.id === changed.id ? changed : each)))}
          onRemove={() => remove(row.id)}
        />
      ))}
      <QuorviSecondaryButton
        icon={Plus}
        disabled={rows.length >= MOST_PURCHASE_LINES}
        onClick={() => onChange([...rows, createPurchaseRow()])}
      >
        Agregar insumo
      </QuorviSecondaryButton>
    </section>
  );
}

interface SupplyRowProps {
  items: PurchaseItems;
  row: PurchaseRow;
  /** The number of the row, from 1. */
  number: number;
  findings: ReturnType<typeof validateSupplierPurchaseLines>["errors"];
  subtotal: number | undefined;
  onChange: (row: PurchaseRow) => void;
  onRemove: () => void;
}

function SupplyRow({ items, row, number, findings, subtotal, onChange, onRemove }: SupplyRowProps) {
  return (
    <fieldset className="flex min-w-0 flex-col gap-3 rounded-card border border-line p-3">
      <legend className="sr-only">Insumo {number}</legend>
      <div className="flex items-center justify-between gap-3">
        <span aria-hidden className="font-medium">
          Insumo {number}
        </span>
        <button
          type="button"
          aria-label={`Quitar insumo ${number}`}
          onClick={onRemove}
          className="-my-2 -mr-2 grid size-11 place-items-center rounded-control text-muted hover:text-bad"
        >
          <Trash2 size={18} aria-hidden />
        </button>
      </div>
      <PurchaseRowFields
        items={items}
        row={row}
        pickerTitle={`${items.texts.itemPickerTitle} ${number}`}
        findings={findings}
        onChange={onChange}
      />
      {subtotal !== undefined && (
        <p className="text-right text-muted text-small tabular-nums">Subtotal {formatMoney(subtotal)}</p>
      )}
    </fieldset>
  );
}
