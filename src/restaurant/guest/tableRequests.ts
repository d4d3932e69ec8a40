import { sanitizePlainText, toText } from "../../core/rules/text";
import type { RESTAURANT_CHECK_BILLING_MODES } from "../orders/orderContract";
import { normalizeTableOrderItems, type TableOrderItem, toRequestId } from "./tableOrderItems";

/** What a guest at a table asks the restaurant for. */
export const TABLE_SERVICE_REQUEST_TYPES = { HELP: "help", CHECK: "check", WAITER: "waiter" } as const;

export type TableServiceRequestType = (typeof TABLE_SERVICE_REQUEST_TYPES)[keyof typeof TABLE_SERVICE_REQUEST_TYPES];

export type TableBillingMode = (typeof RESTAURANT_CHECK_BILLING_MODES)[keyof typeof RESTAURANT_CHECK_BILLING_MODES];

/** Who asks, and by which key. The key in the printed code opens the visit, whose own key serves from then on. */
interface TableAccess {
  catalogId: string;
  tableAccessKey: string;
  /** The guest's telephone, as it calls itself. */
  participantId: string;
}

export interface TableAccessRequest extends TableAccess {
  tableCode: string;
}

/** A request about the table's present round: all that its guests have chosen until somebody sends it. */
export interface TableRoundRequest extends TableAccess {
  tableSessionId: string;
  roundId: string;
}

export interface TableSelectionRequest extends TableAccessRequest {
  idempotencyKey: string;
  billingMode: TableBillingMode;
  /** Whose check it is; empty for the table's own. */
  guestName: string;
  items: TableOrderItem[];
  /** What the guest has read that these cost together. */
  shownTotal?: number;
}

const LONGEST_CODE = 80;
const LONGEST_NAME = 80;
/** A printed code may have a longer key than a visit. */
const LONGEST_PRINTED_KEY = 900;
const LONGEST_VISIT_KEY = 240;

/*
 * These make the requests, so that nothing malformed is sent. Where they can't, they fail with what the guest reads.
 */

export function buildTableAccessPayload(given: Partial<TableAccessRequest>): TableAccessRequest {
  const request = readTableAccess(given, LONGEST_PRINTED_KEY);
  return requireAll(request, "El contexto de mesa no es válido. Escanea de nuevo el QR.");
}

export function buildTableFinalizeSelectionPayload(given: Partial<TableSelectionRequest>): TableSelectionRequest {
  const isSeparate = given.billingMode === "separate";
  const guestName = isSeparate ? sanitizePlainText(given.guestName, LONGEST_NAME) : "";
  const items = normalizeTableOrderItems(given.items);
  const access = requireAll(
    readTableAccess(given, LONGEST_VISIT_KEY),
    "El contexto de mesa no es válido. Escanea de nuevo el QR de la mesa.",
  );
  if (items.length === 0) throw new Error("Agrega al menos un plato o bebida antes de finalizar.");
  if (isSeparate && !guestName) throw new Error("Escribe tu nombre para identificar la cuenta separada.");
  const idempotencyKey = toRequestId(given.idempotencyKey || `${toText(given.participantId)}-${Date.now()}`);
  const { shownTotal } = given;
  return { ...access, idempotencyKey, billingMode: isSeparate ? "separate" : "shared", guestName, items, shownTotal };
}

export function buildTableRoundPayload(given: Partial<TableRoundRequest>): TableRoundRequest {
  const request = readTableRound(given, LONGEST_PRINTED_KEY);
  return requireAll(request, "La ronda de mesa no es válida. Actualiza e intenta nuevamente.");
}

export function buildTableCreateOrderPayload(
  given: Partial<TableRoundRequest & { idempotencyKey: string }>,
): TableRoundRequest & { idempotencyKey: string } {
  const request = requireAll(
    readTableRound(given, LONGEST_VISIT_KEY),
    "No fue posible identificar la mesa. Actualiza el menú e intenta nuevamente.",
  );
  return { ...request, idempotencyKey: toRequestId(given.idempotencyKey || `${toText(given.tableSessionId)}-create`) };
}

export function buildTableRefreshPayload(given: Partial<TableRoundRequest>): TableRoundRequest {
  return requireAll(
    readTableRound(given, LONGEST_VISIT_KEY),
    "No fue posible actualizar la mesa. Escanea de nuevo el QR e intenta nuevamente.",
  );
}

export function buildTableServiceRequestPayload(
  given: Partial<TableRoundRequest> & { requestType?: string },
): TableRoundRequest & { requestType: TableServiceRequestType } {
  const request = buildTableRoundPayload(given);
  const requestType = readServiceRequestType(given.requestType);
  if (!requestType) throw new Error("Selecciona una solicitud válida para el restaurante.");
  return { ...request, requestType };
}

export const readServiceRequestType = (value: unknown): TableServiceRequestType | undefined =>
  Object.values(TABLE_SERVICE_REQUEST_TYPES).find((type) => type === value);

const readTableAccess = (given: Partial<TableAccessRequest>, longestKey: number): TableAccessRequest => ({
  catalogId: toRequestId(given.catalogId),
  tableCode: sanitizePlainText(given.tableCode, LONGEST_CODE),
  tableAccessKey: sanitizePlainText(given.tableAccessKey, longestKey),
  participantId: toRequestId(given.participantId),
});

const readTableRound = (given: Partial<TableRoundRequest>, longestKey: number): TableRoundRequest => ({
  catalogId: toRequestId(given.catalogId),
  tableSessionId: toRequestId(given.tableSessionId),
  roundId: toRequestId(given.roundId),
  tableAccessKey: sanitizePlainText(given.tableAccessKey, longestKey),
  participantId: toRequestId(given.participantId),
});

function requireAll<Request extends TableAccess>(request: Request, refusal: string): Request {
  if (Object.values(request).includes("")) throw new Error(refusal);
  return request;
}
