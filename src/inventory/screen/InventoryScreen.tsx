/*
 * Brings the inventory page together: hooks supply the visible list, the product editor, the
 * creation of products and the backup, and this component connects them. A single record tells
 * which windows are open, and the header, the list and requests from elsewhere change it through
 * `show`. What opens for a product depends on `canEdit`, which is settled once and then passed on
 * to all who open products. The same states also decide when a scanner is listened to and when an
 * empty store gets its welcome.
 */
import "./inventory.css";
import { Plus } from "lucide-react";
import { memo, useCallback, useEffect, useState } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { isComponentGroupItem, isRegularProductItem } from "../../goods/model/itemKinds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { readStockAuditEntries } from "../../goods/stock/stockAudit";
import { showAll } from "../../ui/EmptyPlace";
import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";
import { useInventoryBackup } from "../backup/useInventoryBackup";
import { WaitingDraftsRow } from "../editor/importReview/WaitingDraftsRow";
import { useProductEditor } from "../editor/useProductEditor";
import { EditorDialogs } from "./EditorDialogs";
import { WelcomeDialog } from "./IntroDialogs";
import { InventoryHeader } from "./InventoryHeader";
import { InventoryWindows } from "./InventoryWindows";
import type { InventoryScreenProps } from "./inventoryScreenProps";
import { getInventoryTexts } from "./inventoryTexts";
import { InventoryProductList } from "./list/InventoryProductList";
import { hasOpenWindow, NO_WINDOWS, type OpenWindows } from "./openWindows";
import { useInventoryView } from "./useInventoryView";
import { useItemActions } from "./useItemActions";
import { useProductCreation } from "./useProductCreation";
import { useScreenRequests } from "./useScreenRequests";

/**
 * The products are remembered together with the inventory, so that people who come back to the page don't wait for
 * them.
 */
const listProducts = rememberPerRecord((inventory: readonly InventoryProduct[]) =>
  inventory.filter(isRegularProductItem),
);

/** The list is only drawn again for its products, and not for each letter that is typed in the form above it. */
const ProductList = memo(InventoryProductList);

/** The screen with all of a store's products, and the ways to change them. */
export function InventoryScreen(props: InventoryScreenProps) {
  const { storeId, inventory, restaurantMode, canEdit, showNotification } = props;
  const texts = getInventoryTexts(restaurantMode);
  // The unfiltered inventory is still passed on to the header and the list, because this array
  // lacks the items that `isRegularProductItem` rejects.
  const products = listProducts(inventory);
  // Zero products prove nothing while the device holds just a part of them, so the store counts as
  // empty only when `productsOnDevice` is "whole". A store with nothing but items that aren't
  // regular products counts as empty too.
  const isEmptyStore = props.productsOnDevice === "whole" && products.length === 0;

  const view = useInventoryView(props);
  const editor = useProductEditor(props);
  // Takes `openNew` from the editor, so the editor's hook has to run before this one.
  const creation = useProductCreation({ ...props, isEmptyStore, openNew: editor.openNew });
  const [windows, setWindows] = useState(NO_WINDOWS);
  // Merges the change into the latest state, so two calls in one event both count, and opening one
  // window leaves the others as they are. To close a window, its own key has to be set back. The
  // function stays the same between renders.
  const show = useCallback((change: Partial<OpenWindows>) => setWindows((before) => ({ ...before, ...change })), []);
  const openDetail = (viewed: InventoryProduct) => show({ viewed });
  /** People who can't edit see the product without its cost. */
  const read = (item: InventoryProduct) => (isComponentGroupItem(item) ? show({ groups: "list" }) : openDetail(item));
  // The list, the windows and the requests all receive this one function, so the choice between
  // editing and reading is made here and nowhere else.
  const openProduct = canEdit ? editor.openProduct : read;
  // The keys after the spread win over props of the same name. Adding stock follows the same split
  // as opening: without the right to edit, it ends in `read`.
  const itemActions = useItemActions({
    ...props,
    texts,
    openProduct,
    // Keeps just the id, whereas `viewed` keeps the product object that was passed in when its
    // window opened.
    openVisibility: ({ id }) => show({ visibilityId: id }),
    openDetail,
    openAddStock: canEdit ? (stocked) => show({ stocked }) : read,
    openStockLots: (lotsOf) => show({ lotsOf }),
  });
  const backup = useInventoryBackup(props);
  // Requests are answered with the same functions as taps in the list. A requested product
  // therefore opens in the editor or for reading, as `canEdit` has already decided.
  useScreenRequests({
    ...props,
    openProduct,
    openDetail,
    openUnmeasured: () => show({ areUnmeasuredListed: true }),
    openUnpriced: (goodsToPrice) => show({ goodsToPrice }),
    startProductCreation: creation.startProductCreation,
    createComponentGroup: editor.createComponentGroup,
    startImportReview: editor.importReview.start,
    tellProductIsGone: () => showNotification(texts.productIsGone, "error"),
  });

  // True while a question or a window stands in front of the list. The editor itself isn't
  // included, so both places that use this value also check `editor.editor.isOpen`.
  const isAsking =
    editor.recovery !== null || creation.isFormatAsked || hasOpenWindow(windows, products) || backup.isOpen;
  // Such a scanner types like a keyboard. With an editor or a window open, a code meant for a
  // field there would also reach `showCode` and act on the list behind it.
  useKeyboardWedgeScanner(view.showCode, !restaurantMode && !editor.editor.isOpen && !isAsking);
  // Reading the device's history of stock also removes what is too old.
  useEffect(() => void readStockAuditEntries(getAccountDataOwner(), storeId), [storeId]);
  // Tells two kinds of empty list apart. If the store has 40 products and a search for "xyz" finds
  // none, the title names the term and the action leads back to all. With no products, there is no
  // title, and the button for the first one appears only if the store is known to be empty and may
  // be edited.
  const describeEmptyList = () => {
    if (products.length > 0) return { title: describeSearch(view.searchTerm), action: showAll(view.showAll) };
    const mayCreate = isEmptyStore && canEdit;
    return {
      action: mayCreate && { label: "Crear el primero", icon: Plus, open: () => creation.startProductCreation() },
    };
  };
  // One profile in two stores gets two scopes. The windows and the welcome share this value, so
  // they agree on whom an introduction belongs to.
  const introScope = `${props.localPreferenceUid}:${storeId}`;
  // The ref goes to the box around the list, and the rest is spread on the root element, which
  // also contains the header.
  const { transitionTargetRef, ...swipe } = view.categoryFilter.swipe;
  // `emptyPlace` stays undefined while the view has products. A new object in each render would
  // make the memoized list draw again.
  return (
    <div data-quorvi-inventory-root="true" {...swipe} className="flex h-full min-h-0 flex-col bg-surface-2">
      <InventoryHeader
        restaurantMode={restaurantMode}
        canEdit={canEdit}
        inventory={inventory}
        restaurant={props.restaurant}
        products={products}
        stockAlertThreshold={props.stockAlertThreshold}
        view={view}
        onOpenComponentGroups={() => show({ groups: "list" })}
        onOpenAlerts={() => show({ areAlertsOpen: true })}
        onOpenHiddenProducts={() => show({ areHiddenListed: true })}
        onOpenInventoryVerification={() => show({ isCounting: true })}
        onOpenCatalogImport={() => show({ isImportOpen: true })}
        onOpenTrends={props.onOpenTrends}
        onOpenSuppliers={props.onOpenSuppliers}
        onOpenCatalog={props.onOpenCatalog}
        onOpenMovementReport={() => show({ isReportOpen: true })}
        onExportBackup={backup.exportBackup}
        onRestoreBackup={backup.openBackup}
        isReadingBackup={backup.isReading}
        onOpenCreate={() => creation.startProductCreation()}
      />
      {canEdit && <WaitingDraftsRow {...editor.importReview} />}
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
          restaurant={props.restaurant}
          productsOnDevice={props.productsOnDevice}
          emptyPlace={view.products.length > 0 ? undefined : describeEmptyList()}
        />
      </div>
      <InventoryWindows
        {...props}
        windows={windows}
        show={show}
        texts={texts}
        products={products}
        editor={editor}
        openProduct={openProduct}
        introScope={introScope}
        onRequestDelete={itemActions.onRequestDelete}
      />
      {backup.parts}
      <EditorDialogs editor={editor} creation={creation} store={props} />
      {isEmptyStore && !editor.editor.isOpen && !isAsking && props.catalogImportDrafts.length === 0 && (
        <WelcomeDialog texts={texts} scope={introScope} />
      )}
    </div>
  );
}

/**
 * The term "  te " reads as "te", and one of mere spaces gives no title. The function may stand
 * below the component because it is first called during a render, when the module has been
 * evaluated.
 */
const describeSearch = (term: string) => (term.trim() ? `Nada coincide con "${term.trim()}".` : undefined);
