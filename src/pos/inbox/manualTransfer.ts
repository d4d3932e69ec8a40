import { type Fields, toFields } from "../../core/rules/cloudValues";
import { mayAsStaff } from "../../core/rules/permissions";
import { firstText } from "../../core/rules/text";
import type { PosSettings } from "../sale/posShell";

/** Of a buyer's transfer that the store has neither seen nor turned down; empty for every other order. */
export function getPendingTransferId({ source, paymentStatus, catalogPayment }: Fields): string {
  const isPending = source === "catalog_payment_transfer" && paymentStatus === "awaiting_manual_transfer";
  return isPending ? firstText(toFields(catalogPayment).sessionId) : "";
}

/** The cloud takes a decision about a buyer's money from nobody else. */
export const mayDecideTransfers = ({ selectedProfile }: Pick<PosSettings, "selectedProfile">): boolean =>
  mayAsStaff(selectedProfile, "catalog_payments_manage");
