// @vitest-environment jsdom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";
import type { TeamProfile } from "../../core/rules/profiles";
import { prepareTestPage } from "../../ui/controls/testing/testPage";

const finishConnection = vi.hoisted(() => vi.fn(async () => {}));
vi.mock("../../core/backend/backendClients", () => ({ mercadoLibreClient: { finishConnection } }));

const show = prepareTestPage();
const SITE = "https://quorvi-local.localhost/integrations";
const MERCADO_LIBRE_READY = "Mercado Libre quedo conectado. Quorvi esta verificando la cuenta.";
const MERCADO_LIBRE_FAILED = "Mercado Libre no completo la conexion. Revisa el estado del canal.";

const ana: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true };
const leo: TeamProfile = { id: "leo", storeId: "s1", name: "Leo", role: "sales", permissions: ["orders"] };

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  history.replaceState(null, "", "/");
});

/** Loaded inside the shell. */
function Service({ follow }: { follow: () => void }) {
  follow();
  return null;
}

/** Starts with the store's profiles on the screen, and nobody chosen. */
async function openApplication({ launchedBy = "", businessType = "retail", localBackend = "" } = {}) {
  const shell = openAndroidShell({ App: { getLaunchUrl: { url: launchedBy } }, Browser: { close: undefined } });
  vi.stubEnv("VITE_LOCAL_BACKEND_URL", localBackend);
  const { useSignInReturns } = await import("./signInReturns");
  const { useCollections } = await import("../state/collections");
  const { initialBootStatus, useSession } = await import("../state/session");
  const { useNavigation } = await import("../state/navigation");
  const { useNotices } = await import("./notices");
  const restaurant = { enabled: true };
  useCollections.setState({
    stores: [{ id: "s1", cashierMode: true, businessType, restaurant, businessOnboardingCompleted: true }],
    profiles: [ana, leo],
  });
  useSession.setState({
    authUser: { uid: "ana", email: null, displayName: null, isAnonymous: false },
    currentUserData: { id: "ana", uid: "ana", role: "master", storeId: "s1", name: "Ana" },
    localBootStatus: { ...initialBootStatus, source: "remote" },
    authLoading: false,
    isOnline: true,
    bootCacheMissing: false,
    activeStoreId: "s1",
  });
  show(null);
  await act(async () => show(<Service follow={useSignInReturns} />));
  return {
    shell,
    choose: (selectedProfile: TeamProfile) => act(() => useSession.setState({ selectedProfile })),
    leaveFor: (activeTab: "pos") => act(() => useNavigation.setState({ activeTab })),
    receive: (url: string) => act(async () => shell.emit("App", "appUrlOpen", { url })),
    getTab: () => useNavigation.getState().activeTab,
    readNotices: () => useNotices.getState().recentNotices.map(({ msg, type }) => [msg, type]),
  };
}

test("who comes back to the Android shell reads once how it went, as soon as the store's settings are theirs to open", async () => {
  const address = `${SITE}/mercadolibre/complete?oauth=success&attempt=a1`;
  const { shell, choose, leaveFor, receive, getTab, readNotices } = await openApplication({ launchedBy: address });
  await expect.poll(() => shell.calls).toContainEqual(expect.objectContaining({ method: "close" }));
  choose(leo);
  expect([getTab(), readNotices()]).toEqual(["pos", []]);

  choose(ana);
  expect(getTab()).toBe("admin");
  expect(localStorage.getItem("quorvi-admin-requested-panel")).toBe("marketplaces");
  expect(readNotices()).toEqual([[MERCADO_LIBRE_READY, "success"]]);
  leaveFor("pos");
  await receive(address);
  expect([getTab(), readNotices().length]).toEqual(["pos", 1]);

  await receive(`${SITE}/mercadolibre/complete?oauth=error&attempt=a2`);
  expect(getTab()).toBe("admin");
  expect(readNotices()).toContainEqual([MERCADO_LIBRE_FAILED, "error"]);
});

test.each([
  { asker: "whoever comes back", notice: [MERCADO_LIBRE_READY, "success"] },
  { asker: "somebody else", notice: [MERCADO_LIBRE_FAILED, "error"] },
])(
  "a permission that $asker had asked for ends in $notice.1, once the cloud has said so",
  async ({ asker, notice }) => {
    if (asker === "somebody else") finishConnection.mockRejectedValueOnce(new Error("expired"));
    const { choose, receive, getTab, readNotices } = await openApplication();
    choose(ana);
    await receive(`${SITE}/mercadolibre/complete?oauth=error&attempt=a3&reason=unconfirmed`);
    expect([getTab(), readNotices()]).toEqual(["pos", []]);
    await expect.poll(() => [getTab(), readNotices()]).toEqual(["admin", [notice]]);
    expect(finishConnection).toHaveBeenLastCalledWith({ attemptId: "a3" });
  },
);

test.each([
  {
    businessType: "retail",
    oauth: "success",
    message: "Mercado Pago quedo vinculado a esta tienda. La pasarela permanece inactiva hasta que la habilites.",
  },
  {
    businessType: "restaurant",
    oauth: "success",
    message: "Mercado Pago quedo vinculado a este restaurante. La pasarela permanece inactiva hasta que la habilites.",
  },
  {
    businessType: "retail",
    oauth: "error",
    message: "Mercado Pago no completo la vinculacion. Puedes intentarlo otra vez desde Metodos de pago.",
  },
])(
  "Mercado Pago's $oauth leads to the payments of a $businessType business",
  async ({ businessType, oauth, message }) => {
    const { choose, receive, getTab, readNotices } = await openApplication({ businessType });
    choose(ana);
    await receive(`${SITE}/mercadopago/complete?oauth=${oauth}&attempt=a1`);
    expect(getTab()).toBe("admin");
    expect(localStorage.getItem("quorvi-admin-settings-section")).toBe("pagos");
    expect(readNotices()).toEqual([[message, oauth]]);
  },
);

test("a browser comes back with the page itself, which leaves an address to load again", async () => {
  const address = `${location.origin}/integrations/mercadolibre/complete?oauth=success&attempt=a1`;
  history.replaceState(null, "", address);
  const first = await openApplication({ localBackend: "http://127.0.0.1:4400" });
  expect(location.pathname + location.search).toBe("/?open=admin&section=marketplaces");
  expect(first.readNotices()).toEqual([]);
  first.choose(ana);
  expect(first.readNotices()).toEqual([[MERCADO_LIBRE_READY, "success"]]);

  history.replaceState(null, "", address);
  const second = await openApplication({ localBackend: "http://127.0.0.1:4400" });
  second.choose(ana);
  expect([second.getTab(), second.readNotices()]).toEqual(["admin", []]);
});

test("another link that opens the application waits like a tapped notice, for its store and for whoever opens it", async () => {
  const { receive } = await openApplication({ launchedBy: "https://quorvi.localhost/?open=inventory" });
  const { readPendingNotificationNavigation } = await import("../../core/startup/notificationIntent");
  await expect.poll(() => readPendingNotificationNavigation()?.data.open).toBe("inventory");
  await receive("https://quorvi.localhost/?open=orders&storeId=s2");
  expect(readPendingNotificationNavigation()?.data).toMatchObject({ open: "orders", storeId: "s2" });
});
