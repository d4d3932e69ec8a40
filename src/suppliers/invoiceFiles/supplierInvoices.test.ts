import "fake-indexeddb/auto";
import { strFromU8, unzipSync } from "fflate";
import { beforeEach, expect, test, vi } from "vitest";
import { loadFileService } from "../../core/backend/storeMedia";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import { listOutboxOperations } from "../../local-first/outbox";
import { runOutboxSync } from "../../local-first/outboxRunner";
import { joinOutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { SupplierPayableRecord } from "../payables";
import type { SupplierPurchaseRecord } from "../purchases";
import { normalizeSupplier } from "../supplierRecord";
import type { SupplierShell } from "../supplierShell";
import type { SupplierInvoiceAsset } from "./invoiceAsset";

const saveFile = vi.hoisted(() => vi.fn(async (_file: { filename: string; blob: Blob }) => ({ saved: true })));
vi.mock("../../core/native/nativeFileDownloads", () => ({ saveBlobFileWithNativePicker: saveFile }));

const cloudFiles = vi.hoisted(() => ({ isFull: false }));
vi.mock("firebase/storage", async (importOriginal) => {
  const storage = await importOriginal<typeof import("firebase/storage")>();
  const uploadBytes: typeof storage.uploadBytes = async (...file) => {
    if (cloudFiles.isFull) throw new Error("storage/quota-exceeded");
    return storage.uploadBytes(...file);
  };
  return { ...storage, uploadBytes };
});

const { session, cloud } = await openTestShop();
await cloud((account) => account.set("stores", "s1", { name: "El Faro" }));
const { createSupplierActions } = await import("../supplierActions");
const { supplierOutboxHandlers } = await import("../sync/supplierOutboxHandlers");
const { deleteSupplierInvoiceFile, readSupplierInvoiceFile } = await import("./storedInvoices");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
setAccountDataOwner(session.ownerUid);

let canReachCloud = true;
let payables: SupplierPayableRecord[] = [];
const notices: string[] = [];
const onCloudRecordsWritten = vi.fn<SupplierShell["onCloudRecordsWritten"]>();
const listPurchases = () =>
  cloud((store) =>
    store.list("supplier_purchases").map(([id, record]) => ({ ...record, id }) as SupplierPurchaseRecord),
  );
const actions = createSupplierActions({
  beginLocalChange: () => ({ storeId: "s1", author: { profileId: "ana" }, show() {}, sendRestored: async () => false }),
  readSituation: () => ({
    suppliers: [normalizeSupplier({ id: "sup", name: "Café del Sur" })],
    inventory: [{ id: "tea", name: "Té" }],
    payables,
    payouts: [],
    restaurantMode: false,
    payer: { profileId: "ana", profileNameSnapshot: "Ana" },
    storeName: "Tienda Doña Ana",
    ownerUid: session.ownerUid,
    canReachCloud,
  }),
  readPurchases: listPurchases,
  readSoldGoods: async () => ({ orders: [], sales: [] }),
  onCloudRecordsWritten,
  onPurchaseCancelled() {},
  sendNow() {},
  async settleChanges() {},
  showNotification: (message) => void notices.unshift(message),
  showLateAnswer() {},
});

const photograph = (content: string, name = "image.jpg") => new File([content], name, { type: "image/jpeg" });
const send = () => runOutboxSync({ storeId: "s1", handlers: joinOutboxHandlers([supplierOutboxHandlers], session) });
const readPurchase = (id: string) => cloud((store) => store.get("supplier_purchases", id));
const readText = async (asset: SupplierPurchaseRecord["invoiceAsset"]) =>
  (await readSupplierInvoiceFile(asset ?? {}))?.text();
const items = [{ productId: "tea", quantity: 2, unitCost: 500 }];

beforeEach(() => {
  canReachCloud = true;
});

test("the invoice of a purchase without a network waits on the device, and follows it to the cloud", async () => {
  canReachCloud = false;
  const purchase = { id: "offline", supplierId: "sup", items, createdAt: "2026-03-05T10:15:20.000Z" };
  await actions.createSupplierPurchase(purchase, photograph("beans", "Factura Ñandú.JPEG"));
  expect(notices[0]).toContain("La factura se adjunta cuando haya conexion");
  const held = await getLocalDbRecord<SupplierPurchaseRecord>("supplier_purchases", "offline");
  expect(held?.invoiceAsset).toMatchObject({
    storageMode: "local",
    fileName: "2026-03-05T10-15-20-000Z-Factura-Nandu.jpg",
  });
  expect(await readText(held?.invoiceAsset)).toBe("beans");

  expect(await send()).toMatchObject({ synced: 2, failed: 0 });
  const { invoiceAsset } = (await readPurchase("offline")) as unknown as SupplierPurchaseRecord;
  expect(invoiceAsset).toMatchObject({ year: 2026, originalName: "Factura Ñandú.JPEG", contentType: "image/jpeg" });
  expect(invoiceAsset?.path).toBe("supplierInvoices/s1/2026/sup/offline/2026-03-05T10-15-20-000Z-Factura-Nandu.jpg");
  expect(invoiceAsset).not.toHaveProperty("localKey");
  expect(await readText(invoiceAsset)).toBe("beans");
  expect(await readText(held?.invoiceAsset)).toBeUndefined();
  expect(await getLocalDbRecord("supplier_purchases", "offline")).toMatchObject({ invoiceAsset });
});

test("a file that the cloud doesn't take holds up neither its purchase nor the payments", async () => {
  cloudFiles.isFull = true;
  const purchase = { id: "held-up", supplierId: "sup", items, paymentStatus: "credit" };
  const { payable } = await actions.createSupplierPurchase(purchase, photograph("beans"));
  expect(await send()).toMatchObject({ synced: 1, failed: 1 });
  payables = payable ? [payable] : [];
  await actions.paySupplierPayable(payable?.id ?? "", { amount: 400 });
  expect(await send()).toMatchObject({ synced: 1, failed: 1 });
  expect(await cloud((store) => store.get("supplier_payables", payable?.id ?? ""))).toMatchObject({ balance: 600 });
  expect(await readPurchase("held-up")).toMatchObject({ total: 1000, invoiceAsset: { storageMode: "local" } });

  cloudFiles.isFull = false;
  expect(await send()).toMatchObject({ synced: 1, failed: 0 });
  expect(await readPurchase("held-up")).toMatchObject({ invoiceAsset: { path: expect.stringContaining("/held-up/") } });
});

test.each([
  { what: "too large", file: new File([new Uint8Array(13_000_000)], "a.pdf", { type: "application/pdf" }) },
  { what: "no invoice", file: new File(["GIF"], "a.gif", { type: "image/gif" }) },
  { what: "empty", file: photograph("") },
])("a file that is $what is refused, and nothing is recorded", async ({ file }) => {
  const buying = actions.createSupplierPurchase({ id: "refused", supplierId: "sup", items }, file);
  await expect(buying).rejects.toThrow("supplier-invoice-file-invalid");
  expect(await getLocalDbRecord("supplier_purchases", "refused")).toBeNull();
});

test("an invoice without a purchase is kept in the cloud, or on this device alone", async () => {
  const invoice = { contains: "Arriendo", purchaseDate: "2026-02-10" };
  await expect(actions.createStandaloneSupplierInvoice(invoice, null)).rejects.toThrow("supplier-invoice-file-missing");
  const nameless = actions.createStandaloneSupplierInvoice({ contains: " " }, photograph("rent"));
  await expect(nameless).rejects.toThrow("supplier-invoice-description-missing");

  await actions.createStandaloneSupplierInvoice({ ...invoice, id: "rent" }, photograph("rent"));
  expect(notices[0]).toBe("Factura guardada en la nube.");
  await send();
  expect(await readPurchase("rent")).toMatchObject({
    standaloneInvoice: true,
    supplierId: "",
    createdAt: "2026-02-10",
    total: 0,
    invoiceAsset: { path: "supplierInvoices/s1/2026/Sin-proveedor/rent/2026-02-10-image.jpg" },
  });

  canReachCloud = false;
  await actions.createStandaloneSupplierInvoice({ ...invoice, id: "local" }, photograph("water"));
  expect(notices[0]).toBe("Factura guardada localmente en este dispositivo.");
  expect(await getLocalDbRecord("supplier_purchases", "local")).toMatchObject({ localFirst: { status: "local_only" } });
  expect((await listOutboxOperations()).filter(({ entityId }) => entityId === "local")).toEqual([]);

  await actions.createStandaloneSupplierInvoice({ ...invoice, purchaseDate: "2019-02-10" }, photograph("old"));
  expect(notices[0]).toContain("Tiene más de dos años");
});

test("a period's invoices come in one archive, each under a path of its own, and old files leave the cloud first", async () => {
  const keep = (id: string, contains: string, purchaseDate: string) =>
    actions.createStandaloneSupplierInvoice({ id, contains, purchaseDate }, photograph(id));
  await keep("first", "Recibo", "2026-04-01");
  await keep("second", "Recibo", "2026-04-01");
  await keep("gone", "Perdido", "2026-04-02");
  await keep("expired", "Viejo", "2020-04-01");
  await send();
  const { invoiceAsset: expired } = (await readPurchase("expired")) as unknown as SupplierPurchaseRecord;
  const { invoiceAsset: gone } = (await readPurchase("gone")) as unknown as SupplierPurchaseRecord;
  await deleteSupplierInvoiceFile(gone ?? {});

  await actions.exportSupplierInvoices({ startDate: "2025-01-01", endDate: "2025-12-31" });
  expect(notices[0]).toBe("No hay facturas de proveedores para ese periodo.");
  expect(await readText(expired)).toBeUndefined();
  expect(await readPurchase("expired")).toMatchObject({ invoiceAsset: null, invoicePrunedAt: expect.any(String) });
  expect(onCloudRecordsWritten).toHaveBeenCalledTimes(1);

  await actions.exportSupplierInvoices({ startDate: "2026-04-30", endDate: "2026-04-01" });
  expect(notices[0]).toBe(
    "ZIP de facturas generado. Sin una factura: su archivo no está en la nube ni en este dispositivo.",
  );
  const { filename, blob } = saveFile.mock.lastCall?.[0] ?? expect.fail();
  expect(filename).toBe("quorvi-facturas-proveedores-Tienda-Dona-Ana-2026-04-01_a_2026-04-30.zip");
  const files = Object.entries(unzipSync(new Uint8Array(await blob.arrayBuffer())));
  const folder = "Sin-proveedor/2026-04-01_0_Recibo";
  expect(files.map(([name, content]) => [name, strFromU8(content).split("\n")[0]])).toEqual([
    [`${folder}/2026-04-01-image.jpg`, "first"],
    [`${folder}/2026-04-01-image-2.jpg`, "second"],
    ["indice.csv", "proveedor,compraId,valor,producto,fecha,estadoPago,archivo"],
    ["indice.json", "["],
  ]);

  await actions.exportSupplierInvoices({ startDate: "2026-04-02", endDate: "2026-04-02" });
  expect(notices[0]).toBe("No se pudo preparar el ZIP de facturas.");
});

test("no purchase makes the store delete a product's photo, or an invoice of this year", async () => {
  const [{ firebaseStorage }, { ref, uploadBytes }] = await loadFileService();
  const photo = { path: "inventoryMedia/s1/tea.jpg" } as SupplierInvoiceAsset;
  const owner = { customMetadata: { ownerUid: session.ownerUid } };
  await uploadBytes(ref(firebaseStorage, photo.path), photograph("tea"), { contentType: "image/jpeg", ...owner });
  await actions.createStandaloneSupplierInvoice({ id: "kept", contains: "Luz" }, photograph("light"));
  await send();
  const { invoiceAsset: kept } = (await readPurchase("kept")) as unknown as SupplierPurchaseRecord;
  for (const [id, asset] of Object.entries({ photo, kept })) {
    const invoiceAsset = { path: asset?.path };
    await cloud((store) =>
      store.set("supplier_purchases", `old-${id}`, { storeId: "s1", purchaseDate: "2020-04-01", invoiceAsset }),
    );
  }
  await actions.exportSupplierInvoices({ startDate: "2025-01-01", endDate: "2025-12-31" });
  expect([await readText(photo), await readText(kept)]).toEqual(["tea", "light"]);
});
