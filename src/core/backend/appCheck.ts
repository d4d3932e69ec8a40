import { Capacitor } from "@capacitor/core";
import type { FirebaseApp } from "firebase/app";
import {
  type AppCheck,
  type AppCheckToken,
  CustomProvider,
  initializeAppCheck,
  ReCaptchaEnterpriseProvider,
} from "firebase/app-check";
import type { Functions, HttpsCallableOptions } from "firebase/functions";
import { isQuorviNativePlatform } from "../native/nativeBridge";
import { appCheckDebug, appCheckLimitedUseFunctions, appCheckSiteKey } from "../settings/backendSettings";
import type { CallableFactory } from "./callableClient";

/**
 * App Check: each request to the cloud carries a proof that it comes from this application, made by the browser's
 * invisible test or by Android. Where there is no proof the call goes out all the same, and the cloud decides.
 */
interface AppCheckConfig {
  enabled: boolean;
  debug: boolean;
  platform: string;
  provider: "play-integrity" | "recaptcha-enterprise" | "disabled";
}

const TOKEN_LIFETIME_MS = 55 * 60_000;

let active: { app: FirebaseApp; appCheck: AppCheck } | undefined;

export function resolveAppCheckConfig({
  isDevelopment = false,
  isNative = false,
  platform = "web",
  siteKey = "",
  debugRequested = false as boolean | string,
}): Readonly<AppCheckConfig> {
  const isShell = isNative && platform !== "web";
  const hasSiteKey = siteKey.trim() !== "";
  const browserProvider = hasSiteKey ? "recaptcha-enterprise" : "disabled";
  return Object.freeze({
    enabled: isShell || hasSiteKey,
    debug: isDevelopment && String(debugRequested).trim().toLowerCase() === "true",
    platform: isShell ? platform || "native" : "web",
    provider: isShell ? "play-integrity" : browserProvider,
  });
}

function getCurrentAppCheckConfig(): Readonly<AppCheckConfig> {
  return resolveAppCheckConfig({
    isDevelopment: import.meta.env.DEV,
    isNative: isQuorviNativePlatform(),
    platform: Capacitor.getPlatform(),
    siteKey: appCheckSiteKey,
    debugRequested: appCheckDebug,
  });
}

/** Null when App Check is off or couldn't start; the next call tries again. */
export function activateAppCheck(app: FirebaseApp | undefined): AppCheck | null {
  if (!app) return null;
  if (active?.app === app) return active.appCheck;
  const config = getCurrentAppCheckConfig();
  if (!config.enabled) return null;
  try {
    if (config.debug && config.provider !== "play-integrity") {
      Object.assign(globalThis, { FIREBASE_APPCHECK_DEBUG_TOKEN: true });
    }
    const provider =
      config.provider === "play-integrity"
        ? createNativeAppCheckProvider(config.debug)
        : new ReCaptchaEnterpriseProvider(appCheckSiteKey.trim());
    const appCheck = initializeAppCheck(app, { provider, isTokenAutoRefreshEnabled: true });
    active = { app, appCheck };
    return appCheck;
  } catch {
    return null;
  }
}

/** Android's own proof, asked of the shell. */
function createNativeAppCheckProvider(debug: boolean): CustomProvider {
  const plugin = import("@capacitor-firebase/app-check").then(async ({ FirebaseAppCheck }) => {
    await FirebaseAppCheck.initialize({ debugToken: debug, isTokenAutoRefreshEnabled: true });
    return { FirebaseAppCheck };
  });
  // Whoever asks for a token learns of the failure.
  plugin.catch(() => {});
  return new CustomProvider({
    async getToken() {
      const { FirebaseAppCheck } = await plugin;
      return describeNativeToken(await FirebaseAppCheck.getToken({ forceRefresh: true }));
    },
  });
}

export function describeNativeToken({
  token = "",
  expireTimeMillis,
}: {
  token?: string;
  expireTimeMillis?: number;
}): AppCheckToken {
  const expiry = Number(expireTimeMillis);
  const isUsable = Number.isFinite(expiry) && expiry > Date.now();
  return { token, expireTimeMillis: isUsable ? expiry : Date.now() + TOKEN_LIFETIME_MS };
}

type PlatformCallableFactory = (
  functions: Functions,
  name: string,
  options?: HttpsCallableOptions,
) => ReturnType<CallableFactory>;

/** The platform's callables, each of which sees first that App Check is on. Nobody waits for it. */
export function createAppCheckCallableFactory({
  firebaseApp,
  callableFactory,
}: {
  firebaseApp: FirebaseApp;
  callableFactory: PlatformCallableFactory;
}): CallableFactory {
  return (functions, name) => {
    const isLimited = appCheckLimitedUseFunctions.includes(name);
    const invoke = callableFactory(functions, name, isLimited ? { limitedUseAppCheckTokens: true } : undefined);
    return (payload) => {
      activateAppCheck(firebaseApp);
      return invoke(payload);
    };
  };
}
