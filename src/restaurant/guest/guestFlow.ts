import { isRecord, toFields } from "../../core/rules/cloudValues";
import { numberWithin } from "../../core/rules/rounding";
import { readTrimmed } from "../kitchen/stations";

export const GUEST_FLOW_KINDS = { RESERVATION: "reservation", WAITLIST: "waitlist" } as const;

export type GuestFlowKind = (typeof GUEST_FLOW_KINDS)[keyof typeof GUEST_FLOW_KINDS];

/**
 * How a party gets to its table. What was reserved begins as booked, who waits at the door as waiting.
 *
 *   booked ──> confirmed ──┬──> seated ──> completed
 *   waiting ──> notified ──┘
 *
 * Until they are seated they can cancel, or not turn up. Neither a confirmation nor a notice has to come first.
 */
const guestFlowTransitions = {
  booked: ["confirmed", "seated", "canceled", "no_show"],
  confirmed: ["seated", "canceled", "no_show"],
  waiting: ["notified", "seated", "canceled", "no_show"],
  notified: ["seated", "canceled", "no_show"],
  seated: ["completed"],
  completed: [],
  canceled: [],
  no_show: [],
} as const;

export type GuestFlowStatus = keyof typeof guestFlowTransitions;

export const guestFlowStatusLabels: Readonly<Record<GuestFlowStatus, string>> = {
  booked: "Reservada",
  confirmed: "Confirmada",
  waiting: "En espera",
  notified: "Avisada",
  seated: "En mesa",
  completed: "Completada",
  canceled: "Cancelada",
  no_show: "No llegó",
};

/** How the guests were last told that their table is free, and whether it reached them. */
interface GuestNotice {
  adapter: string;
  status: string;
}

/** A reservation, or somebody who waits for a table. */
export interface GuestFlowEntry {
  id: string;
  kind: GuestFlowKind;
  /** One of `GuestFlowStatus`, or the word of a later version. */
  status: string;
  guestDisplayName: string;
  guestPhone: string;
  partySize: number;
  /** "2026-03-01" and "19:30". */
  serviceDate: string;
  serviceTime: string;
  quotedWaitMinutes: number;
  referenceCode: string;
  note: string;
  assignedTableId: string;
  assignedTableLabel: string;
  /** The table's visit that began when they sat down. */
  tableSessionId: string;
  revision: number;
  notification: GuestNotice | null;
  createdAt: string;
  updatedAt: string;
}

/** The fields that somebody fills in about the guests. */
export type GuestForm = Pick<
  GuestFlowEntry,
  | "kind"
  | "guestDisplayName"
  | "guestPhone"
  | "partySize"
  | "serviceDate"
  | "serviceTime"
  | "quotedWaitMinutes"
  | "referenceCode"
  | "note"
>;

export function normalizeGuestFlowEntry(stored: unknown): GuestFlowEntry {
  const entry = toFields(stored);
  const readText = (name: keyof GuestFlowEntry, maxLength?: number) => readTrimmed(entry[name], maxLength);
  const isWaiting = entry.kind === GUEST_FLOW_KINDS.WAITLIST;
  const { notification } = entry;
  return {
    id: readText("id"),
    kind: isWaiting ? "waitlist" : "reservation",
    status: readText("status") || (isWaiting ? "waiting" : "booked"),
    guestDisplayName: readText("guestDisplayName", 80),
    guestPhone: readText("guestPhone", 30),
    partySize: numberWithin(1, 50, 1)(entry.partySize),
    serviceDate: readText("serviceDate", 10),
    serviceTime: readText("serviceTime", 5),
    quotedWaitMinutes: numberWithin(0, 360, 0)(entry.quotedWaitMinutes),
    referenceCode: readText("referenceCode", 24),
    note: readText("note", 240),
    assignedTableId: readText("assignedTableId"),
    assignedTableLabel: readText("assignedTableLabel", 80),
    tableSessionId: readText("tableSessionId"),
    revision: Math.max(0, Number(entry.revision) || 0),
    notification: isRecord<GuestNotice>(notification)
      ? { adapter: readTrimmed(notification.adapter), status: readTrimmed(notification.status) }
      : null,
    createdAt: readText("createdAt"),
    updatedAt: readText("updatedAt"),
  };
}

/** The states that can follow. None for an entry of a later version. */
export function getGuestFlowNextStatuses(entry: unknown): readonly GuestFlowStatus[] {
  const { status } = normalizeGuestFlowEntry(entry);
  return Object.hasOwn(guestFlowTransitions, status) ? guestFlowTransitions[status as GuestFlowStatus] : [];
}
