import { formatMoney } from "../../../core/rules/money";
import { describeAwaited, type ListCompleteness } from "../../../ui/EmptyList";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { type CreditEntry, listCustomerCredits, sumOwed } from "../creditList";
import type { CreditRecord } from "../paymentActions";
import { CustomerInfoSheet } from "./CustomerInfoSheet";
import { OrderDetailSheet } from "./OrderDetailSheet";
import { PaymentDecisionSheet } from "./PaymentDecisionSheet";
import { PaymentsSheet } from "./PaymentsSheet";
import type { Payments } from "./usePayments";

/** The windows over the list. They refer to credits by id, so that they show the current state. */
export interface OpenSheets {
  decision: { layawayId: string; amount: number } | null;
  customerOf: string;
  paymentsOf: string;
  detailOf: string;
  /** Another order of the same customer. */
  pastOrder: CreditRecord | null;
}

export const NO_SHEETS: OpenSheets = { decision: null, customerOf: "", paymentsOf: "", detailOf: "", pastOrder: null };

interface CreditSheetsProps {
  sheets: OpenSheets;
  show: (change: Partial<OpenSheets>) => void;
  entries: readonly CreditEntry[];
  orders: readonly CreditRecord[];
  creditsOnDevice: ListCompleteness;
  payments: Payments;
  showNotification: ShowNotification;
  onEditLayawayOrder?: (layaway: CreditRecord, order: CreditRecord | null) => unknown;
  onOpenLayawayOrderActions?: (order: CreditRecord) => void;
}

export function CreditSheets(props: CreditSheetsProps) {
  const { sheets, show, entries, creditsOnDevice, payments, showNotification } = props;
  const find = (layawayId = "") => {
    const entry = layawayId ? entries.find(({ layaway }) => layaway.id === layawayId) : undefined;
    return entry && payments.foresee(entry);
  };
  const describeDebt = (entry: CreditEntry) =>
    creditsOnDevice === "whole"
      ? formatMoney(sumOwed(listCustomerCredits(entry, entries).map(payments.foresee)))
      : describeAwaited(creditsOnDevice);
  const decided = find(sheets.decision?.layawayId);
  const customerOf = find(sheets.customerOf);
  const paymentsOf = find(sheets.paymentsOf);
  const credit = find(sheets.detailOf);
  const detail = sheets.pastOrder ? { order: sheets.pastOrder } : credit && { credit };
  return (
    <>
      {customerOf && (
        <CustomerInfoSheet
          entry={customerOf}
          debt={describeDebt(customerOf)}
          orders={props.orders}
          showNotification={showNotification}
          onOpenOrder={(pastOrder) => show({ pastOrder })}
          onClose={() => show({ customerOf: "" })}
        />
      )}
      {paymentsOf && (
        <PaymentsSheet
          entry={paymentsOf}
          payments={payments}
          showNotification={showNotification}
          onClose={() => show({ paymentsOf: "" })}
        />
      )}
      {detail && <OrderDetailSheet {...props} shown={detail} onClose={() => show({ detailOf: "", pastOrder: null })} />}
      {decided && sheets.decision && (
        <PaymentDecisionSheet
          layaway={decided.layaway}
          amount={sheets.decision.amount}
          payments={payments}
          onClose={() => show({ decision: null })}
        />
      )}
    </>
  );
}
