/*
 * Divides a table's bill into checks, takes and reverses payments, leaves balances uncharged, and
 * applies or returns loyalty points. A request for an order is first turned into the staff at work
 * and the counted account of that order; the operation then tests its preconditions against that
 * account and answers with the account as it stands afterwards. Steps hand the changed account on
 * to the next one, so the order of calls matters. Changes that can bring a balance to zero end by
 * closing paid orders, and those that bring back a debt end by reopening them. Dividing the bill
 * and looking up points run without a key; the other operations answer a repeated key once.
 */
import { clamp, roundTo, sum } from "../../src/core/rules/rounding";
import {
  DISCOUNT_TOO_HIGH,
  getDiscountLimit,
  getWaiverLimit,
  isDiscountTooHigh,
  isWaiverTooHigh,
} from "../../src/restaurant/account/discountLimit";
import {
  type AccountDivision,
  listJoinedChecks,
  readProportion,
  TABLE_CHECK,
} from "../../src/restaurant/account/divideAccount";
import {
  DIVISION_IS_FINAL,
  hasActivePayments,
  readSplitStrategy,
} from "../../src/restaurant/account/restaurantAccount";
import {
  getMaxRedeemableLoyaltyPoints,
  normalizeRestaurantLoyaltySettings,
} from "../../src/restaurant/loyalty/restaurantLoyaltyDomain";
import { normalizeRestaurantPaymentSettings } from "../../src/restaurant/settings/paymentSettings";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readNumber, readRecords, readText } from "../plainData";
import { findCheck, reversePayment, takePayment } from "../restaurant/accounts/accountPayments";
import { getFiscalStatus, isOfClosedYear, nameGuestOnSales } from "../restaurant/accounts/accountSales";
import { closePaidOrders, reopenOrders } from "../restaurant/accounts/closePaidOrders";
import {
  type CountedAccount,
  describeAccount,
  getAccountDecimals,
  openOrderAccount,
} from "../restaurant/accounts/countAccount";
import { movePoints, readPoints, settlePoints } from "../restaurant/accounts/loyaltyPoints";
import { changeAccount } from "../restaurant/accounts/refreshAccount";
import { type CheckPoints, forgetPaidCheck } from "../restaurant/accounts/storedAccount";
import { cancelWaiver, waiveRest } from "../restaurant/accounts/waivers";
import { tellOfAllergens } from "../restaurant/diners/declaredAllergens";
import { readDiner, requireDiner } from "../restaurant/diners/storedDiners";
import { openRestaurant, requireCapability, type StaffAtWork } from "../restaurant/openRestaurant";
import { findRestaurantOrder } from "../restaurant/restaurantOrders";
import { tellDevices } from "../storeChanges";

/**
 * Manages what a restaurant's guests owe, and how they pay it. An account holds everything that a table orders while
 * its guests sit there.
 */
export const restaurantAccountFunctions: FunctionGroup = {
  // Replaces the whole division together with its discount and charge. It is refused while the
  // account has active payments, redeemed points or a waived amount, because those belong to
  // checks that a new division could remove or resize.
  restaurantAccountConfigure(request, call) {
    const { staff, account } = open(request, call);
    const { stored, view } = account;
    if (hasActivePayments(view)) {
      throw refuse("Para proteger los saldos, primero reversa los pagos activos antes de cambiar la división.");
    }
    if (view.checks.some(({ loyaltyRedemptionPoints }) => loyaltyRedemptionPoints > 0)) {
      throw refuse("Devuelve los puntos aplicados antes de cambiar la división.");
    }
    if (view.waivedAmount > 0) throw refuse(DIVISION_IS_FINAL);
    const division = readDivision(request, { staff, account });
    const { discountAmount, chargeAmount } = division;
    // Adjustments count as changed only when they differ from the amounts now in the view, so
    // sending the same discount again adds no entry to the history.
    const isAdjusted = discountAmount !== view.discountAmount || chargeAmount !== view.chargeAmount;
    const reason = readText(request, "reason").slice(0, 240);
    // A reason is needed when the amounts change and something above zero remains. Lowering a
    // discount from 10 to 5 needs one; dropping it from 10 to 0 with no charge does not, though
    // the change is still recorded.
    if (isAdjusted && discountAmount + chargeAmount > 0 && !reason) {
      throw new ServiceError("INVALID_ARGUMENT", "Escribe el motivo de los ajustes.");
    }
    const adjustment = { discountAmount, chargeAmount, reason, at: call.now, profileId: staff.profile.id };
    const adjustments = isAdjusted ? [...stored.adjustments, adjustment] : stored.adjustments;
    // The paid shares are emptied because they were kept for the former division. The refusals
    // above make sure that no active payment still relies on them.
    const changed = changeAccount(staff, account.id, { ...stored, division, adjustments, paidShares: {} });
    // A courtesy can leave nothing to be paid.
    return describeAccount(closePaidOrders(staff, changed), request);
  },

  restaurantAccountRecordPayment: answeredOnce("idempotencyKey", (request, { staff, account }) => {
    // Points are settled on the account that already holds the payment, and orders are closed
    // last. Passing the earlier account to either step would leave this payment out.
    const { account: paid, payment } = takePayment(staff, account, request);
    const points = settlePoints(staff, paid);
    // The check is looked up after the payment, so its balance is what this payment left. A
    // balance of exactly zero is what the answer reports as a created sale.
    const check = findCheck(paid, payment.checkId);
    const closed = closePaidOrders(staff, paid);
    tellOfSales(staff, "payment");
    return {
      ...describeAccount(closed, request),
      saleCreated: check.balanceDue === 0,
      saleId: payment.saleId,
      fiscalDocumentStatus: getFiscalStatus(paid),
      loyaltyAward: { grossPoints: Math.max(0, points) },
    };
  }),

  restaurantAccountReversePayment: answeredOnce("idempotencyKey", (request, { staff, account }) => {
    const reversed = reversePayment(staff, account, request);
    // The result is a signed number of points. A payment reports only the positive side and a
    // reversal only the negative side: -12 is answered here as 12, while a gain is answered as 0.
    const points = settlePoints(staff, reversed);
    const reopened = reopenOrders(staff, reversed);
    tellOfSales(staff, "payment-reversal");
    // The payment is looked up in the reversed account. If no payment has the requested id, the
    // closed-year flag is false.
    const payment = reversed.stored.payments.find(({ id }) => id === readText(request, "paymentId"));
    return {
      ...describeAccount(reopened, request),
      loyaltyReversal: { points: Math.max(0, -points) },
      isOfClosedYear: payment !== undefined && isOfClosedYear(staff, payment),
    };
  }),

  /**
   * Leaves uncharged what a check still owes: its guests have left, or got their money back for a cold dish. The other
   * checks stay as they are.
   */
  restaurantAccountWaiveRest: answeredOnce("actionId", (request, { staff, account }) => {
    const check = findCheck(account, readText(request, "checkId"));
    const { balanceDue } = check;
    const reason = readText(request, "reason").slice(0, 240);
    if (!reason) throw new ServiceError("INVALID_ARGUMENT", "Escribe por qué no se cobrará.");
    if (balanceDue <= 0) throw refuse("Esta cuenta ya está pagada. Actualiza pedidos.");
    // The device sends the balance that its user agreed to waive. If another device took a payment
    // meanwhile and 30 has become 20, the request is refused instead of waiving a sum nobody
    // confirmed.
    if (readNumber(request, "amount") !== balanceDue) {
      throw refuse("El saldo de esta cuenta cambió. Actualiza pedidos y revísalo.");
    }
    // The limit depends on both the store and the profile of the person waiving, and the balance
    // is tested against it in the context of the whole account, not of this check alone.
    const limit = getWaiverLimit(staff.store, staff.profile);
    if (isWaiverTooHigh(account.view, balanceDue, limit)) throw refuse(DISCOUNT_TOO_HIGH);
    const waived = waiveRest(staff, account, { checkId: check.id, amount: balanceDue, reason });
    return describeAccount(closePaidOrders(staff, waived), request);
  }),

  /** Charges what was to be left uncharged: it was a mistake, or the guests have come back to pay. */
  restaurantAccountCancelWaiver: answeredOnce("actionId", (request, { staff, account }) => {
    const { id: checkId, waivedAmount } = findCheck(account, readText(request, "checkId"));
    if (!waivedAmount) throw refuse("Esta cuenta ya se cobra completa. Actualiza pedidos.");
    // A cancellation is passed on as a negative amount covering everything waived on the check: 15
    // waived becomes -15. It cannot be cancelled in part.
    const charged = cancelWaiver(staff, account, { checkId, amount: -waivedAmount, reason: "" });
    return describeAccount(reopenOrders(staff, charged), request);
  }),

  restaurantLoyaltyGetAccount(request, call) {
    const staff = openAccounts(request, call);
    return { account: readPoints(staff, requireDiner(staff, readText(request, "customerId"))) };
  },

  restaurantLoyaltyLinkCheck: answeredOnce("actionId", (request, { staff, account }) => {
    // Links a diner to a check, replaces the one linked, or unlinks when the customer id is empty.
    // All three go through the same guards.
    const { check, points } = findCheckPoints(account, request);
    const customerId = readText(request, "customerId");
    // The device names the diner it believes is linked. A mismatch means the check changed since
    // it was shown, so the newer link is not overwritten.
    if (check.customerId !== readText(request, "expectedCustomerId")) {
      throw refuse("Otro dispositivo cambió el comensal de esta cuenta. Actualiza pedidos.");
    }
    // Applied points block any change. Active payments block it only when a diner is already
    // linked, so a check that was paid without a diner can still get one afterwards.
    if (points.redeemed > 0 || (check.customerId && hasActivePayments(check))) {
      throw refuse("Reversa los pagos y devuelve los puntos antes de cambiar el comensal.");
    }
    // Consent must be the boolean true; a text such as "true" is refused. Unlinking needs no
    // consent.
    if (customerId && request.consentAccepted !== true)
      throw refuse("El comensal debe aceptar que se vincule la cuenta.");
    const consentVersion = customerId ? CONSENT_VERSION : "";
    // An empty customer id flows through each && below, so unlinking also empties the consent
    // version and its time. Other fields, such as the points awarded, are kept.
    const linked = {
      ...points,
      customerId: customerId && requireDiner(staff, customerId),
      consentVersion,
      consentAt: customerId && staff.draft.now,
    };
    // The link is stored before points are settled, so that settling works on the account that
    // already names the diner.
    const changed = keepPoints(staff, account, { checkId: check.id, points: linked });
    settlePoints(staff, changed);
    // Given the guard above, payments can be active here only if the check had no diner before.
    // Its sales were therefore made without this name and are given it now.
    if (hasActivePayments(check)) {
      nameGuestOnSales(staff, changed, check.id);
      tellOfSales(staff, "diner");
    }
    if (customerId && readDiner(staff, customerId).profile.allergens.length > 0) tellOfAllergens(staff, customerId);
    return {
      ...describeAccount(changed, request),
      ...(customerId && { loyaltyAccount: readPoints(staff, customerId) }),
    };
  }),

  restaurantLoyaltyRedeem: answeredOnce("actionId", (request, { staff, account }) => {
    const settings = requireProgramme(staff);
    const { check, points } = findCheckPoints(account, request);
    // Fractions of a point are dropped: a request for 150.9 redeems 150.
    const wanted = Math.floor(readNumber(request, "points"));
    if (!check.customerId) throw refuse("Vincula primero al comensal de esta cuenta.");
    if (points.redeemed > 0) throw refuse("Esta cuenta ya tiene puntos aplicados.");
    // Points are measured against the check after its own discount and charge: 100 less 10 plus 5
    // gives 95.
    const eligible = check.subtotal - check.discountAmount + check.chargeAmount;
    const { availablePoints } = readPoints(staff, check.customerId);
    const most = getMaxRedeemableLoyaltyPoints(availablePoints, eligible, settings);
    // The points become money at the account's precision. With a point value of 0.05, 200 points
    // give 10.
    const discountAmount = roundTo(wanted * settings.pointValue, getAccountDecimals(staff));
    // The balance is tested separately because earlier payments can leave less to pay than the
    // eligible amount. A discount above it would pay more than is owed.
    if (wanted < settings.minimumRedemptionPoints || wanted > most || discountAmount > check.balanceDue) {
      throw refuse("Esta cantidad de puntos no se puede redimir en esta cuenta. Actualiza los puntos.");
    }
    const movement = { points: -wanted, reason: "redeemed", accountId: account.id, checkId: check.id } as const;
    // The points leave the diner's balance as a negative movement, and the same number is then
    // kept on the check so that a cancellation knows how many to give back.
    movePoints(staff, check.customerId, movement);
    const redeemed = { ...points, redeemed: wanted, discountAmount };
    const changed = keepPoints(staff, account, { checkId: check.id, points: redeemed });
    const closed = closePaidOrders(staff, changed);
    return { ...describeAccount(closed, request), points: wanted, loyaltyAccount: readPoints(staff, check.customerId) };
  }),

  restaurantLoyaltyCancelRedemption: answeredOnce("actionId", (request, { staff, account }) => {
    const { check, points } = findCheckPoints(account, request);
    if (!points.redeemed) throw refuse("Esta cuenta no tiene puntos aplicados.");
    // Payments must be reversed first, since they were made against a balance already lowered by
    // the points.
    if (hasActivePayments(check)) throw refuse("Reversa los pagos de esta cuenta antes de devolver los puntos.");
    const movement = { points: points.redeemed, reason: "returned", accountId: account.id, checkId: check.id } as const;
    movePoints(staff, check.customerId, movement);
    // Only the redemption is cleared. The diner, the consent and the points awarded stay on the
    // check.
    const returned = { ...points, redeemed: 0, discountAmount: 0 };
    // The check is forgotten as paid before the points are stored, so the recount starts from that
    // state. The view carried over here is out of date, but keepPoints reads only the id and the
    // stored account.
    const opened = { ...account, stored: forgetPaidCheck(account.stored, check.id) };
    const changed = keepPoints(staff, opened, { checkId: check.id, points: returned });
    const reopened = reopenOrders(staff, changed);
    return { ...describeAccount(reopened, request), loyaltyAccount: readPoints(staff, check.customerId) };
  }),
};

/**
 * Stored with each link as the version agreed to. Changing it affects new links; checks already
 * linked keep the version they hold until they are linked again.
 */
const CONSENT_VERSION = "restaurant-loyalty-v1";

interface AccountAtWork {
  staff: StaffAtWork;
  account: CountedAccount;
}

function openAccounts(request: PlainRecord, call: FunctionCall): StaffAtWork {
  const staff = openRestaurant(request, call);
  requireCapability(staff, "accounts");
  return staff;
}

/**
 * The capability is required before the order is looked up, so staff without it are refused
 * whatever order they name.
 */
function open(request: PlainRecord, call: FunctionCall): AccountAtWork {
  const staff = openAccounts(request, call);
  const { stored } = findRestaurantOrder(staff, readText(request, "orderId"));
  return { staff, account: openOrderAccount(staff, stored) };
}

/** Runs a change only once for each key. A repeated request gets the first answer. */
function answeredOnce(key: string, change: (request: PlainRecord, opened: AccountAtWork) => PlainRecord) {
  // The exported group calls answeredOnce while it is being built, above this point. That works
  // because function declarations are hoisted; a const arrow function here would fail when the
  // module loads.
  return (request: PlainRecord, call: FunctionCall): PlainRecord => {
    // The account is opened outside the once call, so a repeated request must still pass the
    // capability check and find its order before it gets the earlier answer.
    const opened = open(request, call);
    return call.once(opened.staff.place.ownerUid, readText(request, key), () => change(request, opened));
  };
}

function tellOfSales({ account, place, draft }: StaffAtWork, reason: string): void {
  tellDevices(account, place.storeId, ["sales", "orders"], { now: draft.now, reason: `restaurant-${reason}` });
}

/**
 * Turns the request into a complete division or refuses it. Nothing is stored here; the caller
 * saves the result.
 */
function readDivision(request: PlainRecord, { staff, account }: AccountAtWork): AccountDivision {
  const decimals = getAccountDecimals(staff);
  const { originalTotal, discountAmount: present } = account.view;
  const strategy = readSplitStrategy(request.strategy);
  // At most 50 checks are read, and later ones are dropped. A check without an id is named by its
  // position, so the first becomes check-1.
  const targets = readRecords(request, "targets")
    .slice(0, 50)
    .map((target, place) => {
      const check = {
        id: readText(target, "id") || `check-${place + 1}`,
        guestName: readText(target, "guestName").slice(0, 80),
      };
      return {
        ...check,
        proportion: readProportion(check, clamp(readNumber(target, "proportion"), 0, 1_000)),
        amount: roundTo(Math.max(0, readNumber(target, "amount")), decimals),
      };
    });
  // Under these two strategies the checks do not come from the request, so any targets it holds
  // are left out of the result.
  const hasTargets = strategy !== "shared" && strategy !== "seat";
  if (hasTargets && targets.length === 0) throw refuse("Agrega al menos una cuenta.");
  if (new Set(targets.map(({ id }) => id)).size < targets.length) throw refuse("Dos cuentas tienen el mismo código.");
  // What is paid, waived and earned is found by the check's id, and every object already has a "constructor".
  if (targets.some(({ id }) => id in {})) throw refuse("Una cuenta tiene un código que no se puede usar.");
  // Each amount is rounded and so is their sum, because adding decimals drifts: 0.1 + 0.2 gives
  // 0.30000000000000004. The total compared is the one before discount and charge.
  if (strategy === "amount" && roundTo(sum(targets.map(({ amount }) => amount)), decimals) !== originalTotal) {
    throw refuse("Los montos de las cuentas deben sumar exactamente el consumo.");
  }
  // Assignments to a check that is not among the targets are dropped, so such a line counts as
  // unassigned in the test below. If a line appears twice, the last assignment wins.
  const lineChecks = Object.fromEntries(
    readRecords(request, "lineAssignments")
      .map((assigned) => [readText(assigned, "lineId"), readText(assigned, "checkId")] as const)
      .filter(([, checkId]) => targets.some(({ id }) => id === checkId)),
  );
  // Dishes without an item are exempt and need no check.
  if (strategy === "item" && account.dishes.some(({ id, item }) => item && !lineChecks[id])) {
    throw refuse("Asigna cada artículo a una cuenta.");
  }
  const read = (name: string) => roundTo(Math.max(0, readNumber(request, name)), decimals);
  const [discountAmount, chargeAmount] = [read("discountAmount"), read("chargeAmount")];
  const { discountsEnabled } = normalizeRestaurantPaymentSettings(staff.store.restaurant);
  // With discounts switched off, an existing one may stay or shrink but not grow: with 5 present,
  // 3 and 5 pass this test and 6 is refused.
  if (!discountsEnabled && discountAmount > present) throw refuse("Este restaurante no da descuentos.");
  if (discountAmount > originalTotal) throw refuse("El descuento supera el consumo.");
  const limit = getDiscountLimit(staff.store, staff.profile);
  if (isDiscountTooHigh(account.view, discountAmount, limit)) throw refuse(DISCOUNT_TOO_HIGH);
  const { division: former } = account.stored;
  // Dividing by seat carries over only the table's own check from the former division, if it had
  // one. A shared bill keeps no targets.
  const ofTable = strategy === "seat" ? former.targets.filter(({ id }) => id === TABLE_CHECK.id) : [];
  const checks = hasTargets ? targets : ofTable;
  const joinedChecks = listJoinedChecks(former, checks);
  return { strategy, targets: checks, lineChecks, discountAmount, chargeAmount, joinedChecks };
}

/**
 * The starting record for a check that has no points stored yet. It is spread into a new object
 * for each use, so it stays unchanged.
 */
const noPoints: CheckPoints = {
  label: "",
  customerId: "",
  consentVersion: "",
  consentAt: "",
  redeemed: 0,
  discountAmount: 0,
  awarded: 0,
};

/**
 * Pairs the counted check with its stored points. The fallback record is labelled with the guest's
 * name, or with the check's label if there is none, and is saved only when a caller passes it to
 * keepPoints.
 */
function findCheckPoints(account: CountedAccount, request: PlainRecord) {
  const check = findCheck(account, readText(request, "checkId"));
  return { check, points: account.stored.points[check.id] ?? { ...noPoints, label: check.guestName || check.label } };
}

function keepPoints(
  staff: StaffAtWork,
  { id, stored }: CountedAccount,
  { checkId, points }: { checkId: string; points: CheckPoints },
): CountedAccount {
  // Copies the points of the other checks and replaces this one's whole record, so callers must
  // pass a complete record and not just the changed fields.
  return changeAccount(staff, id, { ...stored, points: { ...stored.points, [checkId]: points } });
}

/**
 * Only redeeming asks for this. Linking a diner and returning points do not, so points already
 * applied are not held back here once the programme is switched off.
 */
function requireProgramme({ settings }: StaffAtWork) {
  const programme = normalizeRestaurantLoyaltySettings(settings.loyalty);
  if (!programme.enabled) throw refuse("El programa de puntos está desactivado.");
  return programme;
}
