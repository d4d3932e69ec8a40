/*
 * Puts the suppliers screen together from the shell's data. It drops deleted suppliers, lists the
 * open debts and sums everything up, then bundles the results with the texts and the window state
 * into one panel object that goes to the parts. A part opens or closes a window by calling the
 * panel's show, which changes the state here and renders SupplierWindows anew.
 */
import { useMemo, useState } from "react";
import { summarizeSuppliers } from "../supplierSummary";
import { SupplierFigures } from "./cards/SupplierFigures";
import { SupplierList } from "./cards/SupplierList";
import { SupplierMovements } from "./cards/SupplierMovements";
import { SupplierWindows } from "./dialogs/SupplierWindows";
import { SuppliersHeader } from "./SuppliersHeader";
import { listOpenPayables } from "./supplierLists";
import { NO_SUPPLIER_WINDOWS, type SuppliersPanel } from "./suppliersPanel";
import type { SuppliersShell } from "./suppliersShell";
import { getSuppliersText } from "./suppliersText";

/** Shows the suppliers, what the store bought from them, and what it still owes. */
export function SuppliersPage({ shell, isInWindow = false }: { shell: SuppliersShell; isInWindow?: boolean }) {
  const { suppliers: allSuppliers, purchases, payables, payments } = shell.data;
  // The memo keeps the same array between renders, which the summary here and the search and
  // counts in SupplierList rely on to skip their work.
  const suppliers = useMemo(() => allSuppliers.filter(({ status }) => status !== "deleted"), [allSuppliers]);
  const openPayables = useMemo(() => listOpenPayables(payables), [payables]);
  // Deleted suppliers are already gone here, but the purchases, debts and payments go in complete.
  const summary = useMemo(
    () => summarizeSuppliers({ suppliers, purchases, payables, payments }),
    [suppliers, purchases, payables, payments],
  );
  const [windows, setWindows] = useState(NO_SUPPLIER_WINDOWS);
  const panel: SuppliersPanel = {
    shell,
    suppliers,
    openPayables,
    windows,
    texts: getSuppliersText(shell.settings.restaurantMode),
    // Merges the change into the latest state, so a caller names only the window it means and the
    // others stay as they are. Two calls in one event both take effect.
    show: (change) => setWindows((before) => ({ ...before, ...change })),
  };
  return (
    <div data-quorvi-suppliers-root="true" className="mx-auto flex max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <SuppliersHeader panel={panel} isInWindow={isInWindow} />
      <SupplierFigures summary={summary} data={shell.data} texts={panel.texts} />
      <div className="grid items-start gap-4 *:min-w-0 lg:grid-cols-[1fr_20rem]">
        <SupplierList panel={panel} />
        {/* On phones the debts stand above the list of suppliers, because nobody would find them below a long one. */}
        <div className="flex flex-col gap-4 max-lg:contents">
          <SupplierMovements panel={panel} recentPurchaseCount={summary.recentPurchaseCount} />
        </div>
      </div>
      <SupplierWindows panel={panel} />
    </div>
  );
}
