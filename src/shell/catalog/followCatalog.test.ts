/*
 * Runs followCatalog against a test shop, with IndexedDB replaced by an in-memory one. A test
 * opens a till that has just published, changes the cloud, this device's state or both, and then
 * waits for the outdated mark or for the file that buyers read. Changes made only in the cloud
 * stand for what this device hasn't heard of yet. The tests share one account and the same state,
 * so they run in order, and some put a setting back at their end.
 */
import "fake-indexeddb/auto";
import { expect, onTestFinished, test, vi } from "vitest";
import { ServiceError } from "../../../backend/errors";
import { PlainDocuments } from "../../../backend/plainDocuments";
import { tellDevices } from "../../../backend/storeChanges";
import { readCatalogFiles } from "../../../backend/testing/publicCatalogs";
import { buildPublicCatalogSnapshot } from "../../catalog/snapshot/buildSnapshot";
import type { PublicCatalogSnapshot } from "../../catalog/snapshot/snapshotRecord";
import { computeSnapshotSignature } from "../../catalog/snapshot/snapshotSignature";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { buildPublicCatalogId } from "../../core/rules/codes";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildFieldEdit } from "../../inventory/sync/productChange";
import { saveCollectionSyncState } from "../../local-first/collectionSyncState";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { backend, cloud, session } = await openTestShop();
/**
 * Static imports would be evaluated before the shop is opened, so these modules are loaded
 * afterwards.
 */
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { queueInventoryProductSync } = await import("../actions/inventory");
const { publishStoreCatalog, republishStoreCatalog } = await import("./catalogPublication");
const { readInTurn } = await import("../loading/refreshCollections");
const { syncRemoteChanges } = await import("../loading/remoteChanges");
const { useCatalogState } = await import("../state/catalog");
const { useCollections } = await import("../state/collections");
const { useSession } = await import("../state/session");
const { settleOutbox } = await import("../sync/outboxSync");
const { followCatalog } = await import("./followCatalog");

/**
 * The default wait of one second would end before the follower's first look, which comes after a
 * rest of 1.2 seconds. A turn adds at least 5 seconds more.
 */
const WAIT = { timeout: 20_000, interval: 50 };
const store = { id: "s1", name: "La Esquina", catalogEnabled: true };

/** A till of a store that has published its catalog. */
async function openTill(): Promise<void> {
  const uid = session.ownerUid;
  await cloud((account) => {
    account.set("stores", store.id, store);
    const updatedAt = new Date().toISOString();
    const coffee = { id: "coffee", storeId: store.id, name: "Café", price: 9_000, stock: 5, image: "", updatedAt };
    account.merge("inventory", "coffee", coffee);
  });
  // The follower signs the present catalog with this owner's id, so it has to be the one that
  // publishes.
  setAccountDataOwner(uid);
  const authUser = { uid, email: null, displayName: "Ana", isAnonymous: false };
  useSession.setState({ authUser, authLoading: false, activeStoreId: store.id, isOnline: true });
  useCollections.setState({ stores: [store] });
  // Until the inventory has been read in full, the follower can't tell whether the catalog is
  // outdated.
  for (const name of ["inventory", "sales"] as const) await readInTurn(name, store.id);
  // The last test may have seen its publication before that was done.
  await waitUntilPublished();
  await publishStoreCatalog();
  // The publication says so by itself; a test waits for the comparison.
  useCatalogState.setState({ isOutdated: undefined });
}

/**
 * Only queues the change on this device. A test calls settleOutbox when the cloud should have it.
 */
async function changePrice(price: number): Promise<void> {
  const [product] = useCollections.getState().inventory as [InventoryProduct];
  await queueInventoryProductSync(buildFieldEdit(product, { price, updatedAt: new Date().toISOString() }));
}

/** What buyers read under the store's short name. */
async function readPublished(): Promise<PublicCatalogSnapshot> {
  // Without a file this gives an empty object, and the readers below then throw, which vi.waitFor
  // takes as a reason to try again.
  return JSON.parse((await readCatalogFiles(backend))["catalog-snapshots/la-esquina/catalog.json"] ?? "{}");
}

const readPublishedPrice = async () => (await readPublished()).products[0]?.price;
const isClosedToBuyers = async () => (await readPublished()).settings.catalogPaused;

/** Returns what the store's record will tell of it. */
async function publishElsewhere(): Promise<Partial<StoreRecord>> {
  const { inventory: inventoryItems, stores } = useCollections.getState();
  const [open] = stores as [StoreRecord];
  const uid = session.ownerUid;
  // Signs what this till has in memory, so the till has to know the change before it is
  // "published" elsewhere.
  const snapshot = buildPublicCatalogSnapshot({ uid, store: open, inventoryItems });
  const signed = { catalogPublishedSignature: computeSnapshotSignature(snapshot) };
  const catalogId = buildPublicCatalogId(uid, store.id, store.name);
  // Only the signature is written, and the file for buyers stays as it was. That lets a test tell
  // this from a publication by this device.
  await backend.database.change((draft) => new PlainDocuments(draft, "").merge("public_catalogs", catalogId, signed));
  return signed;
}

async function hearOfPublication(): Promise<void> {
  const signed = await publishElsewhere();
  // A new record for the store is also what makes the follower look again.
  useCollections.setState(({ stores }) => ({ stores: stores.map((known) => ({ ...known, ...signed })) }));
}

/** As a function does for a buyer, and as the store's record tells of it. This device draws the first turn. */
async function leaveToBuyers(stock: number): Promise<void> {
  // A mark left from an earlier comparison would end the wait below too soon.
  useCatalogState.setState({ isOutdated: undefined });
  // With 0 the turn comes after 5 seconds, the shortest wait. Otherwise it could take up to 65,
  // longer than a test waits.
  const chance = vi.spyOn(Math, "random").mockReturnValue(0);
  const now = new Date().toISOString();
  const { localSync } = await cloud((account) => {
    account.merge("inventory", "coffee", { stock, updatedAt: now });
    tellDevices(account, store.id, ["inventory"], { now, reason: "catalog-order" });
    return toFields(account.get("stores", store.id));
  });
  await syncRemoteChanges(store.id, toFields(localSync).modules);
  await waitUntilOutdated(true);
  // The turn is drawn in the same go as the mark is set, so chance is no longer needed once the
  // mark is seen.
  chance.mockRestore();
}

const waitUntilOutdated = (isOutdated: boolean) =>
  vi.waitFor(() => expect(useCatalogState.getState().isOutdated).toBe(isOutdated), WAIT);

const waitUntilPublished = () => vi.waitFor(() => expect(useCatalogState.getState().isPublishing).toBe(false), WAIT);

test("a pause that breaks off once buyers see it is taken back at the next start, also while a photo is lost", async () => {
  await openTill();
  // Kept from before the spy, so that the replacement can still reach the real method.
  const { change } = backend.database;
  const line = vi.spyOn(backend.database, "change").mockImplementation(async (decide) => {
    // Refuses writes from the moment the file shows the pause: buyers see it, but the publication
    // can't be completed.
    if (await isClosedToBuyers()) throw new ServiceError("PERMISSION_DENIED", "Not now.");
    return change.call(backend.database, decide) as never;
  });
  await expect(republishStoreCatalog({ catalogPaused: true })).rejects.toThrow();
  line.mockRestore();
  expect(await isClosedToBuyers()).toBe(true);
  const lostPhoto = { image: "data:image/png;base64,a", updatedAt: new Date().toISOString() };
  // Should the full publication fail over this photo, the follower still publishes the pause
  // setting alone, because an unfinished publication is remembered.
  await cloud((account) => account.merge("inventory", "coffee", lostPhoto));

  // Stops the follower even when the test fails, so that its timer and subscriptions don't reach
  // into the next one.
  onTestFinished(followCatalog(store.id));
  await vi.waitFor(async () => expect(await isClosedToBuyers()).toBe(false), WAIT);
  await waitUntilPublished();
  await waitUntilOutdated(false);
}, 60_000);

test("a catalog that another till has opened again, not knowing of its pause yet, is closed by whoever finds it", async () => {
  await openTill();
  onTestFinished(followCatalog(store.id));
  await waitUntilOutdated(false);
  await cloud((account) => {
    account.merge("stores", store.id, { catalogPaused: true });
    // Nobody has asked for it to be published yet.
    account.merge("inventory", "coffee", { price: 20_000, updatedAt: new Date().toISOString() });
  });
  useCollections.setState(({ stores }) => ({ stores: stores.map((known) => ({ ...known, catalogPaused: true })) }));
  await vi.waitFor(async () => expect(await isClosedToBuyers()).toBe(true), WAIT);
  // The price of 20,000 is in the cloud by now, but buyers still read 9,000: a missed pause goes
  // out alone.
  expect(await readPublishedPrice()).toBe(9_000);
  await cloud((account) => account.merge("stores", store.id, { catalogPaused: false }));
}, 60_000);

test("what buyers have taken online is sold out in the catalog too, once this device's turn has come", async () => {
  await openTill();
  onTestFinished(followCatalog(store.id));
  await waitUntilOutdated(false);
  // A setting that can wait for the next publication doesn't hold it back.
  const catalogSlogan = "Café de la casa";
  await cloud((account) => account.merge("stores", store.id, { catalogSlogan }));
  useCollections.setState(({ stores }) => ({ stores: stores.map((known) => ({ ...known, catalogSlogan })) }));
  // The catalog differs now, but nothing was changed here that would publish it.
  await waitUntilOutdated(true);

  await leaveToBuyers(0);
  // The turn is still seconds away, so buyers read the old stock.
  expect((await readPublished()).products).toMatchObject([{ stock: 5 }]);
  await vi.waitFor(async () => expect((await readPublished()).products).toMatchObject([{ stock: 0 }]), WAIT);
  await waitUntilPublished();
  // The publication says so by itself; the next turn is drawn after the comparison.
  useCatalogState.setState({ isOutdated: undefined });
  // The comparison that finds the catalog up to date also clears the turn. Without it, the next
  // call would go on with the old one.
  await waitUntilOutdated(false);

  // Another device does it, and this one hasn't heard of that when its turn comes.
  await leaveToBuyers(3);
  // Has to be done within the 5 seconds of the turn. When that ends, the follower asks for the
  // signature again and finds this one.
  await publishElsewhere();
  await waitUntilOutdated(false);
  // Stock 0 instead of 3 shows that this device left the publication to the other.
  expect((await readPublished()).products).toMatchObject([{ stock: 0 }]);
  await cloud((account) => account.merge("stores", store.id, { catalogSlogan: "" }));
}, 60_000);

test("also a device that hasn't read all sales tells that buyers miss something", async () => {
  await openTill();
  // Marks the sales as partly read, while the inventory stays complete.
  await saveCollectionSyncState(store.id, "sales", { baselineComplete: false });
  onTestFinished(followCatalog(store.id));
  await waitUntilOutdated(false);
  await cloud((account) => account.merge("inventory", "coffee", { price: 9_500, updatedAt: new Date().toISOString() }));
  await readInTurn("inventory", store.id);
  await waitUntilOutdated(true);
}, 60_000);

test("a changed price reaches buyers by itself, one that is changed back doesn't, and a blocked catalog stays as it was", async () => {
  await openTill();
  let publications = 0;
  const countPublications = useCatalogState.subscribe((now, before) => {
    // The state also changes for other reasons, so only the step from idle to publishing counts.
    if (now.isPublishing && !before.isPublishing) publications++;
  });
  onTestFinished(countPublications);
  onTestFinished(followCatalog(store.id));

  await changePrice(10_000);
  await settleOutbox(store.id);
  await vi.waitFor(async () => expect(await readPublishedPrice()).toBe(10_000), WAIT);
  await waitUntilOutdated(false);

  // Another till changes a price, and publishes it.
  const updatedAt = new Date().toISOString();
  await cloud((account) => account.merge("inventory", "coffee", { price: 11_000, updatedAt }));
  await readInTurn("inventory", store.id);
  // The change came from the cloud and not from this till, so it is noticed but not published
  // here.
  await waitUntilOutdated(true);
  await hearOfPublication();
  await waitUntilOutdated(false);

  // Nobody hears of it before it is in the cloud.
  await changePrice(12_000);
  await waitUntilOutdated(true);
  await changePrice(11_000);
  // 11,000 is what the other till has signed, so the signatures match again and nothing is left to
  // publish.
  await waitUntilOutdated(false);
  await settleOutbox(store.id);
  expect(publications).toBe(1);

  // This till doesn't know yet that the catalog was taken from the net.
  await cloud((account) => account.merge("stores", store.id, { catalogAccessBlocked: true, catalogStatus: "blocked" }));
  await changePrice(15_000);
  await settleOutbox(store.id);
  // The second publication starts, as this till sees no reason against it, and has to end without
  // changing the file.
  await vi.waitFor(() => expect([publications, useCatalogState.getState().isPublishing]).toEqual([2, false]), WAIT);
  // Still 10,000 and not 11,000, because the other till's publication wrote just a signature.
  expect(await readPublishedPrice()).toBe(10_000);
}, 60_000);
