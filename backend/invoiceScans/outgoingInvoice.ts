/*
 * Handles invoices whose goods leave the store, in one of three ways: it takes the goods off the
 * shelf, prepares a cart for the till, or points to a sale or order that already exists. The first
 * two resolve each line through the same lookup, which refuses goods it can't pin down to a
 * product, component or variant. Only the first writes anything, and it resolves all lines before
 * it moves stock. Refusals share one error code and differ in their reason key.
 */
import { isVoid } from "../../src/core/rules/orderState";
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import { isComponentGroupItem } from "../../src/goods/model/itemKinds";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../src/goods/model/selectableVariants";
import { getComponentItemKey } from "../../src/goods/stock/componentStock";
import type { DispatchedGoods, PreparedCartItem } from "../../src/suppliers/invoiceScanner/scannerPanel";
import { getDispatchId } from "../../src/suppliers/invoiceScanner/scanRequests";
import { ServiceError } from "../errors";
import { moveStock, takeStock } from "../stock/orderStock";
import { nameWorker } from "../stock/stockHistory";
import { noteStockMovements } from "../stock/stockMovements";
import { tellDevices } from "../storeChanges";
import type { ApplicationLine, InvoiceApplication } from "./readApplication";
import type { ScannerStore } from "./scannedInvoices";

/** Takes everything on the invoice off the shelf, or nothing at all. */
export function dispatchGoods(store: ScannerStore, application: InvoiceApplication): DispatchedGoods[] {
  const { lines, invoice } = application;
  const goods = lines.map((line) => ({ line, ...findGoods(store, line) }));
  // Runs once before and once after the stock moves. The Set keeps first-seen order, so both lists
  // line up by index. Lines for A, B and A give [A, B], and A gets one movement that covers both
  // its lines.
  const readProducts = () =>
    [...new Set(lines.map(({ productId }) => productId))].map(
      (id) => ({ ...store.account.get("inventory", id), id }) as InventoryProduct,
    );
  const before = readProducts();
  const supplies = lines.filter(({ componentId }) => componentId);
  // The product's own count drops together with its component's: a line of 3 passes -3 for both.
  moveStock(
    store,
    supplies.map(({ productId, componentId, quantity }) => ({
      productId,
      stockDelta: -quantity,
      componentItemDeltas: [{ componentId, delta: -quantity }],
    })),
  );
  const sold = goods.filter(({ line }) => !line.componentId);
  takeStock(
    store,
    sold.map(({ line: { productId, variantId, quantity }, name }) => ({ productId, variantId, quantity, name })),
  );
  tellDevices(store.account, store.storeId, ["inventory"], { now: store.now, reason: "invoice-scan" });
  const { documentNumber } = invoice;
  const { call, profileId } = store;
  const profileName = nameWorker(call.draft, call.requireCaller(), store, profileId);
  // This second read has to follow both stock calls, because it supplies the "after" side of each
  // movement.
  for (const [index, after] of readProducts().entries()) {
    const move = {
      key: call.newId(),
      before: before[index],
      after,
      profileName,
      changeId: getDispatchId(application.scanId),
    };
    noteStockMovements(call.draft, store, { ...move, type: "invoice_dispatch", reference: documentNumber });
  }
  // The answer has one entry per invoice line, even where two lines name the same product.
  return goods.map(({ line: { productId, componentId, quantity }, name }) => {
    return { productId, componentId, name, quantity, documentNumber };
  });
}

/** Prepares a cart for the till without moving stock: the goods may not be sold after all. */
export function prepareCart(store: ScannerStore, { lines }: InvoiceApplication): { cart: PreparedCartItem[] } {
  if (isRestaurantModeEnabled(store.settings)) {
    throw refuse("Esta aplicación no está disponible en restaurante.", "restaurant");
  }
  return {
    cart: lines.map((line) => {
      const { lineId, productId, variantId, quantity, unitPrice, sku, barcode } = line;
      if (line.componentId)
        throw refuse(`"${line.productName}" es un componente y no se vende por separado.`, "component");
      const { name } = findGoods(store, line);
      const item = { sourceLineIds: [lineId], productId, variantId, name, quantity, invoiceUnitPrice: unitPrice };
      return { ...item, barcode: barcode || sku };
    }),
  };
}

/** Finds the sale or order that the invoice belongs to. Its stock has moved already, so nothing moves again. */
export function findReconciledRecord(store: ScannerStore, application: InvoiceApplication): { id: string } {
  const { reconcileTargetType: type, reconcileTargetId: given } = application;
  const isOfStore = (record: object | undefined) =>
    record && (record as { storeId?: unknown }).storeId === store.storeId;
  const collection = type === "sale" ? "sales" : "orders";
  // A document ID can't contain a slash, so such input is tried only as an order number.
  const direct = given && !given.includes("/") ? store.account.get(collection, given) : undefined;
  // A record with that ID wins if it belongs to this store. Otherwise the first one with that
  // order number is taken. An empty ID skips both lookups and ends in the refusal below.
  const [id, record] = isOfStore(direct)
    ? [given, direct]
    : (given && store.account.find(collection, { storeId: store.storeId, orderNumber: given })[0]) || [];
  const kind = type === "sale" ? "una venta" : "un pedido";
  if (!id || !record) throw refuse(`No hay ${kind} con ese ID en esta tienda.`, "target-missing");
  if (isVoid(record)) throw refuse(`Es ${kind} que se anuló.`, "target-cancelled");
  return { id };
}

function findGoods({ account, storeId }: ScannerStore, line: ApplicationLine): { name: string } {
  const { productId, variantId, componentId, productName } = line;
  const product = account.get("inventory", productId) as InventoryProduct | undefined;
  // A product without a storeId counts as this store's own. One from another store is refused as
  // if it were missing.
  if (!product || (product.storeId || storeId) !== storeId) {
    throw refuse(`El producto de "${productName}" ya no está en el inventario.`, "product-missing");
  }
  if (isComponentGroupItem(product)) {
    const component = product.componentItems?.find((item) => getComponentItemKey(item) === componentId);
    if (!component) throw refuse(`Elige qué sale de "${product.name}".`, "component-missing");
    return { name: `${component.name} (${product.name})` };
  }
  const variants = getSelectableVariants(product);
  const variant = variants.find((each) => getVariantKey(each) === variantId);
  // Both sides must agree. With three variants and no match, false differs from true and the line
  // is refused. With no variants both are false, and the product's plain name is used.
  if (Boolean(variant) !== variants.length > 0)
    throw refuse(`Elige la variante de "${product.name}".`, "variant-missing");
  return { name: variant ? `${product.name} (${variant.name})` : product.name };
}

/**
 * Only builds the error, so callers have to throw it themselves.
 */
const refuse = (message: string, reason: string) => new ServiceError("FAILED_PRECONDITION", message, { reason });
