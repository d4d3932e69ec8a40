import { buyersClient } from "../../../core/backend/buyersClient";
import { readRefusal, readRefusalCode } from "../../../core/backend/refusals";
import { drawSecret, generateOrderCode } from "../../../core/rules/codes";
import { formatDateAndTime } from "../../../core/rules/dateTexts";
import { formatMoney } from "../../../core/rules/money";
import { sanitizePlainText, toLowerText } from "../../../core/rules/text";
import { buildSafeWhatsAppUrl } from "../../../core/rules/whatsApp";
import { getServiceChannel } from "../../../goods/menu/schedulePrices";
import { describeUnits } from "../../../goods/stock/productWeightPricing";
import type { DeliveryQuoteSelection } from "../../../restaurant/delivery/deliveryQuote";
import type { StorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { getPrimaryWhatsAppUrl } from "../../storeContacts";
import { buildCheckoutLines } from "../checkout/checkoutLines";
import type { BuyerSnapshot, CheckoutLine, SubmitOrderRequest } from "../checkout/checkoutRecords";
import { getCheckoutTexts } from "../checkout/checkoutTexts";
import { askOfEarlierOrder, endOrderTries, findOrderTry, openOrderTry } from "../checkout/orderTries";
import type { TrackedOrder } from "../tracking/trackedOrder";
import type { CartPrice } from "./cartPrice";
import type { CatalogCartLine } from "./catalogCartLine";

/** An order that the buyer and the store settle by chat. */
export interface WhatsAppOrder {
  catalog: Pick<StorefrontCatalog, "id" | "currency" | "whatsapp" | "contacts">;
  lines: readonly CatalogCartLine[];
  catalogMode: CheckoutLine["catalogMode"];
  source: SubmitOrderRequest["source"];
  price: CartPrice;
  delivery: DeliveryQuoteSelection | null;
  /** True when a restaurant's guest has chosen to fetch the order. */
  isFetched: boolean;
  isRestaurant: boolean;
  buyer: Pick<BuyerSnapshot, "id" | "address" | "neighborhood">;
}

interface RegisteredOrder {
  /** The id of the order in the store, or its number if there is no id. */
  id: string;
  /** The address of the chat with the store, with the text of the order. */
  chatUrl: string;
}

interface SubmitOrderAnswer {
  orderId?: string;
  /** The order as the store has recorded it, with its present prices. */
  order?: { id?: string; orderNumber?: string; total?: number };
}

const getRoad = ({ id }: WhatsAppOrder["catalog"]) => `whatsapp:${id}`;

/** The names by which the store and the buyer recognize the same order. */
type OrderNames = Pick<SubmitOrderRequest, "orderNumber" | "idempotencyKey" | "restaurantDeliveryQuoteId">;

const describeCart = ({ catalog, lines, catalogMode, price, buyer, isFetched }: WhatsAppOrder) => ({
  catalogId: catalog.id,
  items: buildCheckoutLines(lines, catalogMode),
  promotionCode: price.promotion?.code ?? "",
  promotionCampaignId: price.promotion?.id ?? "",
  customerId: buyer.id,
  serviceChannel: isFetched ? ("pickup" as const) : getServiceChannel(),
});

const describeTry = (order: WhatsAppOrder) => ({ ...describeCart(order), delivery: pickDelivery(order) });

/**
 * Returns the number of an order for this cart that the store has, although the buyer never reached the chat. Empty
 * without one.
 */
export async function findOrderWithoutChat(order: WhatsAppOrder): Promise<string> {
  const { id: catalogId } = order.catalog;
  const query = findOrderTry<OrderNames>(getRoad(order.catalog), describeTry(order))?.orderNumber;
  if (!query) return "";
  const question = buyersClient.orderTrackingSearch<TrackedOrder>({ catalogId, query, references: [] });
  const answer = await askOfEarlierOrder(question);
  const orders = answer?.orders ?? [];
  return orders.some(({ orderNumber, terminal }) => orderNumber === query && !terminal) ? query : "";
}

/**
 * Sends the order to the store before the chat opens. If the answer was lost, sending it again makes no second order.
 */
export async function registerWhatsAppOrder(order: WhatsAppOrder): Promise<RegisteredOrder> {
  const { catalog, source, delivery } = order;
  const cart = describeCart(order);
  const names = openOrderTry<OrderNames>(getRoad(catalog), describeTry(order), () => ({
    orderNumber: generateOrderCode("CAT"),
    idempotencyKey: drawSecret(),
    restaurantDeliveryQuoteId: delivery?.quote?.quoteId ?? "",
  }));
  const message = writeOrderMessage(order, names.orderNumber);
  const request: SubmitOrderRequest = { ...cart, ...names, message, source };
  const { orderId, order: placed } = await buyersClient.submitOrder<SubmitOrderAnswer>(request).catch((error) => {
    // The guest will get a new price for the delivery, so the next try must not reuse the old quote.
    if (isDeliveryOver(error)) endOrderTries(getRoad(catalog));
    throw error;
  });
  const text = writeOrderMessage(order, placed?.orderNumber || names.orderNumber, placed?.total);
  const baseUrl = getPrimaryWhatsAppUrl(catalog);
  return {
    id: orderId || placed?.id || names.orderNumber,
    chatUrl: buildSafeWhatsAppUrl({ baseUrl, message: text, longestMessage: text.length }),
  };
}

/**
 * Returns what identifies the delivery. The quote's id isn't part of it, because each quote for the same delivery gets
 * a new one: an order that is sent again keeps its first.
 */
const pickDelivery = ({ delivery, price: { deliveryFee } }: WhatsAppOrder) =>
  delivery && [delivery.address, delivery.addressReference, delivery.scheduledFor, deliveryFee];

/** Ends the order's tries once the buyer is in the chat. Ordering the same again then makes a second order. */
export function finishWhatsAppOrder({ catalog }: WhatsAppOrder): void {
  endOrderTries(getRoad(catalog));
}

export const isCampaignOver = (error: unknown) =>
  readRefusalCode(error) === "catalog_promotion_unavailable" ||
  toLowerText((error as Partial<Error>).message).includes("campaña no disponible");

/** Returns true when the delivery's price has expired. The guest can ask for a new one in the cart. */
export const isDeliveryOver = (error: unknown) => readRefusalCode(error) === "catalog_delivery_unavailable";

export function describeOrderFailure(error: unknown): string {
  if (isCampaignOver(error)) return "Campaña no disponible.";
  return readRefusal(error) || "No se pudo crear el pedido. Revisa tu conexion e intenta de nuevo.";
}

/** The longest text for the address of a chat, about sixty lines. Longer ones don't work everywhere. */
const LONGEST_IN_ADDRESS = 6_000;

/**
 * Writes the order for the chat. If it is too long, only its first lines are named. The total is always there: the
 * store's own, once that is known.
 */
export function writeOrderMessage(order: WhatsAppOrder, orderNumber: string, total = order.price.total): string {
  const { lines } = order;
  const items = lines.map((line) => `${describeLine(line)}\n${formatMoney(line.price * line.quantity)}`);
  const introduction = "Estos son los productos que me interesan, como puedo proceder con el pago:";
  const writeAll = (named: number) => {
    const unnamed = items.length - named;
    const rest = unnamed > 0 ? [`y ${unnamed} ${unnamed === 1 ? "producto" : "productos"} más`] : [];
    const paragraphs = [`Pedido ${orderNumber}`, introduction, ...items.slice(0, named), ...rest];
    // The formatted amounts are compared, because sums of cents can differ minimally by the order of adding.
    const news = formatMoney(total) === formatMoney(order.price.total) ? "" : " (la tienda actualizó sus precios)";
    const sum = `Total del pedido: ${formatMoney(total)}${news}`;
    return [...paragraphs, ...describeTerms(order), sum].join("\n\n");
  };
  let named = items.length;
  while (named > 1 && encodeURIComponent(writeAll(named)).length > LONGEST_IN_ADDRESS) named--;
  return writeAll(named);
}

function describeLine({ quantity, weightUnit, name, variantName, addonNames }: CatalogCartLine): string {
  const addons = addonNames.map((addon) => sanitizePlainText(addon, 80)).join(", ");
  const details = [sanitizePlainText(variantName, 80), addons].filter(Boolean).join(" | ");
  const counted = weightUnit ? `${describeUnits(quantity, weightUnit)} de` : `${quantity} x`;
  return `${counted} ${sanitizePlainText(name, 140) || "Producto"}${details && ` (${details})`}`;
}

function describeTerms(order: WhatsAppOrder): string[] {
  const { price, delivery, isFetched } = order;
  const { promotion, discount, deliveryFee } = price;
  const code = promotion?.code ? ` (${promotion.code})` : "";
  return [
    discount > 0 && `Descuento ${promotion?.name}${code}: -${formatMoney(discount)}`,
    isFetched && getCheckoutTexts({ restaurantMode: true }).pickup,
    delivery?.ready ? describeDelivery(delivery) : describeUnpriced(order),
    deliveryFee !== undefined && `Domicilio: ${deliveryFee > 0 ? formatMoney(deliveryFee) : "gratis"}`,
  ].filter((text) => text !== false && text !== undefined);
}

function describeDelivery({ address, addressReference, scheduledFor }: DeliveryQuoteSelection): string {
  return `${describePlace(address, addressReference)}\nHora: ${formatDateAndTime(scheduledFor, "lo antes posible")}`;
}

/** A restaurant without prices for its deliveries agrees on them in this chat. It brings what has an address. */
function describeUnpriced(order: WhatsAppOrder): string | undefined {
  const { address, neighborhood } = order.buyer;
  const isBrought = order.isRestaurant && address !== "" && describeCart(order).serviceChannel !== "pickup";
  return isBrought ? `${describePlace(address, neighborhood)}\nDomicilio: por acordar` : undefined;
}

const describePlace = (...place: string[]): string =>
  `Entregar en: ${place
    .map((text) => sanitizePlainText(text, 200))
    .filter(Boolean)
    .join(", ")}`;
