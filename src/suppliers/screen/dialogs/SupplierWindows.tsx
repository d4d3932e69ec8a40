import { Suspense } from "react";
import { lazyWindow } from "../../../ui/modal/lazyWindow";
import type { SuppliersPanel } from "../suppliersPanel";

const InvoiceScannerDialog = lazyWindow(() => import("./InvoiceScannerDialog"));

/** What lies open over the page of suppliers. */
export function SupplierWindows({ panel }: { panel: SuppliersPanel }) {
  return (
    <Suspense fallback={null}>
      {panel.windows.scanner && <InvoiceScannerDialog panel={panel} onClose={() => panel.show({ scanner: false })} />}
    </Suspense>
  );
}
