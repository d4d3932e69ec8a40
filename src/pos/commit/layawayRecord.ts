/*
 * Turns a checkout on store credit into two linked records: the layaway, which holds the debt and
 * its payments, and the order, which mirrors its balance and dates. Both take their ids from the
 * attempt's clientMutationId, so building them again for the same attempt gives the same ids. The
 * layaway is built first because the order's transfers are read from its payments. Nothing is
 * stored here.
 */
import { toFields } from "../../core/rules/cloudValues";
import { STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { subtractAmount } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import { buildLayawayReminderDates } from "../../customers/credit/installmentSchedule";
import { describePaymentManner, describePlace } from "../../customers/credit/layawayPayments";
import type { LayawayRecord, OrderRecord } from "../../sales/records/saleRecords";
import { getUsualTransferAccount } from "../payment/paymentRouting";
import { findOpenTurn } from "../register/cashTurns";
import type { SaleInCommit } from "../sale/saleInCommit";
import { buildPosOrderRecord } from "./posOrderRecord";
import { buildTransactionFields, type SaleAttempt } from "./transactionFields";

/** The terms that were agreed on, read from the form. */
export interface CreditTerms {
  /**
   * Zero is allowed: the layaway then starts with an empty list of payments.
   */
  downPayment: number;
  installments: number;
  installmentValue: number;
}

export const getLayawayId = (clientMutationId: string) => `${clientMutationId}-layaway`;

/** A sale on store credit, and the order that shows it among the others. */
export function buildLayawayRecords(
  commit: SaleInCommit,
  attempt: SaleAttempt,
  { downPayment, installments, installmentValue }: CreditTerms,
): { layaway: LayawayRecord; order: OrderRecord } {
  const { sale, shell, totals, customer } = commit;
  const { reminderDate, paymentFrequency, downPaymentMethod } = sale.fiadoDetails;
  const { clientMutationId, startedAt } = attempt;
  const layawayId = getLayawayId(clientMutationId);
  // findUnansweredSale looks the order up by this same suffix, so the two have to change together.
  const orderId = `${clientMutationId}-order`;
  const remainingBalance = subtractAmount(totals.cartTotal, downPayment);
  const status = remainingBalance > 0 ? "con_saldo" : "paid";
  // With a total of 100,000 and 30,000 down, 70,000 remains: status is "con_saldo" and this is
  // "partial". With nothing down it is "pending".
  const paymentStatus = remainingBalance === 0 ? "paid" : downPayment > 0 ? "partial" : "pending";
  const reminderDates = buildLayawayReminderDates({
    firstDate: reminderDate,
    frequency: paymentFrequency,
    installments,
  });
  // The first reminder is also the first due date; if the schedule comes out empty, the date from
  // the form stands in.
  const dueDate = reminderDates[0] ?? reminderDate;
  const turn = findOpenTurn(shell);
  const transferAccount = getUsualTransferAccount(shell.data, shell.settings.activeStoreId);

  // The shared fields are spread first, so that those named below win. The first payment has an id
  // of its own, ending in ":initial-payment", and carries a shiftId only while a turn is open.
  const layaway: LayawayRecord = {
    ...buildTransactionFields(commit, attempt),
    id: layawayId,
    layawayId,
    orderId,
    status,
    paymentStatus,
    customerName: customer?.name || "Cliente",
    customerPhone: toText(customer?.phone),
    downPayment,
    paidAmount: downPayment,
    payments:
      downPayment > 0
        ? [
            {
              amount: downPayment,
              date: startedAt,
              note: "Abono inicial",
              receivedBy: shell.settings.selectedProfile?.name ?? "",
              ...describePaymentManner(downPaymentMethod, transferAccount),
              ...(turn && { shiftId: turn.id }),
              clientMutationId: `${clientMutationId}:initial-payment`,
              localFirst: true,
            },
          ]
        : [],
    remainingBalance,
    installments,
    installmentValue,
    dueDate,
    nextDueDate: dueDate,
    reminderDates,
    paymentFrequency,
    stockAdjusted: true,
  };
  // The fields after the spread replace what buildPosOrderRecord set under the same names, such as
  // the payment method.
  const order: OrderRecord = {
    ...buildPosOrderRecord(commit, attempt, { id: orderId, status, paymentStatus, source: "layaway" }),
    sourceType: "layaway",
    layawayId,
    sourceId: layawayId,
    paymentMethod: STORE_CREDIT_METHOD,
    downPayment,
    layawayPaidAmount: downPayment,
    layawayLastPaidAt: downPayment > 0 ? startedAt : "",
    layawayTransfers: layaway.payments.map(toFields).map(describePlace),
    layawayRemainingBalance: remainingBalance,
    layawayDueDate: dueDate,
    reminderDates,
  };
  return { layaway, order };
}
