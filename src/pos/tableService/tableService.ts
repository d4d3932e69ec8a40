import type { StatusTone } from "../../ui/controls/statusTones";

/** How far the kitchen is with a dish, in the restaurant's words. */
interface DishState {
  label: string;
  tone: StatusTone;
  /** Why the guests won't get it; empty for the others. */
  missingReason: string;
}

/** A dish of an open order, with what was noted for the kitchen. */
export interface TableDish {
  lineId: string;
  productName: string;
  quantity: number;
  note: string;
  seatLabel: string;
  /** Missing once the guests have it, and where the kitchen works with whole orders. */
  state?: DishState;
}

/** An open order of a table, as far as whoever serves it works with it. */
export interface TableOrder {
  id: string;
  orderNumber: string;
  restaurantStatus: string;
  /** The order's state, in the restaurant's words. */
  statusLabel: string;
  items: readonly TableDish[];
}

/** Something that guests asked for, until somebody has been there. Before that nobody hears of the same wish again. */
export interface TableCall {
  id: string;
  /** One word for the table's tile. */
  need: string;
  text: string;
}

/** A restaurant's table, for who takes its orders. */
export interface StaffTable {
  id: string;
  /** The table's name. */
  name: string;
  operationalStatus: string;
  /** The open account of who sits there; empty for a free table. */
  accountId: string;
  assignedProfileId: string;
  assignedProfileName: string;
  /** True if the table is the profile's own. */
  ownTable: boolean;
  declaredGuestCount: number;
  /** Allergies that its guests have reported, in the restaurant's words; empty without any. */
  allergyWarning: string;
  /** A group was led there, and nobody has taken its order yet. */
  awaitsFirstOrder: boolean;
  openOrders: readonly TableOrder[];
  /** "Listos 2/5", of the dishes that its guests wait for; empty if there are none, or nobody follows them. */
  dishProgress: string;
  calls: readonly TableCall[];
}

export interface TableList {
  tables: readonly StaffTable[];
  /** Waiters to whom a table can be handed. */
  transferTargets: readonly { id: string; name: string }[];
  canTransfer: boolean;
  canCorrect: boolean;
  canServe: boolean;
  /** The age of the device's copy, if the tables come from it; empty if the cloud sent them. */
  copy: "" | "fresh" | "stale";
}

/** A dish on a ticket. Its price is the restaurant's to say. */
interface WaiterTicketItem {
  /** The cart's line that it came from. */
  cartKey: string;
  /** The dish's name, to tell the waiter if the kitchen refuses a ticket that was sent later. */
  name: string;
  productId: string;
  variantId: string;
  addonIds: readonly string[];
  quantity: number;
  note: string;
  seatLabel: string;
}

/** What a table orders at once. The kitchen gets it once, however often it is sent under its key. */
export interface WaiterTicket {
  idempotencyKey: string;
  /** When the waiter took it, by the device's clock. */
  takenAt: string;
  tableId: string;
  tableLabel: string;
  /** The account that was open at the table. Wherever its guests sit when the ticket arrives, they get it. */
  accountId: string;
  guestCount: number;
  orderNote: string;
  items: readonly WaiterTicketItem[];
  /** What the waiter has read that it costs. Missing in tickets of an older version. */
  shownTotal?: number;
}

export type TicketOutcome =
  | {
      kind: "sent";
      orderNumber: string;
      queuedInRound: boolean;
      readyCount: number;
      joinedCount: number;
      /** What it costs by the restaurant's present prices. */
      total?: number;
    }
  /** The device sends it later. `wasTried` where the cloud didn't answer. */
  | { kind: "kept"; wasTried: boolean }
  | { kind: "refused"; reason: string };

interface LineCorrection {
  orderId: string;
  lineId: string;
  /** 0 takes the dish off. */
  quantity: number;
  reason: string;
}

/** What the application around the sale does at a restaurant's tables. Each rejects with what the person has to read. */
export interface TableService {
  listTables(): Promise<TableList>;
  /** Rejects where nobody knows whether the kitchen has the ticket, and the device can't keep it. */
  sendTicket(ticket: WaiterTicket): Promise<TicketOutcome>;
  /** Keeps a ticket to be sent later, when its answer is no longer awaited. */
  keepTicket(ticket: WaiterTicket): Promise<void>;
  transferTable(tableId: string, targetProfileId: string): Promise<{ id: string; name: string }>;
  relocateTable(sourceTableId: string, targetTableId: string, action: "move" | "merge"): Promise<void>;
  correctOrder(correction: LineCorrection): Promise<void>;
  markServed(orderId: string): Promise<void>;
  /** Settles a call once somebody has gone to the table. */
  settleCall(requestId: string): Promise<void>;
}
