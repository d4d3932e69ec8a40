import { roundTo } from "../../../src/core/rules/rounding";
import { getTipBase } from "../../../src/restaurant/account/accountAmounts";
import type { AccountCheck } from "../../../src/restaurant/account/restaurantAccount";
import type { CountedAccount } from "./countAccount";
import { settlePoints } from "./loyaltyPoints";
import { changeAccount } from "./refreshAccount";
import { type Cashier, forgetPaidCheck, type StoredAccount } from "./storedAccount";

interface Waiver {
  checkId: string;
  /** What isn't charged. Negative if it is charged after all. */
  amount: number;
  reason: string;
}

/** Leaves uncharged what a check still owes. Whoever has paid a part of it gets their points for that. */
export function waiveRest(staff: Cashier, account: CountedAccount, waiver: Waiver): CountedAccount {
  const waived = { ...account.stored.waived };
  let left = waiver.amount;
  for (const check of listLacking(account, waiver.checkId)) {
    const part = Math.min(left, getLackingMoney(check));
    waived[check.id] = roundTo(check.waivedAmount + part, 2);
    left = roundTo(left - part, 2);
  }
  return keepWaived(staff, account, waiver, { ...account.stored, waived });
}

/** Charges again what wasn't to be charged of a check. */
export function cancelWaiver(staff: Cashier, account: CountedAccount, waiver: Waiver): CountedAccount {
  const { checkId } = waiver;
  const stored = forgetPaidCheck(account.stored, checkId);
  return keepWaived(staff, account, waiver, { ...stored, waived: { ...stored.waived, [checkId]: 0 } });
}

function keepWaived(
  staff: Cashier,
  { id }: CountedAccount,
  { checkId, amount, reason }: Waiver,
  stored: StoredAccount,
): CountedAccount {
  const { draft, profile } = staff;
  const noted = { checkId, discountAmount: amount, chargeAmount: 0, reason, at: draft.now, profileId: profile.id };
  const changed = changeAccount(staff, id, { ...stored, adjustments: [...stored.adjustments, noted] });
  settlePoints(staff, changed);
  return changed;
}

/** Lists the check, and then those whose missing money it may owe, since their guests had paid all that was asked for. */
const listLacking = ({ view }: CountedAccount, checkId: string): AccountCheck[] => [
  ...view.checks.filter(({ id }) => id === checkId),
  ...view.checks.filter(({ id, balanceDue }) => id !== checkId && balanceDue === 0),
];

function getLackingMoney(check: AccountCheck): number {
  const paid = check.paidAmount - check.refundedAmount - check.tipAmount;
  return Math.max(0, roundTo(getTipBase(check) - paid, 2));
}
