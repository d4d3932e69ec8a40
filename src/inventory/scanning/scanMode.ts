import { getProductInternalQrCode } from "../../core/rules/productCodes";
import type { InventoryProduct, ProductVariant } from "../../goods/model/productRecord";
import { getSelectableVariants } from "../../goods/model/selectableVariants";
import type { ScanMode } from "../../ui/scanner/scanModes";

interface CodedProduct extends Pick<InventoryProduct, "internalQrEnabled" | "internalQrCode"> {
  variants?: readonly ProductVariant[];
}

/** Chooses which codes are read. A store that prints its own QR codes reads them too, whatever it chose before. */
export function chooseScanMode(setting: string, inventory: readonly CodedProduct[]): ScanMode {
  if (setting === "qr" || setting === "both") return setting;
  const hasQr = inventory.some((product) =>
    [product, ...getSelectableVariants({ variants: [...(product.variants ?? [])] })].some(getProductInternalQrCode),
  );
  return hasQr ? "both" : "barcode";
}
