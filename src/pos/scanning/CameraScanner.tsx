import { lazy, Suspense, useEffect, useEffectEvent, useMemo } from "react";
import { getProductInternalQrCode } from "../../core/rules/productCodes";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import type { ScanMode } from "../../ui/scanner/scanModes";
import { usePosShell } from "../state/PosSaleProvider";
import { getSelectableVariants } from "../stock/lineMatching";
import { findCodeSuggestions } from "./productCodes";
import { useScannedCode } from "./useScannedCode";

const BarcodeScannerModal = lazy(async () => {
  const { BarcodeScannerModal } = await import("../../ui/scanner/BarcodeScannerModal");
  return { default: BarcodeScannerModal };
});

/** Reads one article after another. */
export function CameraScanner({ onClose }: { onClose: () => void }) {
  const lookUp = useScannedCode();
  const inventory = usePosShell(({ data }) => data.activeInventory);
  const setting = usePosShell(({ settings }) => settings.scannerModeSetting);
  const scanMode = useMemo(() => choosePosScanMode(setting, inventory), [setting, inventory]);
  const release = useEffectEvent(onClose);
  useEffect(() => {
    // The application leaves the screen, or the device is short of memory.
    const listen = () => release();
    window.addEventListener("quorvi:release-transient-resources", listen);
    return () => window.removeEventListener("quorvi:release-transient-resources", listen);
  }, []);
  return (
    <Suspense>
      <BarcodeScannerModal
        holdToScan
        keepOpen
        scanMode={scanMode}
        getManualSuggestions={(text) => findCodeSuggestions(inventory, text)}
        onScan={lookUp}
        onClose={onClose}
      />
    </Suspense>
  );
}

/** A store that prints QR codes of its own reads them too, whatever it chose before. */
function choosePosScanMode(setting: string, inventory: readonly InventoryProduct[]): ScanMode {
  if (setting === "qr" || setting === "both") return setting;
  const hasQr = inventory.some((product) =>
    [product, ...getSelectableVariants(product)].some(getProductInternalQrCode),
  );
  return hasQr ? "both" : "barcode";
}
