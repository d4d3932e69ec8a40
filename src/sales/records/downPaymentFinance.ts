import { roundMoney } from "../../core/rules/money";
import type { TeamProfile } from "../../core/rules/profiles";
import type { DownPaymentFinanceRecord } from "./saleRecords";

interface DownPayment {
  storeId: string;
  orderId: string;
  orderNumber: string;
  amount: number;
  note: string;
  now: string;
  profile: TeamProfile | null;
}

export function buildDownPaymentFinanceRecord({
  storeId,
  orderId,
  orderNumber,
  amount,
  note,
  now,
  profile,
}: DownPayment): DownPaymentFinanceRecord {
  const profileName = profile?.name ?? "";
  return {
    // One id for each order: sent twice, it is still the same money.
    id: `pos-order-down-payment-${orderId}`,
    storeId,
    type: "capital",
    withdrawalType: "capital",
    balanceType: "capital",
    financeDirection: "income",
    transactionType: "income",
    operationType: "income",
    category: "made_to_order_down_payment",
    amount: Math.max(0, roundMoney(amount)),
    note,
    description: note,
    date: now,
    createdAt: now,
    updatedAt: now,
    orderId,
    orderNumber,
    profileId: profile?.id ?? "",
    profileName,
    profileNameSnapshot: profileName,
  };
}
