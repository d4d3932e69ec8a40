/*
 * Lets the user count what arrived of an import, shows what entering it would do to the inventory,
 * and offers the steps to register, enter, reverse or restart a receipt. The draft and the receipt
 * live in the panel's store. planReceipt turns them and the active inventory into a plan, whose
 * totals fill the tiles and whose entries feed the rows. Edits and buttons go through the
 * reception actions, which get the panel, and the components follow the store.
 */
import { PackageCheck } from "lucide-react";
import { useDeferredValue, useMemo } from "react";
import { useStore } from "zustand";
import { useShallow } from "zustand/react/shallow";
import { formatDateAndTime } from "../../../core/rules/dateTexts";
import { toText } from "../../../core/rules/text";
import { formatStock } from "../../../inventory/counts/countTexts";
import { FilterChip } from "../../../ui/controls/FilterChip";
import { QuorviButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTextArea } from "../../../ui/controls/QuorviFields";
import { CardList } from "../../../ui/longList/CardList";
import { usePurchaseItems } from "../../screen/dialogs/purchase/usePurchaseItems";
import { getSuppliersText } from "../../screen/suppliersText";
import type { ImportPanel, ImportPanelState, ImportPartProps } from "../editor/importPanel";
import { ImportFigureTile } from "../ImportFigureTile";
import type { ImportReceipt } from "../importRecord";
import { type ImportEntryPlan, isApplied } from "./entryPlan";
import { ImportReceiptLineRow } from "./ImportReceiptLineRow";
import { describePlanFault } from "./planTexts";
import {
  editReceipt,
  enterImportReceiptIntoInventory,
  openReceipt,
  planReceipt,
  registerImportReceipt,
  reverseImportReceiptEntry,
  startNextReceipt,
} from "./receptionActions";

/** Only shops have imports, so the texts for restaurants aren't needed. */
const TEXTS = getSuppliersText(false);
/** No product is ever taken: several lines can bring units of the same one. */
const NONE_TAKEN: [] = [];

/** Edits what was received of an import, and enters it into the inventory. */
export function ReceptionPanel({ panel, shell }: ImportPartProps) {
  const { activeInventory } = shell;
  const draft = useStore(panel.store, (state) => state.draft);
  const receipt = useStore(panel.store, (state) => state.receipt);
  // selectItemIds builds a new array on each call. useShallow keeps the previous one while the ids
  // are equal, so typing a quantity doesn't hand CardList a new list.
  const itemIds = useStore(panel.store, useShallow(selectItemIds));
  // What is typed shows at once. The plan follows a moment later, since an import can have hundreds of products.
  const counted = useDeferredValue(receipt);
  // While someone types, the first render still has the old `counted`, so this returns the cached
  // plan at once; the recalculation comes with the deferred render. The draft and the inventory
  // aren't deferred, so a change to them recalculates immediately.
  const plan = useMemo(
    () => planReceipt({ draft, receipt: counted }, activeInventory),
    [draft, counted, activeInventory],
  );
  // Indexed by item id, so that a row finds its entry without searching hundreds of them.
  const entries = useMemo(() => new Map(plan.entries.map((entry) => [entry.itemId, entry])), [plan]);
  // The texts and the empty list are module constants, so only the inventory can differ between
  // renders.
  const products = usePurchaseItems(TEXTS, activeInventory, NONE_TAKEN);
  return (
    <section className="flex flex-col gap-3">
      <div>
        <h3 className="font-semibold">Recepción</h3>
        <p className="max-w-prose text-muted text-small">
          Registra cantidades recibidas, faltantes o dañadas. Luego confirma el ingreso real al inventario con doble
          seguridad.
        </p>
      </div>
      <PlanFigures plan={plan} />
      <CardList items={itemIds} readKey={(itemId) => itemId} narrowestPx={600}>
        {(itemId) => {
          // The ids come from the live receipt but the entries from the deferred one, so a line
          // that was just added can lack an entry. Its figures are then undefined, and the row
          // falls back to zero and "Sin movimiento".
          const { finalUnitCostCop, stockToEnter, status } = entries.get(itemId) ?? {};
          return (
            <ImportReceiptLineRow
              panel={panel}
              itemId={itemId}
              products={products}
              finalUnitCostCop={finalUnitCostCop}
              stockToEnter={stockToEnter}
              status={status}
            />
          );
        }}
      </CardList>
      <QuorviTextArea
        id="import-receipt-notes"
        label="Notas de recepción"
        rows={2}
        value={toText(receipt.notes)}
        onChange={({ target }) => editReceipt(panel, { notes: target.value })}
      />
      <ReceiptButtons panel={panel} />
      <SavedReceipts panel={panel} />
    </section>
  );
}

/**
 * A receipt without items gives an empty list. The new `[]` does no harm, as the shallow
 * comparison finds two empty lists equal.
 */
const selectItemIds = ({ receipt: { items = [] } }: ImportPanelState) => items.map(({ itemId }) => toText(itemId));

function PlanFigures({ plan }: { plan: ImportEntryPlan }) {
  const { stockToEnter, productsToPatch, productsToCreate } = plan.totals;
  const isBlocked = plan.status === "blocked";
  // Shown only when the plan is blocked. An empty result gives way to the general sentence about
  // unlinked products; any other text gets a capital and a full stop, so it should come without
  // them.
  const fault = describePlanFault(plan);
  return (
    <>
      <dl className="grid grid-cols-2 gap-2 sm:grid-cols-3 max-sm:[&>:first-child]:col-span-2">
        <ImportFigureTile
          label="Stock a ingresar"
          value={`${formatStock(stockToEnter)} und`}
          tone={isBlocked ? "risk" : "good"}
        />
        <ImportFigureTile label="Productos impactados" value={productsToPatch} />
        <ImportFigureTile label="Productos nuevos" value={productsToCreate} />
      </dl>
      {isBlocked && (
        <p role="status" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          {fault
            ? `${fault.charAt(0).toUpperCase()}${fault.slice(1)}.`
            : "Hay productos pendientes por vincular antes de ingresar stock."}
        </p>
      )}
    </>
  );
}

function ReceiptButtons({ panel }: { panel: ImportPanel }) {
  const busy = useStore(panel.store, (state) => state.busy);
  // An id on the receipt is what marks it as registered. The emphasis then moves from "Registrar
  // recepción" to "Ingresar a inventario", and to neither once the receipt is entered. isMain only
  // changes the emphasis and disables nothing.
  const isRegistered = useStore(panel.store, ({ receipt }) => Boolean(receipt.id));
  const isEntered = useStore(panel.store, ({ receipt }) => isApplied(receipt));
  // A receipt with an inventoryConfiguration can be followed by a new one without having been
  // entered, but "Reversar ingreso" needs an actual entry.
  const isInForm = useStore(panel.store, ({ receipt }) => Boolean(receipt.inventoryConfiguration));
  // Any running action disables all the buttons, while the spinner shows only on the one whose
  // name `busy` holds.
  const isBusy = busy !== "";
  return (
    <div className="flex flex-col gap-2">
      <div className="flex flex-wrap gap-2">
        <QuorviButton
          isMain={!isRegistered}
          disabled={isBusy}
          loading={busy === "receipt"}
          onClick={() => registerImportReceipt(panel)}
        >
          Registrar recepción
        </QuorviButton>
        <QuorviButton
          isMain={isRegistered && !isEntered}
          icon={PackageCheck}
          disabled={isBusy}
          loading={busy === "inventory"}
          onClick={() => enterImportReceiptIntoInventory(panel)}
        >
          Ingresar a inventario
        </QuorviButton>
        {isEntered && (
          <QuorviSecondaryButton
            disabled={isBusy}
            loading={busy === "reverse"}
            onClick={() => reverseImportReceiptEntry(panel)}
          >
            Reversar ingreso
          </QuorviSecondaryButton>
        )}
        {(isEntered || isInForm) && (
          <QuorviSecondaryButton disabled={isBusy} onClick={() => startNextReceipt(panel)}>
            Nueva recepción
          </QuorviSecondaryButton>
        )}
      </div>
      <p className="text-muted text-small">
        El ingreso guarda un punto de control para evitar duplicados y permitir reversa.
      </p>
    </div>
  );
}

function SavedReceipts({ panel }: { panel: ImportPanel }) {
  const receipts = useStore(panel.store, (state) => state.receipts);
  // Marks the chip of the receipt that is open. One that isn't registered has no id, so no saved
  // chip appears pressed.
  const currentId = useStore(panel.store, ({ receipt }) => receipt.id);
  // This return must stay below the hooks, since React needs the same hooks to run on every
  // render.
  if (!receipts.length) return null;
  return (
    <div>
      <h4 className="font-medium">Recepciones guardadas</h4>
      <ul className="mt-2 flex flex-wrap gap-2">
        {receipts.map((receipt) => (
          <li key={receipt.id}>
            <FilterChip aria-pressed={receipt.id === currentId} onClick={() => openReceipt(panel, receipt)}>
              {describeStatus(receipt)} - {formatDateAndTime(receipt.updatedAt || receipt.createdAt)}
            </FilterChip>
          </li>
        ))}
      </ul>
    </div>
  );
}

/**
 * "Guardada" also covers a receipt that was never entered and so has no inventoryApplication.
 */
function describeStatus({ inventoryApplication }: ImportReceipt): string {
  if (inventoryApplication?.status === "applied") return "Aplicada";
  return inventoryApplication?.status === "reversed" ? "Reversada" : "Guardada";
}
