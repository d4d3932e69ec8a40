import { lazy, Suspense, useEffect, useEffectEvent, useMemo } from "react";
import { chooseScanMode } from "../../inventory/scanning/scanMode";
import { usePosShell } from "../state/PosSaleProvider";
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
  const scanMode = useMemo(() => chooseScanMode(setting, inventory), [setting, inventory]);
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
