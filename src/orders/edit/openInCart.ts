import type { Fields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, toLowerText, toText } from "../../core/rules/text";
import type { OrderSourceType } from "../../core/rules/transactionLinks";
import { getPersistedLayawayId } from "../../customers/credit/layawayIds";
import { findLayawayForSale } from "../../customers/credit/layawayLinks";
import { isMissingInCloud } from "../../local-first/recordStamps";
import type { OrderEditRequest } from "../../pos/sale/pageRequests";
import type { RecordServices } from "../../sales/records/recordServices";
import { getOrderEditTransaction } from "./editRoad";
import { EditRefused, findEditedCredit, type LayawayReference } from "./findEditedCredit";

interface Situation {
  storeId: string;
  isAdministrator: boolean;
  /** The sales of all of the account's stores, voided ones included. */
  sales: readonly StoreRow[];
  orders: readonly StoreRow[];
  layaways: readonly StoreRow[];
  /** When the store's books were last closed. */
  financesClosedAt?: unknown;
}

/** What this needs of the application. */
interface CartShell extends Pick<RecordServices, "onRecordNeededInCloud"> {
  /** Reads the present state. */
  readSituation(): Situation;
  openInCart(request: OrderEditRequest): void;
  showNotification(text: string, type: "error"): void;
}

/** A row of the list of orders: of a sale or of store credit it says so, and has an id of its own. */
interface EditedOrder extends StoreRow {
  sourceType?: OrderSourceType;
}

/** What the page of store credit knows besides the order. */
export interface OrderEditContext {
  transactionKind?: "layaway";
  layawaySnapshot?: StoreRow | null;
  persistedLayawayId?: string;
  layawayId?: string;
}

export function createOrderEditOpener(shell: CartShell) {
  const { readSituation, openInCart, showNotification } = shell;
  /** Sends credit that came back from a backup to the cloud, and reads it from there. */
  async function sendRestored(credit: LayawayReference): Promise<LayawayReference> {
    const { layaway } = credit;
    if (!layaway || !isMissingInCloud(layaway)) return credit;
    await shell.onRecordNeededInCloud("layaways", layaway);
    return { ...credit, layaway: null };
  }

  /**
   * Opens an order, the sale that it became or the credit that it shows in the sale screen's cart, where an administrator
   * changes all of it. Whoever can't hears why.
   */
  return async function onEditOrderInCart(order: EditedOrder, context: OrderEditContext = {}): Promise<void> {
    const situation = readSituation();
    if (!situation.isAdministrator) {
      showNotification("Solo un administrador puede editar pedidos completos desde el carrito.", "error");
      return;
    }
    const { persistedLayawayId, layawayId, layawaySnapshot } = context;
    const isNamed = [order.id, persistedLayawayId, layawayId, layawaySnapshot?.id].some(Boolean);
    if (!isNamed) return;
    try {
      const credit = findCredit(order, context, situation);
      const transaction = credit
        ? await openCredit(await sendRestored(credit), readSituation())
        : openOrder(order, situation);
      // Another store may have been opened while the cloud answered.
      if (readSituation().storeId !== situation.storeId) return;
      openInCart({ requestedAt: new Date().toISOString(), order: transaction.adminOrderEditSource, transaction });
    } catch (error) {
      if (error instanceof EditRefused) {
        showNotification(error.message, "error");
        return;
      }
      console.error("No se pudo preparar la edición del fiado:", error);
      showNotification("No se pudo cargar el fiado y su pedido. Revisa la conexión e intenta nuevamente.", "error");
    }
  };
}

/** The order's store credit. Undefined for an order that has nothing to do with one. */
function findCredit(
  order: EditedOrder,
  context: OrderEditContext,
  { layaways, storeId }: Situation,
): LayawayReference | undefined {
  const { layawaySnapshot: given } = context;
  const layaway = given
    ? findLayawayForSale({ ...order, layawayId: given.id }, [given, ...layaways], storeId)
    : findLayawayForSale(order, layaways, storeId);
  const isOfCredit = order.sourceType === "layaway";
  const layawayId = getPersistedLayawayId({
    persistedLayawayId: layaway?.id || context.persistedLayawayId,
    layawayId: order.layawayId || context.layawayId,
    ...(isOfCredit && { originalId: order.sourceId || order.originalId, id: order.id }),
    layawaySnapshot: given,
  });
  const isCredit =
    layawayId !== "" || context.transactionKind === "layaway" || toLowerText(order.paymentMethod).includes("fiado");
  return isCredit ? { order, layaway, layawayId } : undefined;
}

/** The record that the cart is filled from. */
interface EditTransaction extends StoreRow {
  /** The place where the edit was begun. */
  adminOrderEditSource: { id: string; [field: string]: unknown };
}

async function openCredit(reference: LayawayReference, situation: Situation): Promise<EditTransaction> {
  const { layaway, order } = await findEditedCredit(reference, situation);
  const fromEither = (field: string) => order[field] || layaway[field];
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

function openOrder(order: EditedOrder, { storeId, sales, layaways }: Situation): EditTransaction {
  const row = { sourceType: "order" as const, ...order };
  const { transaction, reason } = getOrderEditTransaction(row, { activeStoreId: storeId, sales, layaways });
  if (!transaction) throw new EditRefused(reason);
  // A sale without an order has a row of its own, with another id than its record.
  const hasOrder = row.sourceType === "order";
  const adminOrderEditSource = {
    ...pickTexts(order, [...SOURCE_FIELDS, "realCreatedAt", "saleId", "deliveredFromOrderId"]),
    id: hasOrder ? order.id : transaction.id,
  };
  if (transaction === row) return { ...row, transactionKind: "order", adminOrderEditSource };
  const sale: EditTransaction = {
    ...transaction,
    persistedSaleId: transaction.id,
    transactionKind: "sale",
    sourceType: "sale",
    adminOrderEditSource,
  };
  if (!hasOrder) return sale;
  const fromEither = (field: string) => order[field] || sale[field];
  return {
    ...sale,
    orderId: order.id,
    orderNumber: toText(fromEither("orderNumber")),
    items: pickItems(order, sale),
    shipping: fromEither("shipping"),
    customerId: fromEither("customerId"),
    customerName: fromEither("customerName"),
    customerSnapshot: fromEither("customerSnapshot"),
  };
}

const SOURCE_FIELDS = ["orderNumber", "createdAt", "operationalDate", "date", "status", "paymentStatus"];

const pickTexts = (record: Fields, names: readonly string[]): Fields =>
  Object.fromEntries(names.map((name) => [name, record[name] || ""]));

const dropEmpty = (record: Fields): Fields => Object.fromEntries(Object.entries(record).filter(([, value]) => value));

const pickItems = (order: Fields, other: Fields) => (asArray(order.items).length > 0 ? order.items : other.items);
