import { useState } from "react";
import {
  findProductBarcodeEntry,
  findVariantBarcodeEntry,
  findVariantByCode,
  getProductInternalQrCode,
} from "../../../../core/rules/productCodes";
import { findProductByCode } from "../../../../pos/stock/lineMatching";
import type { InventoryProduct } from "../../../model/productRecord";
import { InventoryScanner } from "../../../scanning/InventoryScanner";
import { CodeQuantityPrompt } from "../../../scanning/ScanDialogs";
import { useCodeScanning } from "../../../scanning/useCodeScanning";
import type { SectionProps } from "../../editorState";
import { addCode, increaseCode, suggestCodeQuantity } from "../../productCodes";
import type { ProductEditor } from "../../productEditor";
import type { FormStore } from "../formStore";
import { CodeField } from "./CodeField";
import { ProductCodeList } from "./ProductCodeList";

interface CodeSectionProps extends SectionProps, Pick<ProductEditor, "openProduct" | "askToOpen"> {
  opened: InventoryProduct | null;
  store: Pick<FormStore, "inventory" | "scannerModeSetting" | "showNotification">;
}

/** What the goods are found by. While it is on the page, it takes what a reader reads. */
export function CodeSection({ form, change, opened, store, openProduct, askToOpen }: CodeSectionProps) {
  const { inventory, scannerModeSetting, showNotification } = store;
  const productId = opened?.id;
  /** It was read, and somebody is asked how many units carry it. */
  const [newCode, setNewCode] = useState("");

  /** Who types a further code over the product's own and adds it, doesn't mean to lose the first. */
  const keepStoredCode = (code: string) =>
    opened && form.barcode.trim() === code ? { ...form, barcode: opened.barcode ?? "" } : form;
  const countCode = (code: string) => {
    if (findProductBarcodeEntry(form, code)) {
      change(increaseCode(keepStoredCode(code), code));
      showNotification(`Código ${code} actualizado: +1 unidad añadida.`);
    } else if (findVariantBarcodeEntry(form, code) || findVariantByCode(form, code)) {
      showNotification("Ese código ya está asignado a una variable de este producto.", "error");
    } else if (getProductInternalQrCode(form) === code) {
      showNotification(`Este producto ya tiene el código ${code}.`);
    } else {
      scanning.setIsContinuous(true);
      setNewCode(code);
    }
  };
  const fillIn = (code: string) => {
    const before = form.barcode && form.barcode !== code ? ` Antes era ${form.barcode}.` : "";
    // On a small screen the field may be out of sight.
    showNotification(`Código del producto: ${code}.${before}`);
    change({ barcode: code });
  };
  const scanning = useCodeScanning({
    inventory,
    productId,
    beginsContinuous: !opened,
    isPaused: newCode !== "",
    onCode: (code, isContinuous) => (isContinuous ? countCode(code) : fillIn(code)),
    onCodeOfOther: askToOpen,
  });
  const openScanner = () => scanning.openInventoryScanner("multi");
  const addTypedCode = () => {
    const code = form.barcode.trim();
    const codeOwner = findProductByCode(inventory, code, productId);
    if (codeOwner) askToOpen(codeOwner);
    else countCode(code);
  };
  const confirmQuantity = (quantity: number) => {
    change(addCode(keepStoredCode(newCode), newCode, quantity));
    setNewCode("");
    showNotification("Código agregado al producto");
  };
  return (
    <>
      <CodeField
        value={form.barcode}
        onType={(barcode) => change({ barcode })}
        inventory={inventory}
        productId={productId}
        // A new product can be gone on with afterwards. What was edited in this one would be lost.
        openCodeOwner={opened ? askToOpen : openProduct}
        add={addTypedCode}
        scan={openScanner}
      />
      <ProductCodeList form={form} change={change} scan={openScanner} showNotification={showNotification} />
      {scanning.isCameraOpen && (
        <InventoryScanner
          scanning={scanning}
          inventory={inventory}
          productId={productId}
          form={form}
          scannerModeSetting={scannerModeSetting}
          paused={newCode !== ""}
        />
      )}
      {newCode && (
        <CodeQuantityPrompt
          code={newCode}
          suggestedQuantity={suggestCodeQuantity(keepStoredCode(newCode), newCode)}
          onConfirm={confirmQuantity}
          onClose={() => setNewCode("")}
        />
      )}
    </>
  );
}
