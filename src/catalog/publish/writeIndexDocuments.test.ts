import "fake-indexeddb/auto";
import { getDoc, setLogLevel } from "firebase/firestore";
import { expect, test, vi } from "vitest";
import { ServiceError } from "../../../backend/errors";
import type { PlainRecord } from "../../../backend/firestore/values";
import { PlainDocuments } from "../../../backend/plainDocuments";
import { openTestShop } from "../../local-first/testing/openTestShop";

vi.mock("firebase/firestore", async (load) => {
  const sdk = await load<typeof import("firebase/firestore")>();
  return { ...sdk, getDoc: vi.fn(sdk.getDoc) };
});

const { session, backend, cloud } = await openTestShop();
const { isReplaceableAliasConflict, writePublicCatalogAliasDoc } = await import("./aliasDocument");
const { buildPublicCatalogAliasDoc } = await import("./indexDocument");
const { buildCatalogPublishPayload } = await import("./publishPayload");
const { syncPublicCatalogFormConfig } = await import("./writeIndexDocuments");

// The SDK would otherwise log each refusal.
setLogLevel("silent");
const uid = session.ownerUid;
const store = { id: "s1", name: "El Sol", catalogEnabled: true };
await cloud((documents) => documents.set("stores", "s1", store));
const payload = buildCatalogPublishPayload({ uid, store });
const aliasDoc = buildPublicCatalogAliasDoc({ payload });

const change = <Result>(use: (documents: PlainDocuments) => Result) =>
  backend.database.change((draft) => use(new PlainDocuments(draft, "")));
const put = (id: string, record: PlainRecord) => change((documents) => documents.set("public_catalogs", id, record));
const read = (id: string) => change((documents) => documents.get("public_catalogs", id));

const own = { ownerUid: uid, storeId: "s1" };

test.each([
  { what: "the same store's whole document", existingData: own, isReplaceable: true },
  { what: "another store's", existingData: { ...own, storeId: "s2" }, isReplaceable: false },
  { what: "another account's", existingData: { ...own, ownerUid: "eva" }, isReplaceable: false },
  { what: "another catalog's", existingData: { ...own, canonicalCatalogId: "la-luna" }, isReplaceable: false },
  { what: "an alias already", existingData: { ...own, snapshotAliasOnly: true }, isReplaceable: false },
])("a short name that stands for $what is given up: $isReplaceable", ({ existingData, isReplaceable }) => {
  expect(isReplaceableAliasConflict({ existingData, uid, payload, aliasDoc })).toBe(isReplaceable);
  const renamed = { ...aliasDoc, publicSlug: "other" };
  expect(isReplaceableAliasConflict({ existingData, uid, payload, aliasDoc: renamed })).toBe(false);
});

test("where the cloud lets nobody turn a whole document into a short name's, it goes first", async () => {
  const refuseOnce = () =>
    vi.spyOn(backend.database, "change").mockRejectedValueOnce(new ServiceError("PERMISSION_DENIED", "No."));
  await put("el-sol", { ...own, products: [] });
  refuseOnce();
  expect(await writePublicCatalogAliasDoc({ uid, payload, aliasDoc })).toEqual({ ok: true, repaired: true });
  expect(await read("el-sol")).toMatchObject({ snapshotAliasOnly: true, canonicalCatalogId: payload.id });

  await put("el-sol", { ownerUid: "eva", storeId: "s9" });
  expect(await writePublicCatalogAliasDoc({ uid, payload, aliasDoc })).toMatchObject({ ok: false });
  expect(await read("el-sol")).toEqual({ ownerUid: "eva", storeId: "s9" });
  expect(await writePublicCatalogAliasDoc({ uid, payload, aliasDoc: { ...aliasDoc, id: payload.id } })).toEqual({
    ok: true,
    skipped: true,
  });
});

test("buyers see a new form at once, and the catalog as it was published", async () => {
  const published = { ...own, isPublished: true, status: "published", catalogJsonPath: "catalog.json" };
  await put(payload.id, { ...published, settings: { catalogPaused: false } });
  await put("el-sol", { ownerUid: "eva", storeId: "s9" });
  await syncPublicCatalogFormConfig({ uid, store, formConfig: { productSelectorEnabled: true } });
  expect(await read(payload.id)).toMatchObject({
    ...published,
    publicCustomerFormConfig: { productSelectorEnabled: true },
    settings: { catalogPaused: false },
  });
  expect(await read("el-sol")).toEqual({ ownerUid: "eva", storeId: "s9" });
});

test("a new form leaves the short name open when the cloud doesn't say what is published", async () => {
  const published = { ...aliasDoc, isPublished: true, status: "published" };
  await put("el-sol", published);
  vi.mocked(getDoc).mockRejectedValueOnce(new Error("offline")).mockRejectedValueOnce(new Error("offline"));
  await expect(syncPublicCatalogFormConfig({ uid, store, formConfig: {} })).rejects.toThrow("offline");
  expect(await read("el-sol")).toMatchObject({ isPublished: true, status: "published" });
});
