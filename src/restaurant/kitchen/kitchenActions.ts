import { sanitizePlainText, toText } from "../../core/rules/text";
import type { RestaurantOrderStatus } from "../orders/orderContract";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import {
  KITCHEN_COURSES,
  type KitchenLine,
  type KitchenLineStatus,
  type KitchenState,
  needsAllergyCheck,
} from "./kitchenLines";
import { readPrepMinutes, toStationId } from "./stations";

export type KitchenLineAction =
  "configure" | "acknowledge_allergy" | "hold" | "fire" | "start" | "ready" | "missing" | "requeue";

/** What can be done with several lines of an order at once. */
export type KitchenTicketAction = "start" | "ready" | "fire" | "hold" | "requeue";

/**
 * What somebody typed about a line. A missing field leaves the line's own as it is, except for the seat and the note.
 */
export interface KitchenLineOptions {
  stationId?: string;
  stationLabel?: string;
  courseId?: string;
  seatLabel?: string;
  prepMinutes?: number | string;
  note?: string;
  missingReason?: string;
}

/** Who did it, and when. */
export interface KitchenActor {
  now: string;
  profileId: string;
  profileName: string;
}

/** The states in which a line takes an action. The others take it in any. */
const suitableStatuses: Partial<Record<KitchenLineAction, readonly KitchenLineStatus[]>> = {
  acknowledge_allergy: ["queued"],
  hold: ["queued"],
  fire: ["held"],
  start: ["queued"],
  ready: ["preparing"],
  missing: ["queued", "preparing"],
  requeue: ["missing", "ready"],
};

export const suitsKitchenAction = ({ kitchen }: KitchenLine, action: KitchenLineAction): boolean =>
  suitableStatuses[action]?.includes(kitchen.status) ?? true;

const STOVE_WORK = ["fire", "acknowledge_allergy", "start", "ready"];

/** Whether this was work at the stove. It counts, whatever was changed about the dish meanwhile. */
export const isDoneAtStove = (action: unknown): boolean => STOVE_WORK.some((work) => work === action);

/** Whether the action has to wait: nobody starts a dish before its allergy is confirmed. */
export const isBlockedByAllergy = (line: KitchenLine, action: KitchenLineAction): boolean =>
  action === "start" && needsAllergyCheck(line);

/** The line after the action, as the cloud keeps it and as the device shows it at once. */
export function applyKitchenLineAction(
  line: KitchenLine,
  action: KitchenLineAction,
  options: KitchenLineOptions,
  actor: KitchenActor,
): KitchenLine {
  const { kitchen } = line;
  const changes = changeKitchenState(kitchen, action, options, actor);
  return { ...line, kitchen: { ...kitchen, ...changes, updatedAt: actor.now, revision: kitchen.revision + 1 } };
}

function changeKitchenState(
  kitchen: KitchenState,
  action: KitchenLineAction,
  options: KitchenLineOptions,
  { now, profileId, profileName }: KitchenActor,
): Partial<KitchenState> {
  switch (action) {
    case "configure":
      return {
        stationId: toStationId(options.stationId) || kitchen.stationId,
        stationLabel: sanitizePlainText(options.stationLabel, 60) || kitchen.stationLabel,
        courseId: KITCHEN_COURSES.find(({ id }) => id === options.courseId)?.id ?? kitchen.courseId,
        seatLabel: sanitizePlainText(options.seatLabel, 40),
        prepMinutes:
          toText(options.prepMinutes).trim() === ""
            ? kitchen.prepMinutes
            : readPrepMinutes(options.prepMinutes, kitchen.prepMinutes),
        note: sanitizePlainText(options.note, 240),
      };
    case "acknowledge_allergy":
      return {
        allergyAcknowledgedAt: now,
        allergyAcknowledgedByProfileId: profileId,
        allergyAcknowledgedByProfileName: profileName,
      };
    case "hold":
      return { status: "held", heldAt: now, firedAt: "" };
    case "fire":
      return { status: "queued", queuedAt: now, firedAt: now };
    case "start":
      return {
        status: "preparing",
        startedAt: now,
        startedByProfileId: profileId,
        startedByProfileName: profileName,
        readyAt: "",
        missingReason: "",
      };
    case "ready":
      return { status: "ready", readyAt: now, missingReason: "" };
    case "missing":
      return { status: "missing", readyAt: "", missingReason: sanitizePlainText(options.missingReason, 160) };
    case "requeue":
      return { status: "queued", queuedAt: now, startedAt: "", readyAt: "", missingReason: "" };
  }
}

/** The order after an action on the lines with these positions. */
export function applyKitchenTicketAction(
  order: RestaurantOrder,
  lineIndexes: readonly number[],
  action: KitchenLineAction,
  actor: KitchenActor,
  options: KitchenLineOptions = {},
): RestaurantOrder {
  const items = order.items.map((line) =>
    lineIndexes.includes(line.lineIndex) ? applyKitchenLineAction(line, action, options, actor) : line,
  );
  return { ...order, items, restaurantStatus: followLines(order.restaurantStatus, items, action) };
}

/** The first line that is started has its order being prepared, as does one that has to be made again. */
function followLines(
  status: RestaurantOrderStatus,
  lines: readonly KitchenLine[],
  action: KitchenLineAction,
): RestaurantOrderStatus {
  const isStarted = status === "received" && action === "start";
  const isUndone = status === "ready" && lines.some(({ kitchen }) => kitchen.status !== "ready");
  return isStarted || isUndone ? "preparing" : status;
}
