import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { asArray, toText } from "../../core/rules/text";
import { shareRunning } from "../../core/runtime/shareRunning";
import { withTimeout } from "../../core/runtime/timeLimits";
import { enqueueOutboxOperation } from "../../local-first/outbox";
import { printReceipt } from "../../sales/receipts/paper/printReceipt";
import type { ReceiptPrintRequest } from "../../sales/receipts/receipt";
import { recordDeviceHealthEvent } from "../devices/deviceHealth";
import { notePrint, type OrderChange } from "../offline/orderChanges";
import { isRestaurantConflictError, isRetryableNetworkError } from "../offline/restaurantErrors";
import { buildRestaurantOperationOutboxOperation } from "../offline/restaurantOutbox";
import { patchReadOrder, type QueueStore, showOrders } from "../operations/operationsQueue";
import type { TicketPrintType } from "../operations/operationsState";
import { createActionId } from "../operations/ownActions";
import { beginVisit, GO_ON_AFTER_MS, type OperationsServices } from "../operations/shellServices";
import { type RestaurantOrder, wasTicketPrinted } from "../orders/restaurantOrder";
import { buildKitchenTicketPrintJob, type KitchenTicketPrintJob } from "./stationTicket";

interface PrintServices extends OperationsServices {
  /** Whose ticket it is. */
  readStoreHeader(): Pick<ReceiptPrintRequest, "storeName" | "storeAddress" | "storeLogo" | "settings">;
}

interface PrintOptions {
  printType?: TicketPrintType;
  lineIndexes?: readonly number[];
}

interface Ticket {
  order: RestaurantOrder;
  stationId: string;
  reason: string;
  printType: TicketPrintType;
  lineIndexes: readonly number[];
}

/**
 * Prints what a station has to prepare, once:
 *
 *   the ticket is made ──> the cloud notes it, or refuses ──> paper
 *                     └──> without a network: paper ──> kept for the cloud
 */
export function createTicketPrinting(queue: QueueStore, services: PrintServices) {
  /** Tickets that the cloud may know of, and that no paper has come out for: the next try is the same one. */
  const unprinted = new Map<string, string>();

  async function print(key: string, ticket: Ticket): Promise<boolean> {
    const { order, stationId, reason, printType, lineIndexes } = ticket;
    const { author, request: place, profileName, isCurrent, tell } = beginVisit(services);
    const actionId = unprinted.get(key) ?? createActionId("print");
    const request = { ...place, orderId: order.id, stationId, reason, printType, lineIndexes, actionId };
    let isOnPaper = false;
    const putOnPaper = async (job: KitchenTicketPrintJob) => {
      await sendToPrinter({ ...services.readStoreHeader(), ...job });
      isOnPaper = true;
      unprinted.delete(key);
      layOver(undefined);
    };
    /** How the ticket stands while the cloud's orders don't tell it rightly. */
    const layOver = (state: Pick<OrderChange, "isKept" | "isOwed" | "settledAt"> | undefined) => {
      if (!isCurrent()) return;
      const actor = { now: new Date().toISOString(), profileId: author.profileId, profileName };
      const change = { actionId, orderId: order.id, kind: "print_register", request, actor } as const;
      queue.setState((held) => {
        const others = held.changes.filter((known) => known.actionId !== actionId);
        return showOrders(held, { changes: state ? [...others, { ...change, ...state }] : others });
      });
    };
    const patch = (change: (known: RestaurantOrder) => RestaurantOrder) => {
      if (isCurrent()) queue.setState((held) => patchReadOrder(held, order.id, change));
    };
    try {
      const { stations } = queue.getState().operations;
      const { settings } = services.readStoreHeader();
      const job = buildKitchenTicketPrintJob({ ...ticket, stations, settings });
      if (services.isOnline()) {
        unprinted.set(key, actionId);
        const answer = await register(request);
        await putOnPaper(job);
        patch((known) => notePrintAnswer(known, stationId, answer));
        // A reading that began before doesn't know of it, and would offer the ticket once more.
        layOver({ isKept: false, settledAt: Date.now() });
        tell("Comanda enviada al flujo de impresión del dispositivo.");
        return true;
      }
      if (printType !== "initial" || wasTicketPrinted(order, stationId)) {
        throw new Error(
          "Las reimpresiones y comandas especiales requieren conexión para validar autorización antes de imprimir.",
        );
      }
      await putOnPaper(job);
      // From here on the ticket counts as printed, even if the device can't keep that for the cloud: nobody should cook
      // from a second one.
      layOver({ isKept: false });
      const kind = "print_register";
      const input = { ...author, order, kind, actionId, callablePayload: request } as const;
      await enqueueOutboxOperation(buildRestaurantOperationOutboxOperation(input));
      layOver({ isKept: true });
      tell("Comanda impresa y registro guardado para reconciliar al volver la conexión.");
      return true;
    } catch (error) {
      // The cloud may have noted it: the board goes on to offer it, until paper has come out.
      if (!isOnPaper && printType === "initial" && unprinted.has(key) && !isRestaurantConflictError(error))
        layOver({ isKept: false, isOwed: true });
      const message = isOnPaper
        ? "La comanda se imprimió, pero no se pudo guardar su registro local. Reconcilia manualmente al volver la conexión."
        : describeFailure(error, "No fue posible imprimir la comanda.");
      tell(message, "error");
      return false;
    }
  }

  /** Prints one ticket at a time. A second press while the printer is slow gets the ticket that is on its way. */
  const printOnce = shareRunning(print);

  return function printKitchenTicket(
    order: RestaurantOrder,
    stationId = "all",
    reason = "",
    { printType, lineIndexes = [] }: PrintOptions = {},
  ): Promise<boolean> {
    // The card that was pressed may be older than a ticket printed since.
    const known = queue.getState().orders.find(({ id }) => id === order.id) ?? order;
    const type = printType ?? (wasTicketPrinted(known, stationId) ? "reprint" : "initial");
    const key = [services.getVisit(), order.id, stationId, type, ...lineIndexes].join(":");
    return printOnce(key, { order: known, stationId, reason: reason.trim(), printType: type, lineIndexes });
  };
}

const MOST_TRIES = 2;

/** Most often only the answer was lost: it is there when somebody asks again. */
async function register(request: object, tries = 1): Promise<unknown> {
  try {
    return await withTimeout(restaurantClient.restaurantOrderRegisterPrint(request), GO_ON_AFTER_MS);
  } catch (error) {
    if (!isRetryableNetworkError(error)) throw error;
    if (tries < MOST_TRIES) return register(request, tries + 1);
    throw new Error("Sin respuesta: la comanda no salió. Pulsa otra vez y saldrá una sola.");
  }
}

async function sendToPrinter(request: ReceiptPrintRequest): Promise<void> {
  try {
    await printReceipt(request);
    recordDeviceHealthEvent("print", "ok");
  } catch (error) {
    recordDeviceHealthEvent("print", "failed");
    throw error;
  }
}

function notePrintAnswer(order: RestaurantOrder, stationId: string, answer: unknown): RestaurantOrder {
  const { printCount, printedStations, printedAt } = toFields(answer);
  const noted = notePrint(order, stationId, toText(printedAt) || order.lastPrintedAt);
  return {
    ...noted,
    printCount: Number(printCount) || noted.printCount,
    printedStations: Array.isArray(printedStations) ? asArray(printedStations).map(toText) : noted.printedStations,
  };
}
