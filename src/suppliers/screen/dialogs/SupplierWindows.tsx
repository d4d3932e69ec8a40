import { Suspense, useEffect } from "react";
import { lazyWindow } from "../../../ui/modal/lazyWindow";
import { NO_SUPPLIER_WINDOWS, type SuppliersPanel } from "../suppliersPanel";

const loadDialogs = () => import("./SupplierDialogs");
const loadScanner = () => import("./InvoiceScannerDialog");
const SupplierDialogs = lazyWindow(loadDialogs);
const InvoiceScannerDialog = lazyWindow(loadScanner);

/** Shows the windows that are open over the page of suppliers. */
export function SupplierWindows({ panel }: { panel: SuppliersPanel }) {
  // The windows' code is loaded in advance, because there may be no network when somebody opens them.
  useEffect(() => {
    Promise.all([loadDialogs(), loadScanner()]).catch(() => {});
  }, []);
  const { scanner, ...forms } = panel.windows;
  const close = () => panel.show(NO_SUPPLIER_WINDOWS);
  return (
    <Suspense fallback={null}>
      {Object.values(forms).some(Boolean) && <SupplierDialogs panel={panel} onClose={close} />}
      {scanner && <InvoiceScannerDialog panel={panel} onClose={close} />}
    </Suspense>
  );
}
