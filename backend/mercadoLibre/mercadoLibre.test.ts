import { httpsCallable } from "firebase/functions";
import { expect, onTestFinished, test, vi } from "vitest";
import { createMercadoLibreClient } from "../../src/core/backend/mercadoLibreClient";
import { SeededChoice } from "../../src/core/runtime/testing/seededChoice";
import { localFunctionsPath } from "../../src/core/settings/localProject";
import { listUntakenStock } from "../../src/goods/stock/missingUnits";
import { confirmationPhrases } from "../../src/integrations/mercadoLibre/confirmationPhrases";
import { startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";
import { readAttempt, sendMarketplaceForm } from "../testing/marketplaceForm";
import { openSellerAccount } from "../testing/sellerAccount";
import { switchesOf } from "../testing/switches";
import { buyListing } from "./played/purchases";

// The backend reports each time that a line is cut.
vi.spyOn(console, "warn").mockReturnValue();
const backend = await startBackend({ port: 0 });
const COFFEE = "Café de origen 500 g";
const coffee = { name: "Café", price: 27_900, cost: 20_000, stock: 10 };

async function openShop(...[options]: [Omit<Parameters<typeof openSellerAccount>[1], "email">]) {
  const shop = await openSellerAccount(backend, { email: `${crypto.randomUUID()}@quorvi.test`, ...options });
  onTestFinished(shop.owner.close);
  const { client, place, findListing, readShop, owner } = shop;
  const listing = await findListing(COFFEE);
  const itemPage = await (await fetch(listing.permalink)).text();
  const sellerAddress = backend.url + (/href="([^"]+vendedores[^"]+)"/.exec(itemPage)?.[1] ?? "");
  /** Sends the form twice, as somebody does who presses the button twice. */
  const payOut = async () => {
    const page = await (await fetch(sellerAddress)).text();
    const pay = /name="pay" value="(\d+)"/.exec(page)?.[1] ?? "";
    await sendMarketplaceForm(sellerAddress, { pay });
    await sendMarketplaceForm(sellerAddress, { pay });
  };
  return {
    ...shop,
    sellerAddress,
    payOut,
    setLine: (line: "cut" | "mended") => sendMarketplaceForm(sellerAddress, { line }),
    buy: (quantity: number) => sendMarketplaceForm(listing.permalink, { quantity: String(quantity) }),
    sellAtTill: (quantity: number) =>
      httpsCallable(
        owner.functions,
        "inventoryCommitMutation",
      )({
        ...place,
        idempotencyKey: crypto.randomUUID(),
        writes: [],
        inventoryDeltas: [{ productId: "coffee", stockDelta: -quantity }],
      }),
    readStocks: async () => ({
      shop: await readShop((store) => store.get("inventory", "coffee")?.stock),
      marketplace: (await findListing(COFFEE)).availableQuantity,
    }),
    readStatus: () => client.getStatus(place),
    listOrders: () => readShop((store) => store.find("orders", { storeId: "s1" }).map(([, order]) => order)),
  };
}

test("what the shop sells leaves the marketplace, and what is bought there leaves the shop, once each", async () => {
  const shop = await openShop({ products: { coffee } });
  expect(await shop.link("coffee", COFFEE)).toMatchObject({
    partial: false,
    publication: { desiredStockQuantity: 10, observedStockQuantity: 10, stockSyncStatus: "synced" },
  });
  await shop.sellAtTill(2);
  await expect.poll(shop.readStocks).toEqual({ shop: 8, marketplace: 8 });
  await shop.buy(3);
  await expect.poll(shop.readStocks).toEqual({ shop: 5, marketplace: 5 });
  const publications = [{ observedStockQuantity: 5, stockSyncStatus: "synced" }];
  await expect.poll(shop.readStatus).toMatchObject({ publications });

  // Both go on selling while neither learns what the other sells.
  await shop.setLine("cut");
  await shop.sellAtTill(1);
  await shop.buy(2);
  await expect.poll(shop.readStatus).toMatchObject({
    issues: [{ id: "unreachable" }],
    publications: [{ desiredStockQuantity: 4, observedStockQuantity: 5, stockSyncStatus: "pending" }],
  });
  await expect(shop.findListing(COFFEE)).rejects.toMatchObject({ code: "functions/unavailable" });
  await shop.setLine("mended");
  await expect.poll(shop.readStocks).toEqual({ shop: 2, marketplace: 2 });
  expect(await shop.listOrders()).toMatchObject([{ status: "pending_shipping" }, { status: "pending_shipping" }]);
  await expect.poll(async () => (await shop.readStatus()).issues).toEqual([]);
});

test("the last unit, sold twice while the line was cut, is told of until somebody sends it", async () => {
  const shop = await openShop({ products: { coffee: { ...coffee, stock: 2 } } });
  await shop.link("coffee", COFFEE);
  const token = shop.owner.uid;
  const till = { token, storeId: "s1", enabled: true, userId: token, profileId: "" };
  await shop.readShop((store) => store.set("notification_tokens", "till", till));
  await shop.setLine("cut");
  await shop.sellAtTill(1);
  await shop.buy(2);
  await shop.setLine("mended");
  await expect.poll(shop.readStocks).toEqual({ shop: 0, marketplace: 0 });
  const [order] = await shop.listOrders();
  expect(order).toMatchObject({
    status: "stock_unavailable",
    orderNote: "Falta 1 unidad de Café: la tienda ya la había vendido.",
    items: [{ quantity: 2, untakenStock: [{ productId: "coffee", quantity: 1 }] }],
  });
  const pushes = await switchesOf(backend).readPushes(token);
  expect(pushes.map(({ notification }) => notification.title)).toEqual(["Pedido requiere atencion"]);
  const { issues } = await shop.readStatus();
  expect(issues).toEqual([{ id: order?.id, message: `Pedido ${order?.orderNumber}: ${order?.orderNote}` }]);
  await shop.readShop((store) => store.update("orders", String(order?.id), { status: "shipped" }));
  expect((await shop.readStatus()).issues).toEqual([]);
});

test("an order that lacked goods takes them along when it is sent, and nobody buys them again", async () => {
  const shop = await openShop({ products: { coffee: { ...coffee, stock: 2 } } });
  await shop.link("coffee", COFFEE);
  await shop.setLine("cut");
  await shop.sellAtTill(1);
  await shop.buy(2);
  await shop.setLine("mended");
  await expect.poll(shop.listOrders).toMatchObject([{ status: "stock_unavailable" }]);
  await shop.payOut();
  const listSales = () => shop.readShop((store) => store.find("sales", { storeId: "s1" }).map(([, sale]) => sale));
  await expect.poll(listSales).toHaveLength(1);

  await shop.readShop((store) => store.update("inventory", "coffee", { stock: 5 }));
  const [order] = await shop.listOrders();
  const sent = { status: "shipped", shippedAt: new Date().toISOString() };
  await shop.readShop((store) => store.update("orders", String(order?.id), sent));
  await expect.poll(shop.readStocks).toEqual({ shop: 4, marketplace: 4 });
  expect(await shop.listOrders()).toMatchObject([{ status: "shipped", orderNote: "" }]);
  const records = [...(await shop.listOrders()), ...(await listSales())];
  expect(records.map(({ items }) => listUntakenStock(items))).toEqual([[], []]);
});

test("whatever tills, buyers and the line do at once, each unit is sold once or missed by name", async () => {
  const start = 60;
  const shop = await openShop({ products: { coffee: { ...coffee, stock: start } } });
  await shop.link("coffee", COFFEE);
  const choose = new SeededChoice(7);
  const { soldQuantity: soldBefore } = await shop.findListing(COFFEE);
  const drawQuantity = () => choose.of([1, 2, 3, 4]);
  let soldAtTill = 0;
  const sellAtTill = async () => {
    const quantity = drawQuantity();
    await shop.sellAtTill(quantity).then(
      () => {
        soldAtTill += quantity;
      },
      ({ message }: Error) => expect(message).toContain("Stock insuficiente"),
    );
  };
  for (let round = 0; round < 12; round++) {
    await shop.setLine(choose.of(["cut", "mended"] as const));
    await Promise.all([sellAtTill(), shop.buy(drawQuantity()), sellAtTill()]);
  }
  await shop.setLine("mended");
  const countUnits = async () => {
    const stocks = await shop.readStocks();
    const missing = (await shop.listOrders()).flatMap(({ items }) => listUntakenStock(items));
    const missed = missing.reduce((sum, { quantity }) => sum + quantity, 0);
    const bought = (await shop.findListing(COFFEE)).soldQuantity - soldBefore;
    return { ...stocks, total: Number(stocks.shop) + soldAtTill + bought - missed };
  };
  await expect.poll(countUnits).toEqual({ shop: 0, marketplace: 0, total: start });
});

test("what was sold while the line was cut leaves its product, whatever somebody wants to link since", async () => {
  const shop = await openShop({ products: { coffee } });
  const { client, place } = shop;
  await shop.link("coffee", COFFEE);
  await shop.setLine("cut");
  await shop.buy(3);
  const unlink = () =>
    client.unlinkListing({ ...place, productId: "coffee", confirmation: confirmationPhrases.unlink });
  const disconnect = () => client.disconnect({ ...place, confirmation: confirmationPhrases.disconnect });
  await expect(unlink()).rejects.toThrow("Mercado Libre no responde");
  await expect(disconnect()).rejects.toThrow("Mercado Libre no responde");
  await shop.setLine("mended");
  await expect.poll(shop.readStocks).toEqual({ shop: 7, marketplace: 7 });
  await unlink();
  await disconnect();
});

test("what was sold before its listing was linked is none of the shop's, also when it is paid", async () => {
  const shop = await openShop({ products: { coffee } });
  await shop.buy(1);
  await expect.poll(() => shop.link("coffee", COFFEE).then(() => "linked", String)).toBe("linked");
  await shop.payOut();
  // What the payout leads to is there before the next sale.
  await shop.buy(2);
  await expect.poll(shop.listOrders).toMatchObject([{ total: 55_800 }]);
  expect(await shop.readStocks()).toEqual({ shop: 8, marketplace: 8 });
});

test("units that another warehouse sends leave none of the shop's shelf", async () => {
  const shop = await openShop({ products: { coffee: { ...coffee, stock: 2 } }, seller: "warehouses" });
  await shop.link("coffee", COFFEE);
  const [other, own] = (await shop.readStatus()).connection?.stockWarehouses ?? [];
  await shop.client.setManagedWarehouse({ ownerUid: shop.place.ownerUid, storeId: own?.storeId ?? "" });
  await expect.poll(async () => (await shop.readStatus()).publications).toMatchObject([{ stockSyncStatus: "synced" }]);
  const { availableQuantity } = await shop.findListing(COFFEE);
  await shop.buy(availableQuantity);
  await expect.poll(shop.readStocks).toEqual({ shop: 0, marketplace: 0 });
  const items = [
    { productId: "coffee", quantity: 2 },
    { name: `Café (${other?.description})`, quantity: availableQuantity - 2, manual: true },
  ];
  expect(await shop.listOrders()).toMatchObject([{ status: "pending_shipping", orderNote: "", items }]);
});

test("once the marketplace pays out, its order becomes one sale", async () => {
  const shop = await openShop({ products: { coffee } });
  await shop.link("coffee", COFFEE);
  await shop.buy(2);
  await expect.poll(shop.listOrders).toHaveLength(1);
  const listSales = () => shop.readShop((store) => store.find("sales", { storeId: "s1" }).map(([, sale]) => sale));
  const [order] = await shop.listOrders();
  const estimate = { sellerNetProceeds: 41_988, netReceivableSource: "order-estimate" };
  expect(order).toMatchObject({ marketplace: estimate });
  // Refreshing the order before the payout makes no sale, however often it happens.
  for (const _ of [1, 2]) await shop.client.refreshOrder({ ...shop.place, orderId: String(order?.id) });
  expect(await listSales()).toEqual([]);
  await shop.payOut();
  await expect.poll(listSales).toMatchObject([{ total: 55_800, marketplace: { sellerNetProceeds: 41_151 } }]);
  expect(await shop.readStocks()).toEqual({ shop: 8, marketplace: 8 });
});

test.each([
  { outcome: "divergent", observed: 9 },
  { outcome: "blocked", observed: 10 },
  { outcome: "pending", observed: null },
] as const)("the marketplace can answer $outcome, and is right again after the next try", async (expected) => {
  const shop = await openShop({ products: { coffee } });
  await shop.link("coffee", COFFEE);
  const functionName = "mercadoLibreSyncProduct";
  await switchesOf(backend).chooseOutcome({ functionName, uid: shop.owner.uid, outcome: expected.outcome });
  const sync = () => shop.client.syncProduct({ ...shop.place, productId: "coffee" });
  expect(await sync()).toMatchObject({ result: { stockSyncStatus: expected.outcome } });
  const { publications } = await shop.readStatus();
  expect(publications).toMatchObject([{ stockSyncStatus: expected.outcome, observedStockQuantity: expected.observed }]);
  expect(await sync()).toMatchObject({ result: { stockSyncStatus: "synced" } });
});

test("stock waits for its warehouse, and while it is paused", async () => {
  const shop = await openShop({ products: { coffee }, seller: "warehouses" });
  const { client, place } = shop;
  expect(await shop.link("coffee", COFFEE)).toMatchObject({
    partial: true,
    publication: { stockSyncStatus: "pending" },
  });
  const { connection } = await shop.readStatus();
  expect(connection).toMatchObject({ requiresWarehouseSelection: true, managedWarehouse: { storeId: "" } });
  const readPublication = async () => (await shop.readStatus()).publications?.[0];
  for (const { storeId } of connection?.stockWarehouses ?? []) {
    await client.setManagedWarehouse({ ownerUid: place.ownerUid, storeId });
    await expect.poll(readPublication).toMatchObject({ observedStockQuantity: 10, stockSyncStatus: "synced" });
  }
  // The first warehouse must have no units left.
  expect(await shop.readStocks()).toEqual({ shop: 10, marketplace: 10 });

  const pause = { ...place, paused: true, confirmation: "" };
  await expect(client.setSyncPaused(pause)).rejects.toThrow("Falta la confirmación");
  await client.setSyncPaused({ ...pause, confirmation: confirmationPhrases.pause });
  await expect(client.syncAll(place)).rejects.toThrow("El stock está pausado");
  await shop.sellAtTill(4);
  await expect.poll(readPublication).toMatchObject({ observedStockQuantity: 10, stockSyncStatus: "pending" });
  await client.setSyncPaused({ ...place, paused: false, confirmation: "" });
  await expect.poll(readPublication).toMatchObject({ observedStockQuantity: 6, stockSyncStatus: "synced" });
});

test("what is hidden on the marketplace isn't for sale there until it is shown again", async () => {
  const shop = await openShop({ products: { coffee } });
  await shop.link("coffee", COFFEE);
  const hideIn = (hiddenCatalogChannels: string[]) =>
    shop.readShop((store) => store.update("inventory", "coffee", { hiddenCatalogChannels }));
  await hideIn(["mercadolibre"]);
  await expect.poll(shop.readStocks).toEqual({ shop: 10, marketplace: 0 });
  expect((await shop.readStatus()).issues).toMatchObject([{ message: expect.stringContaining("está oculto") }]);
  await hideIn([]);
  await expect.poll(shop.readStocks).toEqual({ shop: 10, marketplace: 10 });
});

test("what an archived store has isn't for sale on the marketplace until the store is reactivated", async () => {
  const shop = await openShop({ products: { coffee } });
  await shop.link("coffee", COFFEE);
  await shop.readShop((account) => account.set("stores", "s2", { name: "La Loma" }));
  const call = (name: string) => httpsCallable(shop.owner.functions, name)({ storeId: "s1" });
  await call("accountStoreArchive");
  await expect.poll(shop.readStocks).toEqual({ shop: 10, marketplace: 0 });
  expect((await shop.readStatus()).issues).toMatchObject([{ message: expect.stringContaining("está archivada") }]);
  await call("accountStoreReactivate");
  await expect.poll(shop.readStocks).toEqual({ shop: 10, marketplace: 10 });
});

test("the marketplace keeps its own units, and lets the shop change the rest", async () => {
  const shop = await openShop({ products: { coffee } });
  await shop.link("coffee", "Pilas AA x 2");
  const readPublication = async () => (await shop.readStatus()).publications?.[0];
  expect(await readPublication()).toMatchObject({ fullStockQuantity: 6, sellerManagedStockQuantity: 4 });
  await shop.sellAtTill(7);
  await expect.poll(readPublication).toMatchObject({
    desiredStockQuantity: 3,
    observedStockQuantity: 6,
    stockSyncStatus: "divergent",
    fullStockQuantity: 6,
    sellerManagedStockQuantity: 0,
  });
});

test("each variant has a variation of its own, or a listing", async () => {
  const variants = ["Cola", "Uva"].map((name, index) => ({ id: name, name, stock: 3 + index }));
  // Some records repeat what their product cost once.
  const formerCost = { hasDifferentCost: false, cost: 9_000 };
  const sizes = ["S", "M", "L"].map((name, index) => ({ id: name, name, stock: index, ...formerCost }));
  const shop = await openShop({
    products: { soda: { name: "Gaseosa", variants }, shirt: { name: "Polo", cost: 14_000, variants: sizes }, coffee },
  });
  const { client, place } = shop;
  const listings = await Promise.all(["Cola", "Uva"].map((name) => shop.findListing(`Gaseosa 1,5 L ${name}`)));
  const itemIds = listings.map(({ id }) => id);
  const rows = listings.map(({ id: itemId }, index) => {
    return { quorviVariantId: variants[index]?.id ?? "", itemId, variationId: "" };
  });
  const link = (productId: string, mappingRows: typeof rows, replaceProductId?: string) =>
    client.linkListing({ ...place, productId, itemIds, mappingRows, replaceProductId });
  await expect(link("soda", rows.slice(1))).rejects.toThrow("Las variables del producto cambiaron");
  const doubled = rows.map((row) => ({ ...row, itemId: itemIds[0] ?? "" }));
  await expect(link("soda", doubled)).rejects.toThrow("Cada variable necesita su propia variante");
  await link("soda", rows);
  const { listings: linked } = await client.getSellerListingsByIds({ ...place, itemIds });
  expect(linked).toMatchObject([
    { linked: true, linkedProductId: "soda", linkedItemIds: itemIds, availableQuantity: 3 },
    { availableQuantity: 4 },
  ]);

  const base = rows.slice(0, 1).map((row) => ({ ...row, quorviVariantId: "" }));
  await expect(link("coffee", base)).rejects.toThrow("ya está vinculada con otro producto");
  await link("coffee", base, "soda");
  expect((await shop.readStatus()).publications?.map(({ productId }) => productId)).toEqual(["coffee"]);

  const { id: itemId, variations, permalink } = await shop.findListing("Camiseta Polo");
  const polo = variations.map(({ id: variationId, name }) => ({ quorviVariantId: name, itemId, variationId }));
  await link("shirt", polo);
  const { variations: told } = await shop.findListing("Camiseta Polo");
  expect(Object.fromEntries(told.map((each) => [each.name, each.availableQuantity]))).toEqual({ S: 0, M: 1, L: 2 });
  await sendMarketplaceForm(permalink, {
    quantity: "1",
    variation: polo.find((row) => row.quorviVariantId === "L")?.variationId ?? "",
  });
  const readSizes = () => shop.readShop((store) => store.get("inventory", "shirt")?.variants);
  await expect.poll(readSizes).toMatchObject([{ stock: 0 }, { stock: 1 }, { stock: 1 }]);
  const orders = await shop.readShop((store) => store.list("orders").map(([, order]) => order));
  expect(orders).toMatchObject([{ items: [{ variantName: "L", cost: 14_000 }] }]);

  // Units of the other sizes must not be sold under the name of a size that is gone.
  await shop.readShop((store) =>
    store.update("inventory", "shirt", { variants: sizes.filter(({ id }) => id !== "M") }),
  );
  const issues = [{ message: expect.stringContaining("las variables del producto cambiaron") }];
  await expect.poll(shop.readStatus).toMatchObject({ issues });
  expect((await shop.findListing("Camiseta Polo")).availableQuantity).toBe(2);

  const unlink = { ...place, productId: "shirt" };
  await expect(client.unlinkListing({ ...unlink, confirmation: "" })).rejects.toThrow("Falta la confirmación");
  await client.unlinkListing({ ...unlink, confirmation: confirmationPhrases.unlink });
  expect(await shop.findListing("Camiseta Polo")).toMatchObject({ linked: false, linkedProductId: "" });
});

test.each([
  { kind: "weighed", fields: { weightPricingEnabled: true, weightPricingUnit: "kg" } },
  { kind: "counted under codes", fields: { barcodes: ["770", "771"].map((code) => ({ code, quantity: 5 })) } },
])("of what is $kind, whole units leave the shop", async ({ fields }) => {
  const shop = await openShop({ products: { coffee: { ...coffee, ...fields } } });
  await shop.link("coffee", COFFEE);
  await shop.buy(8);
  await expect.poll(shop.listOrders).toMatchObject([{ status: "pending_shipping", items: [{ quantity: 8 }] }]);
  expect(await shop.readStocks()).toEqual({ shop: 2, marketplace: 2 });
});

test.each([
  { group: "a group", marks: { inventoryItemType: "component_group", componentGroup: true } },
  { group: "an old group without a mark", marks: {} },
])("what is made of components from $group is for sale as often as they allow, and takes them", async ({ marks }) => {
  const requirements = [{ groupId: "supplies", componentId: "bread", quantity: 2 }];
  const recipe = { componentStockEnabled: true, componentGroupId: "supplies", componentRequirements: requirements };
  const bread = { id: "bread", name: "Pan", stock: 9 };
  const supplies = { name: "Insumos", stock: 9, ...marks };
  const shop = await openShop({
    products: {
      sandwich: { name: "Sándwich", price: 8_500, ...recipe },
      supplies: { ...supplies, componentItems: [bread] },
    },
  });
  expect(await shop.link("sandwich", COFFEE)).toMatchObject({ publication: { observedStockQuantity: 4 } });
  await shop.buy(1);
  const readBread = () => shop.readShop((store) => store.get("inventory", "supplies")?.stock);
  await expect.poll(readBread).toBe(7);
  await expect.poll(async () => (await shop.readStocks()).marketplace).toBe(3);
  await shop.readShop((store) =>
    store.update("inventory", "supplies", { stock: 2, componentItems: [{ ...bread, stock: 2 }] }),
  );
  await expect.poll(async () => (await shop.readStocks()).marketplace).toBe(1);
});

test("who may see the channel checks its stock, and leaves it to others to send any", async () => {
  const { owner, place } = await openShop({ products: { coffee } });
  const clerk = await connectClient(backend, { email: `${crypto.randomUUID()}@quorvi.test` });
  onTestFinished(clerk.close);
  const profile = { id: "clerk", storeId: "s1", role: "sales", permissions: ["marketplaces_view"] };
  await letDeviceIn(backend, { ownerUid: owner.uid, deviceUid: clerk.uid, storeId: "s1", profile });
  const client = createMercadoLibreClient({ functionsInstance: clerk.functions, callableFactory: httpsCallable });
  expect(await client.getStatus(place)).toMatchObject({ connection: { status: "connected" } });
  await client.refreshAllStatus(place);
  await expect(client.syncAll(place)).rejects.toMatchObject({ code: "functions/permission-denied" });
});

test("an account that comes back knows its links, and what it sold meanwhile", async () => {
  const shop = await openShop({ products: { coffee } });
  const { client, place } = shop;
  expect(shop.returnAddress).toMatch(/^https:.+\/integrations\/mercadolibre\/complete\?.*attempt=[\w-]+/);
  await shop.link("coffee", COFFEE);
  await client.disconnect({ ...place, confirmation: confirmationPhrases.disconnect });
  expect(await shop.readStatus()).toMatchObject({ connection: { status: "disconnected" }, publications: [] });
  await shop.buy(1);
  await shop.sellAtTill(1);

  const { authorizationUrl = "" } = await client.startConnection(place);
  const comeBack = async (answer: "yes" | "no") =>
    client.finishConnection(readAttempt(await sendMarketplaceForm(authorizationUrl, { answer, seller: "shop" })));
  await expect(comeBack("no")).rejects.toThrow("no le dio permiso");
  expect((await shop.readStatus()).connection).toMatchObject({ status: "disconnected" });
  await comeBack("yes");
  await expect.poll(shop.readStocks).toEqual({ shop: 8, marketplace: 8 });
});

test("whoever sends another seller to the marketplace doesn't get their account", async () => {
  const { client, place, readStatus } = await openShop({ products: {} });
  await client.disconnect({ ...place, confirmation: confirmationPhrases.disconnect });
  const { authorizationUrl = "" } = await client.startConnection(place);
  const attempt = readAttempt(await sendMarketplaceForm(authorizationUrl, { answer: "yes", seller: "shop" }));
  const seller = await openShop({ products: {} });
  const refusal = { code: "functions/not-found" };
  await expect(seller.client.finishConnection(attempt)).rejects.toMatchObject(refusal);
  // Who sent them knows the address of the marketplace's page, and not the one to which the seller came back.
  const attemptId = new URL(authorizationUrl).searchParams.get("state") ?? "";
  await expect(client.finishConnection({ attemptId })).rejects.toMatchObject(refusal);
  expect((await readStatus()).connection).toMatchObject({ status: "disconnected" });
});

test("a seller comes back to the page that sent them, and finds what they publish by hand", async () => {
  const shop = await openShop({ products: { coffee } });
  const token = await shop.owner.auth.currentUser?.getIdToken();
  const answer = await fetch(`${backend.url}${localFunctionsPath}/mercadoLibreStartConnection`, {
    method: "POST",
    headers: { Authorization: `Bearer ${token}`, Origin: "http://localhost:5173" },
    body: JSON.stringify({ data: shop.place }),
  });
  const { result } = await answer.json();
  const address = await sendMarketplaceForm(result.authorizationUrl, { answer: "yes", seller: "shop" });
  expect(address).toMatch(/^http:\/\/localhost:5173\/integrations\/mercadolibre\/complete\?/);
  await sendMarketplaceForm(shop.sellerAddress, { title: "Gorra", price: "25000", variations: "Azul, Roja" });
  expect(await shop.findListing("Gorra")).toMatchObject({ variationCount: 2, price: 25_000, thumbnail: "" });
});

test("a notice from the marketplace is reason enough to ask what was sold", async () => {
  const shop = await openShop({ products: { coffee } });
  await shop.link("coffee", COFFEE);
  const { id: itemId } = await shop.findListing(COFFEE);
  await backend.database.change((draft) => buyListing(draft, { itemId, variationId: "", quantity: 1 }));
  const notice = { method: "POST", body: JSON.stringify({ sellerId: shop.sellerAddress.split("/").at(-1) }) };
  await fetch(`${backend.url}/mercado-libre/notices`, notice);
  await expect.poll(shop.readStocks).toEqual({ shop: 9, marketplace: 9 });
});

test("a seller has some 60 listings, in every state, with pictures", async () => {
  const { client, place } = await openShop({ products: { coffee } });
  const list = (status: string, offset = 0) => client.listSellerListings({ ...place, offset, limit: 30, status });
  const { listings = [], paging } = await list("", 60);
  expect(paging).toEqual({ offset: 60, limit: 30, total: 65 });
  expect(listings).toHaveLength(5);
  for (const status of ["active", "paused", "under_review", "closed"]) {
    expect((await list(status)).listings?.[0]).toMatchObject({ status });
  }
  const picture = await fetch((await list("")).listings?.[0]?.thumbnail ?? "");
  expect(picture.headers.get("Content-Type")).toBe("image/svg+xml");
});
