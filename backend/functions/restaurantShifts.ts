import { readAmount } from "../../src/core/rules/recordAmounts";
import { roundTo, sum } from "../../src/core/rules/rounding";
import { toText } from "../../src/core/rules/text";
import {
  type CashMovement,
  PAY_OUT_PURPOSES,
  type PayOutPurpose,
  SHORTEST_MOVEMENT_REASON,
  SHORTEST_OVERRIDE_REASON,
} from "../../src/restaurant/account/cashShift";
import { isRestaurantOrderPaid } from "../../src/restaurant/orders/orderContract";
import { refuse, ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { CallableFunction, FunctionCall, FunctionGroup, SteppedFunction } from "../functionCall";
import { readNumber, readText } from "../plainData";
import { getAccountDecimals } from "../restaurant/accounts/countAccount";
import { openRestaurant, readBusinessDay, requireCapability, type StaffAtWork } from "../restaurant/openRestaurant";
import { listOpenOrders, type StoredRestaurantOrder } from "../restaurant/restaurantOrders";
import { bookMovement, noteMovement } from "../restaurant/shifts/cashMovements";
import { countCounterCash, recountCounterCash } from "../restaurant/shifts/counterCash";
import {
  beginShift,
  describeShift,
  findLastShift,
  findOpenShift,
  keepShift,
  type StoredShift,
} from "../restaurant/shifts/storedShift";

/**
 * Manages the restaurant's drawer: what it began with, what was put in and taken out, and what was counted at the end.
 * Payments of guests add themselves, while sales at the counter are looked up. The shifts of the store's tills are
 * separate.
 */
export const restaurantShiftFunctions: FunctionGroup = {
  restaurantShiftGetCurrent: afterCounting(countCounterCash, (request, call) => describe(openShifts(request, call))),

  restaurantShiftOpen: answeredOnce((request, staff) => {
    if (findOpenShift(staff)) throw refuse("Ya hay una jornada abierta. Actualiza la jornada.");
    const openingCash = readCash(staff, request, "openingCash");
    beginShift(staff, { businessDate: readBusinessDay(staff), openingCash, opened: describeMoment(staff) });
    return describe(staff);
  }),

  restaurantShiftRecordCashMovement: answeredOnce((request, staff) => {
    requireOpenShift(staff);
    const movementType: CashMovement["movementType"] = request.movementType === "pay_out" ? "pay_out" : "pay_in";
    const amount = readCash(staff, request, "amount");
    if (!amount) throw new ServiceError("INVALID_ARGUMENT", "Escribe el valor del movimiento.");
    const reason = readReason(request, "reason", SHORTEST_MOVEMENT_REASON);
    const purpose = readPurpose(request, movementType);
    const movement = { movementType, amount, reason, purpose };
    noteMovement(staff, movement);
    if (request.isBooked !== true) bookMovement(staff, movement);
    return describe(staff);
  }),

  restaurantShiftClose: afterCounting(
    recountCounterCash,
    answeredOnce((request, staff) => {
      const shift = requireOpenShift(staff);
      // Somebody has paid in cash, or taken some out, while the drawer was being counted.
      if (readNumber(request, "expectedRevision") !== shift.revision) {
        throw refuse("El efectivo esperado cambió mientras contabas. Revisa la cifra nueva y confirma otra vez.");
      }
      const openOrders = listOwedOrders(staff);
      const isForced = request.overrideOpenOrders === true;
      if (openOrders.length > 0 && !isForced) {
        throw refuse("Todavía hay pedidos operativos abiertos. Actualiza pedidos o cierra con una excepción.");
      }
      const { totals, expectedCash } = describeShift(shift, countPending(openOrders));
      const closed = {
        ...describeMoment(staff),
        countedCash: readCash(staff, request, "countedCash"),
        expectedCash,
        totals,
        closingNote: readText(request, "closingNote").trim().slice(0, 240),
        openOrderCount: openOrders.length,
        overrideReason: openOrders.length > 0 ? readReason(request, "overrideReason", SHORTEST_OVERRIDE_REASON) : "",
      };
      keepShift(staff, { ...shift, closed, revision: shift.revision + 1 });
      return describe(staff);
    }),
  ),
};

function openShifts(request: PlainRecord, call: FunctionCall): StaffAtWork {
  const staff = openRestaurant(request, call);
  requireCapability(staff, "shifts");
  return staff;
}

/**
 * Counts the tills' own sales before it answers, since their cash is in the same drawer. They stay counted even if the
 * call is refused.
 */
function afterCounting(count: typeof countCounterCash, answer: CallableFunction): SteppedFunction {
  return {
    async inSteps(request, step) {
      await count(step, (call) => openShifts(request, call));
      return step((call) => answer(request, call));
    },
  };
}

/** Runs a change only once for each action id. A repeated request gets the first answer. */
function answeredOnce(change: (request: PlainRecord, staff: StaffAtWork) => PlainRecord) {
  return (request: PlainRecord, call: FunctionCall): PlainRecord => {
    const staff = openShifts(request, call);
    const { ownerUid, storeId } = staff.place;
    const actionId = readText(request, "actionId");
    return call.once(ownerUid, actionId && `${storeId}/${actionId}`, () => change(request, staff));
  };
}

function requireOpenShift(staff: StaffAtWork): StoredShift {
  const shift = findOpenShift(staff);
  if (!shift) throw refuse("No hay una jornada abierta. Actualiza la jornada.");
  return shift;
}

function describe(staff: StaffAtWork): PlainRecord {
  const last = findLastShift(staff);
  const openOrders = last && !last.closed ? listOwedOrders(staff) : [];
  const shift = last && describeShift(last, countPending(openOrders));
  return {
    shift: shift ? { ...shift, openOrderCount: openOrders.length } : null,
    preview: shift ? { ...shift.totals } : {},
    businessDate: readBusinessDay(staff),
  };
}

/** Lists the orders over which a shift is closed only with a reason. What is paid needs nobody at the drawer. */
const listOwedOrders = (staff: StaffAtWork): StoredRestaurantOrder[] =>
  listOpenOrders(staff).filter((order) => !isRestaurantOrderPaid(order));

/** Adds up what is still owed. All orders of an account show the same balance, which counts once. */
function countPending(openOrders: readonly StoredRestaurantOrder[]): number {
  const balances = new Map(
    openOrders.map((order) => [readText(order, "restaurantAccountId") || order.id, readNumber(order, "balanceDue")]),
  );
  return roundTo(sum([...balances.values()]), 2);
}

const describeMoment = ({ draft, profile }: StaffAtWork) => ({
  at: draft.now,
  profileId: profile.id,
  profileName: profile.name,
});

/** Older tills don't say what the money is for. Only a purchase's change comes back. */
function readPurpose({ purpose }: PlainRecord, movementType: CashMovement["movementType"]): PayOutPurpose | undefined {
  const known = PAY_OUT_PURPOSES.find(({ value }) => value === purpose)?.value;
  return movementType === "pay_out" || known === "purchase" ? known : undefined;
}

function readCash(staff: StaffAtWork, request: PlainRecord, name: string): number {
  const amount = readAmount(request[name]);
  if (amount === undefined) throw new ServiceError("INVALID_ARGUMENT", "Escribe un valor de 0 o más.");
  return roundTo(amount, getAccountDecimals(staff));
}

function readReason(request: PlainRecord, name: string, shortest: number): string {
  const reason = toText(request[name]).trim().slice(0, 240);
  if (reason.length >= shortest) return reason;
  throw new ServiceError("INVALID_ARGUMENT", `Escribe el motivo, con al menos ${shortest} letras.`);
}
