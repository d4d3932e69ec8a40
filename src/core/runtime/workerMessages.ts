import { withTimeout } from "./timeLimits";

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

/** A push as the cloud's SDK expects it from a worker. Answered with whether anybody heard it. */
export interface ForwardedPush {
  isFirebaseMessaging: true;
  messageType: "push-received";
  notification?: { title?: string; body?: string };
  data?: Record<string, string>;
  fcmMessageId?: string;
}

/** To the worker, with `buildId`: the store stands open. */
export const BUILD_STARTED = "QUORVI_BUILD_STARTED";
/** To the worker, with `buildId`: the line is back, and what hasn't come of the build's screens can be fetched. */
export const FETCH_SCREENS = "QUORVI_FETCH_SCREENS";
/** To the worker, with `buildId`: the page can't start. Answered with whether another build opens from now on. */
export const BUILD_FAILED = "QUORVI_BUILD_FAILED";
/** To the worker, with `buildId`: does it open here? Answered with false while another stands in for it. */
export const BUILD_QUESTION = "QUORVI_BUILD_QUESTION";

/** To the worker: keep this catalog for when there is no network. */
export const PREPARE_PUBLIC_CATALOG = "PREPARE_PUBLIC_CATALOG_OFFLINE";
/** To the page that asked for it. */
export const PUBLIC_CATALOG_READY = "QUORVI_PUBLIC_CATALOG_OFFLINE_READY";

export interface CatalogOfflineRequest {
  type: typeof PREPARE_PUBLIC_CATALOG;
  /** Photos are kept for those who installed the catalog. */
  cacheProfile: "installed" | "browser";
  catalogKey: string;
  snapshotVersion: string;
  routeUrls: string[];
  /** The page's own scripts and styles. */
  shellUrls: string[];
  snapshotUrls: string[];
  mediaUrls: string[];
  /** Photos to keep even beyond the limit. */
  requiredMediaUrls: string[];
  offlineMediaLimitBytes: number;
  offlineMediaUnlimited: boolean;
}

export interface CatalogOfflineResult {
  cachedCount: number;
  totalCount: number;
  cachedMediaCount: number;
  totalMediaCount: number;
  skippedMediaCount: number;
  /** True if there wasn't room for all photos. */
  limited: boolean;
  offlineMediaLimitBytes: number;
  offlineMediaUnlimited: boolean;
  estimatedUsageBytes: number;
  estimatedQuotaBytes: number;
}

/** To the worker: keep what reads the text of photographed invoices. Answered with how many of its files are there. */
export const PREPARE_INVOICE_OCR = "PREPARE_INVOICE_OCR_OFFLINE";

interface Listener {
  postMessage(message: unknown, transfer: Transferable[]): void;
}

/** Fails when no answer comes in time. */
export async function askOverPort<Answer>(listener: Listener, question: object, limitMs: number): Promise<Answer> {
  const { port1, port2 } = new MessageChannel();
  try {
    const answer = new Promise<Answer>((resolve) => {
      port1.onmessage = ({ data }) => resolve(data);
    });
    listener.postMessage(question, [port2]);
    return await withTimeout(answer, limitMs);
  } finally {
    port1.close();
  }
}
