import type { InventoryProduct } from "../../goods/model/productRecord";
import type { ListCompleteness } from "../../ui/EmptyList";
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
    Pick<BackupShell, "readAllProducts" | "isOtherStore" | "isBeingDeleted" | "onProductsRestored">,
    Pick<StockCountProps, "storeName" | "selectedProfile" | "isMatrixAdmin" | "correctStock">,
    StockHistorySource,
    Pick<MovementReportProps, "onLoadRecords"> {
  profileId: string;
  storeSales: InventoryViewInput["storeSales"];
  productsOnDevice: ListCompleteness;
  /** False while an empty list can also mean that the store hasn't been read yet. */
  isInitialInventoryLoaded: boolean;
  stockAlertThreshold: number;
  showNotification: ShowNotification;
  /** Missing for people who may not see them. */
  onOpenTrends?: () => void;
  onOpenSuppliers?: () => void;
  /** Missing for stores without a catalog. */
  onOpenCatalog?: () => void;
  /** Sends a product's link in the catalog to somebody. */
  onShareProduct: (product: InventoryProduct) => unknown;
  queueComponentStockIntake: ComponentReceiver["queueComponentStockIntake"];
  savePhotoAspectRatio: (ratio: "1:1" | "3:4") => Promise<unknown>;
  /** Queues products that were found elsewhere, to be reviewed. Returns false if the device can't keep them. */
  onPrepareDrafts: (drafts: readonly ImportedProductDraft[]) => Promise<boolean>;
  /** Deletes a product, and offers for some seconds to undo it. */
  queueDelete: (product: InventoryProduct) => unknown;
  /** Deletes a product at once and for good. Returns false if it is still there. */
  deleteProduct: (product: InventoryProduct) => Promise<boolean>;
}
