import type { InventoryProduct } from "../../inventory/model/productRecord";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { Notification } from "../../ui/feedback/TopBanner";
import type { createImportActions } from "./importActions";
import type { ImportRecord } from "./importRecord";

type ImportActions = ReturnType<typeof createImportActions>;

/** What the page of imports gets from the application around it. */
export interface ImportsShell extends Pick<ImportActions, "saveImport" | "deleteImport" | "refreshImports"> {
  activeStoreId: string;
  /** The store's products. */
  activeInventory: readonly InventoryProduct[];
  canUseImports: boolean;
  /** Tells how to switch imports on. */
  onLocked: () => void;
  /** Gives how to stop. */
  followImports: (show: (imports: ImportRecord[]) => void) => () => void;
  showNotification: (message: string, type?: Notification["type"]) => void;
  setConfirmDialog: (request: ConfirmRequest) => void;
}
