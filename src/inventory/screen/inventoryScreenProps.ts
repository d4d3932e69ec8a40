import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ShowNotification } from "../../ui/feedback/notification";
import type { BackupShell } from "../backup/backupShell";
import type { StockCountProps } from "../counts/StockCount";
import type { FormStore } from "../editor/form/formStore";
import type { ImportedProductDraft } from "../editor/importReview/importDraft";
import type { ProductEditorInputs } from "../editor/productEditor";
import type { PhotoDownloadShell } from "../media/photoDownload";
import type { MovementReportProps } from "../movements/MovementReport";
import type { ComponentReceiver } from "../stock/intake/receiveComponents";
import type { StockHistorySource } from "./StockLotsDialog";
import type { InventoryViewInput } from "./useInventoryView";
import type { InventoryRequests } from "./useScreenRequests";

export interface InventoryScreenProps
  extends ProductEditorInputs,
    FormStore,
    InventoryRequests,
    Pick<PhotoDownloadShell, "catalogWatermark">,
    Pick<BackupShell, "readAllProducts" | "isBeingDeleted" | "onProductsRestored">,
    Pick<StockCountProps, "storeName" | "selectedProfile" | "isMatrixAdmin" | "correctStock">,
    StockHistorySource,
    Pick<MovementReportProps, "onLoadRecords"> {
  profileId: string;
  storeSales: InventoryViewInput["storeSales"];
  /** False while an empty list can also mean that the store wasn't read yet. */
  isInitialInventoryLoaded: boolean;
  stockAlertThreshold: number;
  showNotification: ShowNotification;
  /** Missing for whoever may not see them. */
  onOpenTrends?: () => void;
  onOpenSuppliers?: () => void;
  /** For stores that have one. */
  onOpenCatalog?: () => void;
  /** Sends a product's link in the catalog to somebody. */
  onShareProduct: (product: InventoryProduct) => unknown;
  queueComponentStockIntake: ComponentReceiver["queueComponentStockIntake"];
  savePhotoAspectRatio: (ratio: "1:1" | "3:4") => Promise<unknown>;
  /** Queues products that were found elsewhere, to be looked through. False where the device can't keep them. */
  onPrepareDrafts: (drafts: readonly ImportedProductDraft[]) => Promise<boolean>;
  /** Gives some seconds to have it back. */
  queueDelete: (product: InventoryProduct) => unknown;
  /** At once and for good. False when it is still there. */
  deleteProduct: (product: InventoryProduct) => Promise<boolean>;
}
