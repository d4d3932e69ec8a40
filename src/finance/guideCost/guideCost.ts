import type { Fields } from "../../core/rules/cloudValues";
import { parseAmount } from "../../core/rules/money";
import { firstText } from "../../core/rules/text";
import type { FinanceRecord } from "../records/financeRecord";
import { getEnvios99ShippingCharge } from "../wallets/envios99Charges";

const CARRIER = "cash_on_delivery_wallet";

/** The price of a guide that no sale pays for, as somebody types it. */
export interface GuideCostForm {
  isCharged: boolean;
  amount: string;
}

/** What the order's own guide has cost, for somebody to look at: the carrier mostly keeps it. */
export function createGuideCostForm(order: Fields): GuideCostForm {
  const price = getEnvios99ShippingCharge(order);
  return { isCharged: price > 0, amount: price > 0 ? String(price) : "" };
}

export const readGuideCost = ({ isCharged, amount }: GuideCostForm): number => (isCharged ? parseAmount(amount) : 0);

interface GuideCost {
  /** The same for each try, so that it is written down once. */
  id: string;
  amount: number;
  note: string;
  storeId: string;
  now: string;
  profile: { id: string; name?: string } | null;
}

/**
 * A carrier keeps the price out of what it has collected for the store, which earns less by that. Tills of all versions count a
 * withdrawal from each of the two. Their order is named in the note alone: money that names it goes when it is called off.
 */
export function buildGuideCost({ id, amount, note, storeId, now, profile }: GuideCost): FinanceRecord[] {
  if (amount <= 0) return [];
  const withdrawal = {
    storeId,
    direction: "debit",
    financeDirection: "outflow",
    amount,
    note,
    date: now,
    createdAt: now,
    updatedAt: now,
    profileId: profile?.id ?? "",
    profileName: firstText(profile?.name),
  };
  return [
    {
      ...withdrawal,
      id: `${id}-carrier`,
      type: CARRIER,
      financeScope: CARRIER,
      cashOnDeliveryMovementType: "withdrawal",
    },
    { ...withdrawal, id: `${id}-profit`, type: "profit", withdrawalType: "profit", balanceType: "profit" },
  ];
}
