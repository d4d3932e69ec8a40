/*
 * Checks how the application proves itself to the cloud: which provider a build gets, how long a
 * native proof lasts, and that calls go out with or without one. The choice of the sign-in domain
 * by host is checked here too. Most cases call plain functions; the last one runs the real
 * Firebase library against a simulated Android bridge.
 */
import { expect, test, vi } from "vitest";
import { openAndroidShell } from "../native/testing/androidShell";

// The modules are imported dynamically below because static imports would run before this stub.
vi.stubEnv("VITE_OWN_AUTH_HOSTS", "quorvi.web.app, quorvichat.web.app");
const { createAppCheckCallableFactory, describeNativeToken, resolveAppCheckConfig } = await import("./appCheck");
const { getBackendConfigForHost } = await import("./firebaseApp");

// Capitals and the port are ignored when a host is looked up in the list. Any other host keeps the
// configured domain, in lower case.
test.each([
  { host: "QuorviChat.web.app:443", domain: "quorvichat.web.app" },
  { host: "quorvi.co", domain: "quorvi.firebaseapp.com" },
])("who is at $host signs in at $domain", ({ host, domain }) => {
  const config = { authDomain: "Quorvi.firebaseapp.com", projectId: "p" };
  expect(getBackendConfigForHost(config, host)).toEqual({ authDomain: domain, projectId: "p" });
});

// Debugging needs both a development build and the request, so the second row stays at false. The
// shell needs no site key.
test.each([
  { build: "a browser without a key", settings: {}, config: { enabled: false, provider: "disabled", platform: "web" } },
  {
    build: "a browser with a key",
    settings: { siteKey: " key ", debugRequested: true },
    config: { enabled: true, provider: "recaptcha-enterprise", debug: false },
  },
  {
    build: "a developer's browser",
    settings: { siteKey: "key", isDevelopment: true, debugRequested: " TRUE " },
    config: { debug: true },
  },
  {
    build: "the Android shell",
    settings: { isNative: true, platform: "android" },
    config: { enabled: true, provider: "play-integrity", platform: "android" },
  },
])("$build gets $config", ({ settings, config }) => {
  expect(resolveAppCheckConfig(settings)).toMatchObject(config);
});

test("a proof without a usable end lasts 55 minutes", () => {
  const later = Date.now() + 60_000;
  expect(describeNativeToken({ token: "t", expireTimeMillis: later })).toEqual({ token: "t", expireTimeMillis: later });
  // Missing and NaN aren't finite, and 1 lies in 1970. The limit of 54 minutes leaves room for the
  // time that passes between the two readings of the clock.
  for (const expireTimeMillis of [undefined, Number.NaN, 1]) {
    expect(describeNativeToken({ expireTimeMillis }).expireTimeMillis).toBeGreaterThan(Date.now() + 54 * 60_000);
  }
});

test("a call goes out also when there is no proof", async () => {
  const invoke = vi.fn().mockResolvedValue({ data: 1 });
  const callableFactory = vi.fn().mockReturnValue(invoke);
  // App Check can't start on this empty object, and the call must ignore that.
  const factory = createAppCheckCallableFactory({ firebaseApp: {} as never, callableFactory });
  expect(await factory({} as never, "supportListThreads")({ limit: 1 })).toEqual({ data: 1 });
  expect(invoke).toHaveBeenCalledWith({ limit: 1 });
});

test("in the Android shell each call first sees that the phone vouches for the application", async () => {
  const bridge = openAndroidShell({
    FirebaseAppCheck: { initialize: undefined, getToken: { token: "android-proof", expireTimeMillis: 0 } },
  });
  const { activateAppCheck, createAppCheckCallableFactory } = await import("./appCheck");
  const { deleteApp, initializeApp } = await import("firebase/app");
  const { getToken } = await import("firebase/app-check");
  const firebaseApp = initializeApp({ apiKey: "k", projectId: "p", appId: "a" }, "phone");
  const callableFactory = () => async () => ({ data: 1 });
  const call = createAppCheckCallableFactory({ firebaseApp, callableFactory })({} as never, "supportListThreads");
  // Building the callable mustn't touch the phone yet; the first call does.
  expect(bridge.calls).toEqual([]);

  await call({});
  await call({});
  const initialize = { method: "initialize", options: { debugToken: false, isTokenAutoRefreshEnabled: true } };
  const proof = { method: "getToken", options: { forceRefresh: true } };
  // Calls don't wait for the proof, so the bridge is polled. Two calls lead to one `initialize`,
  // because the started App Check is remembered for its app, and the token is asked for after that
  // has finished.
  await expect.poll(() => bridge.calls).toMatchObject([initialize, proof]);

  // The same app gets back the instance that the calls started.
  const appCheck = activateAppCheck(firebaseApp) ?? expect.unreachable();
  expect(await getToken(appCheck)).toEqual({ token: "android-proof" });
  await deleteApp(firebaseApp);
});
