import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { setLogLevel } from "firebase/firestore";
import type { PlainRecord } from "../../../../backend/firestore/values";
import { readCatalogDocuments, readCatalogFiles } from "../../../../backend/testing/publicCatalogs";
import { withStore } from "../../../../backend/testing/storeData";
import type { PublicCatalogSnapshot } from "../../../catalog/snapshot/snapshotRecord";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { toFields } from "../../../core/rules/cloudValues";
import { buildPublicCatalogId } from "../../../core/rules/codes";
import { openTestShop } from "../../../local-first/testing/openTestShop";

/** Publishes with the application's own shell. Import what uses it after this: it reads the cloud's address when it is loaded. */
export async function openPublishingShop() {
  const { backend } = await openTestShop();
  const { backendAuth } = await import("../../../core/backend/backendAuth");
  const { setAccountDataOwner } = await import("../../../core/backend/accountDataOwner");
  const { useCollections } = await import("../../state/collections");
  const { useNotices } = await import("../../services/notices");
  const { useSession } = await import("../../state/session");
  const { resetAccount } = await import("../../state/resetAccount");
  // It tells of each refusal, and here there are many.
  setLogLevel("silent");
  let storeCount = 0;

  /** A store of its own in this person's account, open on this device, with one product. */
  async function openStore(person: string, fields: Partial<StoreRecord> = {}) {
    const identity = JSON.stringify({
      sub: person,
      email: `${person}@quorvi.test`,
      name: person,
      email_verified: true,
    });
    const { user } = await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity));
    const id = `store${++storeCount}`;
    const store: StoreRecord = { id, name: `Tienda ${storeCount}`, catalogEnabled: true, ...fields };
    const change = (collection: string, recordId: string, record: PlainRecord) =>
      withStore(backend, user.uid, (cloud) => cloud.merge(collection, recordId, { storeId: id, ...record }));
    const coffeeId = `coffee-${id}`;
    await change("stores", id, store);
    await change("inventory", coffeeId, { name: "Café", price: 9_000, stock: 5 });

    resetAccount();
    setAccountDataOwner(user.uid);
    const authUser = { uid: user.uid, email: user.email, displayName: null, isAnonymous: false };
    useSession.setState({ authUser, authLoading: false, activeStoreId: id, isOnline: true });
    useCollections.setState({ stores: [store] });
    return {
      uid: user.uid,
      store,
      coffeeId,
      catalogId: buildPublicCatalogId(user.uid, id, store.name),
      /** As another device does. */
      change,
      setPrice: (price: number) => change("inventory", coffeeId, { price, updatedAt: new Date().toISOString() }),
      read: (collection: string, recordId: string) =>
        withStore(backend, user.uid, (cloud) => toFields(cloud.get(collection, recordId))),
    };
  }

  /** What a buyer gets who opens a catalog under one of its names. */
  async function visit(name: string) {
    const [documents, files] = await Promise.all([readCatalogDocuments(backend), readCatalogFiles(backend)]);
    const indexDoc = toFields(documents[name]);
    const file = files[String(indexDoc.catalogJsonPath)];
    const catalog = file ? (JSON.parse(file) as PublicCatalogSnapshot) : undefined;
    return { indexDoc, catalog, price: catalog?.products[0]?.price };
  }

  const getNotice = () => useNotices.getState().notification?.msg;
  return { backend, openStore, visit, getNotice };
}
