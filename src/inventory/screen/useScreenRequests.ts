import { useEffect, useEffectEvent } from "react";
import type { GoodsToPrice } from "../../goods/model/goodsToPrice";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ImportReview, ImportReviewShell } from "../editor/importReview/importDraft";
import type { ProductForm } from "../editor/productForm";

/** What other screens ask this one to open. A request is removed once it has been answered. */
export interface InventoryRequests {
  initialEditProductId: string;
  onInitialEditConsumed: () => void;
  initialViewProductId: string;
  onInitialViewConsumed: () => void;
  /** The code of the new product, or "__new__" for a product without a code. */
  initialCreateBarcode: string;
  /** The supplier of the new product. */
  initialSupplierForCreate: { id: string; name: string } | null;
  onInitialCreateConsumed: () => void;
  /** True if the products without measures should be listed, to complete them. */
  areUnmeasuredRequested: boolean;
  onUnmeasuredShown: () => void;
  /** Goods of a scanned invoice that need a price. */
  goodsToPrice: readonly GoodsToPrice[];
  onUnpricedShown: () => void;
}

interface ScreenRequestsInput extends InventoryRequests, Pick<ImportReviewShell, "requestedImportDrafts"> {
  inventory: readonly InventoryProduct[];
  isInitialInventoryLoaded: boolean;
  canEdit: boolean;
  restaurantMode: boolean;
  openProduct: (product: InventoryProduct) => void;
  openDetail: (product: InventoryProduct) => void;
  openUnmeasured: () => void;
  openUnpriced: (goods: readonly GoodsToPrice[]) => void;
  startProductCreation: (code: string, fields?: Partial<ProductForm>) => void;
  createComponentGroup: (fields?: Partial<ProductForm>) => void;
  startImportReview: ImportReview["start"];
  tellProductIsGone: () => void;
}

/** Answers the requests once the store's products are known. */
export function useScreenRequests(input: ScreenRequestsInput): void {
  const { isInitialInventoryLoaded, initialEditProductId, initialViewProductId, initialCreateBarcode, canEdit } = input;
  const answerEdit = useEffectEvent(() => {
    const product = input.inventory.find(({ id }) => id === initialEditProductId.trim());
    if (product) input.openProduct(product);
    else input.tellProductIsGone();
    input.onInitialEditConsumed();
  });
  // A product that isn't there yet may be on its way to this device.
  const viewed = initialViewProductId && input.inventory.find(({ id }) => id === initialViewProductId.trim());
  const answerView = useEffectEvent((product: InventoryProduct) => {
    input.openDetail(product);
    input.onInitialViewConsumed();
  });
  const answerCreate = useEffectEvent(() => {
    const supplier = input.initialSupplierForCreate;
    const fields = supplier ? { primarySupplierId: supplier.id, supplierNameSnapshot: supplier.name } : undefined;
    // A restaurant buys the supplies with which it cooks, and not its dishes.
    if (supplier && input.restaurantMode) input.createComponentGroup(fields);
    else input.startProductCreation(initialCreateBarcode, fields);
    input.onInitialCreateConsumed();
  });
  const answerUnmeasured = useEffectEvent(() => {
    input.openUnmeasured();
    input.onUnmeasuredShown();
  });
  const answerUnpriced = useEffectEvent(() => {
    input.openUnpriced(input.goodsToPrice);
    input.onUnpricedShown();
  });
  const { requestedImportDrafts, areUnmeasuredRequested } = input;
  const hasUnpriced = input.goodsToPrice.length > 0;
  const answerReview = useEffectEvent(() => input.startImportReview(requestedImportDrafts));
  useEffect(() => {
    if (isInitialInventoryLoaded && initialEditProductId) answerEdit();
  }, [isInitialInventoryLoaded, initialEditProductId]);
  useEffect(() => {
    if (isInitialInventoryLoaded && viewed) answerView(viewed);
  }, [isInitialInventoryLoaded, viewed]);
  useEffect(() => {
    if (isInitialInventoryLoaded && initialCreateBarcode && canEdit) answerCreate();
  }, [isInitialInventoryLoaded, initialCreateBarcode, canEdit]);
  useEffect(() => {
    if (isInitialInventoryLoaded && areUnmeasuredRequested && canEdit) answerUnmeasured();
  }, [isInitialInventoryLoaded, areUnmeasuredRequested, canEdit]);
  useEffect(() => {
    if (isInitialInventoryLoaded && hasUnpriced && canEdit) answerUnpriced();
  }, [isInitialInventoryLoaded, hasUnpriced, canEdit]);
  useEffect(() => {
    if (isInitialInventoryLoaded && requestedImportDrafts > 0 && canEdit) void answerReview();
  }, [isInitialInventoryLoaded, requestedImportDrafts, canEdit]);
}
