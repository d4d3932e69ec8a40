import { withTimeout } from "../../core/runtime/timeLimits";
import { metaSignup } from "../../core/settings/deploymentSettings";

/** The parts of Meta's script that are used here. */
interface MetaSdk {
  init(settings: { appId: string; cookie: boolean; xfbml: boolean; version: string }): void;
  login(callback: (response: MetaLoginResponse) => void, options: object): void;
}

export interface MetaLoginResponse {
  authResponse?: { code?: string } | null;
}

declare global {
  interface Window {
    FB?: MetaSdk;
    /** Meta's script calls this function once it has loaded. */
    fbAsyncInit?: () => void;
  }
}

const SCRIPT_ID = "facebook-jssdk";
const SDK_VERSION = "v23.0";
const LOAD_LIMIT_MS = 15_000;

let running: Promise<void> | undefined;

/** Loads Meta's script and sets it up for this application. Calls during the loading share the same request. */
export async function loadMetaSdk(appId: string): Promise<MetaSdk> {
  const present = initMetaSdk(appId);
  if (present) return present;
  running ??= loadScript().finally(() => {
    running = undefined;
  });
  await running;
  const sdk = initMetaSdk(appId);
  if (!sdk) throw new Error(MISSING);
  return sdk;
}

const MISSING = "Meta cargó el SDK, pero no lo dejó disponible.";

function initMetaSdk(appId: string): MetaSdk | undefined {
  window.FB?.init({ appId, cookie: true, xfbml: false, version: SDK_VERSION });
  return window.FB;
}

async function loadScript(): Promise<void> {
  const script = document.getElementById(SCRIPT_ID) ?? createScript();
  const earlierHook = window.fbAsyncInit;
  const loaded = new Promise<void>((resolve, reject) => {
    window.fbAsyncInit = () => {
      earlierHook?.();
      if (window.FB) resolve();
      else reject(new Error(MISSING));
    };
    script.addEventListener("load", () => window.FB && resolve());
    script.addEventListener("error", () => reject(new Error("No pudimos cargar el inicio de sesión de Meta.")));
  });
  if (!script.isConnected) document.head.append(script);
  try {
    const tooLate = "Meta tardó demasiado en cargar. Revisa la conexión e inténtalo nuevamente.";
    await withTimeout(loaded, LOAD_LIMIT_MS, tooLate);
  } catch (error) {
    // The failed element is removed, because its events won't come again and the next attempt would wait for them in
    // vain.
    script.remove();
    throw error;
  } finally {
    window.fbAsyncInit = earlierHook;
  }
}

function createScript(): HTMLScriptElement {
  const script = document.createElement("script");
  return Object.assign(script, {
    id: SCRIPT_ID,
    src: metaSignup.scriptUrl,
    async: true,
    defer: true,
    crossOrigin: "anonymous",
  });
}
