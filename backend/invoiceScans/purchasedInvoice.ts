import { listDocumentIds } from "../../src/core/rules/cloudValues";
import { generateShortId } from "../../src/core/rules/codes";
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import { type DrawerPayout, listOpenPayouts } from "../../src/finance/drawer/payouts";
import { earnsNothing } from "../../src/goods/model/goodsToPrice";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import type { SupplierInvoiceAsset } from "../../src/suppliers/invoiceFiles/invoiceAsset";
import { getInvoiceReference } from "../../src/suppliers/invoiceReader/fingerprint";
import type { DearerProduct } from "../../src/suppliers/invoiceScanner/scannerPanel";
import { listUnitCosts } from "../../src/suppliers/invoiceScanner/unitCosts";
import { findPurchaseChoice } from "../../src/suppliers/purchaseChoices";
import { buildPurchaseDeltas, buildPurchasedProductPatch, noteArrival } from "../../src/suppliers/purchasedStock";
import { buildPurchaseExpense, openPayable, type SupplierPayer } from "../../src/suppliers/purchaseMoney";
import {
  normalizeSupplierPurchase,
  type SupplierPurchaseLine,
  type SupplierPurchaseRecord,
} from "../../src/suppliers/purchases";
import { type SupplierRecord, toSafePathSegment } from "../../src/suppliers/supplierRecord";
import { ServiceError } from "../errors";
import { readText } from "../plainData";
import { findProfileAtWork } from "../rights/storeAccess";
import { listOrderedGoods } from "../stock/orderedGoods";
import { moveStock } from "../stock/orderStock";
import { tellDevices } from "../storeChanges";
import { keepConfirmedCodes } from "./confirmedCodes";
import { prepareNewGoods, type StoreProducts } from "./newGoods";
import { type ApplicationLine, type InvoiceApplication, isDay } from "./readApplication";
import type { ScannedInvoice, ScannerStore } from "./scannedInvoices";

/** Turns a supplier's invoice into a purchase, with the same records and rules as one that is typed in. */
export function recordPurchasedInvoice(store: ScannerStore, application: InvoiceApplication, scan: ScannedInvoice) {
  const { account, storeId, now } = store;
  const { invoice, totals, accountingAction, dueDate } = application;
  refuseOtherDocuments(invoice);
  const supplier = requireSupplier(store, application.supplierId);
  const products = readProducts(store, application.lines);
  const addNewGoods = prepareNewGoods(store, products, supplier.name);
  const costs = listUnitCosts(application);
  const lines = application.lines.map((line, position) => {
    const cost = costs[position] ?? 0;
    return { ...line, ...(line.createNewExplicit && addNewGoods(line.productName, cost)), cost };
  });
  const items = lines.map((line) => ({ ...locateGoods(products, line), quantity: line.quantity, unitCost: line.cost }));
  const given = {
    id: generateShortId(),
    storeId,
    supplierId: supplier.id,
    items,
    total: totals.total,
    createdAt: now,
    updatedAt: now,
    paymentStatus: accountingAction === "payable" ? "credit" : "paid",
    dueDate,
    invoiceFingerprint: scan.fingerprint,
    invoiceReference: getInvoiceReference(invoice),
    invoiceDate: isDay(invoice.issueDate) ? invoice.issueDate : "",
    invoiceAsset: describeOriginal(scan, invoice.documentNumber, now),
  };
  const purchase = normalizeSupplierPurchase(given, { suppliers: [supplier], inventory: [...products.values()] });
  bookPurchase(store, purchase, accountingAction);
  const givenCodes = keepConfirmedCodes(store, lines);
  const arrived = receiveGoods(store, purchase);
  const record = { ...purchase, items: arrived, invoiceNumber: invoice.documentNumber };
  account.set("supplier_purchases", purchase.id, record);
  tellDevices(account, storeId, ["inventory", "suppliers", "finances"], { now, reason: "invoice-scan" });
  const toPrice = {
    newProducts: listNewProducts(products, lines),
    dearerProducts: listDearerProducts(products, lines),
  };
  return { answer: { purchaseId: purchase.id, ...toPrice }, lines, givenCodes };
}

/** Lists the new products that are for sale, without a restaurant's supplies. */
function listNewProducts(products: StoreProducts, lines: readonly ApplicationLine[]) {
  const added = lines.filter(({ createNewExplicit, componentId }) => createNewExplicit && !componentId);
  const ids = new Set(added.map(({ productId }) => productId));
  return [...ids].map((productId) => ({ productId, name: products.get(productId)?.name ?? "" }));
}

/**
 * Lists known goods that now cost as much as they are sold for, or more. They aren't among the new ones, since older pages
 * call all of those new.
 */
function listDearerProducts(
  products: StoreProducts,
  lines: readonly (ApplicationLine & { cost: number })[],
): DearerProduct[] {
  const dearer = new Map<string, DearerProduct>();
  for (const { createNewExplicit, productId, variantId, componentId, cost } of lines) {
    const product = createNewExplicit ? undefined : products.get(productId);
    const goods = product && findPurchaseChoice([product], { productId, variantId, componentId });
    if (!goods || !earnsNothing({ price: goods.price, cost })) continue;
    const { key, name, price } = goods;
    const dearest = Math.max(cost, dearer.get(key)?.cost ?? 0);
    dearer.set(key, { productId, variantId, name, price, cost: dearest });
  }
  return [...dearer.values()];
}

/** Describes the scanned file for the period's archive, like a file that was attached by hand. */
function describeOriginal({ original }: ScannedInvoice, documentNumber: string, now: string): SupplierInvoiceAsset {
  const { path, contentType, sizeBytes: size, createdAt: uploadedAt } = original;
  const [extension = "bin"] = /xml|zip|pdf|jpeg|png|webp/.exec(contentType) ?? [];
  const originalName = `${toSafePathSegment(documentNumber, "factura")}.${extension}`;
  const fileName = `${now.replace(/[:.]/g, "-")}-${originalName}`;
  return { path, originalName, fileName, contentType, size, year: new Date(now).getFullYear(), uploadedAt };
}

function refuseOtherDocuments({ documentType, currency }: InvoiceApplication["invoice"]): void {
  if (documentType === "credit-note") {
    const message = "Una nota crédito devuelve mercancía al proveedor. Regístrala como salida.";
    throw new ServiceError("FAILED_PRECONDITION", message, { reason: "credit-note" });
  }
  if (currency !== "COP") {
    const message = `Esta factura está en ${currency || "moneda extranjera"}. Solo se registran compras en pesos.`;
    throw new ServiceError("FAILED_PRECONDITION", message, { reason: "foreign-currency" });
  }
}

function requireSupplier({ account, storeId }: ScannerStore, id: string): SupplierRecord {
  const supplier = id ? account.get("suppliers", id) : undefined;
  if (supplier && (supplier.storeId || storeId) === storeId && supplier.status !== "deleted") {
    return { ...(supplier as unknown as SupplierRecord), id };
  }
  throw new ServiceError("FAILED_PRECONDITION", "Elige un proveedor de la tienda.", { reason: "supplier-missing" });
}

function readProducts({ account, storeId }: ScannerStore, lines: readonly ApplicationLine[]): StoreProducts {
  const named = listDocumentIds(lines.map(({ productId }) => productId));
  const products = listOrderedGoods(account, storeId, named).filter((each) => (each.storeId || storeId) === storeId);
  return new Map(products.map((product) => [product.id, product]));
}

/**
 * Returns where the units of a line go. Refuses when the product is gone, or when it keeps its stock in variants or
 * components and the line names none.
 */
function locateGoods(products: StoreProducts, { productId, variantId, componentId, productName }: ApplicationLine) {
  const place = { productId, ...(variantId && { variantId }), ...(componentId && { componentId }) };
  const product = products.get(productId);
  if (product && findPurchaseChoice([product], place)) return place;
  const message = `"${productName}" no se puede recibir en el producto elegido. Revisa la asociación.`;
  throw new ServiceError("FAILED_PRECONDITION", message, { reason: "product-unavailable", ...place });
}

/** Records the purchase as an expense or as a debt. Stores that keep these books elsewhere get neither. */
function bookPurchase(
  store: ScannerStore,
  purchase: SupplierPurchaseRecord,
  action: InvoiceApplication["accountingAction"],
): void {
  const { now, settings, source } = store;
  if (action === "payable") {
    const payable = openPayable(purchase, now);
    store.account.set("supplier_payables", payable.id, payable);
  } else if (action === "finance") {
    const restaurantMode = isRestaurantModeEnabled(settings);
    const payouts = source.shiftId && restaurantMode ? findPayouts(store, source.shiftId) : [];
    const expense = buildPurchaseExpense(purchase, findPayer(store), { now, restaurantMode, payouts, ...source });
    store.account.set("finances", expense.id, expense);
  }
}

/** Finds what a restaurant's drawer has paid for the purchase, unless others have used it since. */
function findPayouts({ account, storeId }: ScannerStore, id: string): DrawerPayout[] {
  const payout = account.get("finances", id);
  if (payout?.storeId !== storeId) return [];
  const uses = account.find("finances", { storeId, drawerPayoutId: id });
  return listOpenPayouts([[id, payout] as const, ...uses].map(([recordId, record]) => ({ ...record, id: recordId })));
}

/**
 * Finds out who pays. An invited device has one profile; on the owner's own devices the request says who is working.
 */
function findPayer(store: ScannerStore): SupplierPayer {
  const { call, account, profileId: claimed } = store;
  const profileId = findProfileAtWork(call.draft, store, call.requireCaller().uid) || claimed;
  const profile = profileId ? account.get("profiles", profileId) : undefined;
  return { profileId, profileNameSnapshot: readText(profile ?? {}, "name") || (call.caller?.name ?? "") };
}

/**
 * Adds the purchased units, and returns the lines with what they have changed. The product's `updatedAt` is left to
 * `moveStock`, which writes it together with the units: if it were written first, a stock count would miss what else has
 * moved.
 */
function receiveGoods(store: ScannerStore, purchase: SupplierPurchaseRecord): SupplierPurchaseLine[] {
  const { account } = store;
  const ids = [...new Set(purchase.items.map(({ productId }) => productId))];
  const products = ids.map((id) => ({ ...account.get("inventory", id), id }) as InventoryProduct);
  for (const product of products) {
    account.update("inventory", product.id, { ...buildPurchasedProductPatch(product, purchase) });
  }
  moveStock(store, buildPurchaseDeltas(purchase, products));
  return noteArrival(purchase, products);
}
