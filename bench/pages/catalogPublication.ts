import { GoogleAuthProvider, signInWithCredential } from "firebase/auth";
import { setDoc } from "firebase/firestore";
import { getDownloadURL, ref, uploadBytes } from "firebase/storage";
import { readHeardPublications } from "../../src/catalog/publish/publicationOrder";
import { runCatalogPublication } from "../../src/catalog/publish/publicationRun";
import { createPublicationSteps } from "../../src/catalog/publish/publicationSteps";
import { setAccountDataOwner } from "../../src/core/backend/accountDataOwner";
import { ownerDoc } from "../../src/core/backend/accountPaths";
import { backendAuth } from "../../src/core/backend/backendAuth";
import { firebaseStorage } from "../../src/core/backend/firebaseStorage";
import type { StoreRecord } from "../../src/core/rules/accountRecords";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { designSampleStore } from "../../src/store-design/testing/designStore";
import { timeBusiestMoment } from "./busiestMoment";

declare global {
  interface Window {
    catalogPublication: typeof catalogPublication;
  }
}

/** Each page opens a store that was never published before. */
const storeId = crypto.randomUUID().slice(0, 8);
const store: StoreRecord = { id: storeId, name: `Papelería ${storeId}` };
const PHOTOS = "https://firebasestorage.googleapis.com/v0/b/quorvi.appspot.com/o/inventoryMedia%2Fstore%2F";

/** Creates products with two photos each, as most shops have them. */
const createProducts = (count: number) =>
  Array.from({ length: count }, (_, number) => ({
    id: `product-${String(number).padStart(6, "0")}`,
    storeId,
    name: `Cuaderno argollado cuadriculado ${number}`,
    price: 12_500,
    stock: 24,
    categoryName: `Categoría ${number % 20}`,
    images: [0, 1].map((index) => `${PHOTOS}product-${number}%2Fproduct%2Fmain%2Fimg-${index}-7f1c.webp?alt=media`),
  })) as unknown as InventoryProduct[];

let products = createProducts(5_000);

export interface CatalogToVisit {
  address: string;
  /** The address of a photo that is as large as those of the products. */
  photo: string;
}

/** Draws a picture with as many bytes as the small copy of a photo taken in a shop. */
async function drawPhoto(): Promise<Blob> {
  const canvas = new OffscreenCanvas(480, 480);
  const pen = canvas.getContext("2d");
  if (!pen) throw new Error("This browser draws nothing.");
  for (let stroke = 0; stroke < 2_000; stroke++) {
    const place = (stroke * 7_919) % 230_400;
    pen.fillStyle = `hsl(${place % 360} 60% 60%)`;
    pen.fillRect(place % 480, place / 480, 24, 24);
  }
  return canvas.convertToBlob({ type: "image/webp", quality: 0.7 });
}

let ownerUid = "";

const catalogPublication = {
  async openStore(): Promise<void> {
    const identity = JSON.stringify({ sub: "ana", email: "ana@quorvi.test", name: "Ana", email_verified: true });
    ownerUid = (await signInWithCredential(backendAuth, GoogleAuthProvider.credential(identity))).user.uid;
    setAccountDataOwner(ownerUid);
    await setDoc(ownerDoc(ownerUid, "stores", storeId), store);
  },

  /** Fills the store and returns what a buyer opens. Each product has its own photo that can really be loaded. */
  async stockShelves(count: number): Promise<CatalogToVisit> {
    const place = ref(firebaseStorage, `inventoryMedia/${storeId}/photo.webp`);
    await uploadBytes(place, await drawPhoto(), {
      contentType: "image/webp",
      cacheControl: "public, max-age=3600",
      customMetadata: { ownerUid },
    });
    const photo = await getDownloadURL(place);
    products = createProducts(count);
    for (const [number, product] of products.entries()) product.images = [`${photo}&product=${number}`];
    return { address: `/catalogo/papeleria-${storeId}`, photo };
  },

  /** Adds an online store whose cover is as large as the products' photos. */
  designOnlineStore(photo: string): void {
    store.premiumStoreConfig = designSampleStore("standard", `${photo}&scene=`);
  },

  changePrice(): void {
    const product = products[2_500];
    if (product) product.price = Number(product.price) + 100;
  },

  /** Returns how long a person waits for the publication. */
  async publish(): Promise<number> {
    const uploadAuthContext = { accountOwnerUid: ownerUid, profileInviteSessionId: "", storeId };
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
