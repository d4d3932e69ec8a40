/*
 * Turns what the account's panel asks for into cloud requests and shows the answers on the orders.
 * Changes share one path: it holds the order, sends the request under a time limit, writes the
 * returned account into the queue, tells the person the result, and gives false instead of
 * throwing. Two actions go round that path: handing a check to the till, and looking up a guest's
 * points. The actions made by one call share the queue, the keys of earlier requests and the
 * memory of checks just paid, so a repeated press has to reach the same set of actions.
 */
import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { generateShortId } from "../../core/rules/codes";
import { asArray, toText } from "../../core/rules/text";
import { createJustPaid } from "../../core/runtime/justPaid";
import { withTimeout } from "../../core/runtime/timeLimits";
import { describeCashChange } from "../../pos/payment/cashChange";
import type { RestaurantCheckSettlement } from "../../pos/settlement/checkSettlement";
import { describeEarnedPoints } from "../../pos/settlement/earnedPoints";
import { isRestaurantConflictError, isRetryableNetworkError } from "../offline/restaurantErrors";
import { createKeyedRequests, describeLostAnswer } from "../operations/keyedRequests";
import { holdOrder, patchReadOrder, type QueueStore } from "../operations/operationsQueue";
import { ANSWER_LIMIT_MS, beginVisit, type OperationsServices } from "../operations/shellServices";
import { getRestaurantOrderStatus } from "../orders/orderContract";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { AccountActions, LoyaltyAccount } from "./accountActionTypes";
import { buildRestaurantCheckSettlement } from "./checkSettlement";
import { ASK_TO_WAIVE } from "./discountLimit";
import { readRestaurantAccount } from "./restaurantAccount";

export interface AccountServices extends OperationsServices {
  /** Opens the till with the check. */
  settleAtTill(settlement: RestaurantCheckSettlement): void;
  /** Whether whoever works here may leave uncharged what a guest owes. */
  mayWaive(): boolean;
  /** The id of the account to which the till's transfers go. */
  getTransferAccountId(): string;
}

/**
 * The fields are unknown, so whoever reads one has to compare or convert it first.
 */
type Answer = Record<string, unknown>;

/**
 * The parts in which one change differs from another; the shared steps are in the function that
 * takes it.
 */
interface AccountChange {
  order: RestaurantOrder;
  /** The request, and the field by which the cloud recognises it when it is sent again. */
  request: Record<string, unknown>;
  /**
   * Payments and reversals carry "idempotencyKey", waivers and points "actionId". Without a key a
   * lost answer is reported as an ordinary failure.
   */
  key?: { member: "idempotencyKey" | "actionId"; prefix: string };
  send(request: object): Promise<unknown>;
  /**
   * Gives the message for a success. It runs after the cloud has accepted the change but inside
   * the same try, so if it threw, a recorded change would be reported as failed.
   */
  done(answer: Answer): string;
  refused: string;
}

/** Money needs the cloud: nothing of it waits on the device. */
export function createAccountActions(queue: QueueStore, services: AccountServices): AccountActions {
  const sendKeyed = createKeyedRequests();
  /** The form stays open with the amount that was just paid, for the next guest. */
  const justPaid = createJustPaid();

  // The single path for changes. The answer comes back as an object even if it is empty, and false
  // means that nothing was sent or that it failed.
  async function change({ order, request, key, send, done, refused }: AccountChange): Promise<false | Answer> {
    // One change at a time for the whole queue, whichever order it is for. This ends without a
    // notice.
    if (!order.id || queue.getState().updatingOrderId) return false;
    // Taken before anything is awaited, so that the place belongs to the moment of the press and
    // isCurrent can tell afterwards whether it still holds.
    const { request: place, isCurrent, tell } = beginVisit(services);
    const asked = { ...place, orderId: order.id, ...request };
    const ask = (request: object) => withTimeout(send(request), ANSWER_LIMIT_MS);
    // Held before sending, and released in the finally block whether the change succeeds or fails.
    const release = holdOrder(queue, order.id);
    try {
      // Once the account shows the lost payment, the same request is another payment: two guests can pay the same
      // amount.
      const known = { asked, money: listKnownMoney(order) };
      // The id is added outside what is compared. While the request and the known money stay
      // equal, a retry after a lost answer gets the same id; any difference in them gives a new
      // one.
      const sent = key ? sendKeyed(key.prefix, known, (id) => ask({ ...asked, [key.member]: id })) : ask(asked);
      const answer = toFields(await sent);
      // The answer may arrive after the person has moved on. It is then kept off the queue.
      if (isCurrent()) showAccount(queue, answer);
      tell(done(answer));
      return answer;
    } catch (error) {
      // With a retryable error the cloud may have recorded the change already, so the person is
      // told that the answer was lost and not that the change failed.
      const isLost = key !== undefined && isRetryableNetworkError(error);
      tell(isLost ? describeLostAnswer("los pedidos") : describeFailure(error, refused), "error");
      // Another device has changed the account. The board's button can't be reached while the account is open.
      if (isCurrent() && isRestaurantConflictError(error)) services.onChangeRefused?.();
      return false;
    } finally {
      release();
    }
  }

  // Compares with false itself, so an answer without fields still counts as done.
  const isDone = async (change: Promise<false | Answer>) => (await change) !== false;

  // Passes a failure on as false. A success without a readable loyalty account gives an object
  // whose loyaltyAccount is undefined, which callers must tell apart from false.
  async function changePoints(change: Promise<false | Answer>) {
    const answer = await change;
    return answer && { loyaltyAccount: readLoyaltyAccount(answer.loyaltyAccount) };
  }

  return {
    // Sent without a key, unlike the other changes.
    onAccountConfigure: (order, distribution) =>
      isDone(
        change({
          order,
          request: { ...distribution },
          send: (request) => restaurantClient.restaurantAccountConfigure(request),
          done: () =>
            distribution.strategy === "shared"
              ? "Cuentas recombinadas correctamente."
              : "Distribución de la cuenta guardada.",
          refused: "No fue posible actualizar la cuenta.",
        }),
      ),

    // The check for the till comes first, because that route sends nothing to the cloud and isn't
    // subject to the guard against double taps.
    async onAccountPay(order, payment) {
      if (payment.settleViaPos) return handToTill(services, { order, payment });
      // Cash received and change are for the cashier alone. Left in the request, another amount of
      // change would turn a retry into a different payment.
      const { cashReceived, change: cashChange = 0, ...recorded } = payment;
      // Joined with the order's id, so that equal check ids on two orders don't block each other.
      const check = `${order.id}:${payment.checkId}`;
      // A second tap right after a success ends here, with no request and no notice.
      if (justPaid.has(check)) return false;
      const isRecorded = await isDone(
        change({
          order,
          request: recorded,
          key: { member: "idempotencyKey", prefix: "restaurant-payment" },
          // Added last: it can change once the sales are read, and a payment that is sent again stays the same one.
          send: (request) =>
            restaurantClient.restaurantAccountRecordPayment({
              ...request,
              financeWalletId: services.getTransferAccountId(),
            }),
          // The change to hand back comes before the result: after 5,000 of change the notice
          // starts with "Devuelta:".
          done: (answer) => describeCashChange(cashChange) + describePayment(answer),
          refused: "No fue posible registrar el pago.",
        }),
      );
      // Marked after a success alone, so a payment that failed can be tried again at once.
      if (isRecorded) justPaid.add(check);
      return isRecorded;
    },

    onAccountReverse: (order, reversal) =>
      isDone(
        change({
          order,
          request: { ...reversal },
          key: { member: "idempotencyKey", prefix: "restaurant-reversal" },
          send: (request) => restaurantClient.restaurantAccountReversePayment(request),
          // Puts the notice together from what the answer reports. A returned tip ends early,
          // since it reopens no balance and needs no advice on waiving. With 12 points taken back,
          // the text gains "Se retiraron 12 puntos asociados."; missing or unreadable points count
          // as 0 and add nothing.
          done({ loyaltyReversal, isOfClosedYear, paid }) {
            const closed = isOfClosedYear
              ? " El año de este pago ya está cerrado: anota la devolución en Finanzas."
              : "";
            if (reversal.isTip) return `Propina devuelta. La cuenta sigue pagada.${closed}`;
            const points = Number(toFields(loyaltyReversal).points) || 0;
            const taken = points > 0 ? ` Se retiraron ${points} puntos asociados.` : "";
            // Whoever can't waive is told whom to ask, unless the account is still paid after the
            // reversal.
            const rest = paid === true || services.mayWaive() ? "" : ` ${ASK_TO_WAIVE}`;
            return `Reversión registrada y saldo reabierto sin modificar inventario.${taken}${closed}${rest}`;
          },
          refused: "No fue posible reversar el pago.",
        }),
      ),

    onAccountWaive: (order, waiver) =>
      isDone(
        change({
          order,
          request: { ...waiver },
          key: { member: "actionId", prefix: "account-waiver" },
          send: (request) => restaurantClient.restaurantAccountWaiveRest(request),
          done: () => "El saldo de esta cuenta no se cobrará.",
          refused: "No fue posible dejar de cobrar este saldo.",
        }),
      ),

    // The check's id is enough: no amount is sent, and the new balance comes with the answer.
    onAccountCancelWaiver: (order, checkId) =>
      isDone(
        change({
          order,
          request: { checkId },
          key: { member: "actionId", prefix: "account-waiver-cancel" },
          send: (request) => restaurantClient.restaurantAccountCancelWaiver(request),
          done: () => "El saldo de esta cuenta vuelve a estar por cobrar.",
          refused: "No fue posible volver a cobrar este saldo.",
        }),
      ),

    // A lookup changes nothing, so it neither holds the order nor needs a key. A guest without an
    // account gives an object with account undefined, while false means that the question failed.
    async onLoyaltyGetAccount(customerId) {
      const { request, tell } = beginVisit(services);
      try {
        const answer = toFields(await restaurantClient.restaurantLoyaltyGetAccount({ ...request, customerId }));
        return { account: readLoyaltyAccount(answer.account) };
      } catch (error) {
        tell(describeFailure(error, "No fue posible consultar los puntos."), "error");
        return false;
      }
    },

    // An empty customerId removes the link. The customer that this device last saw on the check is
    // sent along as expectedCustomerId.
    onLoyaltyLink: (order, check, { customerId, consentAccepted }) =>
      changePoints(
        change({
          order,
          request: { checkId: check.id, customerId, expectedCustomerId: check.customerId, consentAccepted },
          key: { member: "actionId", prefix: "loyalty-link" },
          send: (request) => restaurantClient.restaurantLoyaltyLinkCheck(request),
          done: () =>
            customerId ? "Cliente vinculado al programa de puntos." : "Cliente desvinculado de esta cuenta.",
          refused: "No fue posible vincular el cliente.",
        }),
      ),

    onLoyaltyRedeem: (order, check, points) =>
      changePoints(
        change({
          order,
          request: { checkId: check.id, points },
          key: { member: "actionId", prefix: "loyalty-redeem" },
          send: (request) => restaurantClient.restaurantLoyaltyRedeem(request),
          // The cloud's number wins over the one asked for: if 100 are asked and it answers 80,
          // the notice says 80. Without a usable number, it says 100.
          done: (answer) => `${Number(answer.points) || points} puntos aplicados como descuento.`,
          refused: "No fue posible redimir los puntos.",
        }),
      ),

    onLoyaltyCancelRedemption: (order, check) =>
      changePoints(
        change({
          order,
          request: { checkId: check.id },
          key: { member: "actionId", prefix: "loyalty-cancel" },
          send: (request) => restaurantClient.restaurantLoyaltyCancelRedemption(request),
          done: () => "Puntos devueltos al cliente.",
          refused: "No fue posible devolver los puntos.",
        }),
      ),
  };
}

/** What each kind of change here leaves in the account. */
const listKnownMoney = ({ account }: RestaurantOrder) => [
  account?.payments.map(({ id, refundedAmount }) => [id, refundedAmount]),
  account?.checks.map(({ customerId, loyaltyRedemptionPoints, waivedAmount }) => [
    customerId,
    loyaltyRedemptionPoints,
    waivedAmount,
  ]),
];

/** Hands a check to the till. If its sums don't add up, says so here, where they can be corrected. */
function handToTill(
  { showNotification, settleAtTill }: AccountServices,
  handed: Omit<Parameters<typeof buildRestaurantCheckSettlement>[0], "nonce">,
): boolean {
  // An order without an id ends here without a notice.
  if (!handed.order.id) return false;
  try {
    // Built inside the try because sums that don't match throw. A new nonce is made each time a
    // check is handed over.
    settleAtTill(buildRestaurantCheckSettlement({ ...handed, nonce: generateShortId() }));
    // True means that the till has the check, not that it has been paid.
    return true;
  } catch (error) {
    showNotification(describeFailure(error, "No fue posible cargar la cuenta en POS."), "error");
    return false;
  }
}

/**
 * Without a created sale the payment was a part of the balance. With one, the account is settled,
 * and the text depends on whether the fiscal document is still pending and ends with the points
 * earned.
 */
function describePayment(answer: Answer): string {
  if (answer.saleCreated !== true) return "Abono registrado. El saldo real quedó actualizado.";
  const settled =
    answer.fiscalDocumentStatus === "pending_provider"
      ? "Cuenta liquidada en POS. Documento pendiente del proveedor fiscal."
      : "Cuenta liquidada y venta registrada sin descontar inventario otra vez.";
  return settled + describeEarnedPoints(answer);
}

/**
 * Without a customerId there is no account to show. With one, unreadable points become 0, so the
 * caller always has a number.
 */
function readLoyaltyAccount(stored: unknown): LoyaltyAccount | undefined {
  const { customerId, availablePoints } = toFields(stored);
  return customerId ? { customerId: toText(customerId), availablePoints: Number(availablePoints) || 0 } : undefined;
}

/** All orders of a table share its account: each of them shows what the cloud has answered about it. */
export function showAccount(queue: QueueStore, answer: Answer): void {
  // An answer without a readable account leaves the orders as they were.
  const account = readRestaurantAccount(answer.account);
  if (!account) return;
  const { balanceDue } = account;
  // Anything but a plain true counts as unpaid.
  const paid = answer.paid === true;
  for (const { orderId, restaurantStatus, paymentStatus } of asArray(answer.orders).map(toFields)) {
    // Each patch starts from the state left by the one before. The orders get the balance of the
    // whole account, not a share: after 20,000 of 50,000, an order listed without a payment status
    // shows 30,000 and "partial". An order whose answer has no restaurantStatus keeps its own.
    queue.setState((held) =>
      patchReadOrder(held, toText(orderId), (order) => ({
        ...order,
        account,
        balanceDue,
        paid,
        paymentStatus: toText(paymentStatus) || (paid ? "paid" : "partial"),
        restaurantStatus: restaurantStatus ? getRestaurantOrderStatus(restaurantStatus) : order.restaurantStatus,
      })),
    );
  }
}
