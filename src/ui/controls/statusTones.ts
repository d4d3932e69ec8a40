/** Ground and writing of each tone. */
export const STATUS_TONES = {
  neutral: "bg-surface-2 text-muted",
  info: "bg-info-ground text-info",
  success: "bg-good-ground text-good",
  warning: "bg-warn-ground text-warn",
  danger: "bg-bad-ground text-bad",
  violet: "bg-doubt-ground text-doubt",
};

export type StatusTone = keyof typeof STATUS_TONES;

/**
 * The colour of each state, on every page and whatever is in it: an order, its parcel and its money, an import, a request,
 * a change that waits for the cloud. Green is done, amber waits, blue is on its way, red is off.
 */
export const STATE_TONES = {
  draft: "neutral",
  local_only: "neutral",
  blocked: "neutral",

  pending: "warning",
  pending_confirmation: "warning",
  pending_shipping: "warning",
  pending_payment: "warning",
  unpaid: "warning",
  partially_paid: "warning",
  quoting: "warning",
  quote_sent: "warning",
  quote_received: "warning",
  partially_received: "warning",
  offline_waiting: "warning",
  conflict: "warning",

  shipped: "info",
  pending_delivery: "info",
  in_production: "info",
  china_warehouse: "info",
  in_transit: "info",
  customs: "info",
  syncing: "info",

  delivered: "success",
  paid: "success",
  approved: "success",
  completed: "success",
  received: "success",
  liquidated: "success",
  closed: "success",
  synced: "success",

  canceled: "danger",
  cancelled: "danger",
  deleted: "danger",
  rejected: "danger",
  stock_unavailable: "danger",
  repeated: "danger",
  failed: "danger",

  manual_review: "violet",
} as const satisfies Record<string, StatusTone>;

export type RecordState = keyof typeof STATE_TONES;

/** The state that a record's status means. Older versions may have written it in words of their own. */
export function toRecordState(status: string): RecordState | undefined {
  return Object.hasOwn(STATE_TONES, status) ? (status as RecordState) : undefined;
}
