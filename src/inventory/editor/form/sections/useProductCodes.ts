import { useState } from "react";
import {
  findProductBarcodeEntry,
  findVariantBarcodeEntry,
  findVariantByCode,
  getProductInternalQrCode,
} from "../../../../core/rules/productCodes";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { findProductByCode } from "../../../../goods/stock/findProduct";
import { useCodeScanning } from "../../../scanning/useCodeScanning";
import type { SectionProps } from "../../editorState";
import { addCode, type CodedForm, countUnitsByCode, increaseCode, suggestCodeQuantity } from "../../productCodes";
import type { ProductEditor } from "../../productEditor";
import type { FormStore } from "../formStore";

interface ProductCodesInput extends SectionProps, Pick<ProductEditor, "askToOpen"> {
  opened: InventoryProduct | null;
  store: Pick<FormStore, "inventory" | "showNotification">;
}

/** Handles codes that are read or typed for the open product, as long as its form is open. */
export function useProductCodes({ form, change, opened, store, askToOpen }: ProductCodesInput) {
  const { inventory, showNotification } = store;
  const productId = opened?.id;
  /** A scanned code, while somebody is asked how many units carry it. */
  const [newCode, setNewCode] = useState("");

  /**
   * If somebody types another code over the product's own one and adds it, the first code isn't meant to be lost. So
   * the stored one comes back.
   */
  const keepStoredCode = (code: string) =>
    opened && form.barcode.trim() === code ? { ...form, barcode: opened.barcode ?? "" } : form;
  const changeCodes = (coded: CodedForm) => change({ ...coded, ...countUnitsByCode(coded, coded, opened) });
  const countCode = (code: string) => {
    if (findProductBarcodeEntry(form, code)) {
      changeCodes(increaseCode(keepStoredCode(code), code));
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
    // On a small screen, the field may be out of sight.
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

  return {
    scanning,
    addTypedCode() {
      const code = form.barcode.trim();
      const codeOwner = findProductByCode(inventory, code, productId);
      if (codeOwner) askToOpen(codeOwner);
      else countCode(code);
    },
    newCode,
    suggestedQuantity: suggestCodeQuantity(keepStoredCode(newCode), newCode, opened),
    confirmQuantity(quantity: number) {
      changeCodes(addCode(keepStoredCode(newCode), newCode, quantity));
      setNewCode("");
      showNotification("Código agregado al producto");
    },
    dropNewCode: () => setNewCode(""),
  };
}
