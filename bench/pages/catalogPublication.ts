import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { setDoc } from "firebase/firestore";
import { readHeardPublications } from "../../src/catalog/publish/publicationOrder";
import { runCatalogPublication } from "../../src/catalog/publish/publicationRun";
import { createPublicationSteps } from "../../src/catalog/publish/publicationSteps";
import { setAccountDataOwner } from "../../src/core/backend/accountDataOwner";
import { ownerDoc } from "../../src/core/backend/accountPaths";
import { backendAuth } from "../../src/core/backend/backendAuth";
import type { InventoryProduct } from "../../src/inventory/model/productRecord";
import { timeBusiestMoment } from "./busiestMoment";

declare global {
  interface Window {
    catalogPublication: typeof catalogPublication;
  }
}

/** Each page opens a store that was never published. */
const storeId = crypto.randomUUID().slice(0, 8);
const store = { id: storeId, name: `Papelería ${storeId}` };
const PHOTOS = "https://firebasestorage.googleapis.com/v0/b/quorvi.appspot.com/o/inventoryMedia%2Fstore%2F";

/** With two photos each, as most shops have them. */
const products = Array.from({ length: 5_000 }, (_, number) => ({
  id: `product-${String(number).padStart(6, "0")}`,
  storeId,
  name: `Cuaderno argollado cuadriculado ${number}`,
  price: 12_500,
  stock: 24,
  categoryName: `Categoría ${number % 20}`,
  images: [0, 1].map((index) => `${PHOTOS}product-${number}%2Fproduct%2Fmain%2Fimg-${index}-7f1c.webp?alt=media`),
})) as unknown as InventoryProduct[];

let ownerUid = "";

const catalogPublication = {
  async openStore(): Promise<void> {
    const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
    ownerUid = (await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity))).user.uid;
    setAccountDataOwner(ownerUid);
    await setDoc(ownerDoc(ownerUid, "stores", store.id), store);
  },

  changePrice(): void {
    const product = products[2_500];
    if (product) product.price = Number(product.price) + 100;
  },

  /** How long a person waits for it. */
  async publish(): Promise<number> {
    const uploadAuthContext = { accountOwnerUid: ownerUid, profileInviteSessionId: "", storeId: store.id };
    const input = { uid: ownerUid, store, inventoryItems: products, sales: [] };
    const start = performance.now();
    const heard = await readHeardPublications(input);
    await runCatalogPublication({ input, heard, uploadAuthContext, steps: createPublicationSteps() });
    return performance.now() - start;
  },

  timeBusiestMoment(): Promise<number> {
    return timeBusiestMoment(catalogPublication.publish);
  },
};

window.catalogPublication = catalogPublication;
