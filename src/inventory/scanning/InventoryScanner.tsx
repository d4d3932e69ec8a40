import { useMemo } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { BarcodeScannerModal } from "../../ui/scanner/BarcodeScannerModal";
import { listCodeSuggestions } from "./codeSuggestions";
import { chooseScanMode } from "./scanMode";
import type { CodeScanning } from "./useCodeScanning";

interface InventoryScannerProps {
  scanning: CodeScanning;
  inventory: readonly InventoryProduct[];
  /** Whose codes are read; undefined for a new product. */
  productId: string | undefined;
  /** What is typed of it. */
  form: Parameters<typeof chooseScanMode>[1][number];
  scannerModeSetting: string;
  paused?: boolean;
}

/** The camera, for the form that takes the codes. */
export function InventoryScanner({
  scanning,
  inventory,
  productId,
  form,
  scannerModeSetting,
  paused,
}: InventoryScannerProps) {
  const scanMode = useMemo(
    () => chooseScanMode(scannerModeSetting, [form, ...inventory]),
    [scannerModeSetting, form, inventory],
  );
  return (
    <BarcodeScannerModal
      holdToScan
      keepOpen={scanning.isContinuous}
      paused={paused}
      scanMode={scanMode}
      getManualSuggestions={(typed) => listCodeSuggestions(inventory, typed, productId)}
      onScan={scanning.handleInventoryScan}
      onClose={scanning.closeScanner}
    />
  );
}
