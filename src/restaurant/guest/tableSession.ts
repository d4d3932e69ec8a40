/** A table's present round, as one of its guests sees it. */
export interface TableSessionContext {
  tableSessionId: string;
  roundId: string;
  /** Guests whose telephones take part. */
  joinedCount: number;
  /** Of those, who have finalized their choice. */
  readyCount: number;
  /** This guest has. */
  isReady?: boolean;
  /** Once somebody has sent the round. */
  orderId?: string;
  orderNumber?: string;
}
