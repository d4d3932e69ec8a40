/*
 * Draws one intake of stock with its figures and, for those who may edit, the buttons to change or
 * delete it. The card keeps no editing state itself: its buttons report to the shared changes
 * object, and the card whose entry matches the deleted one there opens the question. LotDeletion
 * then previews the new total and calls remove only once the person confirms.
 */
import { type LucideIcon, Pencil, Trash2 } from "lucide-react";
import { useEffect, useRef } from "react";
import { formatMoney } from "../../../core/rules/money";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getProductTotalStock } from "../../../goods/stock/availableStock";
import type { StockLotEntry } from "../../../goods/stock/stockLotBreakdown";
import { deleteStockLot } from "../../../goods/stock/stockLotEdits";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { formatStock } from "../../counts/countTexts";
import { describeIntakeTime, describeLot, nameLot } from "./lotTexts";
import type { LotChanges } from "./useLotChanges";

interface StockLotCardProps {
  product: InventoryProduct;
  entry: StockLotEntry;
  /** The entry's position in the whole list, from which it gets its name. */
  place: number;
  /**
   * Governs the unit cost as well as the buttons; without it neither is shown.
   */
  canEdit: boolean;
  /**
   * One object serves all cards of the list, so a change that is running on one lot disables the
   * buttons of the others too.
   */
  changes: LotChanges;
}

export function StockLotCard({ product, entry, place, canEdit, changes }: StockLotCardProps) {
  const { deleted, beginEdit, beginDeletion, isBusy } = changes;
  // In lower case because it stands within a label, as in "Eliminar ingreso 3".
  const lotName = nameLot(place).toLowerCase();
  // The question at the end opens only if both id and variantId match, so an equal id under
  // another variant doesn't open a second one. A legacy entry can be edited but gets no delete
  // button.
  return (
    <li
      className={`flex flex-col gap-3 rounded-card border bg-surface p-3 ${entry.active ? "border-good" : "border-line"}`}
    >
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <h3 className="font-semibold">{describeLot(entry, place)}</h3>
          <p className="text-muted text-small">{describeIntakeTime(entry)}</p>
        </div>
        <LotStatus entry={entry} />
      </div>
      <div className="grid grid-cols-3 items-end gap-x-2 gap-y-2">
        <dl className="contents">
          {listFigures(entry, canEdit).map(([label, figure]) => (
            <div key={label}>
              <dt className="text-caption text-muted">{label}</dt>
              <dd className="font-semibold tabular-nums">{figure}</dd>
            </div>
          ))}
        </dl>
        {canEdit && (
          <div className="flex justify-end">
            <LotButton
              icon={Pencil}
              label={entry.legacy ? "Editar saldo anterior" : `Editar ${lotName}`}
              isDisabled={isBusy}
              onPress={() => beginEdit(entry)}
            />
            {!entry.legacy && (
              <LotButton
                icon={Trash2}
                label={`Eliminar ${lotName}`}
                isDisabled={isBusy}
                onPress={() => beginDeletion(entry)}
              />
            )}
          </div>
        )}
      </div>
      {deleted?.id === entry.id && deleted.variantId === entry.variantId && (
        <LotDeletion product={product} entry={deleted} changes={changes} />
      )}
    </li>
  );
}

interface LotButtonProps {
  icon: LucideIcon;
  label: string;
  isDisabled: boolean;
  onPress: () => void;
}

/**
 * Only an icon is visible, so the label is given both as a tooltip and as the name that assistive
 * technology reads.
 */
function LotButton({ icon: Icon, label, isDisabled, onPress }: LotButtonProps) {
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      disabled={isDisabled}
      onClick={onPress}
      className="grid size-11 shrink-0 place-items-center rounded-control text-muted hover:bg-surface-2 hover:text-ink"
    >
      <Icon size={18} strokeWidth={1.8} aria-hidden />
    </button>
  );
}

/**
 * Being active comes first, whatever is left. Only for the other lots does the remainder decide: 3
 * left is pending, 0 is used up.
 */
function LotStatus({ entry: { active, remaining } }: { entry: StockLotEntry }) {
  if (active) return <QuorviStatusBadge tone="success" label="En consumo" />;
  return remaining > 0 ? (
    <QuorviStatusBadge state="pending" label="Pendiente" />
  ) : (
    <QuorviStatusBadge label="Agotado" />
  );
}

function listFigures(entry: StockLotEntry, canEdit: boolean): [label: string, figure: string][] {
  // Null means that the number was never recorded, which differs from zero: a lot with nothing
  // consumed shows 0, not "Sin registro".
  const { quantity, consumed, remaining, cost, price } = entry;
  // A legacy entry shows its price in any case, while another lot needs a recorded one; lot b of
  // the tests has none and shows "Sin precio registrado".
  const hasPrice = entry.legacy || entry.priceRecorded;
  // With the cost there are five figures, and the buttons take the sixth cell of the three-column
  // grid. The labels also serve as React keys, so they must differ from each other.
  return [
    ["Ingresadas", quantity === null ? "Sin registro" : formatStock(quantity)],
    ["Consumidas", consumed === null ? "Sin registro" : formatStock(consumed)],
    ["Quedan", formatStock(remaining)],
    ...(canEdit ? [["Capital por unidad", formatMoney(cost)] as [string, string]] : []),
    ["Venta por unidad", hasPrice ? formatMoney(price) : "Sin precio registrado"],
  ];
}

interface LotDeletionProps {
  product: InventoryProduct;
  /** The lot as it was when the person asked to delete it. */
  entry: StockLotEntry;
  changes: LotChanges;
}

function LotDeletion({ product, entry, changes: { remove, close, isBusy, fault } }: LotDeletionProps) {
  const question = useRef<HTMLDivElement>(null);
  // The question opens at the bottom of its card, which may lie out of view. The empty dependency
  // list scrolls once on opening, so a later fault or busy state doesn't move the page again.
  useEffect(() => {
    question.current?.scrollIntoView({ block: "nearest" });
  }, []);
  return (
    <div ref={question} className="flex flex-col gap-3 border-line border-t pt-3">
      <p>
        Se eliminará este ingreso. {describeStockAfterDeletion(product, entry)} Las ventas anteriores conservarán el
        capital que ya registraron.
      </p>
      {fault && (
        <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
          {fault}
        </p>
      )}
      <div className="grid grid-cols-2 gap-2">
        <QuorviSecondaryButton disabled={isBusy} onClick={close}>
          Cancelar
        </QuorviSecondaryButton>
        <QuorviPrimaryButton loading={isBusy} onClick={() => remove(entry)} className="bg-bad">
          {isBusy ? "Eliminando…" : "Eliminar ingreso"}
        </QuorviPrimaryButton>
      </div>
    </div>
  );
}

function describeStockAfterDeletion(product: InventoryProduct, entry: StockLotEntry): string {
  // This runs while rendering, so an error from the trial deletion would take the whole view down.
  // Catching it keeps the question usable with a general text instead of figures.
  try {
    // The result is used only for its total and is not saved here. For the product in the tests,
    // deleting lot b with 5 left gives "de 10 a 5"; a result without stock counts as 0.
    const { stock = 0 } = deleteStockLot(product, entry);
    const change = `de ${formatStock(getProductTotalStock(product))} a ${formatStock(stock)}`;
    return `El stock total pasará ${change}; las unidades registradas con código se conservarán.`;
  } catch {
    return "Revisa el stock antes de confirmar.";
  }
}
