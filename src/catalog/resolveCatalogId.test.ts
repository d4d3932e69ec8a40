/*
 * Checks against a real local backend how the name in a link leads to a catalog. The documents are
 * written once and shared by the tests, which only read them. The later tests replace `fetch` to
 * imitate a lost network and a backend that demands a proof, and it is restored after each test.
 */
import { afterAll, afterEach, expect, test, vi } from "vitest";
import { PlainDocuments } from "../../backend/plainDocuments";
import { startBackend } from "../../backend/startBackend";

const backend = await startBackend({ port: 0 });
vi.stubEnv("VITE_LOCAL_BACKEND_URL", backend.url);
/**
 * Imported only after the backend's address is set, so that anything read while the modules load
 * already sees it.
 */
const { resolvePublicCatalogId } = await import("./resolveCatalogId");
afterAll(() => backend.close());
afterEach(() => void vi.restoreAllMocks());

/**
 * The name "mar" needs two steps: to "mar-ana_s1" and from there to "brisa-ana_s1". For "pan", the
 * first page of ten holds only longer names, "pan-10" to "pan-19". The matching "pan-zoe_s1" comes
 * last on the second page, so a search that stopped after one page would miss it.
 */
const documents = {
  "luz-ana_s1": { canonicalCatalogId: "luz-ana_s1", snapshotOwnershipOnly: true, storeName: "Luz" },
  "luz-norte-eva_s1": { storeName: "Luz Norte" },
  "sol-ana_s1": { storeName: "Sol" },
  "sol-eva_s1": { storeName: "Sol" },
  // This store was renamed twice. The second time, one of its old names wasn't updated.
  mar: { canonicalCatalogId: "mar-ana_s1", snapshotAliasOnly: true, status: "published" },
  "mar-ana_s1": { canonicalCatalogId: "brisa-ana_s1", snapshotAliasOnly: true },
  "brisa-ana_s1": { canonicalCatalogId: "brisa-ana_s1", snapshotOwnershipOnly: true, status: "blocked" },
  ana_s1: { canonicalCatalogId: "brisa-ana_s1", snapshotOwnershipOnly: true },
  noche: { canonicalCatalogId: "dia", snapshotAliasOnly: true },
  dia: { canonicalCatalogId: "noche", snapshotAliasOnly: true },
  vieja: { canonicalCatalogId: "vieja-ana_s1", items: [{ name: "Pan" }] },
  // These are more documents than one answer contains.
  ...Object.fromEntries(Array.from({ length: 12 }, (_, index) => [`pan-${10 + index}-ana_s1`, {}])),
  "pan-zoe_s1": { storeName: "Pan" },
};
await backend.database.change((draft) => {
  const cloud = new PlainDocuments(draft, "");
  for (const [id, fields] of Object.entries(documents)) cloud.set("public_catalogs", id, fields);
});

test.each([
  ["luz-ana_s1", "direct", "luz-ana_s1"],
  ["luz", "slug", "luz-ana_s1"],
  ["pan", "slug", "pan-zoe_s1"],
  ["sol", "slug-ambiguous", "sol"],
  ["mar", "alias", "brisa-ana_s1"],
  ["never-published-under-this-name-ana_s1", "alias", "brisa-ana_s1"],
  ["vieja", "direct", "vieja"],
  ["nadie", "slug-missing", "nadie"],
  ["Lúz", "slug", "luz-ana_s1"],
  ["¡!", "direct-missing", "¡!"],
  ["luz-eva_s9", "direct-missing", "luz-eva_s9"],
  ["luz/ana", "slug-missing", "luz-ana"],
  ["", "direct-missing", ""],
])("%j is %s: %j", async (name, source, catalogId) => {
  const found = await resolvePublicCatalogId(name);
  expect(found).toMatchObject({ source, catalogId });
  // Where no single catalog was found, the name itself comes back, and there must be no document
  // with it.
  const isFound = Object.hasOwn(documents, catalogId);
  expect(found.indexDoc).toEqual(isFound ? documents[catalogId as keyof typeof documents] : undefined);
});

test("aliases in a circle end, and without an answer nobody says that a store is missing", async () => {
  // The steps go from "noche" to "dia", back to "noche" and to "dia" again, where the limit of
  // three ends them.
  expect(await resolvePublicCatalogId("noche")).toMatchObject({ source: "alias" });
  // The failed request must not be taken for an absent document, which would give "slug-missing".
  vi.spyOn(globalThis, "fetch").mockRejectedValue(new TypeError("Failed to fetch"));
  expect(await resolvePublicCatalogId("luz")).toEqual({ source: "unanswered", catalogId: "luz" });
});

test("a project that asks where requests come from gets its proof", async () => {
  const getAppCheckProof = vi.fn(async () => "proof");
  vi.doMock("../core/backend/appCheckProof", () => ({ getAppCheckProof }));
  // Taken before the spy is installed. The mock would otherwise call itself.
  const { fetch } = globalThis;
  vi.spyOn(globalThis, "fetch").mockImplementation(async (address, init) => {
    const hasProof = new Headers(init?.headers).get("X-Firebase-AppCheck") === "proof";
    return hasProof ? fetch(address, init) : new Response("{}", { status: 403 });
  });
  expect(await resolvePublicCatalogId("luz-ana_s1")).toMatchObject({ source: "direct" });
  // This document names itself as the present one, so no second document is read.
  expect(getAppCheckProof).toHaveBeenCalledOnce();
});
