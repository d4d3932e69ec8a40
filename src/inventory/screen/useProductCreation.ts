import { useEffect, useEffectEvent, useState } from "react";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import type { ProductEditor, ProductEditorInputs } from "../editor/productEditor";
import { getUnsavedProductKey, readUnsavedProduct } from "../editor/unsavedProduct";

interface ProductCreationInput
  extends Pick<ProductEditorInputs, "storeId" | "localPreferenceUid" | "showNotification"> {
  openNew: ProductEditor["openNew"];
  /** The store was read, and holds nothing yet. */
  isEmptyStore: boolean;
  /** Rejects when the store keeps its old one. */
  savePhotoAspectRatio: (ratio: "1:1" | "3:4") => Promise<unknown>;
}

/** The first product of a store waits until somebody has said which form its photos have. */
export function useProductCreation({
  storeId,
  localPreferenceUid,
  openNew,
  isEmptyStore,
  savePhotoAspectRatio,
  showNotification,
}: ProductCreationInput) {
  const answeredKey = `quorvi-first-product-aspect-${storeId}`;
  /** The code of the product that waits for the answer. */
  const [waitingCode, setWaitingCode] = useState<string | null>(null);

  const goOn = (code: string) => {
    writeStored(answeredKey, "1");
    setWaitingCode(null);
    openNew(code);
  };
  // Another device has made a product meanwhile, with photos of some form.
  const goOnWithoutAnswer = useEffectEvent(() => waitingCode !== null && goOn(waitingCode));
  useEffect(() => {
    if (!isEmptyStore) goOnWithoutAnswer();
  }, [isEmptyStore]);

  return {
    isFormatAsked: waitingCode !== null,
    cancel: () => setWaitingCode(null),
    startProductCreation(code = "") {
      const isUnsavedOffered = !code && readUnsavedProduct(getUnsavedProductKey(localPreferenceUid, storeId)) !== null;
      if (isEmptyStore && !isUnsavedOffered && readStored(answeredKey) !== "1") setWaitingCode(code);
      else openNew(code);
    },
    async chooseFormat(ratio: "1:1" | "3:4") {
      await savePhotoAspectRatio(ratio).catch(() => {
        showNotification("No se pudo guardar el formato. Puedes elegirlo después en Catalogo publico.", "error");
      });
      goOn(waitingCode ?? "");
    },
  };
}

export type ProductCreation = ReturnType<typeof useProductCreation>;
