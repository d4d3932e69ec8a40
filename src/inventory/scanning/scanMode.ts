import { getProductInternalQrCode } from "../../core/rules/productCodes";
import { getSelectableVariants } from "../../pos/stock/lineMatching";
import type { ScanMode } from "../../ui/scanner/scanModes";
import type { InventoryProduct } from "../model/productRecord";

type CodedProduct = Pick<InventoryProduct, "internalQrEnabled" | "internalQrCode" | "variants">;

/** A store that prints QR codes of its own reads them too, whatever it chose before. */
export function chooseScanMode(setting: string, inventory: readonly CodedProduct[]): ScanMode {
  if (setting === "qr" || setting === "both") return setting;
  const hasQr = inventory.some((product) =>
    [product, ...getSelectableVariants(product)].some(getProductInternalQrCode),
  );
  return hasQr ? "both" : "barcode";
}
