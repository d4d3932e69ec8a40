import { toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { isVoid } from "../../core/rules/orderState";
import { subtractAmount, toAmount } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { getSuggestedBase } from "../../pos/register/cashTurns";

/*
 * The data in a request were written by the person who asks, so they can be wrong. The administrator sees the record
 * itself, as the cloud has it, and an approval is only valid for what they saw.
 */

/** Returns true for requests that are about a record of the store. */
export const hasSubject = ({ type }: AuthorizationLog): boolean =>
  ["sale_adjustment", "customer_update", "cash_base_difference"].includes(type);

/**
 * Returns true for store credit. The list of the day shows it among the sales, but it is changed through its order and
 * not by an approval.
 */
export const isAboutCredit = ({ originalSale }: AuthorizationLog): boolean =>
  toFields(originalSale).transactionKind === "layaway";

/** Returns why the request can't be approved, as a text for the person, or an empty text when it can. */
export function findRefusal(request: AuthorizationLog, subject: StoreRow | undefined): string {
  switch (request.type) {
    case "sale_adjustment":
      return findSaleRefusal(request, subject);
    case "customer_update":
      return subject ? "" : "Este cliente ya no está en la tienda. Rechaza la solicitud.";
    case "cash_base_difference": {
      const left = getSuggestedBase(subject);
      // Tills name the asker's own last count, also where a colleague has begun with it since.
      if (toAmount(request.expectedBase) === toAmount(subject?.askersCount ?? left)) return "";
      return `El último cierre de esta caja dejó ${formatMoney(left)}. Rechaza la solicitud para que la pidan de nuevo.`;
    }
    default:
      return "";
  }
}

function findSaleRefusal(request: AuthorizationLog, sale: StoreRow | undefined): string {
  const asked = toFields(request.originalSale);
  const isDeletion = request.requestedAction === "delete";
  if (isAboutCredit(request)) {
    if (!sale) return "Este fiado no está en la nube: todavía no ha llegado, o ya no existe.";
    if (isVoid(sale)) return isDeletion ? "" : "Este fiado ya se anuló. Rechaza la solicitud.";
    return isDeletion
      ? "Los fiados se anulan en su pedido. Ábrelo y anúlalo: después puedes aprobar la solicitud."
      : "Los fiados se editan en su pedido. Ábrelo y edítalo, y rechaza la solicitud.";
  }
  if (!sale) {
    return isLocallyDirtyRecord(asked)
      ? "La venta todavía no ha llegado a la nube. Espera un momento."
      : "Esta venta no está en la nube: ya se eliminó, o todavía no ha llegado.";
  }
  if (!isDeletion && isVoid(sale)) return "Esta venta ya se anuló. Rechaza la solicitud.";
  if (toText(asked.total) === "" || toAmount(asked.total) === toAmount(sale.total)) return "";
  return `La venta ya no es la que pidieron cambiar: sumaba ${formatMoney(asked.total)}. Rechaza la solicitud para que la pidan de nuevo.`;
}

/** Returns what an approval would take out of the profit, because the till opens with less cash than the last turn left. */
export const getPlannedWithdrawal = (request: AuthorizationLog, subject: StoreRow | undefined): number =>
  request.type === "cash_base_difference" ? getMissingCash(request, subject) : 0;

/** Returns the cash that is missing from the drawer, compared with what the last turn left there. */
export const getMissingCash = (request: AuthorizationLog, lastClose: StoreRow | undefined): number =>
  subtractAmount(getSuggestedBase(lastClose), toAmount(request.requestedBase));
