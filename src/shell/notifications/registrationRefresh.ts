import { useEffect } from "react";
import { subscribeNativeAppResume } from "../../core/native/appState";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { checkNativeNotificationPermission } from "../../core/native/pushRegistration";
import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { NATIVE_PUSH_TOKEN_REFRESH_EVENT } from "../../core/startup/nativeNotificationTaps";
import { readWebNotificationPermission } from "../../notifications/push/capabilities";
import { USER_DISABLED_DEVICE } from "../../notifications/push/localRegistration";
import { useCanReachCloud } from "../state/cloudSession";
import { useDeviceScope } from "../state/deviceScope";
import { useInvite } from "../state/invite";
import { useOpenStore } from "../state/openStore";
import { getAccountEpoch } from "../state/resetAccount";
import { keepSwitchedOff, refreshPushRegistrationStatus, registerDeviceForPush } from "./deviceRegistration";

/** Keeps the cloud's record of this device right: whose store and which profile are open on it, and its token. */
export function usePushRegistrationRefresh(): void {
  const { uid, storeId } = useDeviceScope();
  const ownerUid = useInvite(({ session }) => session?.ownerUid || uid);
  const { store, profile } = useOpenStore();
  const profileId = profile?.id ?? "";
  // After the first sign-in on a device, the store itself arrives later than its id.
  const isReady = useCanReachCloud() && uid !== "" && store !== null;
  useEffect(() => {
    refreshPushRegistrationStatus({ userId: uid, storeId });
  }, [uid, storeId]);
  useEffect(() => {
    // Somebody who leaves and comes back counts as a new person.
    if (isReady) return keepRegistered([getAccountEpoch(), uid, ownerUid, storeId, profileId].join(":"));
  }, [isReady, uid, ownerUid, storeId, profileId]);
}

const REFRESH_DELAY_MS = 1_500;
const RETURN_DELAY_MS = 250;
const REFRESH_AGAIN_MS = 6 * 60 * 60_000;

/** Lasts as long as the page is open, so that each start checks once. */
let lastRun = { identity: "", startedAt: 0 };

function keepRegistered(identity: string): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isRunning = false;
  let isStopped = false;

  const refresh = async (source: string) => {
    isRunning = true;
    lastRun = { identity, startedAt: Date.now() };
    const isEnabled = refreshPushRegistrationStatus()?.enabled;
    if ((await isAllowed()) && !isStopped) {
      await registerQuietly({ source, force: isQuorviNativeAndroid() && !isEnabled });
    }
    isRunning = false;
  };
  const request = (source: string, { isReturn = false } = {}) => {
    const wasDone = lastRun.identity === identity && Date.now() - lastRun.startedAt < REFRESH_AGAIN_MS;
    if (isRunning || (wasDone && !isReturn)) return;
    if (!isQuorviNativeAndroid() && readWebNotificationPermission() !== "granted") return;
    clearTimeout(timer);
    timer = setTimeout(() => void refresh(source), isReturn ? RETURN_DELAY_MS : REFRESH_DELAY_MS);
  };

  request("token_auto_refresh");
  const stopListening = isQuorviNativeAndroid()
    ? listenToAndroid(() => request("token_resume_refresh", { isReturn: true }))
    : listenToInstallation();
  return () => {
    isStopped = true;
    clearTimeout(timer);
    stopListening();
  };
}

async function isAllowed(): Promise<boolean> {
  if (!isQuorviNativeAndroid()) return readWebNotificationPermission() === "granted";
  return (await checkNativeNotificationPermission().catch(() => null))?.granted === true;
}

/** The application's own doing: it tells nobody of a failure, and keeps a device off that somebody has switched off. */
export async function registerQuietly(request: Parameters<typeof registerDeviceForPush>[0]): Promise<void> {
  if (refreshPushRegistrationStatus()?.disabledReason === USER_DISABLED_DEVICE) return keepSwitchedOff();
  await registerDeviceForPush({ ...request, markExplicit: false }).catch(() => {});
}

const NEW_TOKEN_DELAY_MS = 600;
const SAME_TOKEN_MS = 5_000;

/** The system gives the device another token when it likes, and sometimes tells it twice. */
function listenToAndroid(onReturn: () => void): () => void {
  let last = { token: "", takenAt: 0 };
  let timer: ReturnType<typeof setTimeout> | undefined;
  const takeToken = (event: Event) => {
    const token = toText(toFields((event as CustomEvent).detail).token).trim();
    const now = Date.now();
    if (!token) return;
    if (token === last.token && now - last.takenAt < SAME_TOKEN_MS) return;
    last = { token, takenAt: now };
    clearTimeout(timer);
    timer = setTimeout(
      () => void registerQuietly({ source: "native_token_refresh", nativeToken: token }),
      NEW_TOKEN_DELAY_MS,
    );
  };
  const subscription = subscribeNativeAppResume(onReturn);
  window.addEventListener(NATIVE_PUSH_TOKEN_REFRESH_EVENT, takeToken);
  return () => {
    clearTimeout(timer);
    window.removeEventListener(NATIVE_PUSH_TOKEN_REFRESH_EVENT, takeToken);
    void subscription.then((unsubscribe) => unsubscribe());
  };
}

/** The installed application is another place to hear of something. */
function listenToInstallation(): () => void {
  const register = () => void registerQuietly({ source: "pwa_install" });
  window.addEventListener("appinstalled", register);
  return () => window.removeEventListener("appinstalled", register);
}
