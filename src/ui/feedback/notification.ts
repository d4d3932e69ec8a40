export interface Notification {
  msg: string;
  /** The banner's colour: "error" is red, "warning" yellow, the others green. */
  type?: "success" | "info" | "warning" | "error";
  action?: {
    label: string;
    /** A result of false keeps the banner. */
    onClick: () => unknown;
    durationMs?: number;
  };
}

/** For a notice that somebody has to act on later. Others can cover it for their time, and then it is back. */
export const UNTIL_READ: NonNullable<Notification["action"]> = {
  label: "Entendido",
  onClick: () => {},
  durationMs: Number.POSITIVE_INFINITY,
};

/** Tells the person something at the top of the screen, for a few seconds. */
export type ShowNotification = (message: string, type?: Notification["type"], action?: Notification["action"]) => void;
