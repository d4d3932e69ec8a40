import { createContext, use } from "react";
import type { KitchenLine } from "../kitchen/kitchenLines";
import type { KitchenStation } from "../kitchen/stations";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { RestaurantOperationCapabilities } from "../staff/operationCapabilities";
import type { OperationActions, TicketPrintType } from "./operationsState";

/** Areas of the board, one for each kind of work. */
export type OperationArea = "cashier" | "kitchen" | "tables" | "delivery" | "pickup";

/** The tickets, the dishes of all of them together, or what is complete and may leave the kitchen. */
export type KitchenMode = "tickets" | "all_day" | "expeditor";

/** A window over the board, with the order as it was when somebody opened it. */
export type BoardDialog =
  | { name: "cancel" | "reopen" | "courier" | "account"; order: RestaurantOrder }
  | { name: "line"; mode: "configure" | "missing" | "remove"; order: RestaurantOrder; line: KitchenLine }
  | {
      name: "print";
      order: RestaurantOrder;
      stationId: string;
      printType: Exclude<TicketPrintType, "initial">;
      reason: string;
    };

/**
 * What all cards of the board share. A change draws each of them anew, so nothing belongs here that changes with an
 * order or with time.
 */
export interface BoardView {
  area: OperationArea;
  stations: readonly KitchenStation[];
  /** The chosen one, or "all". */
  stationId: string;
  capabilities: RestaurantOperationCapabilities;
  /** The restaurant follows each line through its kitchen. */
  advancedOperationsEnabled: boolean;
  isOnline: boolean;
  /** Guests' accounts can be opened from here. */
  takesPayments: boolean;
  /** Buttons of missing actions are disabled. */
  actions: Partial<OperationActions>;
  openDialog: (dialog: BoardDialog) => void;
}

/** What each part of an order's card is told. */
export interface CardPartProps {
  order: RestaurantOrder;
  view: BoardView;
  /** A change of this order is under way. */
  isUpdating: boolean;
}

/** The server's time, in steps of 30 seconds. Only what asks for it is drawn anew with each of them. */
export const BoardTime = createContext(0);
export const useBoardTime = () => use(BoardTime);
