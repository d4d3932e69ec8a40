/*
 * Turns an order into the transaction that fills the cart and leaves it in the requests state for
 * the sale screen. An order with any sign of store credit goes through openCredit, which may wait
 * for the cloud. Any other goes through openOrder, which works with the sales already loaded.
 * Refusals with a reason travel as EditRefused to a single catch, which shows their text.
 */
import type { Fields } from "../../core/rules/cloudValues";
import { asArray, firstText, toLowerText, toText } from "../../core/rules/text";
import { getPersistedLayawayId } from "../../customers/layawayIds";
import { findLayawayForSale } from "../../customers/layawayLinks";
import { getCanceledOrderEditBlockReason, getGuideEditBlockReason } from "../../orders/orderEditGuards";
import { isVoidedSale, VOIDED_SALE_MESSAGE } from "../../pos/commit/saleChecks";
import { findSaleForOrder } from "../../pos/records/saleOrderLinks";
import { showNotification } from "../services/notices";
import { type StoredRecord, useCollections } from "../state/collections";
import { setActiveTab } from "../state/navigation";
import { useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { getActiveStoreId, isMatrixAdmin } from "../state/storeViews";
import { EditRefused, findEditedCredit, type LayawayReference } from "./editedCredit";

/** What the page of store credit knows besides the order. */
export interface OrderEditContext {
  /**
   * Enough to treat the order as store credit, even if no id of a layaway is known.
   */
  transactionKind?: "layaway";
  /**
   * Comes before the loaded layaways when the order's credit is looked up.
   */
  layawaySnapshot?: StoredRecord | null;
  /**
   * Counts only if no layaway was found for the order.
   */
  persistedLayawayId?: string;
  /**
   * Counts only if the order doesn't name a layaway itself.
   */
  layawayId?: string;
}

/**
 * Opens an order, the sale that it became or the credit that it shows in the sale screen's cart, where an administrator
 * changes all of it. Whoever can't hears why.
 */
export async function onEditOrderInCart(order: StoredRecord, context: OrderEditContext = {}): Promise<void> {
  const session = useSession.getState();
  // Kept for the whole call and compared again after the wait, so that an order of one store is
  // never put into another's cart.
  const storeId = getActiveStoreId(session);
  if (!isMatrixAdmin(session)) {
    showNotification("Solo un administrador puede editar pedidos completos desde el carrito.", "error");
    return;
  }
  // One id is enough: a credit without an order can still be opened by its layaway. If all are
  // empty, nothing happens and nothing is said.
  const isNamed = [order.id, context.persistedLayawayId, context.layawayId, context.layawaySnapshot?.id].some(Boolean);
  if (!isNamed) return;
  try {
    const credit = findCredit(order, context, storeId);
    const transaction = credit ? await openCredit(credit, storeId) : openOrder(order, storeId);
    // Another store may have been opened while the cloud answered.
    if (getActiveStoreId(useSession.getState()) !== storeId) return;
    const orderEditRequest = {
      requestedAt: new Date().toISOString(),
      order: transaction.adminOrderEditSource,
      transaction,
    };
    // Set before the tab changes, so that the request is already there when the sale screen opens.
    useRequests.setState({ orderEditRequest });
    setActiveTab("pos");
  } catch (error) {
    // The reason was written for the person at the screen and is shown as it is. Anything else,
    // such as a lost connection, goes to the console and gets a general message.
    if (error instanceof EditRefused) {
      showNotification(error.message, "error");
      return;
    }
    console.error("No se pudo preparar la edición del fiado:", error);
    showNotification("No se pudo cargar el fiado y su pedido. Revisa la conexión e intenta nuevamente.", "error");
  }
}

/** Undefined for an order that has nothing to do with store credit. */
function findCredit(order: StoredRecord, context: OrderEditContext, storeId: string): LayawayReference | undefined {
  const { layaways } = useCollections.getState();
  // A given snapshot goes first in the list, and its id replaces the order's layawayId, so the
  // search aims at it even if the order names another or none.
  const { layawaySnapshot: given } = context;
  const layaway = given
    ? findLayawayForSale({ ...order, layawayId: given.id }, [given, ...layaways], storeId)
    : findLayawayForSale(order, layaways, storeId);
  // Only for an order that stands for a credit can its own id or source id be the layaway's. For
  // an ordinary order they are left out, or its id would pass for that of a layaway.
  const isOfCredit = order.sourceType === "layaway";
  const layawayId = getPersistedLayawayId({
    persistedLayawayId: layaway?.id || context.persistedLayawayId,
    layawayId: order.layawayId || context.layawayId,
    ...(isOfCredit && { originalId: order.sourceId || order.originalId, id: order.id }),
    layawaySnapshot: given,
  });
  // Any of three signs will do: an id, the page's word, or the payment method. An order paid with
  // "Fiado" counts even if no layaway is found, and then goes on with an empty id.
  const isCredit =
    layawayId !== "" || context.transactionKind === "layaway" || toLowerText(order.paymentMethod).includes("fiado");
  return isCredit ? { order, layaway, layawayId } : undefined;
}

/** What the cart is filled from. */
interface EditTransaction extends StoredRecord {
  adminOrderEditSource: { id: string; [field: string]: unknown };
}

async function openCredit(reference: LayawayReference, storeId: string): Promise<EditTransaction> {
  const { layaway, order } = await findEditedCredit(reference, storeId);
  // The order's value wins, and the layaway fills in whatever is empty there. With "" in the order
  // and "15" in the layaway, the order number is "15".
  const fromEither = (field: string) => order[field] || layaway[field];
  // The order is spread first, so that the fields after it replace its own. The source is built
  // from the layaway overlaid with the order's filled fields: without dropEmpty, an empty status
  // in the order would wipe out the layaway's.
  return {
    ...order,
    transactionKind: "layaway",
    sourceType: "layaway",
    persistedLayawayId: layaway.id,
    layawayId: layaway.id,
    persistedOrderId: order.id,
    orderId: order.id,
    orderNumber: toText(fromEither("orderNumber")),
    items: pickItems(order, layaway),
    shipping: fromEither("shipping") || {},
    customerId: toText(fromEither("customerId")),
    customerName: toText(fromEither("customerName")),
    customerSnapshot: fromEither("customerSnapshot") || null,
    paymentMethod: "Fiado",
    layawaySnapshot: layaway,
    adminOrderEditSource: {
      ...pickTexts({ ...layaway, ...dropEmpty(order) }, SOURCE_FIELDS),
      realCreatedAt: order.realCreatedAt || "",
      id: order.id,
      layawayId: layaway.id,
    },
  };
}

function openOrder(order: StoredRecord, storeId: string): EditTransaction {
  // Checked before a sale is looked for, so a cancelled order or one held by its guide is refused
  // either way.
  const reason = getCanceledOrderEditBlockReason(order) || getGuideEditBlockReason(order);
  if (reason) throw new EditRefused(reason);
  // Searches the loaded sales only, so finding none doesn't prove that the order was never sold.
  const sale = findSaleForOrder(order, useCollections.getState().sales, storeId);
  const adminOrderEditSource = {
    ...pickTexts(order, [...SOURCE_FIELDS, "realCreatedAt", "saleId", "deliveredFromOrderId"]),
    id: order.id,
  };
  if (!sale) {
    // The order names a sale that isn't loaded. Editing it as an unsold order would pass over that
    // sale, so it is refused. Without such a link the order itself is edited.
    if (firstText(order.saleId, order.deliveredFromOrderId)) {
      throw new EditRefused("No se encontro la venta vinculada; actualiza los datos antes de editar.");
    }
    return { ...order, sourceType: "order", transactionKind: "order", adminOrderEditSource };
  }
  if (isVoidedSale(sale)) throw new EditRefused(VOIDED_SALE_MESSAGE);
  const paymentMethod = toLowerText(sale.paymentMethod || order.paymentMethod);
  // The order showed no sign of credit, or it wouldn't have come here, but its sale may. Such a
  // sale is refused too, because payments and balances hang on it.
  if (sale.transactionKind === "layaway" || sale.layawayId || paymentMethod.includes("fiado")) {
    throw new EditRefused("Los fiados se editan desde Cartera para proteger abonos y saldos.");
  }
  // The sale is the base here and keeps its id, while number, items, shipping and customer come
  // from the order where it has them.
  const fromEither = (field: string) => order[field] || sale[field];
  return {
    ...sale,
    persistedSaleId: sale.id,
    transactionKind: "sale",
    sourceType: "sale",
    orderId: order.id,
    orderNumber: toText(fromEither("orderNumber")),
    items: pickItems(order, sale),
    shipping: fromEither("shipping"),
    customerId: fromEither("customerId"),
    customerName: fromEither("customerName"),
    customerSnapshot: fromEither("customerSnapshot"),
    adminOrderEditSource,
  };
}

const SOURCE_FIELDS = ["orderNumber", "createdAt", "operationalDate", "date", "status", "paymentStatus"];

/**
 * Every name gets a field: what is missing or empty becomes "", never undefined.
 */
const pickTexts = (record: Fields, names: readonly string[]): Fields =>
  Object.fromEntries(names.map((name) => [name, record[name] || ""]));

/**
 * Drops every falsy value, so 0 and false go as well as empty texts.
 */
const dropEmpty = (record: Fields): Fields => Object.fromEntries(Object.entries(record).filter(([, value]) => value));

/**
 * An order without items, or with something other than a list, takes those of its sale or layaway.
 */
const pickItems = (order: Fields, other: Fields) => (asArray(order.items).length > 0 ? order.items : other.items);
