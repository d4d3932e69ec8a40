/*
 * Shows one line of text about the goods of the open import, and a button for entering them when
 * there is something to enter. The draft and the receipts come from the panel's store, the
 * inventory from the shell. Three cases follow from them: not arrived yet, products still pending,
 * or everything entered. The button hands over to offerImportInventoryEntry, which receives just
 * the panel.
 */
import { useMemo } from "react";
import { useStore } from "zustand";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import type { ImportPartProps } from "../editor/importPanel";
import { INVENTORY_ENTRY_STATUSES, listPendingItems } from "./enteredGoods";
import { offerImportInventoryEntry } from "./offerActions";
import { describeAwaitedUnits } from "./receptionDraft";

/** Offers the products of an import that has arrived and that aren't in the inventory yet. */
export function ArrivedProducts({ panel, shell: { activeInventory } }: ImportPartProps) {
  const hasArrived = useStore(panel.store, ({ draft }) => INVENTORY_ENTRY_STATUSES.includes(draft.status));
  const draft = useStore(panel.store, (state) => state.draft);
  const receipts = useStore(panel.store, (state) => state.receipts);
  const pendingCount = listPendingItems(draft, receipts).length;
  // Without the check for arrival, a draft that has no pending products would count as entered
  // before its goods are here.
  const isEntered = hasArrived && pendingCount === 0;
  // The whole inventory is searched for them, and not with each count that somebody types.
  const awaited = useMemo(
    () => (isEntered ? describeAwaitedUnits({ ...draft, receipts }, activeInventory) : ""),
    [isEntered, draft, receipts, activeInventory],
  );
  // The order of the cases matters: arrival is checked first, so pending products aren't announced
  // too early. An empty `awaited` falls through to the sentence that everything has been entered.
  const text = () => {
    if (!hasArrived) return "La opción se habilita cuando la mercancía figure como recibida, liquidada o cerrada.";
    return pendingCount > 0
      ? `${pendingCount} producto(s) todavía pueden ingresarse al inventario.`
      : awaited || "Todos los productos de esta importación ya fueron ingresados.";
  };
  // The button has the same condition as the text about pending products, so the two appear
  // together.
  return (
    <section className="flex flex-wrap items-center justify-between gap-3 rounded-card border border-line bg-surface p-3">
      <div className="min-w-0 flex-1 basis-64">
        <h3 className="font-semibold">Productos de la importación</h3>
        <p className="text-muted text-small">{text()}</p>
      </div>
      {hasArrived && pendingCount > 0 && (
        <QuorviSecondaryButton onClick={() => offerImportInventoryEntry(panel)}>
          Ingresar productos al inventario
        </QuorviSecondaryButton>
      )}
    </section>
  );
}
