import { toText } from "../../src/core/rules/text";
import { toStationId } from "../../src/restaurant/kitchen/stations";
import type { TicketPrintType } from "../../src/restaurant/operations/operationsState";
import { type RestaurantOrder, wasTicketPrinted } from "../../src/restaurant/orders/restaurantOrder";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";
import { requireCapability, type StaffAtWork } from "./openRestaurant";
import { changeRestaurantOrder, findRestaurantOrder } from "./restaurantOrders";

const PRINT_TYPES: readonly TicketPrintType[] = ["initial", "reprint", "change", "cancellation"];
const MOST_NOTED_PRINTS = 40;

/**
 * Records that a kitchen ticket is printed. Each station gets only one first ticket of an order, since another would
 * have a dish cooked twice. Any other ticket has to say what it is, and needs the right to print it.
 */
export function registerPrint(staff: StaffAtWork, request: PlainRecord): PlainRecord {
  const { stored, order } = findRestaurantOrder(staff, readText(request, "orderId"));
  const stationId = toStationId(request.stationId) || "all";
  const reason = toText(request.reason).trim().slice(0, 180);
  const printType = readPrintType(request, order, stationId);
  if (printType === "initial") requireFirstTicket(staff, order, stationId);
  else {
    requireCapability(staff, "reprint");
    if (!reason) throw new ServiceError("INVALID_ARGUMENT", "Escribe el motivo de la impresión.");
  }
  const { draft, profile } = staff;
  const printCount = order.printCount + 1;
  const printedStations = [...new Set([...(order.printedStations ?? []), stationId])];
  const print = { number: printCount, printType, stationId, reason, printedAt: draft.now, profileName: profile.name };
  const changes = {
    printCount,
    printedStations,
    lastPrintedAt: draft.now,
    prints: [...readRecords(stored, "prints"), print].slice(-MOST_NOTED_PRINTS),
  };
  changeRestaurantOrder(staff, stored.id, changes, { reason: "ticket-printed" });
  return { printCount, printedStations, printedAt: draft.now };
}

function readPrintType({ printType }: PlainRecord, order: RestaurantOrder, stationId: string): TicketPrintType {
  const known = PRINT_TYPES.find((type) => type === printType);
  return known ?? (wasTicketPrinted(order, stationId) ? "reprint" : "initial");
}

function requireFirstTicket(staff: StaffAtWork, order: RestaurantOrder, stationId: string): void {
  requireCapability(staff, "kitchen", "cashier", "update");
  if (order.restaurantStatus === "canceled") {
    throw new ServiceError("FAILED_PRECONDITION", "Este pedido está anulado: no lo prepares.");
  }
  if (!wasTicketPrinted(order, stationId)) return;
  const whose = stationId === "all" ? "de este pedido" : "de esta estación";
  throw new ServiceError(
    "FAILED_PRECONDITION",
    `La comanda ${whose} ya se imprimió. Para sacarla otra vez, actualiza los pedidos, pulsa “Reimprimir” y escribe el motivo.`,
  );
}
