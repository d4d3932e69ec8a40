import type { Fields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText, toLowerText } from "../../core/rules/text";
import type { OrderSourceType } from "../../core/rules/transactionLinks";
import { findLayawayForSale } from "../../customers/credit/layawayLinks";
import { getLayawayEditBlockReason } from "../../customers/credit/layawayTotalEdit";
import { VOIDED_SALE_MESSAGE } from "../../pos/commit/saleChecks";
import {
  getAdvanceEditBlockReason,
  getCanceledOrderEditBlockReason,
  getCartEditBlockReason,
  getGuideEditBlockReason,
} from "../../sales/records/orderEditGuards";
import { findSaleForOrder } from "../../sales/records/saleOrderLinks";

/** A row of the list of orders, or a record that stands for one. */
interface EditedRow extends StoreRow {
  sourceType: OrderSourceType;
}

interface EditedStore {
  activeStoreId: string;
  /** All sales, voided ones included. */
  sales: readonly StoreRow[];
  layaways: readonly StoreRow[];
}

/** The record for the cart, or why there is none. */
interface EditTransaction {
  transaction: StoreRow | null;
  /** The reason, for whoever wants to change the order. */
  reason: string;
}

/** What the cart is to be filled from: the order's store credit, the sale that it became, or the order itself. */
export function getOrderEditTransaction(entry: EditedRow, store: EditedStore): EditTransaction {
  const layaway = findLayawayForSale(entry, store.layaways, store.activeStoreId);
  if (layaway || entry.sourceType === "layaway" || isOfStoreCredit(entry)) return openCredit(layaway ?? entry);
  const reason =
    getCanceledOrderEditBlockReason(entry) || getAdvanceEditBlockReason(entry) || getGuideEditBlockReason(entry);
  if (reason) return refuse(reason);
  const sale = findSaleForOrder(entry, store.sales, store.activeStoreId);
  if (sale) return openSale(sale, entry);
  if (firstText(entry.saleId, entry.deliveredFromOrderId)) {
    return refuse("No se encontro la venta vinculada; actualiza los datos antes de editar.");
  }
  const orderReason = getCartEditBlockReason(entry);
  return orderReason ? refuse(orderReason) : { transaction: entry, reason: "" };
}

const refuse = (reason: string): EditTransaction => ({ transaction: null, reason });

function openCredit(credit: StoreRow & { status?: unknown }): EditTransaction {
  const reason = getLayawayEditBlockReason(credit);
  if (reason) return refuse(reason);
  return { transaction: { ...credit, transactionKind: "layaway", sourceType: "layaway" }, reason: "" };
}

function openSale(sale: StoreRow, entry: EditedRow): EditTransaction {
  if (isVoid(sale)) return refuse(VOIDED_SALE_MESSAGE);
  const paymentMethod = sale.paymentMethod || entry.paymentMethod;
  return sale.transactionKind === "layaway" || isOfStoreCredit({ ...sale, paymentMethod })
    ? refuse("Los fiados se editan desde Cartera para proteger abonos y saldos.")
    : { transaction: sale, reason: "" };
}

const isOfStoreCredit = ({ paymentMethod, layawayId }: Fields) =>
  Boolean(layawayId) || toLowerText(paymentMethod).includes("fiado");
