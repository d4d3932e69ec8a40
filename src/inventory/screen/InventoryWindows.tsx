/*
 * Renders the dialogs of the inventory screen from one shared `windows` record and keeps no open
 * or closed state of its own. A dialog shows while its field is set, and closes by calling `show`
 * with a change that resets the fields it answers for. The larger dialogs load on demand, each
 * inside its own Suspense, so waiting for one doesn't hide another that is already on the screen.
 * The dialogs for adding stock and for lots hand their edits to the same `saveStockChange`.
 */
import { Suspense } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import type { ProductEditor } from "../editor/productEditor";
import { ComponentGroupDialogs } from "./ComponentGroupDialogs";
import type { InventoryScreenProps } from "./inventoryScreenProps";
import type { InventoryTexts } from "./inventoryTexts";
import type { OpenWindows } from "./openWindows";
import { StockCountDialogs } from "./StockCountDialogs";
import { useStockSaver } from "./useStockSaver";
import { VisibilityDialogs } from "./VisibilityDialogs";

interface InventoryWindowsProps extends InventoryScreenProps {
  windows: OpenWindows;
  /**
   * Callers pass just the fields they reset, such as `{ lotsOf: null }`, and rely on the other
   * fields staying as they are.
   */
  show: (change: Partial<OpenWindows>) => void;
  texts: InventoryTexts;
  /** All products except component groups. */
  products: readonly InventoryProduct[];
  editor: ProductEditor;
  /** Opens a product in the editor, or only for reading. */
  openProduct: (product: InventoryProduct) => void;
  /** A text that identifies the person and the store. */
  introScope: string;
  onRequestDelete: (group: InventoryProduct) => void;
}

/**
 * The `import()` sits inside a function, so a dialog's code is requested when its loader runs and
 * not together with this module.
 */
const CatalogImportDialog = lazyWindow(() => import("./CatalogImportDialog"));
const AddStockDialog = lazyWindow(() => import("./AddStockDialog"));
const InventoryAlertsDialog = lazyWindow(() => import("./InventoryAlertsDialog"));
const ProductDetailDialog = lazyWindow(() => import("./ProductDetailDialog"));
const MovementReport = lazyWindow(() => import("../movements/MovementReport"));
const UnfinishedProductsDialog = lazyWindow(() => import("./UnfinishedProductsDialog"));
const StockLotsDialog = lazyWindow(() => import("./StockLotsDialog"));

/**
 * The props named here are taken out of `props`, so the spreads below don't pass them on. A dialog
 * that needs one of them must get it by name.
 */
export function InventoryWindows({
  windows,
  show,
  editor,
  openProduct,
  introScope,
  onRequestDelete,
  ...props
}: InventoryWindowsProps) {
  // `isReportOpen` has three states: undefined leaves the report unmounted, true opens it, and
  // false closes it while it stays mounted, because closing sets false and not undefined.
  const { viewed, stocked, lotsOf, isReportOpen } = windows;
  const { inventory } = props;
  // This is a hook, so it must run on every render, outside the conditions that mount the dialogs
  // using it.
  const saveStockChange = useStockSaver(props);

  /** Opens the product of an alert, or the group of a component. The group may have been deleted by now. */
  const openAlert = (itemId: string) => {
    // The search goes through `inventory`, because `products` leaves out the component groups and
    // an alert can lead to one.
    const item = inventory.find(({ id }) => id === itemId);
    if (item) openProduct(item);
    else show({ groups: "list" });
  };
  return (
    <>
      <ComponentGroupDialogs
        texts={props.texts}
        inventory={inventory}
        productsOnDevice={props.productsOnDevice}
        canEdit={props.canEdit}
        scope={introScope}
        open={windows.groups}
        setOpen={(groups) => show({ groups })}
        editor={editor}
        onDelete={onRequestDelete}
      />
      <VisibilityDialogs {...props} windows={windows} show={show} />
      {windows.isCounting && <StockCountDialogs {...props} onClose={() => show({ isCounting: false })} />}
      <Suspense>
        {isReportOpen !== undefined && (
          <MovementReport {...props} isOpen={isReportOpen} onClose={() => show({ isReportOpen: false })} />
        )}
      </Suspense>
      <Suspense>
        {windows.isImportOpen && <CatalogImportDialog {...props} onClose={() => show({ isImportOpen: false })} />}
      </Suspense>
      <Suspense>
        {viewed && (
          <ProductDetailDialog {...props} key={viewed.id} product={viewed} onClose={() => show({ viewed: null })} />
        )}
      </Suspense>
      <Suspense>
        {windows.areAlertsOpen && (
          <InventoryAlertsDialog {...props} onOpenItem={openAlert} onClose={() => show({ areAlertsOpen: false })} />
        )}
      </Suspense>
      <Suspense>
        {(windows.areUnmeasuredListed || windows.goodsToPrice) && (
          <UnfinishedProductsDialog
            products={props.products}
            goodsToPrice={windows.goodsToPrice}
            onOpenProduct={openProduct}
            onClose={() => show({ areUnmeasuredListed: false, goodsToPrice: null })}
          />
        )}
      </Suspense>
      <Suspense>
        {stocked && (
          <AddStockDialog
            {...props}
            opened={stocked}
            saveStockChange={saveStockChange}
            profileName={props.selectedProfile?.name ?? ""}
            askToOpen={editor.askToOpen}
            onClose={() => show({ stocked: null })}
          />
        )}
      </Suspense>
      <Suspense>
        {lotsOf && (
          <StockLotsDialog
            {...props}
            opened={lotsOf}
            saveStockChange={saveStockChange}
            onClose={() => show({ lotsOf: null })}
          />
        )}
      </Suspense>
    </>
  );
}
