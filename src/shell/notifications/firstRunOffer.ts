import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { checkNativeNotificationPermission } from "../../core/native/pushRegistration";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { isChatIsolated } from "../../core/settings/edition";
import { readWebNotificationPermission } from "../../notifications/push/capabilities";
import { getNotificationDeviceId } from "../../notifications/push/pushDevice";
import { canReachCloud } from "../state/cloudSession";
import { getDeviceScope } from "../state/deviceScope";
import { refreshPushRegistrationStatus } from "./deviceRegistration";
import { whenPageIsFree } from "./freePage";
import { registerQuietly } from "./registrationRefresh";

/** The card that offers notices at somebody's first start in a store on this device. */
export interface NotificationPromptCard {
  /** The key under which the outcome is kept. */
  key: string;
  runtime: "android" | "web";
  actionLabel: string;
}

/** Outcomes, each of which ends the offer for good. */
export type FirstRunOutcome = "ready" | "denied" | "unsupported" | "dismissed" | "requested";

/** Storage can refuse: then the outcome holds until the page is loaded anew. */
const settledHere = new Set<string>();

export function settleFirstRun(key: string, status: FirstRunOutcome): void {
  settledHere.add(key);
  writeStored(key, JSON.stringify({ status, updatedAt: new Date().toISOString() }));
}

export function isFirstRunCardDue(): boolean {
  // `npm start` has no offline worker, without which no device can register.
  if (import.meta.env.DEV) return false;
  const key = buildFirstRunKey();
  // A device that forgets its own id would forget the answer too, and ask at each start.
  const canRemember = key === buildFirstRunKey();
  return canReachCloud() && !isChatIsolated() && canRemember && !settledHere.has(key) && readStored(key) === null;
}

function buildFirstRunKey(): string {
  const { identity, storeId } = getDeviceScope();
  const parts = [identity || "anon", storeId || "store", getNotificationDeviceId()];
  return ["quorvi:notification-first-run-prompt", ...parts].join(":");
}

/** Shows the card where there is something to ask, and keeps what is settled without it. Returns what ends the waiting. */
export function prepareFirstRunCard(show: (card: NotificationPromptCard) => void): () => void {
  const key = buildFirstRunKey();
  let isOver = false;
  const stopWaiting = whenPageIsFree(async () => {
    const offered = await chooseOffer(key);
    if (isOver) return;
    if (typeof offered === "string") settleFirstRun(key, offered);
    else show(offered);
  });
  return () => {
    isOver = true;
    stopWaiting();
  };
}

async function chooseOffer(key: string): Promise<FirstRunOutcome | NotificationPromptCard> {
  if (refreshPushRegistrationStatus()?.enabled) return "ready";
  if (isQuorviNativeAndroid()) return chooseAndroidOffer(key);
  const permission = readWebNotificationPermission();
  if (permission === "unsupported" || permission === "denied") return permission;
  const actionLabel = permission === "granted" ? "Registrar dispositivo" : "Activar notificaciones";
  return { key, runtime: "web", actionLabel };
}

async function chooseAndroidOffer(key: string): Promise<FirstRunOutcome | NotificationPromptCard> {
  const permission = await checkNativeNotificationPermission().catch(() => null);
  if (permission?.granted) {
    // On a weak line this takes a while, and other prompts wait for this offer to end.
    void registerQuietly({ force: true, source: "native_permission_restored" });
    return "ready";
  }
  const isDenied = [permission?.receive, permission?.display].includes("denied");
  return isDenied ? "denied" : { key, runtime: "android", actionLabel: "Activar notificaciones" };
}
