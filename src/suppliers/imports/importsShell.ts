import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { createImportActions } from "./importActions";
import type { ImportReceipt, ImportRecord } from "./importRecord";
import type { ImportProductDraft } from "./reception/enteredGoods";
import type { createReceiptStockActions } from "./reception/receiptStock";

type ImportActions = ReturnType<typeof createImportActions>;

/** What the shell provides to the page of imports. */
export interface ImportsShell
  extends Pick<ImportActions, "saveImport" | "deleteImport" | "refreshImports">,
    ReturnType<typeof createReceiptStockActions> {
  activeStoreId: string;
  activeInventory: readonly InventoryProduct[];
  canUseImports: boolean;
  /** Without it goods can be added to products that there are, and become no new ones. */
  canEditInventory: boolean;
  /** Returns true when the cloud is reachable, so that other devices will soon have what is saved. */
  canReachCloud: () => boolean;
  /** Tells the person how to switch imports on. */
  onLocked: () => void;
  /** Calls `show` whenever the store's imports change. Returns a function that stops it. */
  followImports: (show: (imports: ImportRecord[]) => void) => () => void;
  /** Opens the products one after the other in the inventory's own form. Rejects when there is none to complete. */
  onConfigureInventoryProducts: (arrived: ConfiguredProducts) => unknown;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
}

interface ConfiguredProducts {
  productDrafts: readonly ImportProductDraft[];
  importRecord: ImportRecord;
  receipt: ImportReceipt;
}
