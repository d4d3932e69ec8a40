import { useMemo, useState } from "react";
import { SupplierWindows } from "./dialogs/SupplierWindows";
import { SuppliersHeader } from "./SuppliersHeader";
import { NO_SUPPLIER_WINDOWS, type SuppliersPanel } from "./suppliersPanel";
import type { SuppliersShell } from "./suppliersShell";
import { getSuppliersText } from "./suppliersText";

/** From whom the store buys, what it bought, and what it still owes for that. */
export function SuppliersPage({ shell }: { shell: SuppliersShell }) {
  const suppliers = useMemo(
    () => shell.data.suppliers.filter(({ status }) => status !== "deleted"),
    [shell.data.suppliers],
  );
  const [windows, setWindows] = useState(NO_SUPPLIER_WINDOWS);
  const panel: SuppliersPanel = {
    ...{ shell, suppliers, windows },
    texts: getSuppliersText(shell.settings.restaurantMode),
    show: (change) => setWindows((before) => ({ ...before, ...change })),
  };
  return (
    <div data-quorvi-suppliers-root="true" className="mx-auto flex max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <SuppliersHeader panel={panel} />
      <SupplierWindows panel={panel} />
    </div>
  );
}
