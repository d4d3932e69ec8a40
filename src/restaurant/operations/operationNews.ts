import { parseNonNegative, toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { describeReservedTime } from "../guestFlow/guestDays";
import { nameOrderTable, type RestaurantOrder } from "../orders/restaurantOrder";
import {
  isOperationAllowed,
  type OperationCapability,
  type RestaurantOperationCapabilities,
} from "../staff/operationCapabilities";
import { formatOperationTime } from "./orderTexts";
import { describeRequest } from "./tables/tableNeeds";

/** News that is said aloud at once. For all other changes the board only shows that there is something to read. */
export interface OperationNews {
  kind: "order" | "ready" | "missing" | "void" | "change" | "request" | "reservation" | "menu" | "inbox";
  /** "Mesa 4", or an order's number; of a reservation the time, as "2026-03-05T19:30"; of the menu a dish. */
  place: string;
  /** The dishes, what changed of them, when an order is for, what a guest asks for, or how many people come. */
  detail?: string;
  /** The table whose guests ask for something. */
  tableId?: string;
}

type NewsKind = OperationNews["kind"];

interface Announcement {
  /** The rights of the people who have to act now. A beep for everybody would soon be ignored by all. */
  listeners: readonly OperationCapability[];
  describe(place: string, detail: string): string;
  /** Whether guests don't get something, or a cook has to stop: a green tick would say that all is well. */
  isWarning?(detail: string): boolean;
}

const announcements: Record<NewsKind, Announcement> = {
  order: {
    listeners: ["kitchen", "cashier"],
    describe(place, scheduledFor) {
      const time = formatOperationTime(scheduledFor);
      return `Pedido nuevo${time && ` para el ${time}`}: ${place}.`;
    },
  },
  ready: {
    listeners: ["serve", "delivery", "cashier"],
    describe: (place, dishes) => `Listo: ${[dishes, place].filter(Boolean).join(" · ")}.`,
  },
  missing: {
    listeners: ["serve", "delivery", "cashier"],
    describe: (place, dish) => `Faltante en ${place}: ${dish}.`,
    isWarning: () => true,
  },
  void: {
    listeners: ["kitchen", "cashier"],
    describe: (place) => `Anulado: ${place}. No lo prepares.`,
    isWarning: () => true,
  },
  change: {
    listeners: ["kitchen", "cashier"],
    describe: (place, change) => `Cambio en ${place}: ${change}.`,
    isWarning: () => true,
  },
  request: {
    listeners: ["tablesView"],
    describe: (place, asked) => `${place} ${describeRequest(asked).news}.`,
  },
  reservation: {
    listeners: ["cashier"],
    describe: (time, partySize) => `Reserva por confirmar: ${describeReservedTime(time)} · ${partySize} persona(s).`,
  },
  inbox: {
    listeners: ["cashier"],
    describe: (number) => `Domicilio por acordar: ${number}. Está en Tomar pedido › Pedidos.`,
  },
  menu: {
    listeners: ["serve", "cashier", "kitchen"],
    describe: (dish, change) => (change === "sold-out" ? `Agotado: ${dish}.` : `Vuelve a haber ${dish}.`),
    isWarning: (change) => change === "sold-out",
  },
};

/** The news as they are said aloud. */
export const describeNews = ({ kind, place, detail = "" }: OperationNews): string =>
  announcements[kind].describe(place, detail);

const NEWS_KINDS = Object.keys(announcements) as NewsKind[];

/** A change that the cloud has told the restaurant's devices of. */
interface Signal {
  /** New for each. */
  nonce: string;
  /** The id that the requesting device gave the change. */
  actionId: string;
}

interface ToldNews extends Signal {
  text: string;
  isWarning: boolean;
  tableId: string;
  /** How many of this kind there have ever been. */
  count: number;
}

/** The last change, and the last of each kind that is to be heard: of several in one moment a device sees one document. */
export interface OperationSignal extends Signal {
  /** The signal for reservations and the waiting list. */
  guests: Signal;
  news: Record<NewsKind, ToldNews>;
}

export function readOperationSignal(stored: unknown): OperationSignal {
  const { signalNonce, updatedAt, actionId, guests, news } = toFields(stored);
  const door = toFields(guests);
  const readNews = (kind: NewsKind) => {
    const { signalNonce, actionId, place, detail, tableId, count } = toFields(toFields(news)[kind]);
    const text = describeNews({ kind, place: toText(place), detail: toText(detail) });
    const isWarning = announcements[kind].isWarning?.(toText(detail)) ?? false;
    const signal = { nonce: toText(signalNonce), actionId: toText(actionId) };
    return [kind, { ...signal, text, isWarning, tableId: toText(tableId), count: parseNonNegative(count) }];
  };
  return {
    nonce: firstText(signalNonce, updatedAt).trim(),
    actionId: toText(actionId),
    guests: { nonce: toText(door.signalNonce), actionId: toText(door.actionId) },
    news: Object.fromEntries(NEWS_KINDS.map(readNews)),
  };
}

interface Listener {
  capabilities: RestaurantOperationCapabilities;
  /** Whether this device made the change: whoever pressed the button needn't be told. */
  isOwn(actionId: string): boolean;
}

/** What has happened elsewhere since the last signal, and which of it this device says aloud. */
export function compareSignals(before: OperationSignal, now: OperationSignal, { capabilities, isOwn }: Listener) {
  const isNew = (old: Signal, { nonce, actionId }: Signal) => nonce !== "" && nonce !== old.nonce && !isOwn(actionId);
  const newKinds = NEWS_KINDS.filter((kind) => isNew(before.news[kind], now.news[kind]));
  const isConcerned = (kind: NewsKind) =>
    announcements[kind].listeners.some((capability) => isOperationAllowed(capabilities, capability));
  const heardKinds = newKinds.filter(isConcerned);
  const heard = heardKinds.map((kind) => now.news[kind]);
  return {
    hasNews: newKinds.length > 0 || isNew(before, now),
    haveGuestsChanged: isNew(before.guests, now.guests),
    aloud: heardKinds.map((kind) => describeAll(now.news[kind], before.news[kind])),
    isWarning: heard.some(({ isWarning }) => isWarning),
    /** Whether a guest's order waits in the till's inbox. */
    isInInbox: heardKinds.includes("inbox"),
    /** The table whose guests wait for somebody; empty if none do. */
    tableId: heard.find(({ tableId }) => tableId)?.tableId ?? "",
  };
}

/** The last news of a kind, and how many came before it while this device had no network. */
function describeAll({ text, count }: ToldNews, known: ToldNews): string {
  const missed = count - known.count - 1;
  return missed > 0 ? `${text} Y ${missed} más.` : text;
}

/** The document by which the devices of one restaurant hear that something is new. */
export const nameOperationSignal = (ownerUid: string, storeId: string): string => `${ownerUid}_${storeId}`;

/** The order's table or number. Each device of the store may read this, and not every one may know the customers. */
export function nameOrderPlace(
  order: Partial<Pick<RestaurantOrder, "restaurantSource" | "tableLabel" | "tableNumber" | "orderNumber">>,
): string {
  const { restaurantSource, tableLabel = "", tableNumber = "", orderNumber = "" } = order;
  if (restaurantSource === "table") return nameOrderTable({ tableLabel, tableNumber });
  return `${restaurantSource === "delivery" ? "Domicilio" : "Para llevar"} ${orderNumber}`.trim();
}
