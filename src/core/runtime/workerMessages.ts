/**
 * What pages and the offline worker say to each other. Where an answer is expected, it comes through the port that was
 * sent along.
 */

/** To every window: what runs there? Answered with a `WindowDuty`. */
export const WINDOW_QUESTION = "QUORVI_WINDOW_QUESTION";
/** To the window that runs the shell: somebody tapped this notice. */
export const NOTICE_TAPPED = "QUORVI_NOTIFICATION_NAVIGATE";

export interface WindowDuty {
  /** Catalogs and the home page can't follow a notice. */
  runsShell: boolean;
  /** Whether a push becomes a notice inside the page. Otherwise the system has to show it. */
  hearsPushes: boolean;
}

/** A push as the cloud's SDK expects it from a worker. */
export interface ForwardedPush {
  isFirebaseMessaging: true;
  messageType: "push-received";
  notification?: { title?: string; body?: string };
  data?: Record<string, string>;
  fcmMessageId?: string;
}
