/*
 * Renders one product of an import receipt as a fieldset: its four quantities, the inventory
 * action and, for a link, the product that takes the units. The row holds no state of its own. It
 * reads its line from the panel's store by item id, and each edit goes back as a partial change
 * through editReceiptLine. Cost, units to enter and status come from the parent's plan instead, so
 * they can trail the typed quantities for a moment.
 */
import { memo } from "react";
import { useStore } from "zustand";
import { formatPesos } from "../../../core/rules/money";
import { toText } from "../../../core/rules/text";
import { formatStock } from "../../../inventory/counts/countTexts";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import type { StatusTone } from "../../../ui/controls/statusTones";
import { findPurchaseChoice, type PurchaseChoice } from "../../purchaseChoices";
import { PurchaseItemField } from "../../screen/dialogs/purchase/PurchaseItemField";
import type { PurchaseItems } from "../../screen/dialogs/purchase/usePurchaseItems";
import type { ImportPanel } from "../editor/importPanel";
import { ImportsDropdownSelect } from "../ImportsDropdownSelect";
import type { ImportInventoryAction, ImportReceiptLine, Typed } from "../importRecord";
import type { ImportInventoryEntry } from "./entryPlan";
import { CREATION_REFUSED, IMPORT_INVENTORY_ACTIONS } from "./receiptLine";
import { editReceiptLine } from "./receptionActions";

/** What entering the line would do to the inventory. Empty once its receipt has been entered. */
type LineEntry = Partial<Pick<ImportInventoryEntry, "finalUnitCostCop" | "stockToEnter" | "status">>;

/**
 * The plan's figures arrive as separate simple props, not as one entry object. memo compares props
 * by identity, so a recalculated plan with the same figures for this line doesn't render the row
 * again.
 */
interface ReceiptLineProps extends LineEntry {
  panel: ImportPanel;
  itemId: string;
  /** The products to which the line's units can be added. */
  products: PurchaseItems;
}

/**
 * Takes only the fields that change, with the values as typed.
 */
type ChangeLine = (change: Typed<ImportReceiptLine>) => void;

/**
 * The order here is the order on screen. `satisfies` checks the field names against
 * ImportReceiptLine and still keeps them as literals, so `line[field]` stays typed.
 */
const QUANTITIES = [
  ["expectedQuantity", "Esperado"],
  ["receivedQuantity", "Recibido"],
  ["damagedQuantity", "Dañado"],
  ["missingQuantity", "Faltante"],
] as const satisfies [keyof ImportReceiptLine, string][];

/** Shows one product of an import: how much of it was received, and what happens to the units. */
export const ImportReceiptLineRow = memo(function ImportReceiptLineRow(props: ReceiptLineProps) {
  const { panel, itemId, products, finalUnitCostCop = 0, stockToEnter = 0, status } = props;
  // The fallback `{}` has to stay outside the selector. Inside it, each read would return a new
  // object, and the store would seem to have changed every time.
  const line = useStore(panel.store, ({ receipt }) => receipt.items?.find((each) => each.itemId === itemId)) ?? {};
  const onChange: ChangeLine = (change) => editReceiptLine(panel, itemId, change);
  const name = toText(line.name);
  // A line without an action counts as "receive_later", so neither the product picker nor the
  // creation note shows.
  const action = (toText(line.action) || "receive_later") as ImportInventoryAction;
  return (
    <fieldset aria-label={name} className="flex flex-col gap-3 rounded-card border border-line bg-surface p-3">
      <div>
        <div className="flex items-start justify-between gap-3">
          <p className="min-w-0 break-words font-medium">{name}</p>
          <EntryBadge status={status} />
        </div>
        <p className="text-muted text-small tabular-nums">
          Costo final unidad: {formatPesos(finalUnitCostCop)} - Ingreso: {formatStock(stockToEnter)} und
        </p>
      </div>
      <div className="grid grid-cols-2 gap-3 sm:grid-cols-4">
        {QUANTITIES.map(([field, label]) => (
          <QuorviNumberField
            key={field}
            label={label}
            value={toText(line[field])}
            onChange={({ target }) => onChange({ [field]: target.value })}
          />
        ))}
      </div>
      <div className="grid gap-3 sm:grid-cols-2">
        <ImportsDropdownSelect
          label="Acción de inventario"
          value={action}
          options={IMPORT_INVENTORY_ACTIONS}
          onChange={(chosen) => onChange({ action: chosen })}
        />
        {action === "link_existing" && <LinkedProductField line={line} products={products} onChange={onChange} />}
        {action === "create_product" && (
          <p className="self-end text-muted text-small">
            {panel.getShell().canEditInventory
              ? "Quorvi creará un producto con nombre, foto, costo final y stock recibido."
              : CREATION_REFUSED}
          </p>
        )}
      </div>
    </fieldset>
  );
});

/**
 * Statuses that are absent here, such as "skipped" or "deduplicated", get the neutral "Sin
 * movimiento" badge.
 */
const BADGES: Partial<Record<ImportInventoryEntry["status"], { label: string; tone: StatusTone }>> = {
  ready: { label: "Listo para ingresar", tone: "success" },
  blocked: { label: "Revisar", tone: "warning" },
};

const EntryBadge = ({ status = "skipped" }: { status?: ImportInventoryEntry["status"] }) => (
  <QuorviStatusBadge className="shrink-0" {...(BADGES[status] ?? { label: "Sin movimiento", tone: "neutral" })} />
);

interface LinkedProductProps {
  line: Typed<ImportReceiptLine>;
  products: PurchaseItems;
  onChange: ChangeLine;
}

/** Chooses the product that receives the units, or one of its variants or components. */
function LinkedProductField({ line, products, onChange }: LinkedProductProps) {
  // The line stores three ids, not the choice itself, so the choice is looked up again from the
  // inventory on each render.
  const chosen = findPurchaseChoice(products.inventory, {
    productId: toText(line.linkedInventoryProductId),
    variantId: toText(line.linkedVariantId),
    componentId: toText(line.linkedComponentId),
  });
  // Writes all three ids together, with an empty one for each part that the choice lacks. Going
  // from variant "m" of a shirt to a plain lamp thus clears linkedVariantId, which a partial
  // change would otherwise leave on the line. Called without a choice, it clears the whole link.
  const link = ({ productId = "", variantId = "", componentId = "" }: Partial<PurchaseChoice> = {}) =>
    onChange({ linkedInventoryProductId: productId, linkedVariantId: variantId, linkedComponentId: componentId });
  return (
    <LabelledField label="Producto existente">
      <PurchaseItemField items={products} title={products.texts.itemPickerTitle} chosen={chosen} onChoose={link} />
    </LabelledField>
  );
}
