/*
 * Lists a restaurant's tables and sends tickets and table actions to the cloud, with the device as
 * fallback for the list and for new tickets. A list from the cloud refreshes the device's copy,
 * and a ticket that is sent or kept marks its table there as occupied, so that a later offline
 * list shows it. Tickets that the network holds up go to the outbox. Those still waiting for an
 * answer sit in a shared set, from which keepUnansweredTickets can store them. The other actions
 * have no fallback: their errors reach the caller.
 */
import { restaurantClient } from "../../core/backend/backendClients";
import { toCloudTime } from "../../core/backend/cloudTime";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { readAmount, toNumber } from "../../core/rules/recordAmounts";
import { asArray, toText } from "../../core/rules/text";
import { withTimeout } from "../../core/runtime/timeLimits";
import { enqueueOutboxOperation } from "../../local-first/outbox";
import type { TableList, TableService, WaiterTicket } from "../../pos/tableService/tableService";
import { cacheRestaurantTables, occupyCachedTable, readCachedRestaurantTables } from "../offline/operationsCopy";
import { isRetryableNetworkError } from "../offline/restaurantErrors";
import { buildWaiterOrderOutboxOperation } from "../offline/restaurantOutbox";
import { createActionId } from "../operations/ownActions";
import { readRestaurantTables } from "../operations/restaurantTables";
import { awaitAnswer, beginVisit, GO_ON_AFTER_MS, type OperationsServices } from "../operations/shellServices";
import { readStaffTable } from "./staffTable";
import { normalizeTicketItems } from "./ticketItems";

/** A restaurant's tables for its sale screen: in the cloud, or on the device until the cloud can be reached. */
export function createTableService(services: OperationsServices) {
  // Called at the start of an action and not once per service, since the person and the restaurant
  // can change while the service lives.
  const open = () => beginVisit(services);
  const unanswered = new Set<() => Promise<void>>();

  async function keepTicket(ticket: WaiterTicket, { author } = open()): Promise<void> {
    const items = normalizeTicketItems(ticket.items);
    // The normalized items come last, so that they replace the raw ones of the ticket.
    await enqueueOutboxOperation(buildWaiterOrderOutboxOperation({ ...author, ...ticket, items }));
    // The ticket is already in the outbox here, so a copy that can't be updated must not make it
    // look unsaved.
    await occupyCachedTable(author, ticket).catch(() => {});
  }

  async function readCopy(): Promise<TableList | undefined> {
    const known = await readCachedRestaurantTables(open().author);
    // An empty copy counts as none, so that the caller reports a failure instead of showing a
    // restaurant without tables.
    if (!known?.tables.length) return undefined;
    // Transfers, corrections and serving go to the cloud alone, hence a copy offers none of them.
    return {
      tables: known.tables.map(readStaffTable),
      transferTargets: [],
      canTransfer: false,
      canCorrect: false,
      canServe: false,
      copy: known.stale ? "stale" : "fresh",
    };
  }

  async function readCloud(): Promise<TableList> {
    const { author, request } = open();
    const answer = toFields(await withTimeout(restaurantClient.restaurantStaffListTables(request), GO_ON_AFTER_MS));
    // Not awaited: the list doesn't wait for the device's storage, and still appears if storing it
    // fails.
    void cacheRestaurantTables(author, readRestaurantTables(answer.tables)).catch(() => {});
    return {
      tables: asArray(answer.tables)
        .map(readStaffTable)
        .filter(({ id }) => id),
      transferTargets: asArray(answer.transferTargets).map(readWaiter),
      canTransfer: answer.canTransfer === true,
      canCorrect: answer.canCorrect === true,
      canServe: answer.canServe === true,
      copy: "",
    };
  }

  const tableService: TableService = {
    async listTables() {
      if (!services.isOnline()) {
        const copy = await readCopy();
        if (copy) return copy;
        throw new Error("Conéctate una vez para guardar las mesas de este restaurante en el dispositivo.");
      }
      try {
        return await readCloud();
      } catch (error) {
        // The device believes that it has a network: guests wait all the same.
        const copy = isRetryableNetworkError(error) ? await readCopy().catch(() => undefined) : undefined;
        if (copy) return copy;
        // Reached by refusals, which a copy must not hide, and by network errors when the copy is
        // missing, empty or unreadable. The cloud's error is thrown, not that of the copy.
        throw error;
      }
    },

    async sendTicket(ticket) {
      // Somebody may take over the phone while the answer is missing, under another name and perhaps in another
      // restaurant.
      const visit = open();
      // A new closure for each call, bound to the visit from before the request. It is also the
      // entry in the set, so one ticket's end never removes another that is still under way.
      const keep = () => keepTicket(ticket, visit);
      if (!services.isOnline()) {
        // If the device has no room for the ticket, it exists nowhere, and can still be changed.
        return keep().then(
          () => ({ kind: "kept", wasTried: false }),
          (error) => ({ kind: "refused", reason: describeFailure(error, "") }),
        );
      }
      const { tableId, accountId, guestCount, idempotencyKey, orderNote } = ticket;
      const items = normalizeTicketItems(ticket.items);
      const takenAt = toCloudTime(ticket.takenAt);
      const order = { tableId, accountId, takenAt, guestCount, idempotencyKey, orderNote, items };
      // Added before the request leaves, so that the ticket can be stored at any moment of the
      // wait.
      unanswered.add(keep);
      try {
        const sending = restaurantClient.restaurantStaffCreateOrder({ ...visit.request, ...order });
        const answer = toFields(await withTimeout(sending, GO_ON_AFTER_MS));
        const { orderNumber, queuedInRound, readyCount, joinedCount } = answer;
        // The answer's account replaces the ticket's, so that the copy has the one the cloud
        // reported. Errors end here: in the catch below, one would report the order as refused or
        // kept although the cloud has taken it.
        await occupyCachedTable(visit.author, { ...ticket, accountId: toText(answer.accountId) }).catch(() => {});
        return {
          kind: "sent",
          orderNumber: toText(orderNumber),
          queuedInRound: queuedInRound === true,
          readyCount: toNumber(readyCount),
          joinedCount: toNumber(joinedCount),
          total: readAmount(answer.total),
        };
      } catch (error) {
        // Only network failures that may pass lead to the outbox. Any other goes back to the
        // waiter with its reason, and nothing is stored.
        if (!isRetryableNetworkError(error)) return { kind: "refused", reason: describeFailure(error, "") };
        // The first failure says more than that of the device's storage.
        await keep().catch(() => Promise.reject(error));
        // The request may have reached the cloud before its answer was lost, which wasTried tells
        // the caller. The stored ticket has the same idempotencyKey as the request.
        return { kind: "kept", wasTried: true };
      } finally {
        unanswered.delete(keep);
      }
    },

    // No visit is passed, so the default opens one now, whereas sendTicket hands over the one it
    // began with.
    keepTicket: (ticket) => keepTicket(ticket),

    async transferTable(tableId, targetProfileId) {
      const transfer = { ...open().request, tableId, targetProfileId };
      const answer = toFields(await awaitAnswer(restaurantClient.restaurantStaffTransferTable(transfer)));
      return { id: toText(answer.assignedProfileId), name: toText(answer.assignedProfileName) };
    },
    async relocateTable(sourceTableId, targetTableId, action) {
      const move = { ...open().request, sourceTableId, targetTableId, action };
      await awaitAnswer(restaurantClient.restaurantStaffRelocateTable(move));
    },
    async correctOrder(correction) {
      const actionId = createActionId("correct");
      await awaitAnswer(restaurantClient.restaurantStaffCorrectOrder({ ...open().request, ...correction, actionId }));
    },
    async settleCall(requestId) {
      await awaitAnswer(restaurantClient.restaurantServiceRequestResolve({ ...open().request, requestId }));
    },
    async markServed(orderId) {
      const actionId = createActionId("status");
      const served = { ...open().request, orderId, nextStatus: "served", actionId };
      await awaitAnswer(restaurantClient.restaurantOrderUpdateStatus(served));
    },
  };

  /** From here on, tickets without an answer outlive the page. One that is sent twice is a single ticket. */
  const keepUnansweredTickets = () => Promise.all([...unanswered].map((keep) => keep()));

  return { tableService, keepUnansweredTickets };
}

function readWaiter(stored: unknown) {
  const { id, name } = toFields(stored);
  return { id: toText(id), name: toText(name) };
}
