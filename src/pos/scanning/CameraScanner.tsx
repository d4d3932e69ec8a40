import { useMemo } from "react";
import { chooseScanMode } from "../../inventory/scanning/scanMode";
// Comes with the sale: opened for the first time without a network, it might not be on the device yet.
import { BarcodeScannerModal } from "../../ui/scanner/BarcodeScannerModal";
import { usePosShell } from "../state/PosSaleProvider";
import { findCodeSuggestions } from "./productCodes";
import { useScannedCode } from "./useScannedCode";

/** Reads one article after another. */
export function CameraScanner({ onClose }: { onClose: () => void }) {
  const lookUp = useScannedCode();
  const inventory = usePosShell(({ data }) => data.activeInventory);
  const setting = usePosShell(({ settings }) => settings.scannerModeSetting);
  const scanMode = useMemo(() => chooseScanMode(setting, inventory), [setting, inventory]);
  return (
    <BarcodeScannerModal
      holdToScan
      keepOpen
      scanMode={scanMode}
      getManualSuggestions={(text) => findCodeSuggestions(inventory, text)}
      onScan={lookUp}
      onClose={onClose}
    />
  );
}
