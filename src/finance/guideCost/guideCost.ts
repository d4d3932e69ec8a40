import type { Fields } from "../../core/rules/cloudValues";
import { parseAmount } from "../../core/rules/money";
import { hasProfilePermission } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { firstText } from "../../core/rules/text";
import type { FinanceRecord } from "../records/financeRecord";
import { isCollectedByCarrier } from "../wallets/cashOnDeliveryLedger";
import { getEnvios99ShippingCharge } from "../wallets/envios99Charges";
import { resolveSaleWalletId } from "../wallets/saleWallets";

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

/** Whether somebody may take what a guide has cost out of the profit. Others have to tell whoever keeps the books. */
export const keepsBooks = (profile: TeamProfile | null): boolean =>
  profile !== null && hasProfilePermission(profile, "finances");

/**
 * The account that has paid for the order's guide: that of its buyer's money, in a store whose accounts pay for guides. Empty
 * where the carrier takes the price out of what it collects.
 */
export const findGuidePayer = (order: Fields, { paysForGuides }: { paysForGuides?: boolean }): string =>
  paysForGuides && !isCollectedByCarrier(order) ? resolveSaleWalletId(order) : "";

export const readGuideCost = ({ isCharged, amount }: GuideCostForm): number => (isCharged ? parseAmount(amount) : 0);

interface GuideCost {
  /** The same for each try, so that it is written down once. */
  id: string;
  amount: number;
  /** See `findGuidePayer`. */
  walletId: string;
  note: string;
  storeId: string;
  now: string;
  profile: { id: string; name?: string } | null;
}

/**
 * A carrier keeps the price out of what it has collected for the store, or an account has paid it; the store earns less by that.
 * Tills of all versions count such withdrawals. Their order is named in the note alone: money that names it goes when it is
 * called off.
 */
export function buildGuideCost({ id, amount, walletId, note, storeId, now, profile }: GuideCost): FinanceRecord[] {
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
  const fromProfit = { id: `${id}-profit`, type: "profit", withdrawalType: "profit", balanceType: "profit" };
  if (walletId) return [{ ...withdrawal, ...fromProfit, walletId, targetPaymentWalletId: walletId }];
  return [
    {
      ...withdrawal,
      id: `${id}-carrier`,
      type: CARRIER,
      financeScope: CARRIER,
      cashOnDeliveryMovementType: "withdrawal",
    },
    { ...withdrawal, ...fromProfit },
  ];
}
