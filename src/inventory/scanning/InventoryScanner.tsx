import { useMemo } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { BarcodeScannerModal } from "../../ui/scanner/BarcodeScannerModal";
import { listCodeSuggestions } from "./codeSuggestions";
import { chooseScanMode } from "./scanMode";
import type { CodeScanning } from "./useCodeScanning";

interface InventoryScannerProps {
  scanning: CodeScanning;
  inventory: readonly InventoryProduct[];
  /** The id of the product whose codes are read. Undefined for a new one. */
  productId: string | undefined;
  /** The product as it is typed into the form. */
  form: Parameters<typeof chooseScanMode>[1][number];
  scannerModeSetting: string;
  paused?: boolean;
}

/** The camera for a form that takes codes. */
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
