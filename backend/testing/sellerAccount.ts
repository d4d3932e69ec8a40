import { httpsCallable } from "firebase/functions";
import { createMercadoLibreClient } from "../../src/core/backend/mercadoLibreClient";
import type { PlainRecord } from "../firestore/values";
import type { SellerKind } from "../mercadoLibre/played/openSeller";
import type { Backend } from "../startBackend";
import { connectClient } from "./connectClient";
import { readAttempt, sendMarketplaceForm } from "./marketplaceForm";
import { withStore } from "./storeData";

/** Opens a store "s1" with these products, whose owner also sells on the marketplace. */
export async function openSellerAccount(
  backend: Backend,
  { email, products, seller = "shop" }: { email: string; products: Record<string, PlainRecord>; seller?: SellerKind },
) {
  const owner = await connectClient(backend, { email });
  const place = { ownerUid: owner.uid, storeId: "s1" };
  await withStore(backend, owner.uid, (store) => {
    store.set("stores", "s1", { name: "La Esquina" });
    for (const [id, product] of Object.entries(products)) store.set("inventory", id, { storeId: "s1", ...product });
  });
  const client = createMercadoLibreClient({ functionsInstance: owner.functions, callableFactory: httpsCallable });
  const { authorizationUrl = "" } = await client.startConnection(place);
  const returnAddress = await sendMarketplaceForm(authorizationUrl, { answer: "yes", seller });
  await client.finishConnection(readAttempt(returnAddress));

  /** Finds the listing with this title, in the form that the channel's screens use. */
  const findListing = async (title: string) => {
    for (let offset = 0; ; offset += 30) {
      const { listings = [] } = await client.listSellerListings({ ...place, offset, limit: 30, status: "" });
      const listing = listings.find((each) => each.title === title);
      if (listing) return listing;
      if (listings.length === 0) throw new Error(`The seller has no listing "${title}".`);
    }
  };
  /** Links a product without variants to a listing without variations. */
  const link = async (productId: string, title: string) => {
    const { id: itemId } = await findListing(title);
    const mappingRows = [{ quorviVariantId: "", itemId, variationId: "" }];
    return client.linkListing({ ...place, productId, itemIds: [itemId], mappingRows });
  };
  const readShop = <Result>(read: Parameters<typeof withStore<Result>>[2]) => withStore(backend, owner.uid, read);
  return { owner, place, client, returnAddress, findListing, link, readShop };
}
