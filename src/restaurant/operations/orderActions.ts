/*
 * Carries out what the staff do to an order and merges the cloud's answers into the queue. Changes
 * of a status, a line or a ticket first check that they apply, then hand `changeOrder` the
 * request, a way to send it, a way to merge the answer and a text for each outcome. Taking a
 * missing dish off goes straight to the cloud instead and is not kept for later. The merge
 * functions build a new order from the one known and fall back on its values where the answer is
 * silent. The actions resolve to false when nothing was changed.
 */
import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { measureSlowOperation } from "../../core/diagnostics/slowOperations";
import { toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import { showAccount } from "../account/accountActions";
import { describeOverpaid, readRestaurantAccount } from "../account/restaurantAccount";
import {
  isBlockedByAllergy,
  type KitchenLineAction,
  type KitchenLineOptions,
  type KitchenTicketAction,
  suitsKitchenAction,
} from "../kitchen/kitchenActions";
import { type KitchenLine, normalizeKitchenLine } from "../kitchen/kitchenLines";
import type { KitchenStation } from "../kitchen/stations";
import { getRestaurantOrderStatus, type RestaurantOrderStatus } from "../orders/orderContract";
import { type RestaurantOrder, readRestaurantDelivery } from "../orders/restaurantOrder";
import { holdOrder, patchReadOrder, type QueueStore } from "./operationsQueue";
import type { StatusChangeDetails } from "./operationsState";
import { createOrderChangeTurns } from "./orderChangeTurns";
import { createActionId } from "./ownActions";
import { awaitAnswer, beginVisit, type OperationsServices } from "./shellServices";

const SLOW_TICKET_MS = 1_200;

const ticketTexts: Record<KitchenTicketAction, string> = {
  start: "Ticket reclamado e iniciado.",
  ready: "Ticket marcado listo.",
  fire: "Curso disparado a producción.",
  hold: "Curso retenido.",
  requeue: "Ticket devuelto a cola.",
};

/** What is done to an order in the kitchen, at the pass and at the till. Each works without a network. */
export function createOrderActions(queue: QueueStore, services: OperationsServices) {
  const { changeOrder, keepUnanswered } = createOrderChangeTurns(queue, services);
  // A function rather than a value, since a reading may replace the stations between the press and
  // the merge of its answer.
  const getStations = () => queue.getState().operations.stations;

  // Gives false without a notice if the order has no id or is still held by an earlier press.
  async function updateRestaurantOrderStatus(
    order: RestaurantOrder,
    nextStatus: RestaurantOrderStatus,
    { reason = "", cancellationType = "cancel" }: StatusChangeDetails = {},
  ): Promise<boolean> {
    // The next button may already stand where this one was.
    if (!order.id || queue.getState().updatingOrderId === order.id) return false;
    // Set before anything is awaited, so a double tap finds the order held. The queue has room for
    // one held id: if another order is held meanwhile, this release leaves that hold alone.
    const release = holdOrder(queue, order.id);
    try {
      // The `await` matters: without it `finally` would release the order as soon as the request
      // had begun.
      return await changeOrder({
        order,
        kind: "status_update",
        actionId: createActionId("status"),
        request: { nextStatus, expectedStatus: order.restaurantStatus, reason: reason.trim(), cancellationType },
        send: (request) => restaurantClient.restaurantOrderUpdateStatus(request),
        // `nextStatus` fills in where the answer names no status, so an empty answer still moves
        // the order on.
        merge: (known, answer) => mergeStatus(known, answer, { nextStatus, stations: getStations() }),
        texts: {
          offline: "Cambio guardado localmente. Se validará contra caja y cocina al reconectar.",
          done: (answer) =>
            toFields(answer).closed === true ? "Orden cerrada correctamente." : "Estado del pedido actualizado.",
          kept: "La conexión falló; el cambio quedó en la cola local para reconciliar.",
          refused: "No fue posible actualizar el estado del pedido.",
        },
      });
    } finally {
      release();
    }
  }

  // Takes no hold on the order, unlike a status change, so several dishes can be pressed in a row;
  // `changeOrder` sends them one after the other.
  async function updateKitchenLine(
    order: RestaurantOrder,
    line: KitchenLine,
    action: KitchenLineAction,
    options: KitchenLineOptions = {},
  ): Promise<boolean> {
    const { lineIndex, kitchen } = line;
    // `lineIndex` is how the request and the merge find the line, so it has to be a whole number.
    // An action that doesn't suit the line ends here without a notice.
    if (!order.id || !Number.isInteger(lineIndex) || !suitsKitchenAction(line, action)) return false;
    // Asked after the check above, so the allergy notice appears just for an action that the line
    // could otherwise take.
    if (isBlockedByAllergy(line, action)) {
      services.showNotification("Confirma la alerta de alergia antes de iniciar.", "error");
      return false;
    }
    const { stationId, courseId, seatLabel, prepMinutes, note, missingReason } = options;
    // Names the fields one by one, so that nothing else the caller's object may carry gets into
    // the request.
    const details = { stationId, courseId, seatLabel, prepMinutes, note, missingReason };
    return changeOrder({
      order,
      kind: "line_update",
      actionId: createActionId("kds"),
      request: { lineIndex, action, expectedRevision: kitchen.revision, ...details },
      send: (request) => restaurantClient.restaurantOrderUpdateLine(request),
      merge(known, answer) {
        // The pressed line's index goes last and wins over one in the answer. If the answer has no
        // `kitchen` for the line, `mergeLines` leaves the line as it was.
        return mergeLines(known, answer, [{ ...toFields(toFields(answer).line), lineIndex }], getStations());
      },
      texts: {
        offline: "Cambio de cocina guardado localmente y pendiente de reconciliar.",
        done:
          action === "missing"
            ? "Faltante registrado sin alterar cobros ni inventario."
            : "Artículo de cocina actualizado.",
        kept: "La conexión falló; el cambio de cocina quedó protegido localmente.",
        refused: "No fue posible actualizar el artículo.",
      },
    });
  }

  /** Changes only the lines that the action suits: a soup that is ready isn't cooked again with the rest. */
  async function updateKitchenTicket(
    order: RestaurantOrder,
    lines: readonly KitchenLine[],
    action: KitchenTicketAction,
    stationId = "all",
    { courseId = "" }: { courseId?: string } = {},
  ): Promise<boolean> {
    const suitable = lines.filter((line) => suitsKitchenAction(line, action));
    if (!order.id || suitable.length === 0) return false;
    // One open alert stops the whole ticket: the other lines aren't sent either.
    if (suitable.some((line) => isBlockedByAllergy(line, action))) {
      services.showNotification("Confirma todas las alertas de alergia antes de iniciar.", "error");
      return false;
    }
    // Lists the suitable lines alone, with the revisions the caller saw. For a queued stew at
    // index 0 and a finished juice at index 1, "start" sends `[{ lineIndex: 0, revision: 0 }]`.
    const expectedRevisions = suitable.map(({ lineIndex, kitchen }) => ({ lineIndex, revision: kitchen.revision }));
    return changeOrder({
      order,
      kind: "ticket_update",
      actionId: createActionId("ticket"),
      request: { action, stationId, courseId: courseId.trim(), expectedRevisions },
      // The measurement wraps the request itself, so time spent before `send` is called doesn't
      // count as slowness.
      send: (request) =>
        measureSlowOperation(
          "restaurant.kds.ticket_update",
          () => restaurantClient.restaurantOrderUpdateTicket(request),
          { module: "restaurants", action, thresholdMs: SLOW_TICKET_MS },
        ),
      merge: (known, answer) => mergeLines(known, answer, asArray(toFields(answer).items), getStations()),
      texts: {
        offline: "Ticket guardado localmente. Se aplicará en orden al reconectar.",
        done: ticketTexts[action],
        kept: "La conexión falló; el ticket quedó protegido en la cola local.",
        refused: "No fue posible actualizar el ticket.",
      },
    });
  }

  /** Stock and the guest's check change with it, so that the cloud has to be there. */
  async function removeMissingLine(order: RestaurantOrder, line: KitchenLine): Promise<boolean> {
    // Taken before the request, so that `isCurrent` can tell afterwards whether the answer still
    // belongs to the queue on the screen.
    const { request, isCurrent, tell } = beginVisit(services);
    const reason = line.kitchen.missingReason || "Faltante en cocina";
    const actionId = createActionId("correct");
    const correction = { ...request, orderId: order.id, lineId: line.lineId, quantity: 0, reason, actionId };
    try {
      // Thrown inside the `try` so that it ends like a refusal by the cloud: the person is told
      // and the result is false.
      if (!services.isOnline()) throw new Error("Conéctate para retirar un producto del pedido.");
      const answer = await awaitAnswer(restaurantClient.restaurantStaffCorrectOrder(correction));
      if (isCurrent()) {
        // Patches the order as it was read, not just as it is shown, so later changes are laid
        // over the corrected one. If the answer cancels an open order, it leaves the queue here.
        queue.setState((held) => patchReadOrder(held, order.id, (known) => mergeRemoval(known, line, answer)));
        // All orders of a table are on one account.
        showAccount(queue, toFields(answer));
      }
      tell(`Producto retirado y existencias restauradas.${describeMoneyLeft(toFields(answer))}`);
      return true;
    } catch (error) {
      tell(describeFailure(error, "No fue posible corregir el producto."), "error");
      return false;
    }
  }

  return { removeMissingLine, updateRestaurantOrderStatus, updateKitchenLine, updateKitchenTicket, keepUnanswered };
}

/** Nobody looks at the account again once the order is off the board. */
function describeMoneyLeft({ account, restaurantStatus }: Record<string, unknown>): string {
  // The result is appended to a finished sentence, hence the leading space below and the empty
  // text when nothing is overpaid.
  const overpaid = describeOverpaid(readRestaurantAccount(account));
  if (!overpaid) return "";
  return restaurantStatus === "canceled" ? ` ${overpaid} El pedido está en «Pedidos cerrados».` : ` ${overpaid}`;
}

interface StatusChange {
  nextStatus: RestaurantOrderStatus;
  stations: readonly KitchenStation[];
}

/**
 * A list of items in the answer replaces the order's items as a whole, while an empty or absent
 * one keeps them. `paid` can become true here but isn't cleared.
 */
function mergeStatus(order: RestaurantOrder, answer: unknown, { nextStatus, stations }: StatusChange): RestaurantOrder {
  const { restaurantStatus, restaurantDelivery, paymentStatus, items } = toFields(answer);
  const lines = asArray(items);
  return {
    ...order,
    restaurantStatus: getRestaurantOrderStatus(firstText(restaurantStatus, nextStatus)),
    restaurantDelivery: readRestaurantDelivery(restaurantDelivery) ?? order.restaurantDelivery,
    paymentStatus: toText(paymentStatus) || order.paymentStatus,
    paid: paymentStatus === "paid" || order.paid,
    items: lines.length > 0 ? lines.map((line, index) => normalizeKitchenLine(line, index, stations)) : order.items,
  };
}

/**
 * The total is tested by type because 0 is a valid one: with `||`, an order whose last dish went
 * would keep its old total.
 */
function mergeRemoval(order: RestaurantOrder, { lineId }: KitchenLine, answer: unknown): RestaurantOrder {
  const { restaurantStatus, total } = toFields(answer);
  return {
    ...order,
    restaurantStatus: getRestaurantOrderStatus(firstText(restaurantStatus, order.restaurantStatus)),
    total: typeof total === "number" ? total : order.total,
    items: order.items.filter((item) => item.lineId !== lineId),
  };
}

/** Takes over only what the kitchen did with the lines of the answer. */
function mergeLines(
  order: RestaurantOrder,
  answer: unknown,
  answered: readonly unknown[],
  stations: readonly KitchenStation[],
): RestaurantOrder {
  // Keyed by `lineIndex`, so an answer may hold some of the lines in any order. Entries without
  // `kitchen` are dropped first, and of two for the same line the later one counts.
  const states = new Map(
    answered
      .filter((line) => toFields(line).kitchen)
      .map((line, index) => normalizeKitchenLine(line, index, stations))
      .map(({ lineIndex, kitchen }) => [lineIndex, kitchen]),
  );
  // With two lines ready at revision 2 and an answer of "queued", revision 3, for index 0, the
  // first line becomes queued and the second stays ready. Names and other fields of both stay as
  // they were.
  return {
    ...order,
    restaurantStatus: getRestaurantOrderStatus(firstText(toFields(answer).restaurantStatus, order.restaurantStatus)),
    items: order.items.map((line) => ({ ...line, kitchen: states.get(line.lineIndex) ?? line.kitchen })),
  };
}
