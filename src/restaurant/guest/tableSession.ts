/** A table's present round, as one of its guests sees it. */
export interface TableSessionContext {
  tableSessionId: string;
  roundId: string;
  /** Guests whose telephones take part. */
  joinedCount: number;
  /** How many of the guests have finished choosing. */
  readyCount: number;
  /** This guest has. */
  isReady?: boolean;
  /** The order's id, once somebody has sent the round. */
  orderId?: string;
  orderNumber?: string;
}

/** What a guest reads after their visit has ended. */
export const VISIT_OVER = "Tu visita a esta mesa terminó. Escanea de nuevo el QR de la mesa.";

/** The code of a refusal: the chosen dishes cost more than the guest has read. */
export const PRICES_CHANGED = "table_prices_changed";

/** Who pays what a guest orders. It holds for their whole visit, so that nobody else pays for their dessert. */
export interface GuestCheck {
  /** False for the table's own check. */
  isSeparate: boolean;
  /** The name for a check of their own. */
  guestName: string;
}
