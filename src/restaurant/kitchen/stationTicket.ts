import type { Fields } from "../../core/rules/cloudValues";
import { formatDateAndTime } from "../../core/rules/dateTexts";
import { normalizeReceiptPrintSettings } from "../../sales/receipts/paper/printSettings";
import type { ReceiptItem, ReceiptPrintSettings, ReceiptSection } from "../../sales/receipts/receipt";
import { readDeliveryDetails } from "../delivery/deliveryDetails";
import type { TicketPrintType } from "../operations/operationsState";
import { describeCorrection, type OrderCorrection } from "../orders/corrections";
import {
  describeAllergens,
  getOrderKitchenLines,
  nameOrderTable,
  type RestaurantOrder,
} from "../orders/restaurantOrder";
import { describeCombo, KITCHEN_COURSES, type KitchenLine } from "./kitchenLines";
import { hasPaper, type KitchenStation } from "./stations";

export const kitchenTicketPrintTypes: Readonly<Record<TicketPrintType, string>> = {
  initial: "Comanda",
  reprint: "REIMPRESIÓN",
  change: "CAMBIO",
  cancellation: "ANULACIÓN",
};

/** What a station prepares for one order, ready for the printer. */
export interface KitchenTicketPrintJob {
  settings: ReceiptPrintSettings;
  sections: ReceiptSection[];
  printerTarget: string;
  printType: TicketPrintType;
}

interface TicketRequest {
  order: RestaurantOrder;
  stations: readonly KitchenStation[];
  /** "all" is the whole order's ticket. */
  stationId?: string;
  /** The store's record, or its settings for receipts. */
  settings?: ReceiptPrintSettings | Fields;
  printType?: TicketPrintType;
  reason?: string;
  /** Prints only these lines. */
  lineIndexes?: readonly number[];
}

const LONGEST_REASON = 180;

/** Fails with a text for whoever pressed when there is nothing to print. */
export function buildKitchenTicketPrintJob(request: TicketRequest): KitchenTicketPrintJob {
  const { order, stations, stationId = "all", printType = "initial", reason = "" } = request;
  const station = stations.find(({ id }) => id === stationId);
  if (station?.printEnabled === false) throw new Error("La impresión está desactivada para esta estación.");
  const motive = reason.trim().slice(0, LONGEST_REASON);
  const corrections = printType === "change" ? order.corrections : [];
  // Beside each dish, the reason of a change would read as if none of them were wanted any more.
  const lineReason = printType === "change" ? "" : motive;
  const items = listTicketLines(request).map((line) => describeLine(line, lineReason, corrections));
  // Of a dish that was taken off, or went to another station, only the changes tell.
  if (items.length + corrections.length === 0) throw new Error("Esta estación no tiene artículos para imprimir.");
  const receiptSettings = normalizeReceiptPrintSettings(request.settings);
  const title = kitchenTicketPrintTypes[printType];
  return {
    settings: {
      ...receiptSettings,
      paperSize: station?.paperSize ?? receiptSettings.paperSize,
      printerLabel: station?.printerLabel || receiptSettings.printerLabel,
      showLogo: false,
      showAddress: false,
      showCustomer: true,
      showPaymentMethod: false,
      footerText: "",
    },
    sections: [
      {
        title: station ? `${title} · ${station.label}` : title,
        customerName: [describeReceiver(order), describeAllergens(order.declaredAllergens)].filter(Boolean).join(" · "),
        dateText: formatDateAndTime(order.createdAt || new Date()),
        hideTotals: true,
        notes: [...listNoteLines(order), ...listPlaceLines(order), ...describeChanges(corrections, motive)],
        items,
      },
    ],
    printerTarget: station?.printerLabel || receiptSettings.printerLabel,
    printType,
  };
}

function listTicketLines({ order, stations, stationId = "all", lineIndexes = [] }: TicketRequest): KitchenLine[] {
  return getOrderKitchenLines(order, stationId)
    .filter(({ kitchen }) => hasPaper(stations, kitchen.stationId))
    .filter(({ lineIndex }) => lineIndexes.length === 0 || lineIndexes.includes(lineIndex));
}

/** Who the order is for. */
function describeReceiver(order: RestaurantOrder): string {
  const { restaurantSource, customerName } = order;
  const customer = customerName.trim() || "Destinatario";
  if (restaurantSource === "delivery") return `Domicilio · ${customer}`;
  if (restaurantSource === "pickup") return `Recoger · ${customer}`;
  return nameOrderTable(order);
}

/** What counts for all of the order's dishes, such as an allergy. A guest's answers have a line each. */
const listNoteLines = ({ orderNote }: RestaurantOrder): string[] => (orderNote ? `Nota: ${orderNote}`.split("\n") : []);

/** Where a delivery goes. Couriers who have no device take the ticket along. */
function listPlaceLines(order: RestaurantOrder): string[] {
  if (order.restaurantSource !== "delivery") return [];
  const { address, addressReference, phone } = readDeliveryDetails(order);
  const place = [address, addressReference].filter(Boolean).join(" · ");
  return [place && `Entregar en: ${place}`, phone && `Teléfono: ${phone}`].filter(Boolean);
}

/** All that has changed, and why it is printed if that is something else. */
function describeChanges(corrections: readonly OrderCorrection[], motive: string): string[] {
  if (corrections.length === 0) return [];
  const isNamed = motive === "" || corrections.some(({ reason }) => reason === motive);
  return [...corrections.map(describeCorrection), ...(isNamed ? [] : [`Motivo: ${motive}`])];
}

function describeLine(line: KitchenLine, reason: string, corrections: readonly OrderCorrection[]): ReceiptItem {
  const { kitchen, quantity, variantName, addonNames, allergyNote } = line;
  const course = KITCHEN_COURSES.find(({ id }) => id === kitchen.courseId);
  const correction = corrections.findLast(({ lineId }) => lineId === line.lineId);
  const details = [
    correction && (correction.previousQuantity === quantity ? "CAMBIO" : `CAMBIO: eran ${correction.previousQuantity}`),
    // A kitchen that works from paper learns of the allergy only here.
    allergyNote && `ALERGIA: ${allergyNote}`,
    variantName,
    describeCombo(line),
    addonNames.join(", "),
    kitchen.seatLabel && `Asiento: ${kitchen.seatLabel}`,
    course && `Curso: ${course.label}`,
    `Estación: ${kitchen.stationLabel}`,
    kitchen.note && `Nota: ${kitchen.note}`,
    kitchen.missingReason && `FALTANTE: ${kitchen.missingReason}`,
    reason && `Motivo: ${reason}`,
  ];
  return {
    name: line.name || "Plato o bebida",
    quantity,
    quantityLabel: `${quantity} ×`,
    lineTotal: 0,
    hideAmount: true,
    details: details.filter((detail): detail is string => Boolean(detail)),
  };
}
