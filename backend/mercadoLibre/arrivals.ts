import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { findVariantByKey } from "../../src/goods/model/selectableVariants";
import { getVariantAmount } from "../../src/goods/model/variantAmount";
import type { MissingUnits } from "../../src/goods/stock/missingUnits";
import { createDispatchedPolicy } from "../../src/sales/records/inventoryDispatch";
import { normalizeSaleItem } from "../../src/sales/records/saleItems";
import type { Draft } from "../draft";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import type { Purchase, SellerAccount } from "../services/marketplace";
import { takeStockLeft } from "../stock/orderStock";
import { tellDevices } from "../storeChanges";
import { type StorePlace, toStoreKey } from "../storePlace";
import { notifyStaff } from "../teamNotices";
import { CONNECTION_TABLE, type Connection, findOpenConnection, listWarehouses } from "./connections";
import { noteIssue, SOLD_OUT } from "./issues";
import { findKnownSeller } from "./knownSellers";
import { readShopStock } from "./linkedStock";
import { findLinkOfItem, type ProductLink } from "./links";
import { noteMarketplaceMoney, stateFigures } from "./orderMoney";

const ORDERS_PAGE = "/?open=orders";

const ORDER_PREFIX = "mercado-libre-";
const toOrderId = ({ id }: Purchase) => ORDER_PREFIX + id;
const toOrderNumber = ({ id }: Purchase) => `ML-${id}`;

/** Returns the marketplace's id of the purchase behind an order. */
export const toPurchaseId = (orderId: string): string =>
  orderId.startsWith(ORDER_PREFIX) ? orderId.slice(ORDER_PREFIX.length) : orderId;

/** What a store has heard of a purchase, whether or not it became an order there. */
interface HeardPurchase {
  isPaidOut: boolean;
}

export const HEARD_TABLE = "marketplace-heard-purchases";

const toHeardKey = (place: StorePlace, { id }: Purchase) => `${toStoreKey(place)}/${id}`;

/**
 * Turns a purchase on the marketplace into an order of the shop and takes its goods off the shelf. This happens once,
 * however often the marketplace reports the purchase. Purchases of listings that aren't linked are ignored. Returns
 * false if the store has left the account.
 */
export function receivePurchase(draft: Draft, seller: SellerAccount, purchase: Purchase): boolean {
  const connection = findOpenConnection(draft, seller);
  if (!connection) return false;
  const heard = draft.get<HeardPurchase>(HEARD_TABLE, toHeardKey(connection, purchase));
  const { isPaidOut } = purchase.charges;
  if (heard && (heard.isPaidOut || !isPaidOut)) return true;
  // Before it is noted: what a store has heard of, it doesn't sell again.
  const link = findSoldLink(draft, connection, purchase);
  noteHeard(draft, connection, purchase);
  const account = new PlainDocuments(draft, accountDataPath(connection.ownerUid));
  const sale = link && { connection, link, purchase };
  if (sale && !isOfOtherBranch(draft, account, sale)) addOrder(draft, account, sale);
  const order = account.get("orders", toOrderId(purchase));
  if (order && isPaidOut) {
    noteMarketplaceMoney(account, { ...order, id: toOrderId(purchase) }, purchase.charges, draft.now);
  }
  return true;
}

/**
 * Reports a purchase that couldn't become an order: the buyer has paid, so somebody has to record it by hand. Returns
 * false if the store has left the account.
 */
export function setAsidePurchase(draft: Draft, seller: SellerAccount, purchase: Purchase): boolean {
  const connection = findOpenConnection(draft, seller);
  if (!connection) return false;
  noteHeard(draft, connection, purchase);
  const message = `No pudimos registrar la venta ${toOrderNumber(purchase)} de ${purchase.title}. Regístrala y descuenta su stock a mano.`;
  noteIssue(draft, connection, { id: purchase.id, orderId: "", message });
  return true;
}

function noteHeard(draft: Draft, place: StorePlace, purchase: Purchase): void {
  const { isPaidOut } = purchase.charges;
  draft.set(HEARD_TABLE, toHeardKey(place, purchase), { isPaidOut } satisfies HeardPurchase);
}

interface LinkedSale {
  connection: Connection;
  link: ProductLink;
  purchase: Purchase;
}

/** Finds what a store has sold. A purchase from before its listing was linked stays ignored, also when it is paid out. */
function findSoldLink(draft: Draft, connection: Connection, purchase: Purchase): ProductLink | undefined {
  const isTold =
    draft.get(HEARD_TABLE, toHeardKey(connection, purchase)) !== undefined ||
    purchase.createdAt < (findKnownSeller(draft, connection)?.connectedAt ?? "");
  return isTold ? undefined : findLinkOfItem(draft, connection, purchase.itemId);
}

/**
 * Returns true if a purchase is left to another branch that sells from the same account. All of them hear of it, and one
 * takes it: the one that has the goods in the warehouse from which they are sent, or else one with that warehouse, or
 * else the first.
 */
function isOfOtherBranch(draft: Draft, account: PlainDocuments, { connection, link, purchase }: LinkedSale): boolean {
  if (account.get("orders", toOrderId(purchase))) return true;
  const { ownerUid, sellerId } = connection;
  const own = rateSender(draft, connection, link, purchase);
  return draft.find<Connection>(CONNECTION_TABLE, { ownerUid, sellerId }).some(([, branch]) => {
    const other = findOpenConnection(draft, branch) && findSoldLink(draft, branch, purchase);
    return other !== undefined && rateSender(draft, branch, other, purchase) > own;
  });
}

/** Returns 2 for a branch that can send the purchase, 1 if it lacks goods, and 0 if it sends nothing or is closed. */
function rateSender(draft: Draft, { warehouseId }: Connection, link: ProductLink, purchase: Purchase): number {
  const units = purchase.sent[warehouseId];
  const { itemId, variationId } = purchase;
  const shelf = readShopStock(draft, link).find(({ row }) => row.itemId === itemId && row.variationId === variationId);
  if (!units || !shelf || shelf.problem) return 0;
  return shelf.stock >= units ? 2 : 1;
}

function addOrder(draft: Draft, account: PlainDocuments, sale: LinkedSale): void {
  const { now } = draft;
  const { link, purchase } = sale;
  const { storeId } = link;
  const { items, missing } = takeStockLeft({ account, storeId, now }, describeLines(draft, account, sale));
  const total = purchase.price * purchase.quantity;
  const id = toOrderId(purchase);
  const shortage = describeShortages(missing);
  account.set("orders", id, {
    id,
    storeId,
    orderNumber: toOrderNumber(purchase),
    source: "mercadolibre",
    date: purchase.createdAt,
    createdAt: now,
    updatedAt: now,
    status: shortage ? SOLD_OUT : "pending_shipping",
    paymentStatus: "paid",
    paymentMethod: "Mercado Pago",
    saleId: "",
    customerId: "",
    customerName: purchase.buyerName,
    items,
    subtotal: total,
    total,
    orderNote: shortage,
    profileNameSnapshot: "Mercado Libre",
    // The finances count the order from now on. Without the marketplace's charges they would show too much money.
    marketplace: { provider: "mercadolibre", ...stateFigures(total, purchase.charges) },
    shipping: { enabled: true, amount: 0, provider: "mercadolibre" },
    inventoryDispatch: createDispatchedPolicy({ now, source: "marketplace" }),
  });
  if (shortage) noteIssue(draft, link, { id, orderId: id, message: `Pedido ${toOrderNumber(purchase)}: ${shortage}` });
  tellDevices(account, storeId, ["orders", "inventory"], { now, reason: "marketplace-order" });
  notifyStaff(draft, link, {
    eventType: shortage ? "order_pending_attention" : "order_created",
    sourceModule: "orders",
    route: ORDERS_PAGE,
    listeners: "orders",
    id,
    createdAt: now,
  });
}

/** The order's note while it lacks goods. */
export const describeShortages = (missing: readonly MissingUnits[]): string => missing.map(describeShortage).join(" ");

const describeShortage = ({ quantity, name }: MissingUnits) =>
  quantity === 1
    ? `Falta 1 unidad de ${name}: la tienda ya la había vendido.`
    : `Faltan ${quantity} unidades de ${name}: la tienda ya las había vendido.`;

/**
 * Splits the purchase by warehouse. The shop counts the units of one warehouse; those that are sent from another don't
 * reduce the shop's stock.
 */
function describeLines(draft: Draft, account: PlainDocuments, { connection, link, purchase }: LinkedSale) {
  const line = describeLine(account, link, purchase);
  // Until a warehouse is chosen, all units may be the shop's.
  const others = connection.warehouseId
    ? listWarehouses(draft, connection).filter(({ id }) => id !== connection.warehouseId && purchase.sent[id])
    : [];
  const sentByOthers = others.map(({ id, description }) => ({
    ...line,
    name: `${line.name} (${description})`,
    quantity: purchase.sent[id] ?? 0,
    manual: true,
  }));
  const quantity = sentByOthers.reduce((left, each) => left - each.quantity, line.quantity);
  return quantity > 0 ? [{ ...line, quantity }, ...sentByOthers] : sentByOthers;
}

function describeLine(account: PlainDocuments, { productId, rows }: ProductLink, purchase: Purchase) {
  const { itemId, variationId, price, quantity, title } = purchase;
  const row = rows.find((each) => each.itemId === itemId && each.variationId === variationId);
  const product = { name: title, ...account.get("inventory", productId), id: productId } as InventoryProduct;
  const variant = findVariantByKey(product, row?.quorviVariantId);
  return normalizeSaleItem({
    ...product,
    // Buyers on the marketplace order whole kilograms, so nothing is weighed.
    weightPricingEnabled: false,
    ...(variant && { variantId: row?.quorviVariantId, variantName: variant.name }),
    cost: getVariantAmount("cost", product, variant),
    price,
    quantity,
  });
}
