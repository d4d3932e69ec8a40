import type { Draft } from "../../draft";
import { type StorePlace, toStoreKey } from "../../storePlace";
import { LISTING_TABLE, listListings, publishListing } from "./listings";
import { toNumberId } from "./numberIds";
import { type OfferedGoods, offeredGoods } from "./offeredGoods";
import { findSeller, SELLER_TABLE, type Seller } from "./sellers";

export const sellerKinds = {
  shop: { nickname: "LA_ESQUINA_TIENDA", warehouses: ["Tienda"], description: "Un solo depósito" },
  warehouses: {
    nickname: "LA_ESQUINA_BODEGAS",
    warehouses: ["Bodega Chapinero", "Bodega Fontibón"],
    description: "Varios depósitos",
  },
};

export type SellerKind = keyof typeof sellerKinds;

/** Opens a sample seller for a store. Each store on this machine has its own, so that none sells another's goods. */
export function openSeller(draft: Draft, place: StorePlace, kind: SellerKind): string {
  const sellerId = toNumberId(`${toStoreKey(place)}/${kind}`);
  if (findSeller(draft, sellerId)) return sellerId;
  const { nickname, warehouses } = sellerKinds[kind];
  const seller: Seller = {
    nickname,
    warehouses: warehouses.map((description) => ({ id: toNumberId(`${sellerId}/${description}`), description })),
    isCutOff: false,
  };
  draft.set(SELLER_TABLE, sellerId, seller);
  for (const [position, goods] of offeredGoods.entries()) {
    const id = `MCO${toNumberId(`${sellerId}/${goods.title}`)}`;
    draft.set(LISTING_TABLE, id, publishListing({ id, sellerId, position, goods, warehouses: seller.warehouses }));
  }
  return sellerId;
}

/**
 * Publishes what the seller has typed in, with its variations if there are any. The stock comes from the shop, once the
 * listing is linked.
 */
export function publishByHand(
  draft: Draft,
  sellerId: string,
  { title, price, variations }: { title: string; price: number; variations: string[] },
): void {
  const seller = findSeller(draft, sellerId);
  if (!seller || !title || !(price > 0)) return;
  const id = `MCO${toNumberId(draft.newId())}`;
  const position = listListings(draft, sellerId, "").length;
  const goods: OfferedGoods = {
    title,
    price,
    name: "",
    sku: "",
    picture: "",
    full: 0,
    status: "active",
    variations: [...new Set(variations)].map((name) => ({ name, sku: "", picture: "" })),
  };
  draft.set(LISTING_TABLE, id, publishListing({ id, sellerId, position, goods, warehouses: seller.warehouses }));
}
