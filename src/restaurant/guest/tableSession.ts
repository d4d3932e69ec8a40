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
