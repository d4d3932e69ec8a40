/*
 * Runs the invoice functions end to end: a client uploads numbered scans, registers and applies
 * them through callable functions, and the records that result are read back directly from the
 * database. One backend, started before the first test and closed after the last, serves them all.
 * Tests are kept apart by the account they sign in with, so most begin by opening a shop with a
 * known stock. An invoice has to be scanned before it can be applied, and the number given to the
 * scan ties its id, its file and its fingerprint together. Expected amounts follow from the
 * opening stock and the lines of each test.
 */
import { signInAnonymously } from "firebase/auth";
import { doc, updateDoc } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { deleteObject, getMetadata, ref } from "firebase/storage";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { localWebConfig } from "../../src/core/settings/localProject";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import type { InvoiceDraftLine } from "../../src/suppliers/invoiceReader/draftLine";
import type { InvoiceDraft } from "../../src/suppliers/invoiceReader/invoiceDraft";
import { buildCloudOcrDraft } from "../../src/suppliers/invoiceScanner/cloudReading";
import { matchInvoiceLinesToInventory } from "../../src/suppliers/invoiceScanner/matchProducts";
import type { InvoiceApplyLine, InvoiceScannerSource } from "../../src/suppliers/invoiceScanner/scanRequests";
import { validateInvoiceDraft } from "../../src/suppliers/invoiceScanner/validateInvoiceDraft";
import { changeAsInCloud } from "../asInCloud";
import { deleteExpiredFiles } from "../files/expiredFiles";
import type { PlainRecord } from "../firestore/values";
import { type Backend, startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { connectScanner, fingerprintOf, nameScan, openScanner } from "../testing/invoiceScanner";
import { letDeviceIn } from "../testing/letDeviceIn";
import { withStore } from "../testing/storeData";

/**
 * Assigned in the hook below, so it may be used inside tests and helpers only, not while the file
 * is being loaded.
 */
let backend: Backend;
beforeAll(async () => {
  // Port 0 asks the operating system for any free port, so that test files running side by side
  // don't compete for one.
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

type Scanner = Awaited<ReturnType<typeof openScanner>>;

/** Opens a shop that sells coffee, shirts in two sizes, and products that are made of beans. */
async function openShop(name: string): Promise<Scanner> {
  // The name becomes the address of the account. Two tests that gave the same name would work on
  // the same account.
  const scanner = await openScanner(backend, `${name}@quorvi.test`);
  // Written past the functions, straight into the documents of the account that belongs to the
  // device's user. That user is therefore the owner of the store.
  await withStore(backend, scanner.device.uid, (account) => {
    const add = (id: string, product: PlainRecord) => account.set("inventory", id, { storeId: "s1", ...product });
    // Many expected numbers start from these. Ten received make 15, one dispatched leaves 4, and a
    // purchase that is taken back must return the product to stock 5 and cost 100.
    add("coffee", { name: "Café", stock: 5, cost: 100, price: 200 });
    // A product's own stock is the sum of its sizes, here 3 + 0. Size L starts empty, so whatever
    // it holds later came from an invoice.
    add("shirt", {
      name: "Camisa",
      stock: 3,
      variants: [
        { id: "m", name: "M", stock: 3 },
        { id: "l", name: "L", stock: 0 },
      ],
    });
    // A group is counted like the sizes: its stock of 4 is that of its only component. It has no
    // price, which matters where costs are compared with prices.
    add("beans", {
      name: "Granos",
      stock: 4,
      componentGroup: true,
      componentItems: [{ id: "red", name: "Rojo", stock: 4 }],
    });
  });
  return scanner;
}

/**
 * Looks at the stored record itself rather than at a function's answer, so a test sees what was
 * really saved.
 */
const read = (scanner: Scanner, collection: string, id: string) =>
  withStore(backend, scanner.device.uid, (account) => account.get(collection, id));
/**
 * Returns the records of the whole account, whatever store they name. The id is put in after the
 * record's own fields, so the document's key wins over a field of that name.
 */
const list = (scanner: Scanner, collection: string) =>
  withStore(backend, scanner.device.uid, (account) =>
    account.list(collection).map(([id, record]): PlainRecord => ({ ...record, id })),
  );

test("an invoice's file is taken up, listed page by page and deleted", async () => {
  const shop = await openShop("originals");
  for (const number of [1, 2, 3]) expect(await shop.scan(number)).toEqual({ sourceId: nameScan(number) });
  // Asks for one page of two sources and shortens each to its id and status. Without a cursor it
  // is the first page.
  const turn = async (cursor?: string) => {
    const page = await shop.listSources<InvoiceScannerSource>({ ...shop.scope, pageSize: 2, cursor });
    return { ids: page.sources?.map(({ sourceId, status }) => `${sourceId} ${status}`), next: page.nextCursor };
  };
  const first = await turn();
  // The newest come first, and the cursor is the id of the last source on the page. Three sources
  // at two a page leave scan 1 for the second page.
  expect(first).toEqual({ ids: [`${nameScan(3)} active`, `${nameScan(2)} active`], next: nameScan(2) });
  await shop.deleteSource({ ...shop.scope, sourceId: nameScan(1) });
  // A deleted source stays in the list with its new status, and the cursor taken before the
  // deletion still works. An empty cursor says that there are no more pages.
  expect(await turn(first.next)).toEqual({ ids: [`${nameScan(1)} deleted`], next: "" });

  // A device that can't reach the function deletes only the file. When the file is sent again, the source is active
  // again.
  await deleteObject(ref(shop.device.storage, (await shop.upload(2)).storagePath));
  // Scan 3 is still the newest, so scan 2 stands at index 1. Its record was never told about the
  // deletion: the status has to follow from the file that is gone.
  expect((await turn()).ids?.[1]).toBe(`${nameScan(2)} deleted`);
  await shop.scan(2);
  expect((await turn()).ids).toContain(`${nameScan(2)} active`);
  // The end of its retention lies in the past, so the source is expired from the start although
  // its file is still there. Only the cleaning below removes the file.
  await shop.scan(4, { retentionExpiresAt: "2020-01-01T00:00:00.000Z" });
  expect((await turn()).ids).toContain(`${nameScan(4)} expired`);

  // Called directly instead of waiting for a schedule. Scan 3 shows that files within their time
  // stay, and scan 4 that expired ones go.
  await deleteExpiredFiles(changeAsInCloud(backend.database), localWebConfig.storageBucket);
  const findFile = async (number: number) => getMetadata(ref(shop.device.storage, shop.findPath(number)));
  expect(await findFile(3)).toMatchObject({ size: 9 });
  await expect(findFile(4)).rejects.toMatchObject({ code: "storage/object-not-found" });
});

// Each case uploads a file whose own details differ in one point from what is registered
// afterwards. The upload itself succeeds, and it is the registration that must compare the two.
test.each<{ case: string; changes: Record<string, string> }>([
  { case: "says another store", changes: { storeId: "s2" } },
  { case: "says another invoice", changes: { documentFingerprint: fingerprintOf(9) } },
  { case: "says another scan", changes: { scanId: nameScan(9) } },
  { case: "says no end", changes: { retentionExpiresAt: "" } },
])("a file that $case is no original", async ({ changes }) => {
  const shop = await openShop("foreign");
  const source = await shop.upload(1, changes);
  // Always that of invoice 1, also in the case where the file carries the fingerprint of invoice
  // 9. That difference is what the case is about.
  const documentFingerprint = fingerprintOf(1);
  await expect(shop.registerSource({ ...source, documentFingerprint })).rejects.toThrow("no corresponde");
  // A path at which no file lies is refused with a message of its own, so the client can tell a
  // lost upload from a file that belongs to something else.
  await expect(shop.registerSource({ ...source, storagePath: "elsewhere" })).rejects.toThrow("no llegó a la nube");
});

test("what comes in is a purchase at what the store pays for it, in stock once", async () => {
  const shop = await openShop("inbound");
  await shop.scan(1);
  const lines: Partial<InvoiceApplyLine>[] = [
    // Ten at 1,000 each, less 1,000. The invoice's own discount takes off another tenth, and 19 % tax is added to the
    // rest.
    { productId: "coffee", quantity: 10, unitPrice: 1_000, discount: 1_000, taxAmount: 1_539 },
    { productId: "shirt", variantId: "l", quantity: 2, unitPrice: 3_000, productName: "Camisa L" },
    { productId: "beans", componentId: "red", quantity: 0.5, unitPrice: 10_000, productName: "Grano rojo" },
  ];
  // The subtotal is what the lines come to after their own discounts: 9,000 + 6,000 + 5,000. The
  // invoice's 2,000 off is a tenth of it, and 18,000 + 1,539 tax gives 19,539.
  const totals = { subtotal: 20_000, discount: 2_000, tax: 1_539, total: 19_539 };
  const credit = { totals, accountingAction: "payable", dueDate: "2026-06-30" };
  const answer = await shop.apply(1, lines, credit);
  // The same request sent twice gets the same answer. The stock and the single purchase checked
  // below prove that the second one changed nothing.
  expect(await shop.apply(1, lines, credit)).toEqual(answer);
  expect(answer.newProducts).toEqual([]);

  // Coffee: 10 × 1,000 − 1,000 = 9,000, less a tenth is 8,100, plus 1,539 tax is 9,639, so 963.90
  // each. The lot holds only the ten that came in, though the stock is 15: the five from before
  // have no lot.
  const stockLots = [{ remaining: 10, cost: 963.9 }];
  expect(await read(shop, "inventory", "coffee")).toMatchObject({ stock: 15, stockLots, primarySupplierId: "roble" });
  // Both levels must move together. Two of size L raise the shirt from 3 to 5, and half a unit of
  // the red beans raises their group from 4 to 4.5.
  expect(await read(shop, "inventory", "shirt")).toMatchObject({ stock: 5, variants: [{ stock: 3 }, { stock: 2 }] });
  expect(await read(shop, "inventory", "beans")).toMatchObject({ stock: 4.5, componentItems: [{ stock: 4.5 }] });
  // The rest of the list must be empty, which is how a second purchase from the repeated request
  // would show up.
  const [purchase, ...others] = await list(shop, "supplier_purchases");
  expect(others).toEqual([]);
  expect(purchase).toMatchObject({
    id: answer.purchaseId,
    storeId: "s1",
    supplierId: "roble",
    supplierNameSnapshot: "El Roble",
    total: 19_539,
    paymentStatus: "credit",
    dueDate: "2026-06-30",
    invoiceFingerprint: fingerprintOf(1),
    invoiceNumber: "FE-1",
    invoiceDate: "2026-05-02",
    // The accountant's archive needs these fields.
    invoiceAsset: {
      path: expect.stringContaining(nameScan(1)),
      fileName: expect.stringMatching(/-FE-1\.pdf$/),
      size: 9,
    },
    items: [
      { productId: "coffee", quantity: 10, unitCost: 963.9 },
      { productId: "shirt", variantId: "l", unitCost: 2_700 },
      { productId: "beans", componentId: "red", unitCost: 9_000 },
    ],
  });
  // Bought on credit, the full total is owed and linked to the purchase. No money has moved yet,
  // so the finances below stay empty.
  expect(await list(shop, "supplier_payables")).toMatchObject([
    { balance: 19_539, status: "open", purchaseId: purchase?.id },
  ]);
  expect(await list(shop, "finances")).toEqual([]);
});

test("known goods that cost as much as they are sold for are named, by each size's own price", async () => {
  const shop = await openShop("dearer");
  await withStore(backend, shop.device.uid, (account) => {
    // Size L has a price of its own, 900, while M goes by the product's 700. At the same cost of
    // 800, only M is then sold below what it costs.
    const sizes = [
      { id: "m", name: "M", stock: 1 },
      { id: "l", name: "L", stock: 1, hasDifferentCost: true, price: 900 },
    ];
    account.merge("inventory", "shirt", { price: 700, variants: sizes });
    // Tea has no price, like the beans. Without one there is nothing to compare, so neither may be
    // named however much it costs.
    account.set("inventory", "tea", { storeId: "s1", name: "Té", stock: 0 });
  });
  await shop.scan(1);
  const { newProducts, dearerProducts } = await shop.apply(1, [
    { productId: "coffee", quantity: 1, unitPrice: 150 },
    { productId: "coffee", quantity: 1, unitPrice: 199.5 },
    { productId: "shirt", variantId: "m", quantity: 1, unitPrice: 800 },
    { productId: "shirt", variantId: "l", quantity: 1, unitPrice: 800 },
    { productId: "beans", componentId: "red", quantity: 1, unitPrice: 800 },
    { productId: "tea", quantity: 1, unitPrice: 800 },
  ]);
  expect(newProducts).toEqual([]);
  // Coffee is named once, for the line at 199.5 and not for the one at 150. A cost half a peso
  // under the price of 200 already counts as being as much.
  expect(dearerProducts).toEqual([
    { productId: "coffee", variantId: "", name: "Café", cost: 199.5, price: 200 },
    { productId: "shirt", variantId: "m", name: "Camisa (M)", cost: 800, price: 700 },
  ]);
});

test("units that come free make the others of the same goods cheaper, and no more", async () => {
  const shop = await openShop("free");
  await shop.scan(1);
  // Shared by two lines, so both describe the same new product. The paid and the free units must
  // end up together in one record.
  const tea = { createNewExplicit: true, productName: "té verde" };
  await shop.apply(1, [
    { productId: "coffee", quantity: 12, unitPrice: 1_000 },
    { productId: "coffee", quantity: 2, unitPrice: 0 },
    { productId: "shirt", variantId: "m", quantity: 1, unitPrice: 500 },
    { productId: "shirt", variantId: "m", quantity: 1, unitPrice: 700 },
    { productId: "shirt", variantId: "l", quantity: 1, unitPrice: 900, discount: 900 },
    { ...tea, quantity: 3, unitPrice: 400 },
    { ...tea, quantity: 1, unitPrice: 400, discount: 400 },
  ]);
  // Coffee costs 12,000 for 14 units, which is 857.14 each, and tea 1,200 for 4, which is 300. The
  // shirts of size M keep 500 and 700, because neither line is free. Size L stays at 0: no paid
  // line of that size shares its cost, and M is other goods.
  const items = [857.14, 857.14, 500, 700, 0, 300, 300].map((unitCost) => ({ unitCost }));
  expect(await list(shop, "supplier_purchases")).toMatchObject([{ items }]);
  const added = (await list(shop, "inventory")).find(({ name }) => name === "Té Verde");
  expect(added).toMatchObject({ stock: 4, cost: 300 });
});

test("an invoice counts once, whoever reads it again or types it first", async () => {
  const shop = await openShop("once");
  const coffee = [{ productId: "coffee", quantity: 1, unitPrice: 500 }];
  await shop.scan(1);
  const paid = { accountingAction: "finance" };
  // Names the drawer's turn that the money came from. The repeats below leave it out or choose
  // another wallet, and must still be recognised as the same request.
  const answer = await shop.apply(1, coffee, { ...paid, shiftId: "turn" });
  const expense = { type: "expense", category: "supplier_purchase", balanceType: "capital", walletId: "cash" };
  expect(await list(shop, "finances")).toMatchObject([{ ...expense, amount: 500, shiftId: "turn" }]);
  // The answer was lost, and the drawer doesn't hold as much any more.
  expect(await shop.apply(1, coffee, { ...paid, shiftId: "" })).toEqual(answer);
  expect(await shop.apply(1, coffee, { ...paid, walletId: "nequi" })).toEqual(answer);
  // How the invoice is paid may differ in a repeat, but what it brings may not. Another quantity
  // for the same scan is refused instead of being answered with the earlier result.
  await expect(shop.apply(1, [{ ...coffee[0], quantity: 2 }])).rejects.toThrow("ya se aplicó de otra manera");
  // A new scan with the fingerprint of the first invoice. Its scan id is unknown to the purchases,
  // so only the fingerprint can give it away.
  await shop.scan(2, { documentFingerprint: fingerprintOf(1) });
  await expect(shop.apply(2, coffee)).rejects.toThrow("ya está registrada");
  // The invoice's photo has another fingerprint than its XML file, and writes the supplier's tax id with dots.
  await shop.scan(4);
  // "FE 1" and the dotted tax id have to be compared without their punctuation. The supplier's
  // name and the empty cufe give no other hold on the earlier purchase.
  const printed = { documentNumber: "FE 1", issuer: { name: "ROBLE", taxId: "900.123.456-7" } };
  const invoice = { documentType: "invoice", issueDate: "2026-05-02", currency: "COP", cufe: "", ...printed };
  await expect(shop.apply(4, coffee, { invoice })).rejects.toThrow("ya está registrada");
  // Stands for a purchase entered without a scan. Its fingerprint is in capitals, which must not
  // keep it from matching that of scan 3.
  await withStore(backend, shop.device.uid, (account) =>
    account.set("supplier_purchases", "typed", { storeId: "s1", invoiceFingerprint: fingerprintOf(3).toUpperCase() }),
  );
  await shop.scan(3);
  await expect(shop.apply(3, coffee)).rejects.toThrow("ya está registrada");
  // Of all the attempts above only the first counted: 5 + 1.
  expect(await read(shop, "inventory", "coffee")).toMatchObject({ stock: 6 });
});

test("what a restaurant's drawer has paid for an invoice leaves its account once, and counts for one invoice", async () => {
  const shop = await openShop("drawer");
  await withStore(backend, shop.device.uid, (account) => {
    account.merge("stores", "s1", { businessType: "restaurant", restaurant: { enabled: true } });
    // The drawer has already paid out 600 for purchases. The invoices refer to this record by
    // passing its id as their shift.
    account.set("finances", "payout", { storeId: "s1", drawerPurpose: "purchase", amount: 600 });
  });
  const buy = async (number: number) => {
    await shop.scan(number);
    const lines = [{ productId: "coffee", quantity: 1, unitPrice: 500 }];
    const { purchaseId } = await shop.apply(number, lines, { accountingAction: "finance", shiftId: "payout" });
    // Finds the expense by the purchase it was written for, since the payout itself is also in the
    // list.
    return (await list(shop, "finances")).find(({ supplierPurchaseId }) => supplierPurchaseId === purchaseId);
  };
  // The 600 are used up in turn. The first invoice takes 500, the second finds 100 left and is
  // charged to cash, and the third finds nothing, so its expense doesn't mention the payout at
  // all. The expense itself stays at the full 500.
  expect(await buy(1)).toMatchObject({ amount: 500, drawerPayoutId: "payout", drawerPaidAmount: 500 });
  expect(await buy(2)).toMatchObject({ amount: 500, walletId: "cash", drawerPaidAmount: 100 });
  expect(await buy(3)).not.toHaveProperty("drawerPayoutId");
});

test("an invoice whose purchase was taken back is recorded anew, also from the same scan", async () => {
  const shop = await openShop("corrected");
  const coffee = [{ productId: "coffee", quantity: 10, unitPrice: 500 }];
  await shop.scan(1);
  // Another scan of the same invoice, sharing its fingerprint. It could not be applied while the
  // purchase from scan 1 stands.
  await shop.scan(2, { documentFingerprint: fingerprintOf(1) });
  const takeBack = httpsCallable(shop.device.functions, "supplierPurchaseCancel");
  // The second round repeats the very same request, which must record a new purchase and not
  // return the answer of the cancelled one. The third does so from the other scan.
  for (const scan of [1, 1, 2]) {
    const { purchaseId } = await shop.apply(scan, coffee, { accountingAction: "finance", walletId: "nequi" });
    // Exactly one expense in each round: the cancellation before it has removed its own.
    expect(await list(shop, "finances")).toMatchObject([{ walletId: "nequi" }]);
    expect(await read(shop, "inventory", "coffee")).toMatchObject({ stock: 15 });
    await takeBack({ ownerUid: shop.device.uid, storeId: "s1", purchaseId });
    // Taking back restores the cost as well as the stock. If the cost stayed at 500, each round
    // would start from wrong goods.
    expect(await read(shop, "inventory", "coffee")).toMatchObject({ stock: 5, cost: 100 });
  }
  expect(await list(shop, "finances")).toEqual([]);
});

test("what left by an invoice is known by its number and day, though no purchase was made of it", async () => {
  const shop = await openShop("left");
  const coffee = [{ productId: "coffee", quantity: 1, unitPrice: 500 }];
  const leave = { direction: "outbound", mode: "inventory_only" };
  await shop.scan(1);
  await shop.apply(1, coffee, leave);
  await shop.scan(2);
  // Written otherwise than on the first scan, in small letters and without the dash, and read from
  // a file with a different fingerprint. Only number, supplier and day can connect the two.
  const invoice = {
    documentNumber: "fe 1",
    issuer: { name: "ROBLE", taxId: "900.123.456-7" },
    currency: "COP",
    cufe: "",
  };
  const again = (issueDate: string) =>
    shop.apply(2, coffee, { ...leave, invoice: { documentType: "invoice", issueDate, ...invoice } });
  // The day belongs to the invoice's identity: the same number a day later is another invoice.
  // Hence two units leave in all, 5 − 1 − 1 = 3.
  await expect(again("2026-05-02")).rejects.toThrow("ya está registrada");
  await again("2026-05-03");
  expect(await read(shop, "inventory", "coffee")).toMatchObject({ stock: 3 });
});

/**
 * The common part of the two cases below that replace the invoice. Each adds its document type and
 * currency.
 */
const invoice = { documentNumber: "FE-1", issueDate: "", cufe: "", issuer: { name: "", taxId: "" } };

// The reason is a piece of the expected message and also the title of the case. A case changes
// either the line or the request around it, and everything else stays valid, so that no other
// check can refuse first.
test.each<{ why: string; line?: Partial<InvoiceApplyLine>; changes?: PlainRecord }>([
  { why: "nota crédito", changes: { invoice: { ...invoice, documentType: "credit-note", currency: "COP" } } },
  {
    why: "Solo se registran compras en pesos",
    changes: { invoice: { ...invoice, documentType: "invoice", currency: "USD" } },
  },
  { why: "Elige un proveedor", changes: { supplierId: "gone" } },
  { why: "fecha de vencimiento", changes: { accountingAction: "payable", dueDate: "mañana" } },
  { why: "no corresponde a su dirección", changes: { direction: "outbound" } },
  { why: "Confirma la factura", changes: { confirmed: false } },
  { why: "en los totales", changes: { totals: { subtotal: 1, discount: 0, tax: 0, total: "9" } } },
  { why: "No encontramos el original", changes: { scanId: nameScan(99) } },
  { why: "en la línea 1", line: { quantity: "2" as never } },
  { why: "debe ser mayor que cero", line: { quantity: 0 } },
  { why: "cuántas unidades trae la línea 1", line: { unitsPerPackage: 0.5 } },
  { why: "El descuento de la línea 1", line: { discount: 9_000 } },
  { why: "Confirma a qué producto", line: { associationConfirmed: false } },
  { why: "Confirma el código", line: { sku: "A1", codesConfirmed: false } },
  { why: "no se puede recibir", line: { productId: "shirt" } },
  { why: "no se puede recibir", line: { productId: "gone" } },
  { why: 'Ya tienes "Café"', line: { productId: "", createNewExplicit: true, productName: "café" } },
])("an invoice is refused, and changes nothing: $why", async ({ why, line, changes }) => {
  const shop = await openShop("refused");
  await shop.scan(1);
  // Taken after the scan, so that the comparison covers only what applying has done. A refusal
  // must leave neither new goods nor a purchase behind.
  const before = await list(shop, "inventory");
  await expect(shop.apply(1, [{ productId: "coffee", unitPrice: 500, ...line }], changes)).rejects.toThrow(why);
  expect(await list(shop, "inventory")).toEqual(before);
  expect(await list(shop, "supplier_purchases")).toEqual([]);
});

test("what an invoice brings for the first time is added to the inventory, once", async () => {
  const shop = await openShop("new");
  await shop.scan(1);
  // The odd price of 900.5 shows two rules at once: the cost is kept as it is, while the selling
  // price proposed from it becomes a whole number, 901.
  const tea = { createNewExplicit: true, productName: "té verde x 20", sku: "TV20", barcode: "7701", unitPrice: 900.5 };
  const { newProducts } = await shop.apply(1, [
    { ...tea, quantity: 4 },
    { ...tea, quantity: 2 },
  ]);
  // Leaves out what the shop was opened with. Two lines with the same name and codes must give one
  // product with 4 + 2 units, not two products.
  const added = (await list(shop, "inventory")).filter(({ id }) => !["coffee", "shirt", "beans"].includes(String(id)));
  expect(added).toMatchObject([
    { name: "Té Verde X 20", stock: 6, cost: 900.5, price: 901, barcode: "7701", sku: "TV20", storeId: "s1" },
  ]);
  expect(newProducts).toEqual([{ productId: added[0]?.id, name: "Té Verde X 20" }]);
  // The name from the invoice is remembered as leading to the new product. Both lines together
  // count as a single confirmation.
  const { associations } = await shop.listProductMatchKnowledge<{ associations: PlainRecord[] }>(shop.scope);
  expect(associations).toMatchObject([{ alias: "té verde x 20", productId: added[0]?.id, confirmations: 1 }]);
});

test("a restaurant's new supplies are components, which its dishes can be made of", async () => {
  const shop = await openShop("restaurant");
  const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };
  await withStore(backend, shop.device.uid, (account) => account.merge("stores", "s1", restaurant));
  const buy = async (number: number, ...names: string[]) => {
    await shop.scan(number);
    await shop.apply(
      number,
      names.map((productName) => ({ createNewExplicit: true, productName, quantity: 1.5 })),
    );
  };
  await buy(1, "tomate");
  // The group of this supplier already exists from the first invoice, so onions join it. The two
  // equal lines become one component with 1.5 + 1.5 = 3, and the group holds 4.5.
  await buy(2, "cebolla", "cebolla");
  // The name is compared with those of components too, and without regard to capitals. The scan
  // remains unused, so it can serve for the sale below.
  await expect(buy(3, "TOMATE")).rejects.toThrow('Ya tienes "TOMATE"');
  const groups = (await list(shop, "inventory")).filter(({ name }) => name === "Insumos El Roble");
  expect(groups).toMatchObject([
    {
      componentGroup: true,
      stock: 4.5,
      componentItems: [
        { name: "Tomate", stock: 1.5 },
        { name: "Cebolla", stock: 3 },
      ],
    },
  ]);
  const sale = { direction: "outbound", mode: "prepare_pos" };
  await expect(shop.apply(3, [{ productId: "coffee" }], sale)).rejects.toThrow("no está disponible en restaurante");
});

test("a line that was taken for another product is read right the next time", async () => {
  const shop = await openShop("learning");
  const line = { productName: "CAF MOL 500", sku: "C-500", barcode: "7709", quantity: 1, unitPrice: 500 };
  const buy = async (number: number, productId: string, variantId = "") => {
    await shop.scan(number);
    await shop.apply(number, [{ ...line, productId, variantId }]);
  };
  // Runs the client's own matching on what the backend has stored, as the next invoice would. The
  // first line has its codes, the second only the name with other punctuation, so code and learned
  // name are tested separately.
  const propose = async () => {
    const inventory = (await list(shop, "inventory")) as unknown as InventoryProduct[];
    const { associations } = await shop.listProductMatchKnowledge<{ associations: [] }>(shop.scope);
    const propose = (given: object) =>
      matchInvoiceLinesToInventory({ lines: [given as InvoiceDraftLine] }, inventory, associations)[0];
    return [propose({ ...line, description: line.productName }), propose({ description: "Caf. Mol. 500" })].map(
      (match) => `${match?.matchType} ${match?.productId} ${match?.variantId}`.trim(),
    );
  };
  await buy(1, "coffee");
  await buy(2, "coffee");
  expect(await propose()).toEqual(["code coffee", "learned coffee"]);
  // A single correction must outweigh the two earlier confirmations for coffee, for the codes as
  // well as for the name.
  await buy(3, "shirt", "m");
  expect(await propose()).toEqual(["code shirt m", "learned shirt m"]);
  // The codes have moved to the shirt, so coffee must lose them, or they would point to both. Its
  // stock keeps the two units that were bought as coffee: 5 + 2.
  expect(await read(shop, "inventory", "coffee")).toMatchObject({ stock: 7, barcode: "", sku: "" });
});

test("a box comes in as its units, at the line's total, and what is in it is known until somebody corrects it", async () => {
  const shop = await openShop("boxes");
  const name = "TORN 1/4 CAJA X 100";
  const box = { productId: "coffee", productName: name, sku: "T-14", barcode: "7709", quantity: 20, unitPrice: 5_474 };
  // Rewrites the line from boxes to units without changing its total: 20 boxes at 5,474 become
  // 2,000 units at 54.74, both 109,480. The codes are passed as the box's, since they don't
  // identify a single unit.
  const unpack = (units: number, packed = 20) => ({
    ...box,
    sku: "",
    barcode: "",
    packageCodes: [box.sku, box.barcode],
    unitsPerPackage: units,
    quantity: packed * units,
    unitPrice: 5_474 / units,
  });
  const buy = async (number: number, line: Partial<InvoiceApplyLine>, changes?: PlainRecord) => {
    await shop.scan(number);
    await shop.apply(number, [line], changes);
    const { associations } = await shop.listProductMatchKnowledge<{ associations: PlainRecord[] }>(shop.scope);
    return associations[0];
  };
  // Somebody who didn't see the question has taken the box for one unit, and its codes for the unit's.
  expect(await buy(1, { ...box, unitsPerPackage: 1 })).not.toHaveProperty("unitsPerPackage");
  expect(await read(shop, "inventory", "coffee")).toMatchObject({ stock: 25, sku: "T-14", barcode: "7709" });
  const taxes = { totals: { subtotal: 109_480, discount: 0, tax: 20_801, total: 130_281 } };
  // What should be remembered about the box: its content and the price it was bought at before
  // tax.
  const known = { unitsPerPackage: 100, packagePrice: 5_474 };
  expect(await buy(2, unpack(100), taxes)).toMatchObject(known);
  // 25 + 2,000. Once the line says that the codes are the box's, they are taken off the product
  // that had received them by mistake.
  expect(await read(shop, "inventory", "coffee")).toMatchObject({ stock: 2_025, sku: "", barcode: "" });
  const purchases = await list(shop, "supplier_purchases");
  const bought = purchases.find(({ invoiceNumber }) => invoiceNumber === "FE-2");
  // The cost keeps four decimals here because of the large quantity. At 65.14 the 2,000 units
  // would come to 130,280, one peso less than the invoice.
  expect(bought).toMatchObject({ total: 130_281, items: [{ quantity: 2_000, unitCost: 65.1405, subtotal: 130_281 }] });

  // Neither an older page, nor single units, nor those of a free box say what is in the others.
  const { unitsPerPackage, ...unasked } = unpack(1);
  expect(await buy(3, unasked)).toMatchObject(known);
  // A price of 60 is near that of one unit, 54.74, and far from the box's 5,474. Such a line is
  // about loose units and says nothing about the box.
  expect(await buy(4, { ...unpack(1), unitPrice: 60 })).toMatchObject(known);
  expect(await buy(5, { ...unpack(1), unitPrice: 0 })).toMatchObject(known);
  const back = { direction: "outbound", mode: "inventory_only" };
  // A different number of units replaces the remembered one, also when the goods leave. The last
  // line replaces it again: it says 1 at the box's own price, which is what sets it apart from the
  // three lines that changed nothing.
  expect(await buy(6, unpack(50, 1), back)).toMatchObject({ unitsPerPackage: 50 });
  expect(await buy(7, unpack(1))).toMatchObject({ unitsPerPackage: 1 });
});

test("a code that stands on several products, as a lot's does, is none of theirs", async () => {
  const shop = await openShop("lots");
  await withStore(backend, shop.device.uid, (account) => {
    // Coffee keeps its codes in a list with quantities, tea in a single field. A code must be
    // recognised as taken in either form.
    account.update("inventory", "coffee", { barcodes: [{ code: "A", quantity: 5 }] });
    account.set("inventory", "tea", { storeId: "s1", name: "Té", stock: 0, barcode: "B" });
  });
  await shop.scan(1);
  await shop.apply(1, [
    { productId: "coffee", barcode: "L-24", quantity: 1 },
    { productId: "tea", barcode: "L-24", quantity: 1 },
    { productId: "coffee", barcode: "C", quantity: 2 },
    { productId: "tea", barcode: "A", quantity: 1 },
  ]);
  const [a, c] = [
    { code: "A", quantity: 5 },
    { code: "C", quantity: 2 },
  ];
  // L-24 stands on both products and is given to neither, C is added to coffee with its two units,
  // and A stays with coffee although it came on a line for tea. The goods are still received: 5 +
  // 1 + 2 and 1 + 1.
  expect(await read(shop, "inventory", "coffee")).toMatchObject({ stock: 8, barcodes: [a, c] });
  expect(await read(shop, "inventory", "tea")).toMatchObject({ stock: 2, barcode: "B" });
});

test("names and codes that other products have are theirs, however old and many those are", async () => {
  const shop = await openShop("taken");
  // The code sits in a variant and is written with a dash, yet has to count as the same as 7709.
  const cap = { name: "Gorra Azul", variants: [{ id: "s", name: "S", barcodes: [{ code: "77-09", quantity: 1 }] }] };
  await withStore(backend, shop.device.uid, (account) => {
    // These ids sort before "cap", so a search that read only the first few hundred products would
    // not reach it.
    for (let number = 0; number < 450; number++)
      account.set("inventory", `a${number}`, { storeId: "s1", name: "Hilo" });
    account.set("inventory", "cap", { storeId: "s1", ...cap });
    // Has a name and a code that are used below, but in another store, where they are no obstacle.
    account.set("inventory", "elsewhere", { storeId: "s2", name: "Bufanda", barcode: "55" });
  });
  const buy = async (number: number, line: Partial<InvoiceApplyLine>) => {
    await shop.scan(number);
    return shop.apply(number, [line]);
  };
  const cover = { createNewExplicit: true, productName: "GORRA AZUL", quantity: 1 };
  await expect(buy(1, cover)).rejects.toThrow("Ya tienes");
  await buy(2, { productId: "coffee", barcode: "7709", sku: "55" });
  expect(await read(shop, "inventory", "coffee")).toMatchObject({ sku: "55" });
  // The sku is free in this store and is taken over. The barcode belongs to the cap and is left
  // out, without refusing the purchase.
  expect(await read(shop, "inventory", "coffee")).not.toHaveProperty("barcode");

  const path = `artifacts/QUORVI/accounts/${shop.device.uid}/public/data/inventory`;
  // Written by the client directly, as the app may do, and not through a function. Whatever the
  // backend uses to look up names and codes has to follow such a change.
  await updateDoc(doc(shop.device.db, `${path}/cap`), { name: "Gorra Roja", variants: [] });
  await buy(3, { productId: "coffee", barcode: "7709" });
  expect(await read(shop, "inventory", "coffee")).toMatchObject({ barcode: "7709" });
  await expect(buy(4, { ...cover, productName: "gorra roja" })).rejects.toThrow("Ya tienes");
  await buy(5, { ...cover, productName: "Bufanda" });
  // The first name was given up with the renaming, so the scan that was refused at the beginning
  // now goes through.
  await buy(1, cover);
});

test("goods that leave are taken from the shelf, all or none", async () => {
  const shop = await openShop("dispatch");
  const leave = { direction: "outbound", mode: "inventory_only" };
  await withStore(backend, shop.device.uid, (account) => {
    // Each cup takes half a unit of the red beans. The cup has no stock of its own, so what can
    // leave depends on the beans.
    const recipe = [{ groupId: "beans", componentId: "red", quantity: 0.5 }];
    const dish = { madeToOrder: true, componentStockEnabled: true, componentRequirements: recipe };
    account.set("inventory", "cup", { storeId: "s1", name: "Taza", stock: 0, ...dish });
    account.set("inventory", "cake", { storeId: "s1", name: "Torta", stock: 0, madeToOrder: true });
  });
  await shop.scan(1);
  const lines = [
    { productId: "coffee", quantity: 2 },
    { productId: "shirt", variantId: "m", quantity: 1 },
    { productId: "beans", componentId: "red", quantity: 1 },
    { productId: "cup", quantity: 2 },
  ];
  // The two coffee lines are added up before the check: 2 + 4 is more than 5, although each alone
  // would fit.
  await expect(shop.apply(1, [...lines, { productId: "coffee", quantity: 4 }], leave)).rejects.toThrow("unidades");
  // The cake is made to order but has no recipe, so there is nothing it could be taken from.
  await expect(shop.apply(1, [{ productId: "cake" }], leave)).rejects.toThrow("unidades");
  await expect(shop.apply(1, [{ ...lines[2], quantity: 5 }], leave)).rejects.toThrow("Stock insuficiente");
  await expect(shop.apply(1, [{ productId: "shirt" }], leave)).rejects.toThrow("Elige la variante");
  await expect(shop.apply(1, [{ productId: "beans" }], leave)).rejects.toThrow('qué sale de "Granos"');
  const { dispatched } = await shop.apply(1, lines, leave);
  expect(dispatched).toMatchObject([
    { name: "Café" },
    { name: "Camisa (M)" },
    { name: "Rojo (Granos)" },
    { quantity: 2 },
  ]);
  await shop.apply(1, lines, leave);
  const stocks = (await list(shop, "inventory")).map(({ id, stock }) => [id, stock]);
  // Beans fall by 1 for their own line and by 2 × 0.5 for the cups, from 4 to 2. The numbers also
  // show that neither the refused attempts nor the repeated request took anything.
  expect(Object.fromEntries(stocks)).toMatchObject({ coffee: 3, shirt: 2, beans: 2 });
  await shop.scan(2, { documentFingerprint: fingerprintOf(1) });
  await expect(shop.apply(2, lines, leave)).rejects.toThrow("ya está registrada");
});

test("a cart moves nothing, and its invoice can still be settled with what was sold", async () => {
  const shop = await openShop("cart");
  await withStore(backend, shop.device.uid, (account) => {
    // Of the three orders only the first can be settled. The second was cancelled and the third
    // belongs to another store.
    account.set("orders", "o1", { storeId: "s1", orderNumber: "QV-1", status: "pending" });
    account.set("orders", "o2", { storeId: "s1", status: "canceled" });
    account.set("orders", "o3", { storeId: "s2" });
  });
  const lines = [{ lineId: "a", productId: "shirt", variantId: "m", quantity: 2, unitPrice: 700, sku: "S1" }];
  const prepare = { direction: "outbound", mode: "prepare_pos" };
  await shop.scan(1);
  const answer = await shop.apply(1, lines, prepare);
  expect(answer).toMatchObject({
    sourceId: nameScan(1),
    posDraft: { cart: [{ sourceLineIds: ["a"], productId: "shirt", variantId: "m", name: "Camisa (M)", quantity: 2 }] },
  });
  expect(await shop.apply(1, lines, prepare)).toEqual(answer);
  expect(await read(shop, "inventory", "shirt")).toMatchObject({ stock: 3 });

  // Uses the scan that the cart was prepared from. Unlike a purchase, a cart doesn't use the
  // invoice up, so a second mode is still open to it.
  const settle = (reconcileTargetId: string) =>
    shop.apply(1, lines, { ...prepare, mode: "reconcile", reconcileTargetType: "order", reconcileTargetId });
  await expect(settle("o2")).rejects.toThrow("se anuló");
  // An order of another store gets the same answer as one that doesn't exist, so the message
  // reveals nothing about it.
  for (const id of ["o3", "gone", ""]) await expect(settle(id)).rejects.toThrow("No hay un pedido");
  // Found by the number that people see, but answered with the record's id.
  expect(await settle("QV-1")).toMatchObject({ reconciledId: "o1" });
});

test("a photo is read once more in the cloud, and nobody keeps what was read", async () => {
  const shop = await openShop("photo");
  const askFor = (number: number) =>
    shop.cloudOcrFallback<PlainRecord>({ ...shop.scope, sourceId: nameScan(number), scanId: nameScan(number) });
  await shop.scan(1, { contentType: "image/png" });
  const originalFile = new File(["9"], "foto.png", { type: "image/png" });
  // Only the fields of a reading made on the device that are given here are filled in, hence the
  // cast below.
  const onDevice = { source: { kind: "ocr" }, direction: "inbound", fingerprint: fingerprintOf(1), originalFile };
  const draft = await buildCloudOcrDraft(await askFor(1), onDevice as InvoiceDraft);
  expect(draft).toMatchObject({ documentNumber: "FE-2041", lines: [{ description: "Arroz Diana 500 g" }, {}, {}] });
  expect(validateInvoiceDraft(draft).issues).toEqual([]);
  // The result is handed out once. A repeat learns only that it is a duplicate, because the text
  // that was read isn't stored.
  expect(await askFor(1)).toEqual({ duplicate: true, resultUnavailable: true });
  expect(await shop.listSources({ ...shop.scope, pageSize: 25 })).toMatchObject({ sources: [{ cloudOcrUsed: true }] });
  await shop.scan(2);
  // Scan 2 is no image. After its deletion the message changes, which shows that the state of the
  // source is checked before the type of its file.
  await expect(askFor(2)).rejects.toThrow("una foto");
  await shop.deleteSource({ ...shop.scope, sourceId: nameScan(2) });
  await expect(askFor(2)).rejects.toThrow("ya fue eliminado");
});

test("nobody without a name has any number of photos read in the cloud", async () => {
  const device = await connectClient(backend);
  onTestFinished(() => device.close());
  const { user } = await signInAnonymously(device.auth);
  // The anonymous user needs a store as well, and it is created here because this test doesn't go
  // through the shop helper.
  await withStore(backend, user.uid, (account) => account.set("stores", "s1", { name: "Nadie" }));
  const shop = connectScanner({ ...device, uid: user.uid });
  const read = async (number: number) => {
    await shop.scan(number, { contentType: "image/png" });
    return shop.cloudOcrFallback({ ...shop.scope, sourceId: nameScan(number) });
  };
  expect(await read(1)).not.toHaveProperty("duplicate");
  const network = backend.database.secrets.mark("network 127.0.0.1");
  await backend.database.change((draft) => {
    // The first reading must have left a counter. If it is kept under another key, the test fails
    // here and not with a confusing result further down.
    const known = draft.get<{ until: string }>("counted-attempts", `imports/${network}`) ?? expect.fail();
    // Sets the count to 200 at once, which spares the test as many readings. The next one is then
    // refused.
    draft.set("counted-attempts", `imports/${network}`, { count: 200 }, known);
  });
  await expect(read(2)).rejects.toThrow("Inicia sesión con Google");
});

// A profile without a given role is a cashier. The actions must be listed in the order in which
// they are tried below, since the two lists are compared item by item.
test.each<{ permissions: string[]; role?: string; may: string[] }>([
  { permissions: ["orders"], may: [] },
  { permissions: ["invoice_scanner_use"], may: ["scan", "prepare_pos", "reconcile sale"] },
  { permissions: ["invoice_scanner_use", "orders"], may: ["scan", "prepare_pos", "reconcile sale", "reconcile order"] },
  { permissions: ["invoice_scanner_use"], role: "seller", may: [] },
  { permissions: ["inventory_edit"], may: ["scan", "inbound", "inventory_only"] },
  { permissions: ["inventory_edit", "finances"], may: ["scan", "inbound", "inbound paid", "inventory_only"] },
  { permissions: ["invoice_scanner_manage"], may: ["scan", "list"] },
])("a profile with $permissions ($role) may $may", async ({ permissions, role = "cashier", may }) => {
  const shop = await openShop("rights");
  // A second client with an account of its own, which is let into the owner's store under the
  // profile being tested.
  const counter = await connectClient(backend, { email: "rights-counter@quorvi.test" });
  const ownerUid = shop.device.uid;
  await letDeviceIn(backend, {
    ownerUid,
    deviceUid: counter.uid,
    storeId: "s1",
    profile: { id: "eva", role, permissions },
  });
  await shop.scan(1);
  // Acts on the owner's account while signed in as the counter, so the rights have to come from
  // the profile.
  const device = connectScanner(counter, ownerUid);
  const lines = [{ productId: "coffee" }];
  const leave = { direction: "outbound" };
  // Scan 0 is never made, so applying it fails even for those who may. No attempt therefore
  // changes the stock for the next one, and the kind of failure tells whether the right was there.
  const attempts: Record<string, () => Promise<unknown>> = {
    scan: () => device.scan(2),
    list: () => device.listSources({ ...device.scope, pageSize: 25 }),
    // The scan doesn't exist, which is refused too, but for another reason.
    inbound: () => device.apply(0, lines),
    "inbound paid": () => device.apply(0, lines, { accountingAction: "finance" }),
    inventory_only: () => device.apply(0, lines, { ...leave, mode: "inventory_only" }),
    prepare_pos: () => device.apply(0, lines, { ...leave, mode: "prepare_pos" }),
    "reconcile sale": () => device.apply(0, lines, { ...leave, mode: "reconcile" }),
    "reconcile order": () => device.apply(0, lines, { ...leave, mode: "reconcile", reconcileTargetType: "order" }),
  };
  const allowed: string[] = [];
  for (const [name, attempt] of Object.entries(attempts)) {
    // Turns success into an empty text and a failure into its code, so that both can be judged by
    // the same test.
    const failure = await attempt().then(
      () => "",
      ({ code }) => String(code),
    );
    // Functions and file storage report a refusal under different codes, and both count. Any other
    // failure means that the check of rights was passed.
    if (!/permission-denied|unauthorized/.test(failure)) allowed.push(name);
  }
  expect(allowed).toEqual(may);
});
