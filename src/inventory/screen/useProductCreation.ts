import { useEffect, useEffectEvent, useState } from "react";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import type { ProductEditor, ProductEditorInputs } from "../editor/productEditor";
import type { ProductForm } from "../editor/productForm";
import { getUnsavedProductKey, readUnsavedProduct } from "../editor/unsavedProduct";

interface ProductCreationInput
  extends Pick<ProductEditorInputs, "storeId" | "localPreferenceUid" | "showNotification"> {
  openNew: ProductEditor["openNew"];
  /** True if the store was read and has no products yet. */
  isEmptyStore: boolean;
  /** Rejects if the store keeps its old format. */
  savePhotoAspectRatio: (ratio: "1:1" | "3:4") => Promise<unknown>;
}

/** What is known about a new product before its form opens. */
interface ProductStart {
  code: string;
  fields?: Partial<ProductForm>;
}

/** Begins new products. Before a store's first one, somebody has to choose the format of its photos. */
export function useProductCreation({
  storeId,
  localPreferenceUid,
  openNew,
  isEmptyStore,
  savePhotoAspectRatio,
  showNotification,
}: ProductCreationInput) {
  const answeredKey = `quorvi-first-product-aspect-${storeId}`;
  /** The product that begins once the format is chosen. */
  const [waiting, setWaiting] = useState<ProductStart | null>(null);

  const goOn = ({ code, fields }: ProductStart) => {
    writeStored(answeredKey, "1");
    setWaiting(null);
    openNew(code, fields);
  };
  // Another device has created a product meanwhile, so the photos already have a format.
  const goOnWithoutAnswer = useEffectEvent(() => waiting !== null && goOn(waiting));
  useEffect(() => {
    if (!isEmptyStore) goOnWithoutAnswer();
  }, [isEmptyStore]);

  return {
    isFormatAsked: waiting !== null,
    cancel: () => setWaiting(null),
    startProductCreation(code = "", fields?: Partial<ProductForm>) {
      const isUnsavedOffered = !code && readUnsavedProduct(getUnsavedProductKey(localPreferenceUid, storeId)) !== null;
      if (isEmptyStore && !isUnsavedOffered && readStored(answeredKey) !== "1") setWaiting({ code, fields });
      else openNew(code, fields);
    },
    async chooseFormat(ratio: "1:1" | "3:4") {
      await savePhotoAspectRatio(ratio).catch(() => {
        showNotification("No se pudo guardar el formato. Puedes elegirlo después en Catálogo público.", "error");
      });
      goOn(waiting ?? { code: "" });
    },
  };
}

export type ProductCreation = ReturnType<typeof useProductCreation>;
