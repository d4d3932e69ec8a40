import "fake-indexeddb/auto";
import { onSnapshot } from "firebase/firestore";
import { beforeEach, expect, test, vi } from "vitest";
import { ListenStream } from "../../../../backend/firestore/listenStream";
import type { PlainRecord } from "../../../../backend/firestore/values";
import { PlainDocuments } from "../../../../backend/plainDocuments";
import { readCatalogDocuments, readCatalogFiles } from "../../../../backend/testing/publicCatalogs";
import { withStore } from "../../../../backend/testing/storeData";
import { buildPublicCatalogId } from "../../../core/rules/codes";
import * as pagedReads from "../../../local-first/pagedReads";
import { openTestShop } from "../../../local-first/testing/openTestShop";

vi.mock("../../../local-first/pagedReads", { spy: true });
vi.stubEnv("VITE_DEVELOPER_EMAILS", "ana@quorvi.test");
// Listeners hear of a decision later than its writer.
vi.spyOn(ListenStream.prototype, "showCommit").mockReturnValue();
const { backend } = await openTestShop();
const { ownerDoc } = await import("../../../core/backend/accountPaths");
const { reviewCatalog } = await import("./decideVerification");

const showNotification = vi.fn();
const reviewer = { uid: "ana", email: "ana@quorvi.test" };
const PHOTOS_SENT = {
  catalogEnabled: false,
  catalogStatus: "blocked",
  catalogAccessBlocked: true,
  catalogIdentityRequired: true,
  catalogVerificationStatus: "pending_review",
};

/** Adds a client's store with one product, whose owner waits for Quorvi's decision. */
async function addClient(uid: string, store: PlainRecord = {}) {
  const storeId = `store-${uid}`;
  const record = { id: storeId, name: `Tienda ${uid}`, ...PHOTOS_SENT, ...store };
  await withStore(backend, uid, (account) => {
    account.set("stores", storeId, record);
    account.set("inventory", "coffee", { id: "coffee", storeId, name: "Café", price: 9_000, stock: 5 });
  });
  await backend.database.change((draft) =>
    new PlainDocuments(draft, "").set("developer_clients", uid, { uid, email: `${uid}@quorvi.test`, storeId }),
  );
  // As the window does in which the decision is made.
  await new Promise((resolve) => onSnapshot(ownerDoc(uid, "stores", storeId), resolve, () => {}));
  const catalogId = buildPublicCatalogId(uid, storeId, record.name);
  const decide = (decision: "approved" | "rejected" | "blocked", reason = "") =>
    reviewCatalog({ uid, storeId }, { decision, reason, reviewer }, showNotification);
  return { uid, storeId, catalogId, decide };
}

type Client = Awaited<ReturnType<typeof addClient>>;
const readStore = ({ uid, storeId }: Client) => withStore(backend, uid, (account) => account.get("stores", storeId));
const readEntry = ({ uid }: Client) =>
  backend.database.change((draft) => new PlainDocuments(draft, "").get("developer_clients", uid));

/** Returns what buyers find under one of a catalog's names. */
async function visit(name: string) {
  const indexDoc = (await readCatalogDocuments(backend))[name];
  const file = (await readCatalogFiles(backend))[`catalog-snapshots/${name}/catalog.json`];
  return { status: indexDoc?.status, products: file && JSON.parse(file).products.length };
}

beforeEach(() => vi.clearAllMocks());

test("an approved catalog is open to buyers, and a blocked one is gone under each of its names", async () => {
  const client = await addClient("marta", { name: "Dulces Marta" });
  expect(await client.decide("approved")).toBe(true);
  expect(showNotification).toHaveBeenCalledExactlyOnceWith("Catálogo aprobado");
  const open = { catalogVerificationStatus: "approved", catalogEnabled: true, catalogAccessBlocked: false };
  expect(await readStore(client)).toMatchObject({
    ...open,
    catalogStatus: "ready",
    catalogIdentityRequired: false,
    publicSlug: "dulces-marta",
    catalogVerificationDecisionMessage: "Documento aprobado. Ya puedes activar y configurar el catálogo.",
    catalogVerificationReviewedBy: "ana@quorvi.test",
    catalogPublishedAt: expect.any(String),
  });
  expect(await readEntry(client)).toMatchObject({ ...open, storesSummary: [{ storeId: client.storeId, ...open }] });
  for (const name of [client.catalogId, "dulces-marta"]) {
    expect(await visit(name)).toEqual({ status: "published", products: 1 });
  }

  expect(await client.decide("blocked", " ")).toBe(true);
  const message =
    "Catalogo bloqueado por revision de seguridad. Sube las fotos de identificacion para solicitar reactivacion.";
  const closed = { catalogVerificationStatus: "identity_required", catalogEnabled: false, catalogStatus: "blocked" };
  expect(await readStore(client)).toMatchObject({ ...closed, catalogVerificationDecisionMessage: message });
  expect(await readEntry(client)).toMatchObject({
    ...closed,
    catalogVerificationMessage: message,
    storesSummary: [{ catalogEnabled: false, catalogAccessBlocked: true }],
  });
  for (const name of [client.catalogId, "dulces-marta"]) {
    expect(await visit(name)).toEqual({ status: "blocked", products: undefined });
  }
  expect((await visit(`${client.uid}_${client.storeId}`)).status).toBe("blocked");
});

test("products that can't be read aren't published as none, and the decision can be repeated", async () => {
  const client = await addClient("rosa");
  vi.mocked(pagedReads.readStoreCollectionBaseline).mockRejectedValueOnce(new Error("Sin conexión a internet."));
  expect(await client.decide("approved")).toBe(false);
  expect(showNotification).toHaveBeenCalledExactlyOnceWith(
    "Catálogo aprobado, pero los compradores todavía no lo ven. Sin conexión a internet.",
    "error",
  );
  expect(await visit(client.catalogId)).toEqual({ status: "preparing", products: undefined });
  expect(await client.decide("approved")).toBe(true);
  expect(await visit(client.catalogId)).toEqual({ status: "published", products: 1 });
});

test("of two makers who judge the same photos, the later one doesn't undo what the first decided", async () => {
  const client = await addClient("nora");
  expect(await client.decide("rejected", "No es la misma persona")).toBe(true);
  vi.clearAllMocks();
  expect(await client.decide("approved")).toBe(true);
  expect(showNotification).toHaveBeenCalledExactlyOnceWith(
    "Otra persona de Quorvi ya decidió sobre este catálogo.",
    "warning",
  );
  expect(await readStore(client)).toMatchObject({ catalogVerificationStatus: "rejected", catalogEnabled: false });
});

test("a photo that only the store's devices can send keeps no catalog closed, and they find that it is missing", async () => {
  const client = await addClient("lina");
  const image = `data:image/png;base64,${btoa("photo")}`;
  await withStore(backend, "lina", (account) => account.update("inventory", "coffee", { image }));
  expect(await client.decide("approved")).toBe(true);
  expect(showNotification).toHaveBeenCalledExactlyOnceWith(
    "Catálogo aprobado. Algunas fotos salen cuando la tienda publique de nuevo.",
  );
  expect(await visit(client.catalogId)).toEqual({ status: "published", products: 1 });
  expect((await readStore(client))?.catalogPublishedSignature).toMatch(/^catalog-v4:.*:without-photos$/);
});

test("no store takes another's address through the makers, whatever its record says", async () => {
  const victim = await addClient("eva", { name: "El Faro" });
  await victim.decide("approved");
  const files = await readCatalogFiles(backend);
  const forged = [
    { name: "El Faro" },
    { name: "Otra", storeName: "El Faro" },
    { name: "Otra", catalogId: victim.catalogId },
  ];
  for (const [place, record] of forged.entries()) {
    const client = await addClient(`forger${place}`, record);
    await client.decide("approved");
    await client.decide("blocked");
  }
  expect(await readCatalogFiles(backend)).toMatchObject(files);
  expect(await visit("el-faro")).toEqual({ status: "published", products: 1 });
});

test("a store that is gone is neither decided on nor made anew", async () => {
  const client = await addClient("gone");
  await withStore(backend, "gone", (account) => account.delete("stores", client.storeId));
  expect(await client.decide("rejected", "No se lee")).toBe(false);
  expect(showNotification).toHaveBeenCalledExactlyOnceWith("No se pudo actualizar la verificacion", "error");
  expect(await readStore(client)).toBeUndefined();
});
