import { markPurchaseMoney } from "../../../src/finance/drawer/payouts";
import { describeManualMovement } from "../../../src/finance/wallets/manualMovement";
import { cashWallet } from "../../../src/finance/wallets/paymentWallets";
import { describeCourierPayment, describeWithdrawal } from "../../../src/finance/wallets/withdrawalRecord";
import { addDrawerMovement } from "../../../src/finance/yearClose/turnSales";
import type { CashMovement } from "../../../src/restaurant/account/cashShift";
import { normalizeRestaurantSettings } from "../../../src/restaurant/settings/restaurantSettings";
import type { PaymentWallet } from "../../../src/sales/records/paymentWallet";
import type { PlainRecord } from "../../firestore/values";
import { tellDevices } from "../../storeChanges";
import { findOwnTurn } from "../accounts/accountSales";
import type { Cashier } from "../accounts/storedAccount";
import { findOpenShift, keepShift } from "./storedShift";

type Movement = Omit<CashMovement, "isBooked">;

/** Notes what was put into the drawer or taken out, in the open shift and in the turn of whoever moves it. */
export function noteMovement(staff: Cashier, { movementType, amount, reason }: Movement): void {
  const { draft, profile } = staff;
  const shift = findOpenShift(staff);
  if (shift) {
    const moment = { at: draft.now, profileId: profile.id, profileName: profile.name };
    const movements = [...shift.movements, { movementType, amount, reason, ...moment }];
    keepShift(staff, { ...shift, movements, revision: shift.revision + 1 });
  }
  noteInTurn(staff, movementType === "pay_out" ? -amount : amount);
}

/**
 * The turn of whoever moves the money counts the same drawer. It notes the movement itself, since not all of them are booked, and so
 * the finances' record names no turn.
 */
function noteInTurn(staff: Cashier, cash: number): void {
  const { draft, account, place } = staff;
  const turnId = findOwnTurn(staff);
  if (!turnId) return;
  const closedYearSales = addDrawerMovement({ ...account.get("shifts", turnId) }, cash);
  account.update("shifts", turnId, { closedYearSales, updatedAt: draft.now });
  tellDevices(account, place.storeId, ["shifts"], { now: draft.now, reason: "restaurant-drawer" });
}

/**
 * Records a movement in the finances too, which count the same drawer: their cash has to include what was put in, and
 * no longer what was taken out.
 */
export function bookMovement(
  { draft, account, place, profile, store }: Cashier,
  movement: Movement,
  wallet: PaymentWallet = cashWallet,
): void {
  const { now } = draft;
  const id = draft.newId();
  account.set("finances", id, {
    id,
    storeId: place.storeId,
    date: now,
    createdAt: now,
    updatedAt: now,
    profileId: profile.id,
    profileName: profile.name,
    ...describeMoney(movement, wallet, store),
  });
  tellDevices(account, place.storeId, ["finances"], { now, reason: "restaurant-drawer" });
}

function describeMoney(
  { movementType, amount, reason, purpose }: Movement,
  wallet: PaymentWallet,
  store: PlainRecord,
): PlainRecord {
  const isForCouriers = purpose === "couriers";
  // What guests pay for a delivery was never earned. Where deliveries have no price, it is charged like a dish.
  if (isForCouriers && normalizeRestaurantSettings(store).deliveryPricing.enabled) {
    return describeCourierPayment({ amount, reason, wallet });
  }
  // It is spent, however much the restaurant has earned by then.
  if (purpose === "expense" || isForCouriers) return describeWithdrawal({ account: "profit", amount, reason, wallet });
  // Tips were never earned. They lie in the capital until the staff get them.
  if (purpose === "tips") return describeWithdrawal({ account: "capital", amount, reason, wallet });
  const direction = movementType === "pay_out" ? "debit" : "credit";
  const moved = describeManualMovement(wallet, { direction, amount, note: reason });
  return purpose === "purchase" ? { ...moved, ...markPurchaseMoney(movementType) } : moved;
}
