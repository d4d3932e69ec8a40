import { lazy, memo, Suspense, useEffect, useMemo, useState } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { Notification } from "../../ui/feedback/TopBanner";
import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";
import type { BackupShell } from "../backup/backupShell";
import { useInventoryBackup } from "../backup/useInventoryBackup";
import type { StockCountProps } from "../counts/StockCount";
import type { FormStore } from "../editor/form/formStore";
import type { ProductEditorInputs } from "../editor/productEditor";
import { useProductEditor } from "../editor/useProductEditor";
import type { PhotoDownloadShell } from "../media/photoDownload";
import { isRegularProductItem } from "../model/itemKinds";
import type { InventoryProduct } from "../model/productRecord";
import type { MovementReportProps } from "../movements/MovementReport";
import type { ComponentReceiver } from "../stock/intake/receiveComponents";
import { readStockAuditEntries } from "../stock/stockAudit";
import { ComponentGroupDialogs, type OpenGroupDialog } from "./ComponentGroupDialogs";
import { EditorDialogs } from "./EditorDialogs";
import { WelcomeDialog } from "./IntroDialogs";
import { InventoryHeader } from "./InventoryHeader";
import { getInventoryTexts } from "./inventoryTexts";
import { InventoryProductList } from "./list/InventoryProductList";
import { StockCountDialogs } from "./StockCountDialogs";
import type { StockHistorySource } from "./StockLotsDialog";
import { type InventoryViewInput, useInventoryView } from "./useInventoryView";
import { useItemActions } from "./useItemActions";
import { useProductCreation } from "./useProductCreation";
import { type InventoryRequests, useScreenRequests } from "./useScreenRequests";
import { useStockSaver } from "./useStockSaver";
import { useVisibilityDialogs } from "./useVisibilityDialogs";
import { VisibilityDialogs } from "./VisibilityDialogs";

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
  showNotification: (message: string, type?: string, action?: Notification["action"]) => void;
  /** Missing for whoever may not see them. */
  onOpenTrends?: () => void;
  queueComponentStockIntake: ComponentReceiver["queueComponentStockIntake"];
  savePhotoAspectRatio: (ratio: "1:1" | "3:4") => Promise<unknown>;
  /** Gives some seconds to have it back. */
  queueDelete: (product: InventoryProduct) => unknown;
  /** At once and for good. False when it is still there. */
  deleteProduct: (product: InventoryProduct) => Promise<boolean>;
}

const AddStockDialog = lazy(() => import("./AddStockDialog"));
const InventoryAlertsDialog = lazy(() => import("./InventoryAlertsDialog"));
const ProductDetailDialog = lazy(() => import("./ProductDetailDialog"));
const MovementReport = lazy(() => import("../movements/MovementReport"));
const StockLotsDialog = lazy(() => import("./StockLotsDialog"));

/** Drawn for its products, not for each letter that is typed in the form before it. */
const ProductList = memo(InventoryProductList);

/** All that a store has, and the way to change it. */
export function InventoryScreen(props: InventoryScreenProps) {
  const { storeId, inventory, restaurantMode, canEdit, showNotification } = props;
  const texts = getInventoryTexts(restaurantMode);
  const products = useMemo(() => inventory.filter(isRegularProductItem), [inventory]);
  const isEmptyStore = props.isInitialInventoryLoaded && products.length === 0;

  const view = useInventoryView(props);
  const editor = useProductEditor(props);
  const { openProduct } = editor;
  const creation = useProductCreation({ ...props, isEmptyStore, openNew: editor.openNew });
  const visibility = useVisibilityDialogs(products);
  const saveStockChange = useStockSaver(props);
  const [shownProduct, setShownProduct] = useState<InventoryProduct | null>(null);
  const [areAlertsOpen, setAreAlertsOpen] = useState(false);
  const [stockedProduct, setStockedProduct] = useState<InventoryProduct | null>(null);
  const [viewedStock, setViewedStock] = useState<InventoryProduct | null>(null);
  const itemActions = useItemActions({
    ...props,
    ...{ texts, openProduct, openVisibility: visibility.openProduct },
    ...{ openDetail: setShownProduct, openAddStock: setStockedProduct, openStockLots: setViewedStock },
  });
  const [openGroupDialog, setOpenGroupDialog] = useState<OpenGroupDialog>("none");
  const [isCounting, setIsCounting] = useState(false);
  const backup = useInventoryBackup(props);
  /** Undefined until its first opening: from then on it keeps what was chosen. */
  const [isReportOpen, setIsReportOpen] = useState<boolean>();
  useScreenRequests({
    ...props,
    openProduct,
    openDetail: setShownProduct,
    startProductCreation: creation.startProductCreation,
    tellProductIsGone: () => showNotification(texts.productIsGone, "error"),
  });

  /** A component is kept by its group, which may be gone by now. */
  const openAlert = (itemId: string) => {
    const item = inventory.find(({ id }) => id === itemId);
    if (item) openProduct(item);
    else setOpenGroupDialog("list");
  };

  const hasDialog =
    openGroupDialog !== "none" ||
    visibility.isOpen ||
    isCounting ||
    isReportOpen ||
    stockedProduct !== null ||
    shownProduct !== null ||
    areAlertsOpen ||
    viewedStock !== null ||
    backup.isOpen;
  const isAsking = editor.recovery !== null || creation.isFormatAsked || hasDialog;
  useKeyboardWedgeScanner(view.showCode, !restaurantMode && !editor.editor.isOpen && !isAsking);
  // To read the device's history of stock takes out what is too old.
  useEffect(() => void readStockAuditEntries(getAccountDataOwner(), storeId), [storeId]);
  const introScope = `${props.localPreferenceUid}:${storeId}`;
  const { transitionTargetRef, ...swipe } = view.categoryFilter.swipe;
  return (
    <div data-quorvi-inventory-root="true" {...swipe} className="flex h-full min-h-0 flex-col bg-surface-2">
      <InventoryHeader
        restaurantMode={restaurantMode}
        canEdit={canEdit}
        inventory={inventory}
        products={products}
        stockAlertThreshold={props.stockAlertThreshold}
        view={view}
        onOpenComponentGroups={() => setOpenGroupDialog("list")}
        onOpenAlerts={() => setAreAlertsOpen(true)}
        onOpenHiddenProducts={visibility.openList}
        onOpenInventoryVerification={() => setIsCounting(true)}
        onOpenTrends={props.onOpenTrends}
        onOpenMovementReport={() => setIsReportOpen(true)}
        onExportBackup={backup.exportBackup}
        onRestoreBackup={backup.openBackup}
        isReadingBackup={backup.isReading}
        onOpenCreate={() => creation.startProductCreation()}
      />
      <div
        ref={transitionTargetRef}
        data-quorvi-filter-transition-content="inventory"
        className="flex min-h-0 flex-1 flex-col"
      >
        <ProductList
          {...itemActions}
          items={view.products}
          allInventoryItems={inventory}
          choice={view.choice}
          restaurantMode={restaurantMode}
          canEdit={canEdit}
          photoAspectRatio={props.photoAspectRatio}
        />
      </div>
      <ComponentGroupDialogs
        texts={texts}
        inventory={inventory}
        canEdit={canEdit}
        scope={introScope}
        open={openGroupDialog}
        setOpen={setOpenGroupDialog}
        editor={editor}
        onDelete={itemActions.onRequestDelete}
      />
      <VisibilityDialogs {...props} texts={texts} products={products} open={visibility} />
      {isCounting && (
        <StockCountDialogs {...props} texts={texts} products={products} onClose={() => setIsCounting(false)} />
      )}
      {isReportOpen !== undefined && (
        <Suspense>
          <MovementReport {...props} isOpen={isReportOpen} products={products} onClose={() => setIsReportOpen(false)} />
        </Suspense>
      )}
      {shownProduct && (
        <Suspense>
          <ProductDetailDialog
            {...props}
            key={shownProduct.id}
            product={shownProduct}
            onClose={() => setShownProduct(null)}
          />
        </Suspense>
      )}
      {areAlertsOpen && (
        <Suspense>
          <InventoryAlertsDialog {...props} onOpenItem={openAlert} onClose={() => setAreAlertsOpen(false)} />
        </Suspense>
      )}
      {stockedProduct && (
        <Suspense>
          <AddStockDialog
            {...props}
            opened={stockedProduct}
            saveStockChange={saveStockChange}
            profileName={props.selectedProfile?.name ?? ""}
            askToOpen={editor.askToOpen}
            onClose={() => setStockedProduct(null)}
          />
        </Suspense>
      )}
      {viewedStock && (
        <Suspense>
          <StockLotsDialog
            {...props}
            opened={viewedStock}
            saveStockChange={saveStockChange}
            onClose={() => setViewedStock(null)}
          />
        </Suspense>
      )}
      {backup.parts}
      <EditorDialogs editor={editor} creation={creation} store={props} />
      {isEmptyStore && !editor.editor.isOpen && !isAsking && <WelcomeDialog texts={texts} scope={introScope} />}
    </div>
  );
}
