import { expect, test, vi } from "vitest";
import { changeAsInCloud } from "../asInCloud";
import { Database } from "../database";
import { noteStoreDeleted } from "../deletion/deletedStores";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { Marketplace } from "../services/marketplace";
import { playServices } from "../services/playServices";
import { saveConnection } from "./connections";
import { exchangeNews } from "./exchangeNews";
import { keepSeller } from "./knownSellers";
import { addLink, notToldYet } from "./links";
import { countListing } from "./listings";
import { listListings } from "./played/listings";
import { openSeller } from "./played/openSeller";
import { buyListing, listPurchases, payOut } from "./played/purchases";

/** Opens a shop whose coffee is for sale on the marketplace, too. `disturb` changes how the marketplace answers. */
async function openShop(
  disturb: (played: Marketplace, buy: (quantity: number) => Promise<void>) => Partial<Marketplace>,
) {
  const change = changeAsInCloud(await Database.open());
  const played = playServices({ change }).marketplace;
  const place = { ownerUid: "ana", storeId: "s1" };
  const { account, connection, link, itemId } = await change((draft) => {
    const shop = new PlainDocuments(draft, accountDataPath("ana"));
    shop.set("stores", "s1", { name: "La Esquina" });
    shop.set("inventory", "coffee", { storeId: "s1", name: "Café", price: 27_900, stock: 10 });
    const account = { ...place, sellerId: openSeller(draft, place, "shop") };
    const [listing] = listListings(draft, account.sellerId, "active").filter(({ hasVariations }) => !hasVariations);
    if (!listing) throw new Error("The seller offers nothing.");
    const [warehouseId = ""] = Object.keys(listing.places[0]?.units ?? {});
    keepSeller(draft, account, { nickname: "", warehouses: [{ id: warehouseId, description: "" }] });
    const connection = { ...account, warehouseId, lastSyncAt: "", syncPaused: false };
    saveConnection(draft, connection);
    const rows = [{ quorviVariantId: "", itemId: listing.id, variationId: "" }];
    const link = { ...account, productId: "coffee", rows, isWaiting: true, told: notToldYet };
    addLink(draft, link, [listing]);
    return { account, connection, link, itemId: listing.id };
  });
  const buy = (quantity: number) => change((draft) => void buyListing(draft, { itemId, variationId: "", quantity }));
  const marketplace = { ...played, ...disturb(played, buy) };
  return {
    buy,
    exchange: (storeId = "s1") => exchangeNews({ change, marketplace }, { ...place, storeId }),
    payOut: () =>
      change((draft) => {
        for (const { id } of listPurchases(draft, account.sellerId)) payOut(draft, id);
      }),
    /** Opens a branch that sells coffee of its own by the same listing. */
    openBranch: (warehouseId = connection.warehouseId) =>
      change((draft) => {
        const shop = new PlainDocuments(draft, accountDataPath("ana"));
        const branch = { storeId: "s2" };
        shop.set("stores", "s2", { name: "La Esquina Norte" });
        shop.set("inventory", "branch-coffee", { ...branch, name: "Café", price: 27_900, stock: 10 });
        keepSeller(draft, { ...account, ...branch }, { nickname: "", warehouses: [] });
        saveConnection(draft, { ...connection, ...branch, warehouseId });
        addLink(draft, { ...link, ...branch, productId: "branch-coffee" }, []);
      }),
    /** Its records go some at a time. */
    beginDeletion: () => change((draft) => noteStoreDeleted(draft, place)),
    changeFirst: (changes: { store?: PlainRecord; coffee?: PlainRecord }) =>
      change((draft) => {
        const shop = new PlainDocuments(draft, accountDataPath("ana"));
        shop.update("stores", "s1", changes.store ?? {});
        shop.update("inventory", "coffee", changes.coffee ?? {});
      }),
    readBranches: () =>
      change((draft) => {
        const shop = new PlainDocuments(draft, accountDataPath("ana"));
        const listStores = (collection: string) =>
          shop.find(collection, { source: "mercadolibre" }).map(([, { storeId }]) => storeId);
        const stocks = ["coffee", "branch-coffee"].map((id) => shop.get("inventory", id)?.stock);
        return { stocks, orders: listStores("orders"), sales: listStores("sales") };
      }),
    readShop: async () => {
      const [listing] = await played.findListings(account, [itemId]);
      return change((draft) => {
        const shop = new PlainDocuments(draft, accountDataPath("ana"));
        const orders = shop.find("orders", { storeId: "s1" }).length;
        return { orders, shop: shop.get("inventory", "coffee")?.stock, marketplace: listing && countListing(listing) };
      });
    },
  };
}

test("a purchase becomes one order, however often and to how many at once the marketplace tells of it", async () => {
  const shop = await openShop((played) => ({ listPurchases: (account) => played.listPurchases(account, "") }));
  await shop.exchange();
  await shop.buy(3);
  await Promise.all([shop.exchange(), shop.exchange()]);
  await shop.exchange();
  expect(await shop.readShop()).toEqual({ orders: 1, shop: 7, marketplace: 7 });
});

test("what somebody buys while stock is sent isn't for sale again, also if the answer is lost", async () => {
  const report = vi.spyOn(console, "warn").mockReturnValue();
  const disturbances = ["purchase", "lost answer"];
  const shop = await openShop((played, buy) => ({
    async setUnits(...told) {
      const disturbance = disturbances.shift();
      if (disturbance === "purchase") await buy(1);
      const answer = await played.setUnits(...told);
      if (disturbance === "lost answer") throw new Error("A test wanted the answer to be lost.");
      return answer;
    },
  }));
  await expect(shop.exchange()).rejects.toMatchObject({ status: "UNAVAILABLE" });
  expect(report).toHaveBeenCalledOnce();
  expect(await shop.readShop()).toEqual({ orders: 1, shop: 9, marketplace: 9 });
  await shop.buy(2);
  await shop.exchange();
  expect(await shop.readShop()).toEqual({ orders: 2, shop: 7, marketplace: 7 });
});

test.each([
  { sender: "the warehouse of both", warehouseId: undefined, taker: "s1", stocks: [7, 10] },
  { sender: "the second one's warehouse", warehouseId: "north", taker: "s2", stocks: [10, 7] },
])("what $sender sends leaves one of two branches, and is earned once", async ({ warehouseId, taker, stocks }) => {
  const shop = await openShop((played) => ({
    listPurchases: async (...asked) => {
      const purchases = await played.listPurchases(...asked);
      return purchases.map((each) => (warehouseId ? { ...each, sent: { [warehouseId]: each.quantity } } : each));
    },
  }));
  await shop.openBranch(warehouseId);
  await shop.buy(3);
  for (const storeId of ["s1", "s2"]) await shop.exchange(storeId);
  expect(await shop.readBranches()).toEqual({ stocks, orders: [taker], sales: [] });
  await shop.payOut();
  for (const storeId of ["s1", "s2"]) await shop.exchange(storeId);
  expect(await shop.readBranches()).toEqual({ stocks, orders: [taker], sales: [taker] });
});

test.each([
  { first: "has run out of it", changes: { coffee: { stock: 0 } }, stocks: [0, 7] },
  { first: "is archived", changes: { store: { archived: true } }, stocks: [10, 7] },
])("a purchase is left to the second branch if the first one $first", async ({ changes, stocks }) => {
  const shop = await openShop(() => ({}));
  await shop.openBranch();
  await shop.changeFirst(changes);
  await shop.buy(3);
  for (const storeId of ["s1", "s2"]) await shop.exchange(storeId);
  expect(await shop.readBranches()).toEqual({ stocks, orders: ["s2"], sales: [] });
});

test("a purchase isn't left to a branch that is being deleted, though the goods are there", async () => {
  const shop = await openShop(() => ({}));
  await shop.openBranch("north");
  await shop.beginDeletion();
  await shop.buy(3);
  for (const storeId of ["s1", "s2"]) await shop.exchange(storeId);
  expect(await shop.readBranches()).toEqual({ stocks: [10, 7], orders: ["s2"], sales: [] });
});
