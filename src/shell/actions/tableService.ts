/*
 * Loads the code behind a restaurant's tables only when one of its operations is called. Each
 * method awaits the same import, passes its arguments to the method of the same name and returns
 * its result. A failed import rejects the call with the message in Spanish, before the operation
 * has begun.
 */
import type { TableService } from "../../pos/tableService/tableService";

/** A shop's till does without their code. */
const loadService = () =>
  import("./restaurantOperations").then(
    ({ tableService }) => tableService,
    () => Promise.reject(new Error("No fue posible abrir las mesas. Revisa la conexión e inténtalo de nuevo.")),
  );

/** A restaurant's tables, for its till. */
export const tableService: TableService = {
  listTables: async () => (await loadService()).listTables(),
  sendTicket: async (ticket) => (await loadService()).sendTicket(ticket),
  keepTicket: async (ticket) => (await loadService()).keepTicket(ticket),
  transferTable: async (...transfer) => (await loadService()).transferTable(...transfer),
  relocateTable: async (...move) => (await loadService()).relocateTable(...move),
  correctOrder: async (correction) => (await loadService()).correctOrder(correction),
  markServed: async (orderId) => (await loadService()).markServed(orderId),
  settleCall: async (requestId) => (await loadService()).settleCall(requestId),
};
