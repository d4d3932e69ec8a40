import type { Fields } from "../../core/rules/cloudValues";
import { firstText, toLowerText } from "../../core/rules/text";
import { getLayawayEditBlockReason } from "../../customers/layawayEdits";
import { findLayawayForSale } from "../../customers/layawayLinks";
import { isVoidedSale, VOIDED_SALE_MESSAGE } from "../../pos/commit/saleChecks";
import { findSaleForOrder } from "../../pos/records/saleOrderLinks";
import type { StoreRow } from "../../pos/sale/posShell";
import type { OrderListEntry } from "../list/orderRow";
import {
  getAdvanceEditBlockReason,
  getCanceledOrderEditBlockReason,
  getCashOnDeliveryEditBlockReason,
  getGuideEditBlockReason,
  getOrderDialogEditBlockReason,
} from "../orderEditGuards";

/** What the page knows besides the order. */
interface EditingPage {
  canEditOrdersInCart: boolean;
  activeStoreId: string;
  /** With those that were voided. */
  sales: readonly StoreRow[];
  layaways: readonly StoreRow[];
}

/** The record for the cart, or why there is none. */
interface EditTransaction {
  transaction: StoreRow | null;
  reason: string;
}

/** Where an order is changed: administrators change all of it in the cart, everybody else some of it in a dialog. */
export type EditRoad =
  | { place: "cart"; transaction: StoreRow }
  | { place: "dialog" }
  /** Whoever asked for it hears the reason. */
  | { place: "nowhere"; reason: string };

export function findEditRoad(entry: OrderListEntry, page: EditingPage): EditRoad {
  if (!page.canEditOrdersInCart) {
    const reason = getOrderDialogEditBlockReason(entry);
    return reason ? { place: "nowhere", reason } : { place: "dialog" };
  }
  const { transaction, reason } = getOrderEditTransaction(entry, page);
  if (transaction) return { place: "cart", transaction };
  return { place: "nowhere", reason: reason || "Este pedido no se puede editar desde el carrito." };
}

/** What the cart is to be filled from: the order's store credit, the sale that it became, or the order itself. */
export function getOrderEditTransaction(entry: OrderListEntry, page: EditingPage): EditTransaction {
  if (!page.canEditOrdersInCart) return refuse("");
  const layaway = findLayawayForSale(entry, page.layaways, page.activeStoreId);
  if (layaway || entry.sourceType === "layaway" || isOfStoreCredit(entry)) return openCredit(layaway ?? entry);
  const reason =
    getCanceledOrderEditBlockReason(entry) || getAdvanceEditBlockReason(entry) || getGuideEditBlockReason(entry);
  if (reason) return refuse(reason);
  const sale = findSaleForOrder(entry, page.sales, page.activeStoreId);
  if (sale) return openSale(sale, entry);
  if (firstText(entry.saleId, entry.deliveredFromOrderId)) {
    return refuse("No se encontro la venta vinculada; actualiza los datos antes de editar.");
  }
  if (entry.sourceType !== "order") return refuse("");
  const orderReason = getCashOnDeliveryEditBlockReason(entry);
  return orderReason ? refuse(orderReason) : { transaction: entry, reason: "" };
}

const refuse = (reason: string): EditTransaction => ({ transaction: null, reason });

function openCredit(credit: StoreRow & { status?: unknown }): EditTransaction {
  const reason = getLayawayEditBlockReason(credit);
  if (reason) return refuse(reason);
  return { transaction: { ...credit, transactionKind: "layaway", sourceType: "layaway" }, reason: "" };
}

function openSale(sale: StoreRow, entry: OrderListEntry): EditTransaction {
  if (isVoidedSale(sale)) return refuse(VOIDED_SALE_MESSAGE);
  const paymentMethod = sale.paymentMethod || entry.paymentMethod;
  return sale.transactionKind === "layaway" || isOfStoreCredit({ ...sale, paymentMethod })
    ? refuse("Los fiados se editan desde Cartera para proteger abonos y saldos.")
    : { transaction: sale, reason: "" };
}

const isOfStoreCredit = ({ paymentMethod, layawayId }: Fields) =>
  Boolean(layawayId) || toLowerText(paymentMethod).includes("fiado");
