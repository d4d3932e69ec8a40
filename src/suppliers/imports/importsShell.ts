import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { createImportActions } from "./importActions";
import type { ImportReceipt, ImportRecord } from "./importRecord";
import type { ImportProductDraft } from "./reception/enteredGoods";
import type { createReceiptStockActions } from "./reception/receiptStock";

type ImportActions = ReturnType<typeof createImportActions>;

/** What the page of imports gets from the application around it. */
export interface ImportsShell
  extends Pick<ImportActions, "saveImport" | "deleteImport" | "refreshImports">,
    ReturnType<typeof createReceiptStockActions> {
  activeStoreId: string;
  /** The store's products. */
  activeInventory: readonly InventoryProduct[];
  canUseImports: boolean;
  /** Whether what is saved is on the other devices soon. */
  canReachCloud: () => boolean;
  /** Tells how to switch imports on. */
  onLocked: () => void;
  /** Gives how to stop. */
  followImports: (show: (imports: ImportRecord[]) => void) => () => void;
  /** Opens the products one after the other in the inventory's own form. Rejects where there is none to complete. */
  onConfigureInventoryProducts: (arrived: ConfiguredProducts) => unknown;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
}

interface ConfiguredProducts {
  productDrafts: readonly ImportProductDraft[];
  importRecord: ImportRecord;
  receipt: ImportReceipt;
}
